/*
 * Drives boxes and lamps through a whole view: a test opens a layout, tells values for tag 9, and
 * checks what the user would see or what was sent. Lamps are judged by a pixel of their picture,
 * boxes by their check state. Clicks are mouse events, either whole or split into press and
 * release with an update in between. The values that result are compared as text, in the order in
 * which they were sent.
 */
#include "ui/controls/FlagControls.h"

#include <QCheckBox>
#include <gmock/gmock.h>

#include "gui/Colours.h"
#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Three single bits, and 0 for the case that none is set. That last flag has no status, so it is
// lit in the colour for a good state.
constexpr auto kFlags =
    "<BitEnumerator value='1' label='Low' status='ok'/>"
    "<BitEnumerator value='2' label='Dirty' status='maintenance_required'/>"
    "<BitEnumerator value='4' label='Broken' status='failure'/>"
    "<BitEnumerator value='0' label='Fine'/>";

class FlagControlsTest : public ViewTest {
 protected:
  // The validator goes in after the flags as plain XML, so a test can pass a further flag there as
  // well.
  void ShowFlags(const std::string& attributes, const std::string& validator = "") {
    Update("<ControlData tag='9' " + attributes + ">" + kFlags + validator + "</ControlData>");
  }
  // Returns the colour in the middle of each lamp.
  std::vector<Colour> GetLamps() {
    std::vector<Colour> lamps;
    for (auto* lamp : view->GetWidget()->findChildren<QCheckBox*>()) {
      // The bulb reaches from 2.5 to 17.5 both ways and its bright spot ends at y = 9, so this
      // point shows the plain colour.
      lamps.push_back(lamp->grab().toImage().pixel(10, 14));
    }
    return lamps;
  }
  std::string GetBoxes() {
    std::string boxes;
    // Qt numbers unchecked, partially checked and checked as 0, 1 and 2, which picks a space, a
    // question mark or an x.
    for (const auto* box : view->GetWidget()->findChildren<QCheckBox*>()) boxes += " ?x"[box->checkState()];
    return boxes;
  }
};

}  // namespace

// A dark lamp tells that all is well: it must not stand for a state that nobody knows.
TEST_F(FlagControlsTest, LampsAreLitDarkOrUnknown) {
  Open("<FdtLEDControl tag='9'/>");
  // 5 is 1 + 4: Low and Broken are lit, each in the colour of its status, and Fine is dark because
  // bits are set.
  ShowFlags("value='5'");
  EXPECT_THAT(GetLamps(), ElementsAre(colours::kOk, colours::kOff, colours::kError, colours::kOff));
  ShowFlags("value='2'");
  EXPECT_THAT(GetLamps(), ElementsAre(colours::kOff, colours::kMaintenance, colours::kOff, colours::kOff));
  ShowFlags("value='0'");
  EXPECT_THAT(GetLamps(), ElementsAre(colours::kOff, colours::kOff, colours::kOff, colours::kOk));
  const auto ground = colours::kWindow;
  // Not available, no number, and no value at all: in each case the bulb has no filling and the
  // window shows through.
  for (const auto* attributes : {"value='0' available='0'", "value='x'", ""}) {
    ShowFlags(attributes);
    EXPECT_THAT(GetLamps(), ElementsAre(ground, ground, ground, ground)) << attributes;
  }
}

TEST_F(FlagControlsTest, TheNameOfALampCanBeReadInADarkFrame) {
  Open("<FdtLEDControl tag='9'/>");
  view->GetWidget()->window()->setStyleSheet("QWidget { background-color: black; color: white }");
  ShowFlags("value='5'");
  // The text begins at x = 25, so the cut leaves out the bulb, whose colour could pass for bright
  // text. Where the cut reaches beyond the picture, QImage fills in zeros, which can't raise the
  // maximum.
  const auto lamp = view->GetWidget()->findChild<QCheckBox*>()->grab().toImage().copy(25, 0, 1000, 20);
  int brightest = 0;
  for (int x = 0; x < lamp.width(); ++x) {
    for (int y = 0; y < lamp.height(); ++y) brightest = std::max(brightest, lamp.pixelColor(x, y).lightness());
  }
  EXPECT_GT(brightest, 200);
}

