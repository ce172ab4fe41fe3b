/*
 * Tests CUserDialog with a fixture that is itself the IFrameAccess, and then the table of allowed
 * calls. The fake frame stores the message it gets and returns a prepared reply and result, so a
 * test can check both directions of the exchange. A hook in the frame can hold a dialog open,
 * which the test with several threads needs. The schemas belong to a shared loader, so the fixture
 * loads them before each test and releases them afterwards.
 */
#include "dtm/toframe/UserDialog.h"

#include <gtest/gtest.h>

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XmlOutline_test.h"
#include "foundation/errors/LogCapture_test.h"
#include "platform/TemporaryFolder.h"
#include "platform/com/Unknown.h"
#include "platform/com/Waits.h"
#include "platform/fdt/SilentObject_test.h"

namespace dtm {

namespace {

// Just enough of a schema for these tests. It knows only two message types, so kExclamation serves
// as the message that breaks it.
constexpr auto kSchema = R"(<Schema name="Message" xmlns="urn:schemas-microsoft-com:xml-data"
    xmlns:dt="urn:schemas-microsoft-com:datatypes">
  <AttributeType name="messageType" dt:type="enumeration" dt:values="messageQuestion messageStop"/>
  <ElementType name="FDTUserMessage"><attribute type="messageType"/></ElementType>
  <ElementType name="TextLine"/>
  <ElementType name="FDT"><element type="FDTUserMessage"/></ElementType>
</Schema>)";

// A frame whose user answers at once.
class Frame : public Unknown<IFdtContainer, IFdtDialog> {
 public:
  HRESULT UserDialog(BSTR system_tag, BSTR message, BSTR* answer) override {
    EXPECT_EQ(ViewText(system_tag), u"System/1");
    asked = ViewText(message);
    // Runs after the message is stored and before the answer is given, so blocking here looks like
    // a user who hasn't answered yet.
    if (meanwhile) meanwhile();
    *answer = AllocateText(reply);
    return result;
  }
  HRESULT GetXMLSchemaPath(BSTR*) override { return E_NOTIMPL; }
  HRESULT LockDataSet(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT SaveRequest(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT UnlockDataSet(BSTR, VARIANT_BOOL*) override { return E_NOTIMPL; }

  // Stays empty until the frame is called, which is how a test sees that nothing was sent.
  std::u16string asked;
  std::u16string reply;
  HRESULT result = S_OK;
  std::function<void()> meanwhile;
};

constexpr auto kOk = u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='buttonOk'/>";

class Dialog : public testing::Test, public IFrameAccess {
 protected:
  Dialog() {
    schemas_.Write("FDTUserMessageSchema.xml", kSchema);
    GetXMLLoader().LoadSchemas(schemas_.Path(), false);
    frame_->reply = kOk;
  }
  // GetXMLLoader gives a loader that outlives the fixture; without this, the test schema would
  // stay in it.
  ~Dialog() override { GetXMLLoader().ReleaseSchemaCache(); }

  ComPtr<IFdtContainer> GetContainer() const override { return container_; }
  std::u16string GetSystemTag() const override { return u"System/1"; }
  void VerifyCondition(FrameCall call) const override {
    // Uses the rules of 1.2.1, since 1.2 would let the call through in any state.
    if (!VerifyOutgoingCondition(FdtVersion::k1_2_1, call, state_)) throw CBaseException(HERE, kErrorStateRejected);
  }
  void SignalError(std::u16string_view text) override { errors_.emplace_back(text); }
  MessageAnswer Ask(MessageType type = MessageType::kQuestion) {
    // The title and the text contain characters that need escaping in XML, and a line break.
    return dialog_.ShowDialog(type, u"A & B", u"one < two\nthree", MessageButtons::kOkCancel, MessageButton::kCancel);
  }

  const TemporaryFolder schemas_;
  const ComPtr<Frame> frame_ = MakeCom<Frame>();
  ComPtr<IFdtContainer> container_ = frame_;
  DtmState state_ = DtmState::kRunning;
  // The pointer shares ownership with an empty shared_ptr, so it refers to the fixture without
  // ever deleting it.
  CUserDialog dialog_{std::shared_ptr<IFrameAccess>(std::shared_ptr<void>(), this)};
  LogCapture log_;
  std::vector<std::u16string> errors_;
};

}  // namespace

TEST_F(Dialog, TellsWhichButtonWasPressed) {
  EXPECT_EQ(Ask(), MessageAnswer::kOk);
  // The line break must be written as &#10;, because an XML parser turns a plain line break in an
  // attribute into a space.
  EXPECT_EQ(Outline(frame_->asked), Outline(uR"(
    <FDT xmlns='x-schema:FDTUserMessageSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>
      <FDTUserMessage messageType='messageQuestion' messageButtons='buttonsOkCancel' messageDefault='buttonCancel'
          title='A &amp; B'>
        <TextLine fdt:string='one &lt; two&#10;three'/>
      </FDTUserMessage>
    </FDT>)"));
  EXPECT_TRUE(log_.Take().empty());
}

TEST_F(Dialog, GivesNoneWithoutAnAnswer) {
  // The first row succeeds; each later row spoils one thing: the frame, the state, the result or
  // the reply. The last reply differs from a known button only in the case of its first letter,
  // and that is enough for kNone.
  const struct {
    const char16_t* reply;
    HRESULT result;
    DtmState state;
    bool has_frame;
    MessageAnswer answer;
  } cases[] = {
      {kOk, S_OK, DtmState::kRunning, true, MessageAnswer::kOk},
      {kOk, S_OK, DtmState::kRunning, false, MessageAnswer::kNone},
      {kOk, S_OK, DtmState::kZombie, true, MessageAnswer::kNone},
      {kOk, E_FAIL, DtmState::kRunning, true, MessageAnswer::kNone},
      {u"", S_OK, DtmState::kRunning, true, MessageAnswer::kNone},
      {u"<FDT/>", S_OK, DtmState::kRunning, true, MessageAnswer::kNone},
      {u"<FDT resultMessage='ButtonOk'/>", S_OK, DtmState::kRunning, true, MessageAnswer::kNone},
  };
  for (const auto& test : cases) {
    frame_->reply = test.reply;
    frame_->result = test.result;
    state_ = test.state;
    container_ = test.has_frame ? frame_ : nullptr;
    EXPECT_EQ(dialog_.IsThere(), test.has_frame);
    // On a failure this prints the index of the row.
    EXPECT_EQ(Ask(), test.answer) << &test - cases;
    // A message without a question raises only for a broken schema, so none of these rows may make
    // it raise.
    EXPECT_NO_THROW(dialog_.ShowDialog(MessageType::kStop, u"", u""));
  }
}

TEST_F(Dialog, SendsNothingThatBreaksTheSchema) {
  // The same error shows in two ways: the question swallows it and returns kNone, the plain
  // message passes it on to the caller.
  EXPECT_EQ(Ask(MessageType::kExclamation), MessageAnswer::kNone);
  EXPECT_THROW(dialog_.ShowDialog(MessageType::kExclamation, u"", u""), CBaseException);
  EXPECT_EQ(frame_->asked, u"");
}

TEST_F(Dialog, IsAnErrorMessageInAFrameWithoutDialogs) {
  container_ = MakeSilent<IFdtContainer>();
  // Only the text ends up among the error messages; the title is lost.
  dialog_.ShowDialog(MessageType::kStop, u"title", u"text");
  EXPECT_EQ(errors_, std::vector<std::u16string>{u"text"});
}

TEST_F(Dialog, OpensOnceForEachTextUntilTheUserHasAnswered) {
  std::atomic<int> count = 0;
  // is_open resets itself, so each wait uses up the opening of one dialog. answer stays set, so
  // dialogs opened after it return at once.
  Event is_open(Event::Reset::kAutomatic), answer(Event::Reset::kManual), is_unused(Event::Reset::kManual);
  frame_->meanwhile = [&] {
    ++count;
    is_open.Set();
    Wait::For(answer, Clock::kForever);
  };
  {
    // The deleter runs when the last copy of this pointer is gone, including those held by the
    // threads of ShowMessage. Waiting for it at the end keeps the events and the fixture alive for
    // as long as a thread can use them.
    const CUserDialog dialog(std::shared_ptr<IFrameAccess>(this, [&](auto*) { is_unused.Set(); }));
    const auto show = [&dialog](std::u16string_view text) {
      // Each message goes through a fresh copy that dies at once, so the test also shows that
      // copies share the open texts and that a message outlives its dialog object.
      CUserDialog(dialog).ShowMessage(MessageType::kStop, u"", text);
    };
    show(u"one");
    Wait::For(is_open, Clock::kForever);
    // Only "other" opens a dialog here, as "one" is still waiting for its answer. That makes two
    // in all.
    for (const auto* text : {u"one", u"other", u"one"}) show(text);
    Wait::For(is_open, Clock::kForever);
    EXPECT_EQ(count, 2);
    // Both dialogs now end, but the moment when "one" is forgotten isn't known. The loop therefore
    // repeats the message until a new dialog reports that it is open.
    answer.Set();
    while (!Wait::For(is_open, Clock::milliseconds(1))) show(u"one");
  }
  Wait::For(is_unused, Clock::kForever);  // all threads have ended
}

// Each digit stands for a state, from kUp to kZombie.
TEST(FrameCalls, FollowTheStateOfTheDtmSinceFdt1_2_1) {
  const std::tuple<FrameCall, const char16_t*, const char*> cases[] = {
      {FrameCall::kGetXMLSchemaPath, u"IFdtContainer::GetXMLSchemaPath", "001111111010"},
      {FrameCall::kPreparedToRelease, u"IDtmEvents::OnPreparedToRelease", "000000000001"},
      {FrameCall::kUploadFinished, u"IDtmEvents::OnUploadFinished", "000000010000"},
      {FrameCall::kDialog, u"IFdtDialog", "000011111010"},
      {FrameCall::kTopology, u"IFdtTopology", "000001111010"},
  };
  for (const auto& [call, name, allowed] : cases) {
    EXPECT_EQ(GetConditionName(call), name);
    std::string states;
    // Goes through all states in the order of the enumeration. For kPreparedToRelease this gives
    // eleven zeros and then a 1, as only kZombie allows it.
    for (int state = 0; state <= static_cast<int>(DtmState::kZombie); ++state) {
      states += VerifyOutgoingCondition(FdtVersion::k1_2_1, call, static_cast<DtmState>(state)) ? '1' : '0';
      EXPECT_TRUE(VerifyOutgoingCondition(FdtVersion::k1_2, call, static_cast<DtmState>(state)));
    }
    EXPECT_EQ(states, allowed) << ToUtf8(name);
  }
}

}  // namespace dtm
