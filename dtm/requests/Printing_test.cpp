#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "foundation/documents/XMLLoader.h"

namespace dtm {

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Counts what reaches a device, request by request.
class WatchedDevice : public IHartDevice {
 public:
  explicit WatchedDevice(IHartDevice& device) : device_(device) {}

  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    ++requests[{command, {data.begin(), data.end()}}];
    if (on_request) on_request(command);
    return device_.Exchange(command, data);
  }

  std::map<std::pair<std::uint16_t, std::vector<std::uint8_t>>, int> requests;
  std::function<void(std::uint16_t command)> on_request;

 private:
  IHartDevice& device_;
};

class Printing : public DtmTest {
 protected:
  Printing() { BringIntoService(channel_); }
  ~Printing() override { EndDtm(); }

  std::u16string Print(std::int32_t function) {
    const Bstr call(MakeFunctionCall(function));
    Bstr text;
    EXPECT_EQ(dtm_->GetDocumentation(call.Get(), text.Out()), S_OK);
    return std::u16string(text.View());
  }
  // Returns a value of a document, such as "40.00 % LEL".
  static std::string Find(const std::u16string& document, std::u16string_view name = u"Sensor 1 alarm setpoint") {
    if (document.empty()) return "no document";
    const auto found = GetXMLLoader().LoadFromString(document).SelectAllWith(u"//DocumentVariable", u"fdt:name", name);
    if (found.empty()) return "not there";
    const auto status = found[0].Attribute(u"fdt:statusFlag");
    return status ? ToUtf8(*status)
                  : ToUtf8(*found[0].Attribute(u"fdt:display") + u" " + found[0].Select(u"fdt:Unit//@name").Text());
  }
  std::vector<std::string> TakeMessages() {
    dtm_->FinishEvents();
    auto lines = frame_->TakeLines();
    std::erase_if(
        lines, [](const auto& line) { return !line.starts_with("OnErrorMessage") && !line.starts_with("UserDialog"); });
    return lines;
  }

  WatchedDevice device_{detector_};
  const ComPtr<CommunicationChannel> channel_ = MakeCom<CommunicationChannel>(device_);
};

}  // namespace

TEST_F(Printing, ReadsEachValueOnceAndInTheUnitThatItShows) {
  Print(kOnlineFunction);  // connects
  device_.requests.clear();
  Clock::SetSpeed(1000);  // readings move from one request to the next
  const auto document = Print(kOnlineFunction);
  Clock::SetSpeed(1);
  for (const auto& [request, count] : device_.requests) {
    // At this speed, the device is asked more than once who it is, and whether its sensors measure.
    if (request.first == 0 || request.first == 158) continue;
    const bool tells_units = request.first == 1 || request.first == 3;  // which are looked at again in the end
    EXPECT_EQ(count, tells_units ? 2 : 1) << request.first;
  }
  EXPECT_THAT(ToUtf8(document), HasSubstr("<DocumentVariables fdt:name=\"GD-4711\">")) << "the tag that it told";
  std::set<std::u16string> readings;
  for (const auto& variable :
       GetXMLLoader().LoadFromString(document).SelectAllWith(u"//DocumentVariable", u"fdt:name", u"Sensor 1 reading")) {
    readings.insert(*variable.Attribute(u"fdt:display"));
  }
  EXPECT_EQ(readings.size(), 1u);

  constexpr std::uint16_t kReadSetpoint = 131;
  device_.on_request = [&](std::uint16_t command) {
    if (command != kReadSetpoint) return;
    device_.on_request = nullptr;
    detector_.ChangeUnit();
  };
  EXPECT_EQ(Find(Print(kOnlineFunction)), "2.00 %");
}

TEST_F(Printing, ShowsTheDataSetWithoutTheDetector) {
  EXPECT_TRUE(DtmInstance(dtm_, frame_).SetParameters(u"PUMP 7", u"5"));
  channel_->SetAnswers(CommunicationChannel::Answers::kNever);
  Push([](CDTMCoreImpl& core) { core.GetDeviceModel().GetCommunicationService().ReadParameter(ids::tag); });
  Wait::For(channel_->Unanswered(), kLongTime, Pump::kMessages);
  EXPECT_THAT(ToUtf8(Print(kOfflineFunction)), HasSubstr("<DocumentVariables fdt:name=\"PUMP 7\">"));
  EXPECT_FALSE(Wait::For(channel_->Unanswered(), {})) << "nothing else was asked";
  EXPECT_THAT(TakeMessages(), IsEmpty());
}

TEST_F(Printing, ReadsTheDetectorBeforeAndSaysOnceWhatItDidNotTell) {
  EXPECT_EQ(Find(Print(kOnlineFunction)), "40.00 % LEL");
  detector_.ChangeUnit();
  EXPECT_EQ(Find(Print(kOnlineFunction)), "2.00 %");
  EXPECT_THAT(TakeMessages(), IsEmpty());

  detector_.SetGone(true);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "invalid");
  EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("Not all values could be read")));
  for (int i = 0; i < 2; ++i) {
    channel_->LoseConnection();
    EXPECT_EQ(Find(Print(kOnlineFunction)), "invalid");
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("There is no connection to the device")));
  }
  detector_.SetGone(false);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "2.00 %");
}

