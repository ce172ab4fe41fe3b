#include <gmock/gmock.h>
#include <set>

#include "DeviceModel/HARTDeviceModel.h"
#include "DeviceModel/parameters/ParameterFactory.h"
#include "DtmSpecific/DetectorDescription.h"
#include "DtmSpecific/ParameterIds.h"
#include "foundation/LanguageSupport.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/DtmStandIn.h"
#include "frame/SimulatedDetector.h"
#include "platform/Format.h"
#include "platform/System.h"

namespace dtm {

using testing::_;
using testing::AnyOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

constexpr ParameterId kGasValue = 8, kSetpoint = 51, kOtherSetpoint = 53;
constexpr CCommandIdentifier kIdentity{0, 0};

// Listens on the link to the detector, and can change what comes back.
class Line : public IHartDevice {
 public:
  // The request is noted before the detector gets it, so `change` can look at requests.back() to
  // learn which command it is answering. A test that calls detector.Exchange directly goes around
  // both the notes and `change`, and so plays another system on the link.
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    requests.push_back(std::to_string(command) + ":" + ToUtf8(CConversions::ByteArrayToString(data)));
    auto answer = detector.Exchange(command, data);
    if (answer && change) change(*answer);
    return answer;
  }

  SimulatedDetector detector;
  std::vector<std::string> requests;
  std::function<void(HartAnswer&)> change;
};

// Is itself the receiver of the methods that parameters start before and after a transfer, once a
// test passes `this` to SetOperations.
class DeviceModel : public testing::Test, protected IOperations {
 protected:
  bool StartMethod(MethodId method, std::u16string_view) override {
    methods_.push_back(method);
    // Method 99 stands for one that fails. The others succeed.
    return method != 99;
  }

  DeviceModel() {
    // The tests compare error texts, so the language file has to be loaded before any of them is
    // raised.
    GetLanguageSupport().SetLanguageFromFile(GetModuleDirectory(&living_objects) / "NLS/Language.xml", u"1033", false);
    dtm_.TakeEvents();
  }

  ~DeviceModel() override {
    // Both settings belong to the program and not to the fixture. Left as they are, a fast clock
    // would carry over into the next test.
    Clock::SetSpeed(1);
    GetLanguageSupport().Clear();
  }

  // Identifies the detector and then drops the events and requests that this caused. It leaves
  // line_.change and the values in place, so a test can call it again later just to have the
  // detector's count of changes looked at.
  CHARTDeviceModel& Model() {
    model_.GetIdentificationService()->IsExpectedDeviceTypeConnected();
    dtm_.TakeEvents();
    line_.requests.clear();
    return model_;
  }
  CPrimitiveParameter& Parameter(ParameterId id) {
    return model_.GetParameters().GetVirtualMemory(kOnlineImage)->GetPrimitiveParameter(id);
  }
  // Writes what a user types.
  CParameterResult Write(ParameterId id, std::u16string_view text, bool read_dependents = false) {
    // The text is parsed as an entry of this parameter first, and the service gets the resulting
    // value.
    return model_.GetCommunicationService().WriteParameter(id, Parameter(id).ReadEntry(text).value, read_dependents);
  }
  // The code and text of the error that the operation raises.
  template <typename Operation>
  std::string Failure(Operation operation) {
    // Other exceptions pass through and fail the test, so "none" means that the operation really
    // came to its end.
    try {
      operation();
    } catch (const CBaseException& error) {
      return std::to_string(error.GetCode()) + " " + ToUtf8(error.GetErrorText());
    }
    return "none";
  }
  std::vector<std::string> EventsWith(std::string_view start) {
    auto events = dtm_.TakeEvents();
    std::erase_if(events, [&](const auto& event) { return !event.starts_with(start); });
    return events;
  }

  // How many requests of a command were sent.
  std::ptrdiff_t CountOf(std::string_view command) const {
    // The colon belongs into `command`: "1:" counts command 1, while "1" would count 131 and 136
    // as well.
    return std::ranges::count_if(line_.requests, [&](const auto& request) { return request.starts_with(command); });
  }

  LogCapture log_{kLogInfo};
  Line line_;
  DtmStandIn dtm_{line_};
  CHARTDeviceModel model_{GetDetectorDescription(), dtm_.Interfaces(), u"Offline", u"Online"};
  std::vector<MethodId> methods_;
};

}  // namespace

