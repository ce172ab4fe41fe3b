/*
 * Opens the online window at its own and at a narrow width and collects the texts that are cut
 * without a tooltip to tell them. The fixture opens and resizes the window, and measures each
 * visible widget against the room its parents leave it. One test walks the entries of the tree and
 * the pages behind their buttons, the other sends notifications and reads the status line. The
 * walk measures a view only after its values have arrived, since a placeholder can differ in width
 * from the value that replaces it.
 */
#include <QCheckBox>
#include <QComboBox>
#include <QHelpEvent>
#include <QToolTip>
#include <gmock/gmock.h>

#include "foundation/NotificationCode.h"
#include "gui/Text.h"
#include "ui/OnlineControl_test.h"

// What the window tells can be read, also at its own size and in a narrow place of the frame.

namespace dtm {

using testing::IsEmpty;

namespace {

constexpr int kOwnWidth = 664;
constexpr int kOwnHeight = 520;
constexpr int kNarrow = 480;
constexpr int kArrow = 20;  // of a list

class Readable : public OnlineControl {
 protected:
  void Open(int width) {
    OnlineControl::Open();
    Resize(width);
    window_.activateWindow();  // or no tooltips show
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
    ASSERT_TRUE(WaitUntil([&] { return IsFree() && GetReading() > 0; }));
  }
  void Resize(int width) {
    window_.resize(width, kOwnHeight);
    widget_->resize(width, kOwnHeight);
    Settle();
  }