// The connection ends in the middle, twice or each time. Two new ones are enough for the frame, which waits. Each may
// lead to another device, or to other settings: so all is read again.
TEST_F(Printing, GoesOnOverANewConnection) {
  constexpr std::uint16_t kReadGasTable = 135, kReadLimits = 155;
  const std::vector<std::uint8_t> sensor_1 = {0};
  const struct {
    int ends;
    std::string setpoint, table;
    std::size_t messages;
  } cases[] = {{2, "40.00 % LEL", "Gas table 3 ", 0}, {99, "invalid", "invalid", 1}};
  Print(kOnlineFunction);  // connects
  for (const auto& test : cases) {
    SCOPED_TRACE(test.ends);
    device_.requests.clear();
    device_.on_request = [&, left = test.ends](std::uint16_t command) mutable {
      if (command == kReadLimits && left-- > 0) channel_->LoseConnection();
    };
    const auto document = Print(kOnlineFunction);
    EXPECT_EQ(Find(document), test.setpoint);
    EXPECT_EQ(Find(document, u"Sensor 1 gas table"), test.table);
    EXPECT_EQ((device_.requests[{kReadGasTable, sensor_1}]), 3);
    EXPECT_EQ((device_.requests[{kReadLimits, sensor_1}]), 3);
    EXPECT_EQ(TakeMessages().size(), test.messages);
  }
}

TEST_F(Printing, TellsOfAnAlarmAtTheReadings) {
  EXPECT_THAT(ToUtf8(Print(kOnlineFunction)), Not(HasSubstr("reports an alarm")));
  detector_.SetGasPresent(true);
  const auto document = Print(kOnlineFunction);
  EXPECT_EQ(Find(document, u"Sensor 1 reading"), "warning");
  EXPECT_THAT(ToUtf8(document), HasSubstr("fdt:display=\"75.00 % LEL (The detector reports an alarm"));
}

TEST_F(Printing, ShowsTheReadingsOfADetectorThatStaysBusy) {
  Clock::SetSpeed(1000);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "40.00 % LEL");
  Clock::Sleep(std::chrono::minutes(1));
  detector_.SetBusy(1'000'000);
  for (int i = 0; i < 2; ++i) {
    const auto document = Print(kOnlineFunction);
    EXPECT_THAT(Find(document, u"Sensor 1 reading"), HasSubstr("% LEL"));
    EXPECT_THAT(Find(document, u"Sensor 2 reading"), HasSubstr("ppm"));
    EXPECT_EQ(Find(document), "invalid");
    EXPECT_THAT(TakeMessages(), Contains(HasSubstr("Not all values could be read")));
  }
  Clock::SetSpeed(1);
}

TEST_F(Printing, WaitsForNoSilentChannel) {
  Clock::SetSpeed(1000);
  for (const bool is_first : {true, false}) {
    channel_->SetAnswers(CommunicationChannel::Answers::kNever);
    if (!is_first) {
      Push([](CDTMCoreImpl& core) { core.GetDeviceModel().GetCommunicationService().ReadParameter(ids::tag); });
      Wait::For(channel_->Unanswered(), Clock::kForever, Pump::kMessages);
    }
    EXPECT_EQ(Find(Print(kOnlineFunction)), "no document");
    EXPECT_THAT(TakeMessages(), Contains(HasSubstr("The printout could not be made")));
  }
  channel_->SetAnswers(CommunicationChannel::Answers::kLater);
  Event is_free(Event::Reset::kManual);
  Push([&](auto&) { is_free.Set(); });
  Wait::For(is_free, Clock::kForever, Pump::kMessages);
  Clock::SetSpeed(1);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "40.00 % LEL") << "the worker goes on";
}

// A single answer is missing for so long that the frame gets its error instead of the printout.
TEST_F(Printing, ReadsNothingMoreWhenItIsGivenUp) {
  constexpr std::uint16_t kReadLimits = 155;
  // The channel may still wait for it when all is over.
  const auto may_answer = std::make_shared<Event>(Event::Reset::kManual);
  device_.on_request = [may_answer](std::uint16_t command) {
    if (command == kReadLimits) Wait::For(*may_answer, Clock::kForever);
  };
  channel_->SetAnswers(CommunicationChannel::Answers::kLater);
  Clock::SetSpeed(100);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "no document");
  device_.requests.clear();
  may_answer->Set();
  FinishTransfers();
  EXPECT_THAT(device_.requests, IsEmpty());
  EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("The printout could not be made")));
  Clock::SetSpeed(1);
}