TEST_F(DeviceModel, StartsInOrder) {
  EXPECT_THAT(
      log_.Take(),
      ElementsAre("3 Device Model Logger created.", "3 Initializing Device Model!",
                  "3 Diagnosis Parameters are up and running!", "3 Configuration Parameters are up and running!",
                  "3 Communication is up and running!", "3 Identification Service is up and running!",
                  "3 FDT Services are up and running!", "3 Method Layer is up and ready!",
                  "3 UI Service is up and running!", "3 Device Model is up and running!"));
  auto& parameters = model_.GetParameters();
  EXPECT_TRUE(parameters.GetVirtualMemory(kOnlineImage)->IsOnline());
  EXPECT_EQ(parameters.GetVirtualMemory(kOnlineImage)->GetRegisteredIds(),
            parameters.GetVirtualMemory(kOfflineImage)->GetRegisteredIds());
  // The initial type of the analog outputs decides which of their values show.
  EXPECT_NE(Parameter(153).IsVisible(), Parameter(158).IsVisible());
}

TEST_F(DeviceModel, FailsToStartWithoutAllItsParameters) {
  // The rule refers to a parameter 99999, which the otherwise empty table does not define. The
  // constructor has to throw, and the frame has to hear of it in one event.
  constexpr VisibilityRule kRule[] = {{7, 99999, 1}};
  const ParameterTable parameters{.visibility = kRule};
  const auto& detector = GetDetectorDescription();
  const DeviceDescription broken{parameters, detector.commands, detector.selector, detector.identities, {}, {}};
  EXPECT_THAT(Failure([&] { CHARTDeviceModel(broken, dtm_.Interfaces(), u"", u""); }), StartsWith("512 "));
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre(StartsWith("error: ")));
}

TEST_F(DeviceModel, ReadsAValue) {
  Model().GetCommunicationService().ReadParameter(kGasValue);
  EXPECT_NE(Parameter(kGasValue).GetEngineeringValue(), u"0.00");
  const auto events = dtm_.TakeEvents();
  EXPECT_EQ(events.front(), "all 1 <DTMInfo isCommunicating='1' />");
  EXPECT_THAT(events, Contains("Online 100 8"));
  // The end of communicating is told before the response code, which is why it stands last but
  // one.
  EXPECT_EQ(events[events.size() - 2], "all 1 <DTMInfo isCommunicating='0' />");
  EXPECT_THAT(events.back(), AllOf(StartsWith("all 551 "), HasSubstr("responseCode=\"0\"")));
}

TEST_F(DeviceModel, KnowsNoSettingAfterAReset) {
  auto& service = Model().GetCommunicationService();
  // Two different commands reset the detector. After either of them, a setpoint read before may be
  // wrong.
  for (const CCommandIdentifier& reset : {CCommandIdentifier{42, 0}, CCommandIdentifier{179, 1}}) {
    service.ReadParameter(kSetpoint);
    EXPECT_TRUE(Parameter(kSetpoint).IsUpToDate());
    model_.GetCommandService().ExecuteCommand(reset);
    EXPECT_FALSE(Parameter(kSetpoint).IsUpToDate()) << reset.command;
  }
}

TEST_F(DeviceModel, WritesAValueAndReadsWhatDependsOnIt) {
  auto& service = Model().GetCommunicationService();
  service.ReadParameter(kSetpoint);
  Parameter(kSetpoint).AddDependent(Parameter(kOtherSetpoint));
  Parameter(kSetpoint).SetActions({.pre_read = 1, .post_read = 2, .pre_write = 3, .post_write = 4});
  service.SetOperations(this);
  line_.requests.clear();
  dtm_.TakeEvents();
  // The write runs the actions 3 and 4 and causes three requests: the unit, the write itself and
  // the reading of the dependent setpoint.
  EXPECT_TRUE(Write(kSetpoint, u"12.5", true).IsDone());
  EXPECT_THAT(methods_, ElementsAre(3, 4));
  EXPECT_THAT(line_.requests, ElementsAre("1:", StartsWith("136:"), StartsWith("131:")))
      << "units do not change with it";
  EXPECT_THAT(EventsWith("modified"), ElementsAre("modified in device"));

  std::u16string message;
  // Edits the image without sending anything. The reading that follows has to replace the 1 by the
  // 12.50 that the detector holds, and to run the actions for reading, 1 and 2.
  Parameter(kSetpoint).SetFromEngineeringValue(u"1", message);
  methods_.clear();
  service.ReadParameter(kSetpoint);
  EXPECT_THAT(methods_, ElementsAre(1, 2));
  EXPECT_EQ(Parameter(kSetpoint).GetEngineeringValue(), u"12.50");
}