TEST_F(FlagControlsTest, ASingleLampShowsItsOwnFlag) {
  // All three controls listen to tag 9. The first shows flag 4, the second has no bitMask and
  // shows flag 0, and the third shows all four flags.
  Open("<FdtBitControl tag='9' bitMask='4'/><FdtBitControl tag='9'/><FdtLEDControl2 tag='9' label='All'/>");
  ShowFlags("value='5'");
  EXPECT_THAT(GetLamps(),
              ElementsAre(colours::kError, colours::kOff, colours::kOk, colours::kOff, colours::kError, colours::kOff));
}

TEST_F(FlagControlsTest, TheNextControlFollowsTheLastFlag) {
  // Rows are 25 or 26 apart, but the last one adds only its own height of 20 or 16. The second
  // kind has 20 more for its heading.
  const std::pair<std::string, int> kCases[] = {
      {"FdtLEDControl", 4 * 25 - 5}, {"FdtLEDControl2", 4 * 25 + 15}, {"FdtBitEnumeratedControl", 4 * 26 - 10}};
  for (const auto& [kind, height] : kCases) {
    Open("<" + kind + " tag='9' label='All'>" + kFlags + "</" + kind + ">");
    EXPECT_EQ(view->GetControls().front()->GetWidget()->height(), height) << kind;
  }
  Open(std::string("<FdtBitControl tag='9' bitMask='4'>") + kFlags + "</FdtBitControl>");
  EXPECT_EQ(view->GetControls().front()->GetWidget()->height(), 20);
}

// A fault that nobody has named gets its lamp when it comes.
TEST_F(FlagControlsTest, ALampMayComeAndGo) {
  Open("<FdtLEDControl tag='9'/><FdtCaptionControl label='Relays'/>");
  const auto get_end = [this] { return view->GetControls().back()->GetWidget()->y(); };
  ShowFlags("value='4'");
  const int end = get_end();
  // 260 is 256 + 4, so the new fifth lamp is lit next to Broken. It moves the caption down by one
  // row, and the next update without it moves the caption back.
  ShowFlags("value='260'", "<BitEnumerator value='256' label='Unknown' status='error'/>");
  EXPECT_THAT(GetLamps(), ElementsAre(colours::kOff, colours::kOff, colours::kError, colours::kOff, colours::kError));
  EXPECT_EQ(get_end(), end + 25);
  ShowFlags("value='4'");
  EXPECT_EQ(GetLamps().size(), 4);
  EXPECT_EQ(get_end(), end);
}

TEST_F(FlagControlsTest, AnInconsistentValueIsMarked) {
  Open("<FdtLEDControl tag='9'/>");
  ShowFlags("value='5' inconsistentFlag='Low and high at once'");
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
  // The mark must go with the first update that lacks the attribute, even though the value is the
  // same.
  ShowFlags("value='5'");
  EXPECT_EQ(view->GetState(), DisplayState::kNormal);
}

TEST_F(FlagControlsTest, AHeadingStaysAsWideAsTheView) {
  Open("<FdtLEDControl2 tag='9' label='All'/><FdtCaptionControl label='Relays'/>");
  ShowFlags("value='5'");
  const auto* lamps = view->GetControls().front()->GetWidget();
  EXPECT_EQ(lamps->width(), view->GetControls().back()->GetWidget()->width());
  // childAt finds a child only if one covers the point, so the line of the heading has to reach
  // the last pixel.
  EXPECT_TRUE(lamps->childAt(lamps->width() - 1, 10)) << "the line ends before";
}