// The frame asks again while it waits for a printout, and in an event.
TEST_F(Printing, AnswersEachCallForItself) {
  std::vector<std::string> inner;
  const auto ask_again = [&] {
    for (const auto function : {kOnlineFunction, kOfflineFunction, kAboutFunction})
      inner.push_back(Find(Print(function)));
  };
  Apartment::Current()->Post(ask_again);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "40.00 % LEL");
  EXPECT_THAT(std::exchange(inner, {}), ElementsAre("40.00 % LEL", "not there", "no document"));

  frame_->Set("OnProgress", {.meanwhile = [&] {
                frame_->Set("OnProgress", {});
                ask_again();
              }});
  EXPECT_EQ(Find(Print(kOnlineFunction)), "40.00 % LEL");
  EXPECT_THAT(std::exchange(inner, {}), ElementsAre("40.00 % LEL", "not there", "no document"));

  // The frame saves, which holds up neither an upload nor the printout after it.
  frame_->Set("SaveRequest", {.meanwhile = [&] {
                frame_->Set("SaveRequest", {});
                VARIANT_BOOL accepted = VARIANT_FALSE;
                dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted);
                Event done(Event::Reset::kManual);
                Apartment::Current()->Post([&] {
                  ask_again();
                  done.Set();
                });
                Wait::For(done, kLongTime, Pump::kMessages);
              }});
  EXPECT_TRUE(DtmInstance(dtm_, frame_).SetParameters(u"PUMP 7", u"5"));
  EXPECT_THAT(inner, ElementsAre("40.00 % LEL", "not there", "no document"));
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished 1 yes"));
}

TEST_F(Printing, GivesTheFrameWhatAControlHasRegistered) {
  const auto give = [&](std::int32_t ui_type, std::u16string_view text) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(dtm_->ManageEditSession(ui_type, 9, Bstr(text).Get(), &accepted), S_OK);
    EXPECT_EQ(accepted, VARIANT_TRUE);
  };
  const auto own = Print(kOfflineFunction);
  give(1, u"<UserDocumentation functionId=''/>");
  give(2, u"<UserDocumentation functionId='2'><DocumentationData>online</DocumentationData></UserDocumentation>");
  EXPECT_EQ(Print(kOfflineFunction), own);
  give(1, u"<UserDocumentation functionId='2'><DocumentationData>&lt;FDT/></DocumentationData></UserDocumentation>");
  EXPECT_EQ(Print(kOfflineFunction), u"<FDT/>");
}

TEST_F(Printing, IsNotPossibleWhileAMethodRuns) {
  constexpr MethodId kCalibration = 20000;
  const auto control = MakeCom<Listener>();
  dtm_->GetCore()->GetUIManager().RegisterControl(u"Online", u"1", control.Get());
  Push([](CDTMCoreImpl& core) { core.GetDeviceModel().GetMethods().StartMethod(kCalibration, u"Online"); });
  control->WaitFor("5000");
  for (const auto function : {kOfflineFunction, kOnlineFunction}) {
    EXPECT_EQ(Find(Print(function)), "no document");
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("while a method of the device runs")));
  }
}

// A transfer takes a minute, and others may follow it.
TEST_F(Printing, WaitsForNoTransfer) {
  Event go_on(Event::Reset::kManual);
  Occupy(go_on);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "no document");
  EXPECT_NE(Find(Print(kOfflineFunction)), "no document");
  go_on.Set();
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished 1 yes"));
  EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("can't be printed during a transfer")));

  // A transfer that comes while the printout is made waits for it.
  device_.on_request = [&, own = Apartment::Current()](std::uint16_t) {
    own->Post([&] { dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted); });
    device_.on_request = nullptr;
  };
  Clock::SetSpeed(20);
  detector_.SetLinkSpeed(9600);
  EXPECT_EQ(Find(Print(kOnlineFunction)), "40.00 % LEL");
  Clock::SetSpeed(1);
  detector_.SetLinkSpeed(0);
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished 1 yes"));
}

// The user of the method could not answer as long as the frame waits for the printout.
TEST_F(Printing, DoesNotWaitForAMethodThatBeginsJustBefore) {
  const auto control = MakeCom<Listener>();
  dtm_->GetCore()->GetUIManager().RegisterControl(u"Online", u"1", control.Get());
  Event is_next(Event::Reset::kManual), may_begin(Event::Reset::kManual);
  Push([&](CDTMCoreImpl& core) {
    is_next.Set();
    Wait::For(may_begin, Clock::kForever);
    core.GetDeviceModel().GetMethods().StartMethod(20000, u"Online");
  });
  Wait::For(is_next, Clock::kForever, Pump::kMessages);
  Apartment::Current()->Post([&] { may_begin.Set(); });
  EXPECT_EQ(Find(Print(kOnlineFunction)), "no document");
  EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("while a method of the device runs")));
}

}  // namespace dtm