// The zone stands in the upper two bits, the relays in the bits 2 and 0. Nobody knows what the others mean.
TEST_F(DeviceModel, AnEditOfARelayChangesNoOtherBit) {
  Model();
  const struct {
    std::uint8_t held;
    ParameterId parameter;
    const char16_t* entry;
    const char* request;
  } cases[] = {{0x41, ids::VAR_relayNormal_2, u"1", "171:0045"}, {0x43, ids::VAR_relayNormal_2, u"1", "171:0047"},
               {0x6D, ids::VAR_relayNormal_1, u"0", "171:006C"}, {0x51, ids::VAR_relayZone, u"2", "171:0091"},
               {0x3A, ids::VAR_relayNormal_1, u"1", "171:003B"}, {0xBF, ids::VAR_relayZone, u"0", "171:003F"}};
  for (const auto& [held, parameter, entry, request] : cases) {
    // Puts the byte into the detector behind the model's back. The model therefore has to read it
    // with command 146 before it writes: held 0x43 with relay 2 switched on must become 0x47, and
    // 0xBF with zone 0 must become 0x3F.
    line_.detector.Exchange(171, std::array<std::uint8_t, 2>{0, held});
    line_.requests.clear();
    EXPECT_TRUE(Write(parameter, entry).IsDone());
    EXPECT_THAT(line_.requests, ElementsAre("146:", request));
  }
}

TEST_F(DeviceModel, AFailingActionIsAnError) {
  auto& service = Model().GetCommunicationService();
  service.SetOperations(this);
  // An action that fails before the reading and one that fails after it have the same result: an
  // exception and a single error event.
  for (const auto& actions : {ParameterActions{.pre_read = 99}, ParameterActions{.post_read = 99}}) {
    Parameter(kGasValue).SetActions(actions);
    EXPECT_EQ(Failure([&] { service.ReadParameter(kGasValue); }), "512 Error executing action");
    EXPECT_THAT(EventsWith("error"), ElementsAre(_));
  }
}

TEST_F(DeviceModel, AsksABusyDeviceTwelveTimes) {
  auto& service = Model().GetCommunicationService();
  // The waits between the attempts run on this clock, so the test does not take their real time.
  // 1000 busy answers are more than the model asks for.
  Clock::SetSpeed(1000);
  line_.detector.SetBusy(1000);
  EXPECT_EQ(Failure([&] { service.ReadParameter(kSetpoint); }), "none");
  EXPECT_EQ(CountOf("131:"), 12);
  // Twelve refusals make one message and no exception.
  EXPECT_THAT(EventsWith("error"), ElementsAre(_));
  service.ReadParameter(kSetpoint, {.shows_messages = false, .waits_while_busy = false});
  EXPECT_EQ(CountOf("131:"), 13) << "who asks again does not wait";

  // Only the last answer counts, and it counts once.
  line_.detector.SetBusy(2);
  // Two busy answers and then the accepted one make three requests, but the frame is told of one
  // response.
  Write(kSetpoint, u"21");
  Clock::SetSpeed(1);
  EXPECT_EQ(CountOf("136:"), 3);
  const auto events = dtm_.TakeEvents();
  EXPECT_THAT(events, Contains("modified in device"));
  EXPECT_THAT(events, Contains(HasSubstr("commandNumber=\"136\"")).Times(1));
}

// The link is slow: a value that the detector does not tell is not asked for with each reading.
TEST_F(DeviceModel, SeldomAsksAgainForASwitchThatTheDetectorDoesNotTell) {
  auto& communication = Model().GetCommunicationService();
  const auto read = [&] {
    line_.requests.clear();
    // Five readings of one sensor. Their answer covers both sensors, so the switch of each is
    // needed, and command 161 goes out once for each switch that is not known.
    for (int reading = 0; reading < 5; ++reading) {
      communication.ReadParameter(ids::VAR_sensorValue_1, {.shows_messages = false, .insists = false});
    }
    return CountOf("161:");
  };
  EXPECT_EQ(read(), 2) << "one answer brings both readings";
  // A damaged answer says nothing about the switch, so the model asks again with each reading: 2
  // sensors times 5 readings are 10 requests.
  line_.change = [&](HartAnswer& answer) {
    if (line_.requests.back().starts_with("161:")) answer.data.pop_back();
  };
  // Makes the switches unknown again. Without this, the values from the first part would still
  // count and no request would be sent.
  model_.GetParameters().GetVirtualMemory(kOnlineImage)->InvalidateSettings();
  EXPECT_EQ(read(), 10) << "once for each sensor and reading";
  // Response code 64 says that the command is not implemented. That is a definite answer, so one
  // request for each sensor is enough.
  line_.change = [&](HartAnswer& answer) {
    if (line_.requests.back().starts_with("161:")) answer = {64, 0, {}};
  };
  model_.GetParameters().GetVirtualMemory(kOnlineImage)->InvalidateSettings();
  EXPECT_EQ(read(), 2);
}