TEST_F(FlagControlsTest, ABoxChangesOnlyItsOwnBits) {
  Open("<FdtBitEnumeratedControl tag='9'/>");
  // This is 1 plus all bits from 256 upwards, none of which has a box. Setting bit 2 gives
  // 4294967043, clearing bit 1 then gives 4294967042, and the high bits survive both.
  ShowFlags("value='4294967041'");
  EXPECT_EQ(GetBoxes(), "x   ");
  QTest::mouseClick(Find<QCheckBox>(1), Qt::LeftButton, {}, {8, 10});
  QTest::mouseClick(Find<QCheckBox>(0), Qt::LeftButton, {}, {8, 10});
  QTest::mouseClick(Find<QCheckBox>(3), Qt::LeftButton, {}, {8, 10});
  EXPECT_THAT(sent, ElementsAre("9: 4294967043", "9: 4294967042")) << "the last box has no bits";

  sent.clear();
  for (const auto* attributes : {"value='1' enabled='0'", "value='1' available='0'"}) {
    ShowFlags(attributes);
    QTest::mouseClick(Find<QCheckBox>(1), Qt::LeftButton, {}, {8, 10});
  }
  EXPECT_THAT(sent, IsEmpty()) << "the other bits may have changed";
  // The value that is not available still shows in the boxes; only with refreshing set do they
  // turn unknown.
  EXPECT_EQ(GetBoxes(), "x   ");
  ShowFlags("value='1' available='0' refreshing='1'");
  EXPECT_EQ(GetBoxes(), "????");
}

TEST_F(FlagControlsTest, AClickDoesWhatTheUserSawAtItsBeginOrNothing) {
  const struct {
    const char* meanwhile;
    const char* device;
    std::vector<std::string> sent;
  } kCases[] = {
      {"<ControlData tag='9' value='4'/>", "A", {"9: 6"}},
      {"<ControlData tag='9' value='2'/>", "A", {}},  // already as the user wants it
      {"<ControlData tag='9' value='0'><BitEnumerator value='1'/><BitEnumerator value='8'/></ControlData>", "A", {}},
      {"<ControlData tag='9' value='0'/>", "B", {"9: 2 (for A)"}},
  };
  for (const auto& [meanwhile, new_device, expected] : kCases) {
    sent.clear();
    device = "A";
    Open("<FdtBitEnumeratedControl tag='9'/>");
    ShowFlags("value='0'");
    auto* box = Find<QCheckBox>(1);
    QTest::mousePress(box, Qt::LeftButton, {}, {8, 10});
    device = new_device;
    Update(meanwhile);
    QTest::mouseRelease(box, Qt::LeftButton, {}, {8, 10});
    EXPECT_EQ(sent, expected) << meanwhile;
  }
}

TEST_F(FlagControlsTest, AFlagThatCannotBeReadLeavesTheOthersAlone) {
  for (const std::string kind : {"FdtBitEnumeratedControl", "FdtLEDControl"}) {
    // The first flag has no usable mask, so its box stays unknown and disabled even when the value
    // is known.
    Open("<" + kind + " tag='9'><BitEnumerator value='x' label='Low'/><BitEnumerator value='4' label='High'/></" +
         kind + ">");
    Update("<ControlData tag='9' value='4'/>");
    EXPECT_EQ(GetBoxes(), "?x") << kind;
    QTest::mouseClick(Find<QCheckBox>(0), Qt::LeftButton, {}, {8, 10});
  }
  EXPECT_THAT(sent, IsEmpty());
}

TEST_F(FlagControlsTest, AValueOutOfItsRangeIsNotValid) {
  Open("<FdtBitEnumeratedControl tag='9'/>");
  ShowFlags("value='1'", "<Validator type='numericRange' max='3'/>");
  QTest::mouseClick(Find<QCheckBox>(2), Qt::LeftButton, {}, {8, 10});
  EXPECT_EQ(GetBoxes(), "x   ") << "as the device has it";
  // The first click left the value at 1, so this one asks for 5 again. Had the box kept the
  // refused bit, the click would clear it and send 1.
  QTest::mouseClick(Find<QCheckBox>(2), Qt::LeftButton, {}, {8, 10});
  EXPECT_THAT(sent, ElementsAre("9: 5 (invalid)", "9: 5 (invalid)"));
  EXPECT_EQ(view->GetState(), DisplayState::kInvalid);
}

}  // namespace dtm