  // Whether a text stands there in full, unless its user would have to scroll sideways.
  static bool IsWhole(const QWidget& widget) {
    // Starts with the widget's own width and takes off what a parent, up to the window, cuts at
    // the right. A label 200 wide at x 350 in a parent 480 wide has 130 left.
    int seen = widget.width();
    for (const auto* part = &widget; !part->isWindow(); part = part->parentWidget()) {
      const int left = widget.mapTo(part->parentWidget(), QPoint()).x();
      seen = std::min(seen, part->parentWidget()->width() - left);
    }
    const auto* label = qobject_cast<const QLabel*>(&widget);
    if (label && label->wordWrap()) {
      // A wrapped text uses its full width, so no parent may cut into it, and its lines need the
      // height that this width asks for.
      return seen == widget.width() && label->heightForWidth(widget.width()) <= widget.height();
    }
    const auto* list = qobject_cast<const QComboBox*>(&widget);
    const auto text = list ? list->currentText() : widget.property("text").toString();
    const int width = GetTextWidth(FromQt(text), widget.font()) + (list ? kArrow : 0);
    // The text of a button is centred, so its right end counts: in a button 100 wide, a text of 60
    // ends at 80. Other texts are measured from the left edge.
    const bool is_centred = qobject_cast<const QPushButton*>(&widget);
    return text.isEmpty() || (is_centred ? (widget.width() + width) / 2 : width) <= seen;
  }
  // Returns the texts on the screen that are cut, when no tooltip tells them.
  std::vector<std::string> FindCut() const {
    std::vector<std::string> cut;
    for (const auto* widget : widget_->findChildren<QWidget*>()) {
      if (!widget->isVisible() || !widget->toolTip().isEmpty() || IsWhole(*widget)) continue;
      cut.push_back(widget->property("text").toString().toStdString());
    }
    return cut;
  }
  // Returns the tooltip of the selected entry.
  QString GetTipInTree() const {
    const auto place = GetTree()->visualItemRect(GetTree()->currentItem()).center();
    // The event goes straight to the viewport, where an item view handles its tooltips, so no
    // mouse has to rest there. It is handled before sendEvent returns, and the text can be read at
    // once.
    QHelpEvent event(QEvent::ToolTip, place, GetTree()->viewport()->mapToGlobal(place));
    QApplication::sendEvent(GetTree()->viewport(), &event);
    return QToolTip::text();
  }
  // Returns the text at the end of the status line.
  const QLabel* FindStatus() const {
    const auto labels = widget_->findChildren<QLabel*>();
    // The lowest visible label wins, and among those with the same bottom the rightmost. Hidden
    // ones rank as (0, 0). The result is dereferenced, so there has to be a label.
    return *std::ranges::max_element(labels, {}, [this](const auto* label) {
      const auto place = label->mapTo(widget_, QPoint());
      return label->isVisible() ? std::pair(place.y() + label->height(), place.x()) : std::pair(0, 0);
    });
  }
  // Waits until the view shows its values.
  void WaitForValues() const {
    EXPECT_TRUE(WaitUntil([&] {
      // An empty field counts as waiting only when it has a placeholder; one without may stay
      // empty.
      const auto fields = FindInView<QLineEdit>();
      return Read().find("- - -") == std::string::npos && std::ranges::none_of(fields, [](const auto* field) {
               return field->text().isEmpty() && !field->placeholderText().isEmpty();
             });
    })) << Read();
  }
};

}  // namespace

TEST_F(Readable, AllViewsAndPages) {
  Open(kOwnWidth);
  for (QTreeWidgetItemIterator item(GetTree()); *item; ++item) {
    GetTree()->setCurrentItem(*item);
    const auto name = (*item)->text(0);
    SCOPED_TRACE(name.toStdString());
    const bool is_cut = GetTextWidth(FromQt(name), GetTree()->font()) > GetTree()->visualItemRect(*item).width();
    if (is_cut) {
      EXPECT_EQ(GetTipInTree().toStdString(), name.toStdString());
    }
    WaitForValues();
    EXPECT_THAT(FindCut(), IsEmpty());
    TakePicture(name.toStdString().c_str());
    // The loop below goes over texts, so it holds no pointer to a button while pages come and go.
    QStringList methods;
    for (const auto* button : FindInView<QPushButton>()) methods.push_back(button->text());
    for (const auto& method : methods) {
      SCOPED_TRACE(method.toStdString());
      Press(method.toStdString().c_str());
      ASSERT_TRUE(WaitUntil([&] { return FindButton("OK"); }));
      // The second pass at the first width shows whether the layout recovers from the narrow one.
      for (const int width : {kOwnWidth, kNarrow, kOwnWidth}) {
        Resize(width);
        EXPECT_THAT(FindCut(), IsEmpty()) << width;
        TakePicture((method.toStdString() + std::to_string(width)).c_str());
      }
      // A page without Cancel is left with OK. Any further OK is pressed until the window is free
      // again.
      Press(FindButton("Cancel") ? "Cancel" : "OK");
      ASSERT_TRUE(WaitUntil([&] {
        if (auto* ok = FindButton("OK")) ok->click();
        return IsFree();
      }));
    }
  }
  Close();
}

// A user without readings looks there for the reason.
TEST_F(Readable, TheStatusLine) {
  frame_->Set("LockDataSet", {.accepts = false});
  Open(kOwnWidth);
  const std::pair<NotificationCode, const char16_t*> kNews[] = {
      {NotificationCode::kIdentityCheckStarted, u""},
      {NotificationCode::kIdentityCheckEnded, u"0"},
      {NotificationCode::kDtmInfo, u"<DTMInfo state='Online' isMethodRunning='1'/>"},
      {NotificationCode::kConsistencyStarted, u""},
      {NotificationCode::kConsistencyEnded, u"error"},
      {NotificationCode::kDtmInfo, u"<DTMInfo isMethodRunning='0'/>"},
      {NotificationCode::kConsistencyEnded, u""},
  };
  std::set<std::string> told;
  for (const auto& [code, news] : kNews) {
    control_.As<IUpdateUI>()->UpdateUI(static_cast<std::int32_t>(code), Variant::Of(std::u16string(news)));
    Settle();
    const auto* text = FindStatus();
    EXPECT_TRUE(IsWhole(*text)) << text->text().toStdString();
    told.insert(text->text().toStdString());
    TakePicture(text->text().toStdString().c_str());
  }
  // Seven notifications come, and the set keeps a repeated text once, so exactly one repetition is
  // expected.
  EXPECT_EQ(told.size(), 6u) << testing::PrintToString(told);
  Close();
  frame_->Set("LockDataSet", {});
}

}  // namespace dtm