TEST_F(DeviceModel, GoesOnAfterEveryFailure) {
  auto& service = Model().GetCommunicationService();
  const auto read = [&] { return Failure([&] { service.ReadParameter(kGasValue); }); };

  line_.change = [](HartAnswer& answer) { answer.data.pop_back(); };
  EXPECT_EQ(read(), "555 The communication data is not valid");
  EXPECT_FALSE(Parameter(kGasValue).IsUpToDate());
  line_.change = nullptr;
  EXPECT_EQ(read(), "none");
  EXPECT_TRUE(Parameter(kGasValue).IsUpToDate());

  line_.detector.SetGone(true);
  EXPECT_THAT(read(), StartsWith("563 "));
  // These are the events of all the readings so far. Each beginning of communication needs its
  // end, also when the reading failed, or the frame would show the DTM as busy for good.
  const auto events = dtm_.TakeEvents();
  EXPECT_EQ(std::ranges::count_if(events, [](const auto& event) { return event.starts_with("error: "); }), 4);
  EXPECT_EQ(std::ranges::count(events, "all 1 <DTMInfo isCommunicating='0' />"),
            std::ranges::count(events, "all 1 <DTMInfo isCommunicating='1' />"));
  line_.detector.SetGone(false);
  dtm_.Channel().LoseConnection();
  EXPECT_EQ(read(), "none") << "it connects again";

  line_.detector.SetWriteProtected(true);
  dtm_.TakeEvents();
  // A refused write raises no exception. The remark in the result carries the reason, and no event
  // may claim a change in the device.
  EXPECT_NE(Write(kSetpoint, u"21").remark, u"") << "tells the user why";
  EXPECT_THAT(dtm_.TakeEvents(), Not(Contains("modified in device")));
}

TEST_F(DeviceModel, EndsCommunicatingWhenARequestCantBeBuilt) {
  // Without parameters, no request can carry them.
  CParameters parameters;
  CCommonServices services;
  // An image without a single parameter, entered as the online one. Assembling command 18 then
  // fails after the beginning of communication was told and before anything is sent, and the end
  // still has to be told before the error.
  CVirtualMemory empty(services, u"", true);
  parameters.AddVirtualMemory(empty, kOnlineImage);
  const auto interfaces = dtm_.Interfaces();
  CHARTIdentificationService identification(interfaces, parameters, GetDetectorDescription());
  identification.IsExpectedDeviceTypeConnected();
  dtm_.TakeEvents();
  CHARTCommunicationService commands(interfaces, services, parameters, GetDetectorDescription(), &identification);
  EXPECT_ANY_THROW(commands.ExecuteCommand({18, 0}));
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre("all 1 <DTMInfo isCommunicating='1' />",
                                             "all 1 <DTMInfo isCommunicating='0' />", StartsWith("error: ")));
}

TEST_F(DeviceModel, SendsLargeCommandNumbersInTheirExpandedForm) {
  auto& commands = Model().GetCommandService();
  // 1280 is 0x0500 and does not fit into one byte. It goes out as command 31 with the number in
  // the first two bytes of the data.
  commands.SendCommand({1280, 0});
  commands.ExecuteCommand({1280, 0});
  EXPECT_THAT(line_.requests, ElementsAre("31:0500", "31:0500"));
}

// During an alarm, the device always reports more status, but the readings need the link.
TEST_F(DeviceModel, ReadsTheAdditionalStatusNowAndThen) {
  auto& commands = Model().GetCommandService();
  // 0x10 is the bit of the device status that announces more status, and it is set in all answers
  // from here on.
  line_.change = [](HartAnswer& answer) { answer.device_status |= 0x10; };
  // The clock almost stands still, so the three commands fall into one interval and command 48
  // goes out after the first of them alone.
  Clock::SetSpeed(0.001);
  for (int i = 0; i < 3; ++i) commands.ExecuteCommand(kIdentity);
  EXPECT_THAT(line_.requests, ElementsAre("0:", "48:", "0:", "0:"));
  Clock::SetSpeed(100);
  // Two seconds on the fast clock are over at once and end the interval, so the next answer leads
  // to command 48 again.
  Clock::Sleep(std::chrono::seconds(2));
  Clock::SetSpeed(0.001);
  line_.requests.clear();
  commands.ExecuteCommand(kIdentity);
  EXPECT_THAT(line_.requests, ElementsAre("0:", "48:"));
  line_.requests.clear();
  commands.SetAdditionalStatus(false);
  commands.ExecuteCommand(kIdentity);
  EXPECT_THAT(line_.requests, ElementsAre("0:"));
}

// Nobody may have a view open that shows readings.
TEST_F(DeviceModel, TellsOfAnAlarmWithAnyAnswer) {
  auto& commands = Model().GetCommandService();
  auto& identification = *model_.GetIdentificationService();
  const auto take_news = [this] { return EventsWith("all 1 <DTMInfo alarm="); };
  const auto comes = ElementsAre(HasSubstr("The detector reports an alarm"));
  const auto goes = ElementsAre(HasSubstr("alarm=\"\""));
  CCommonServices services;
  CWorkingImage own(GetDetectorDescription().parameters, services, u"Own", true);
  // Three ways to an answer: the identification, a command into the online image, and a command
  // into an image of the caller's own. The alarm has to be noticed on the last way, too, although
  // the online image does not get that answer.
  const std::function<void()> requests[] = {
      [&] { identification.IsExpectedDeviceTypeConnected(); },
      [&] {
        commands.ExecuteCommand({20, 0});
      },
      [&] {
        commands.ExecuteCommand({20, 0}, model_.GetParameters().Share(own), {});
      },
  };
  for (const auto& ask : requests) {
    for (const bool has_gas : {true, false}) {
      SCOPED_TRACE(std::to_string(&ask - requests) + (has_gas ? " comes" : " goes"));
      line_.detector.SetGasPresent(has_gas);
      Clock::SetSpeed(1000);
      // Lets the interval between two questions for the additional status pass. Otherwise the
      // change of the gas could go unnoticed in this round.
      Clock::Sleep(std::chrono::seconds(5));
      Clock::SetSpeed(1);
      ask();
      if (has_gas) {
        EXPECT_THAT(take_news(), comes);
      } else {
        EXPECT_THAT(take_news(), goes);
      }
    }
  }

  // Loses the connection and has the model forget which detector it was. The news of an alarm
  // stays as it is until the next identification tells something better.
  const auto reconnect = [&] {
    dtm_.Channel().LoseConnection();
    identification.ForgetDevice();
    EXPECT_THAT(take_news(), IsEmpty()) << "nobody knows better";
    identification.IsExpectedDeviceTypeConnected();
    return take_news();
  };
  line_.detector.SetGasPresent(true);
  EXPECT_THAT(reconnect(), comes);
  line_.detector.SetDeviceId(8);
  EXPECT_THAT(reconnect(), IsEmpty()) << "the next one has an alarm, too";
  // This detector is not of the expected type, so the alarm that was shown has to be taken back.
  line_.detector.SetIdentity(1, 2, 3);
  EXPECT_THAT(reconnect(), goes) << "it was another detector's";
}

// Another system may send the additional status back. Then the detector's answers do not say any more that there is
// something to tell.
TEST_F(DeviceModel, TellsOfAnAlarmThatAnotherSystemKnows) {
  auto& commands = Model().GetCommandService();
  for (const bool has_gas : {true, false}) {
    line_.detector.SetGasPresent(has_gas);
    for (int i = 0; i < 3; ++i) {
      Clock::SetSpeed(1000);
      Clock::Sleep(std::chrono::seconds(4));
      Clock::SetSpeed(1);
      commands.ExecuteCommand({20, 0});
      // The inner call fetches the additional status, and the outer one sends the same bytes back.
      // Both go past the model, as they would from another system.
      line_.detector.Exchange(48, line_.detector.Exchange(48, {})->data);
    }
    EXPECT_EQ(model_.GetIdentificationService()->HasAlarm(), has_gas);
    EXPECT_EQ(EventsWith("all 1 <DTMInfo alarm=").size(), 1U) << "told once";
  }
}

TEST_F(DeviceModel, TellsResponseCodes) {
  auto& commands = Model().GetCommandService();
  const auto execute = [&](std::uint8_t code) {
    // The lambda is kept in line_.change beyond this call, so it takes `code` by value.
    line_.change = [=](HartAnswer& answer) { answer.response_code = code; };
    commands.ExecuteCommand(kIdentity);
    auto events = dtm_.TakeEvents();
    std::erase_if(events,
                  [](const auto& event) { return !event.starts_with("all 55") && !event.starts_with("dialog"); });
    return events;
  };
  // Keeps command 48 out of the way, so that the events belong to the identity command alone.
  commands.SetAdditionalStatus(false);
  execute(0);
  const std::uint8_t malfunction = 0x80;
  model_.GetParameters().GetVirtualMemory(kOnlineImage)->WriteRaw(kDeviceStatus, {&malfunction, 1});
  // 0x98 is 152 and has the highest bit set, which marks a communication error. The frame gets it
  // as event 550, and the status that came with it must not replace the 0x80 written above.
  EXPECT_THAT(execute(0x98), ElementsAre("all 550 152"));
  EXPECT_EQ(Parameter(kDeviceStatus).GetRawValue()[0], malfunction) << "a damaged telegram does not clear it";
  log_.Take();
  EXPECT_THAT(execute(99), IsEmpty());
  EXPECT_THAT(log_.Take(), Contains(StartsWith("2 Unknown response code received")));
}

TEST_F(DeviceModel, KnowsItsDevice) {
  auto& identification = *Model().GetIdentificationService();
  const std::tuple<int, int, int, bool> cases[] = {
      {227, 115, 1, true}, {227, 46, 1, true}, {227, 46, 2, false}, {227, 115, 0, false}, {226, 115, 1, false}};
  for (const auto& [manufacturer, type, revision, is_expected] : cases) {
    line_.detector.SetIdentity(static_cast<std::uint8_t>(manufacturer), static_cast<std::uint8_t>(type),
                               static_cast<std::uint8_t>(revision));
    EXPECT_EQ(identification.IsExpectedDeviceTypeConnected(), is_expected);
    if (is_expected) continue;
    // The text names the first of the known identities as the expected one, followed by what was
    // found.
    EXPECT_THAT(ToUtf8(identification.GetErrorText()),
                AllOf(HasSubstr("manufacturer 227, device type 115, revision 1."),
                      HasSubstr(ToUtf8(
                          FormatText(u"manufacturer %d, device type %d, revision %d", manufacturer, type, revision)))));
  }

  Clock::SetSpeed(100);  // a damaged answer is asked for again
  // Four bytes are too few to tell the whole identity. The detector then counts as not recognized.
  line_.change = [](HartAnswer& answer) { answer.data.resize(4); };
  EXPECT_FALSE(identification.IsExpectedDeviceTypeConnected());
  line_.detector.SetGone(true);
  EXPECT_FALSE(identification.IsExpectedDeviceTypeConnected());
  EXPECT_EQ(identification.GetErrorText(), u"There is no connection to the device.");
}

TEST_F(DeviceModel, SendsEachCommandOfAnUploadOnce) {
  auto& model = Model();
  // Holds the handles of all readings until the end of the test. While they live, NeedsRead
  // returns nothing for a second parameter of the same command, so one entry is left for each
  // command.
  std::vector<std::pair<ParameterId, std::shared_ptr<const CCommunicationOptimizer::Reading>>> needed;
  for (const auto id : model.GetDevice().upload) {
    if (auto reading = model.GetCommandService().GetOptimizer().NeedsRead(id))
      needed.emplace_back(id, std::move(reading));
  }
  model.GetCommandService().SetAdditionalStatus(false);
  for (const auto& [id, reading] : needed) model.GetCommunicationService().ReadParameter(id);
  EXPECT_GT(needed.size(), 30u);
  // Only units are asked for again, together with the values that need them.
  std::set<std::string> sent;
  // insert tells whether the request is new. Requests are compared with their data, so one command
  // may go out several times with different selections.
  for (const auto& request : line_.requests) {
    EXPECT_TRUE(sent.insert(request).second || request == "1:" || request == "3:") << request;
  }
  EXPECT_THAT(dtm_.TakeEvents(), Not(Contains(AnyOf(StartsWith("error"), StartsWith("dialog")))));

  // Everything has come except a record of the event log. The record's index is only written, so the record is not
  // asked for by itself.
  std::vector<ParameterId> missing;
  for (const auto id : model.GetDevice().upload) {
    if (model.GetDevice().selector.HasReadCommand(id) && !Parameter(id).WasTold()) missing.push_back(id);
  }
  EXPECT_THAT(missing, ElementsAre(121, 122, 123, 124, 125, 126, 128, 129));
}

TEST_F(DeviceModel, ValuesOfALostDeviceAreNotCurrent) {
  auto& service = Model().GetCommunicationService();
  service.ReadParameter(kSetpoint);
  EXPECT_TRUE(Parameter(kSetpoint).IsUpToDate());
  line_.detector.SetGone(true);  // reading the value's unit comes first, and already fails
  // A failed reading has to take away the mark of the old value as well, not just leave it
  // unrenewed.
  EXPECT_NE(Failure([&] { service.ReadParameter(kSetpoint); }), "none");
  EXPECT_FALSE(Parameter(kSetpoint).IsUpToDate());
}

TEST_F(DeviceModel, WhatACommandChangesIsNotCurrent) {
  const std::tuple<CCommandIdentifier, ParameterId> cases[] = {
      {{191, 0, {{ids::VAR_fullScaleValue_1, {0, 0, 0x48, 0x42}}}}, ids::upperRange_value},
      {{180, 0, {{ids::VAR_swapDelay, {1}}}}, ids::config_change_counter},
      {{144, 0}, ids::VAR_logCounts_warning},
      {{179, 0}, kSetpoint},
      {{42, 0}, ids::VAR_sensorCalMode_1},
  };
  auto& model = Model();
  for (const auto& [command, changed] : cases) {
    model.GetCommunicationService().ReadParameter(changed);
    EXPECT_TRUE(Parameter(changed).IsUpToDate()) << command.command;
    EXPECT_TRUE(model.GetCommandService().ExecuteCommand(command).IsAccepted()) << command.command;
    EXPECT_FALSE(Parameter(changed).IsUpToDate()) << command.command;
  }

  // A view asks for both values again and again.
  for (const auto id : {ids::VAR_sensorCalMode_1, ids::VAR_sensorOperMode_1}) {
    model.GetCommunicationService().ReadParameter(id);
  }
  EXPECT_TRUE(Parameter(ids::VAR_sensorCalMode_1).IsUpToDate());
}

TEST_F(DeviceModel, WhatSomebodyElseMayHaveChangedIsNotCurrent) {
  auto& service = Model().GetCommunicationService();
  service.ReadParameter(kGasValue);
  service.ReadParameter(ids::VAR_swapDelay);
  EXPECT_TRUE(Write(ids::VAR_language, u"2").IsDone());
  // The detector's count has gone up by the write of the language. The model has to recognize that
  // change as its own and keep the delay.
  Model();  // asks for the count of changes
  EXPECT_TRUE(Parameter(ids::VAR_swapDelay).IsUpToDate()) << "this one was made here";
  EXPECT_TRUE(Write(ids::VAR_sensorCalMode_1, u"4").IsDone());  // the detector does not count this write
  service.ReadParameter(kGasValue);
  // Sent directly to the detector, as another system would do it. The write before it did not
  // raise the count, so the model must not have allowed for one more change, or this one would
  // pass as its own.
  line_.detector.Exchange(185, std::array<std::uint8_t, 1>{3});
  Model();
  EXPECT_FALSE(Parameter(ids::VAR_swapDelay).IsUpToDate());
  EXPECT_TRUE(Parameter(kGasValue).IsUpToDate()) << "changes by itself";
}

// A view may ask for the detector's identity all the time. The answer tells of changes, too.
TEST_F(DeviceModel, AnAnswerThatTellsOfAChangeBringsPresentValues) {
  auto& service = Model().GetCommunicationService();
  service.ReadParameter(ids::VAR_swapDelay);
  line_.detector.Exchange(185, std::array<std::uint8_t, 1>{3});
  // The answer to this question carries the count of changes, too. It makes the settings out of
  // date, but not the values that it brings itself.
  service.ReadParameter(ids::response_preambles);
  EXPECT_FALSE(Parameter(ids::VAR_swapDelay).IsUpToDate());
  EXPECT_TRUE(Parameter(ids::response_preambles).IsUpToDate());

  service.ReadParameter(ids::VAR_swapDelay);
  EXPECT_TRUE(Write(ids::VAR_language, u"2").IsDone());
  service.ReadParameter(ids::response_preambles);
  EXPECT_TRUE(Parameter(ids::VAR_swapDelay).IsUpToDate()) << "this change was made here";
}

TEST_F(DeviceModel, AnotherSelectionMakesWhatItBroughtOutOfDate) {
  auto& service = Model().GetCommunicationService();
  std::u16string message;
  Parameter(ids::VAR_logType).SetFromEngineeringValue(u"3", message);
  service.ReadParameter(ids::VAR_logCause);
  EXPECT_TRUE(Parameter(ids::VAR_logCause).IsUpToDate());
  // The cause belongs to the record that was selected when it was read. With another index it
  // would be shown for the wrong record.
  Parameter(ids::VAR_logIndex).SetFromEngineeringValue(u"1", message);
  EXPECT_FALSE(Parameter(ids::VAR_logCause).IsUpToDate());

  // The selection is edited while the answer is on its way, and the answer is a refusal.
  Parameter(ids::device_variable_code_2).SetFromEngineeringValue(u"1", message);
  model_.GetCommandService().ExecuteCommand({9, 0});
  EXPECT_TRUE(Parameter(ids::VAR_sensorValue_2).IsUpToDate());
  // The refused request asked for sensor 1 in the second place, but by the time of the refusal the
  // image names sensor 0 there. What becomes out of date has to follow from the request as it was
  // sent.
  line_.change = [&](HartAnswer& answer) {
    Parameter(ids::device_variable_code_2).SetFromEngineeringValue(u"0", message);
    answer.response_code = 6;
  };
  model_.GetCommandService().ExecuteCommand({9, 0});
  EXPECT_FALSE(Parameter(ids::VAR_sensorValue_2).IsUpToDate());
}

TEST_F(DeviceModel, AnEmptyAnswerLeavesNoOldReading) {
  auto& service = Model().GetCommunicationService();
  service.ReadParameter(kGasValue);
  EXPECT_TRUE(Parameter(kGasValue).IsUpToDate());
  // An answer without data counts as delivered and raises no error, so the old reading has to lose
  // its mark in another way than after a failure.
  line_.change = [](HartAnswer& answer) { answer.data.clear(); };
  EXPECT_EQ(Failure([&] { service.ReadParameter(kGasValue); }), "none");
  EXPECT_FALSE(Parameter(kGasValue).IsUpToDate());
}

// The detector warns of the failure in each answer about both sensors, or does not give it. Only the answer with the
// readings says which sensor it is.
TEST_F(DeviceModel, AFailedSensorTakesNoValuesOfTheOther) {
  Model();
  constexpr std::uint8_t kUpdateFailure = 8;
  constexpr ParameterId kValues[] = {ids::VAR_sensorValue_1, ids::VAR_sensorValue_2};
  constexpr ParameterId kLimits[] = {ids::VAR_alarmSetpoint_1, ids::VAR_warnSetpoint_1, ids::VAR_alarmSetpoint_2,
                                     ids::VAR_warnSetpoint_2};
  const std::function<void(HartAnswer&)> faults[] = {
      [](HartAnswer& answer) {
        answer.response_code = kUpdateFailure;
        // The bytes 0 to 3 hold the current, 4 the first unit and 9 the second one.
        answer.data[4] = answer.data[9] = 250;  // units
      },
      [](HartAnswer& answer) {
        answer = {6, 0, {}};
      },
      [](HartAnswer& answer) { answer.data.resize(9); },
  };
  for (const auto& spoil : faults) {
    for (std::size_t failed = 0; failed < 2; ++failed) {
      SCOPED_TRACE("sensor " + std::to_string(failed + 1) + ", fault " + std::to_string(&spoil - faults));
      line_.change = [&](HartAnswer& answer) {
        if (line_.requests.back().starts_with("3:")) spoil(answer);
        if (line_.requests.back().starts_with("1:") && failed == 0) answer = {kUpdateFailure, 0, {250, 0, 0, 0, 0}};
        if (!line_.requests.back().starts_with("9:")) return;
        answer.response_code = kUpdateFailure;
        // The four slots begin at 1, 9, 17 and 25. The first byte of a slot is the sensor's code
        // and the last one its status. A status of 0 marks that sensor as failed, and the other
        // one keeps its own.
        for (std::size_t slot = 1; slot < 33; slot += 8) {
          if (answer.data[slot] == failed) answer.data[slot + 7] = 0;
        }
      };
      line_.detector.ChangeUnit();
      auto& service = model_.GetCommunicationService();
      for (const auto id : kLimits) service.ReadParameter(id);
      // One reading brings both sensors, so this also decides about the value of the second one.
      service.ReadParameter(kValues[0]);
      service.ReadParameter(kLimits[2]);
      EXPECT_TRUE(Parameter(kValues[1 - failed]).IsUpToDate());
      EXPECT_FALSE(Parameter(kValues[failed]).IsUpToDate());
      EXPECT_EQ(Parameter(ids::VAR_sensorPDQ_1).GetEngineeringValue(), failed == 0 ? u"0" : u"3");
      for (const auto id : kLimits) EXPECT_TRUE(Parameter(id).IsUpToDate()) << id;
      // Asks the detector directly, because through the line the unit might come back as 250. The
      // same limit reads 2.00% by volume or 40.00% LEL, depending on the unit that ChangeUnit has
      // chosen for this round.
      const bool is_volume = line_.detector.Exchange(1, {})->data[0] == 57;
      const auto show = [&](ParameterId id) { return Parameter(id).GetDisplayText() + Parameter(id).GetUnitText(); };
      EXPECT_EQ(show(kLimits[0]), is_volume ? u"2.00%" : u"40.00% LEL");
      EXPECT_EQ(show(kLimits[2]), u"15.00ppm");
    }
  }
}

TEST_F(DeviceModel, ExecutesTheCommandOfADocument) {
  auto& service = Model().GetCommunicationService();
  service.ExecuteCommandDocument(u"<CommandIdentifier commandNumber='48' commandTransaction='0'/>");
  // Another root element is passed over without a request and without an exception. An unknown
  // command number is an error.
  service.ExecuteCommandDocument(u"<Other commandNumber='48' commandTransaction='0'/>");
  EXPECT_ANY_THROW(service.ExecuteCommandDocument(u"<CommandIdentifier commandNumber='300' commandTransaction='0'/>"));
  dtm_.TakeEvents();
  const auto write = [&] {
    service.ExecuteCommandDocument(u"<CommandIdentifier commandNumber='18' commandTransaction='0'/>");
  };
  EXPECT_THAT(Failure(write), HasSubstr("Command 18 was not sent"));
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre(HasSubstr("Command 18 was not sent")));
  // Of all the documents above, the first alone has reached the link.
  EXPECT_THAT(line_.requests, ElementsAre(StartsWith("48:")));
}

}  // namespace dtm
