/*
 * Sends HART commands through the access to a simulated channel, and checks the answers, the
 * errors and the events that the frame gets. A request goes from the access through the provider
 * to the channel, which answers inside the call, later or never; the answer reaches the response
 * buffer, where the caller waits for it under an invoke id. Several tests hold the channel back,
 * refuse or damage its answers, or end the wait from another thread. Tests that speed up the clock
 * set it back at their end, since the speed does not belong to the fixture. The last tests use the
 * response buffer, the document builder and the version parser without a channel.
 */
#include <gmock/gmock.h>

#include "HART/HartAccessSynchron.h"
#include "foundation/documents/CommunicationError.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/threads/CancellableWork.h"
#include "frame/DtmStandIn.h"
#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Answers each command with its number and data.
class Echo : public IHartDevice {
 public:
  // The command number goes behind the data, so that a test can tell whose answer it got: command
  // 1 with the data 2 gives 2, 1. Commands 7 and 99 play the two kinds of failure.
  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    if (command == 99) return std::nullopt;
    // In HART, the top bit of the first status byte marks a communication error. 0x88 has it set,
    // so the access must report that command 7 was not answered.
    HartAnswer answer{static_cast<std::uint8_t>(command == 7 ? 0x88 : 0), 0x40, {data.begin(), data.end()}};
    answer.data.push_back(static_cast<std::uint8_t>(command));
    return answer;
  }
};

// The code of the error that the operation raises, with its details.
template <typename Operation>
std::string Failure(Operation operation) {
  try {
    operation();
  } catch (const CBaseException& error) {
    // The blank stays when there are no details, hence expected texts such as "546 ". With 568 the
    // details tell how the wait ended: 0 after silence, 1 when it was stopped or cancelled, 2 when
    // another one was waiting, 3 when the connection was lost.
    return std::to_string(error.GetCode()) + " " + ToUtf8(error.GetDetails());
  }
  return "none";
}

class HartAccess : public testing::Test {
 protected:
  // Drops the status, and does not obtain the ownership: a test with several threads has to do
  // that around the call.
  std::vector<std::uint8_t> Exchange(std::uint8_t command, std::vector<std::uint8_t> data = {}) {
    CDataExchangeStatus status;
    return dtm_.Access().DataExchange(command, status, data);
  }
  // Takes the events of connecting away, so that the next TakeEvents shows only what came
  // afterwards.
  void Connect() {
    dtm_.Access().ConnectWithStoredParameters();
    dtm_.TakeEvents();
  }

  // Must stand before dtm_, which is built from it: members are constructed in this order and
  // destroyed in reverse.
  Echo device_;
  DtmStandIn dtm_{device_};
};

// Notes the calls that a channel gets, and lets a test send events that nobody asked for.
class WatchedChannel : public CommunicationChannel, public IFdtInterfaceAccess {
 public:
  using CommunicationChannel::CommunicationChannel;

  ComPtr<IFdtCommunication> GetCommunication() override { return ComPtr<IFdtCommunication>(this); }
  HRESULT ConnectRequest(IFdtCommunicationEvents* sink, BSTR invoke_id, BSTR protocol, BSTR request,
                         VARIANT_BOOL* accepted) override {
    // Kept before the call is passed on, because the channel may answer inside it, and a test may
    // send its own events at that moment.
    events = ComPtr(sink);
    return CommunicationChannel::ConnectRequest(sink, invoke_id, protocol, request, accepted);
  }
  HRESULT Abort(BSTR request) override { return Note("Abort", request, CommunicationChannel::Abort(request)); }
  HRESULT SequenceBegin(BSTR request, VARIANT_BOOL* accepted) override {
    return Note("Begin", request, CommunicationChannel::SequenceBegin(request, accepted));
  }
  HRESULT SequenceStart(BSTR request, VARIANT_BOOL* accepted) override {
    return Note("Start", request, CommunicationChannel::SequenceStart(request, accepted));
  }
  HRESULT SequenceEnd(BSTR request, VARIANT_BOOL* accepted) override {
    return Note("End", request, CommunicationChannel::SequenceEnd(request, accepted));
  }

  ComPtr<IFdtCommunicationEvents> events;
  std::vector<std::string> calls;

 private:
  // The request to the channel is an argument here, so it has run before the call is noted. The
  // result passes through unchanged. SequenceBegin for the request 1 leaves "Begin 1".
  HRESULT Note(const char* name, BSTR request, HRESULT result) {
    calls.push_back(std::string(name) + " " + ToUtf8(ViewText(request)));
    return result;
  }
};

class HartAccessWithAnswers : public HartAccess, public testing::WithParamInterface<CommunicationChannel::Answers> {};

}  // namespace

// Runs each parameterized test twice. An answer inside the call arrives before the caller has
// begun to wait, so it must be kept for it; a later one must end a wait.
INSTANTIATE_TEST_SUITE_P(Channel, HartAccessWithAnswers,
                         testing::Values(CommunicationChannel::Answers::kInsideTheCall,
                                         CommunicationChannel::Answers::kLater));

TEST_P(HartAccessWithAnswers, ConnectsExchangesAndDisconnects) {
  dtm_.Channel().SetAnswers(GetParam());
  EXPECT_FALSE(dtm_.Access().IsConnected());
  dtm_.Access().ConnectWithStoredParameters();
  EXPECT_TRUE(dtm_.Access().IsConnected());
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre("GoingOnline")) << "nobody knows who will answer";

  CDataExchangeStatus status;
  const std::uint8_t data[] = {0x0A, 0xFF};
  // The two bytes sent come back, followed by the command number 0 from Echo.
  EXPECT_THAT(dtm_.Access().DataExchange(0, status, data), ElementsAre(0x0A, 0xFF, 0));
  EXPECT_TRUE(status.answered);
  EXPECT_EQ(status.code, 0);
  EXPECT_EQ(status.device_status, 0x40);
  dtm_.Access().DataExchange(7, status, {});
  EXPECT_FALSE(status.answered);
  EXPECT_EQ(status.code, 0x88);

  dtm_.Access().ConfirmDevice();
  dtm_.Access().Disconnect();
  // "Online" comes from ConfirmDevice, not from the connection: before it, the frame has heard of
  // "GoingOnline" only.
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre("Online", "GoingOffline", "CommunicationSet"));
  EXPECT_EQ(Failure([&] { Exchange(0); }), "546 ");
}

// Eight threads make 50 exchanges each over one connection. Thread 3 sends 103 and must get 103,
// 3, so an answer handed to the wrong thread is counted in wrong.
TEST_F(HartAccess, GivesEachThreadItsOwnAnswers) {
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
  Connect();
  std::atomic<int> wrong = 0;
  std::vector<std::unique_ptr<Thread>> threads;
  for (std::uint8_t number = 0; number < 8; ++number) {
    threads.push_back(std::make_unique<Thread>([&, number] {
      const auto data = static_cast<std::uint8_t>(number + 100);
      for (int i = 0; i < 50; ++i) {
        // The ownership covers the whole exchange, from the request to its answer. A failed ASSERT
        // leaves only the lambda, and so ends this thread but not the others.
        ASSERT_TRUE(dtm_.Access().ObtainOwnership(0xFFFFFFFF));
        wrong += Exchange(number, {data}) != std::vector<std::uint8_t>{data, number};
        dtm_.Access().ReleaseOwnership();
      }
    }));
  }
  // Destroying the threads has to wait for their end, since wrong is read right afterwards.
  threads.clear();
  EXPECT_EQ(wrong, 0);
}

TEST_F(HartAccess, ServesCallsForTheFrameWhileItWaits) {
  // The channel lives on the frame's thread, which waits for the exchange and pumps.
  const Apartment::Scope apartment;
  // Not the dtm_ of the fixture, which was made before this thread entered the apartment. This one
  // and its channel belong to the apartment.
  DtmStandIn dtm(device_);
  CDataExchangeStatus status;
  std::vector<std::uint8_t> answer;
  Thread exchange([&] {
    const Apartment::Scope own;
    dtm.Access().ConnectWithStoredParameters();
    answer = dtm.Access().DataExchange(3, status, {});
  });
  // The other thread's calls to the channel are served here. A wait that does not pump would leave
  // both threads waiting for each other.
  Wait::For(exchange, Clock::kForever, Pump::kCalls);
  EXPECT_THAT(answer, ElementsAre(3));
}

TEST_F(HartAccess, ServesCallsWhileItWaitsForTheOwnership) {
  // The owner's exchange runs through the channel, which lives on the thread that waits for the ownership.
  const Apartment::Scope apartment;
  DtmStandIn dtm(device_);
  Event is_owned(Event::Reset::kManual);
  Thread owner([&] {
    const Apartment::Scope own;
    dtm.Access().ObtainOwnership(0);
    is_owned.Set();
    dtm.Access().ConnectWithStoredParameters();
    dtm.Access().ReleaseOwnership();
  });
  // Needs no pump, as the owner sets the event before its first call to the channel.
  Wait::For(is_owned, Clock::kForever);
  // The owner can release only after it has connected, and its connection needs this thread. So
  // the wait for the ownership must serve calls, or neither would ever go on.
  EXPECT_TRUE(dtm.Access().ObtainOwnership(0xFFFFFFFF));
  EXPECT_TRUE(dtm.Access().IsConnected());
  dtm.Access().ReleaseOwnership();
}

TEST_F(HartAccess, DispatchesMessagesWhileItWaitsWhenToldSo) {
  const Apartment::Scope apartment;
  Connect();
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
  dtm_.Provider().GetResponseBuffer().SetDispatchMessagesWhileWaiting(true);
  // Only queued here; it runs when this thread dispatches messages, which happens inside the wait
  // of the exchange. If the wait did not dispatch them, the exchange would end by silence with
  // "568 0" instead of "568 3".
  Apartment::Current()->Post([&] { dtm_.Channel().LoseConnection(); });
  EXPECT_EQ(Failure([&] { Exchange(1); }), "568 3");
}

TEST_F(HartAccess, GetsItsAnswerAlsoWhenTheDtmRefusesTheNewState) {
  const LogCapture log;
  Connect();
  // Leaves the text as it is, and uses the moment before the answer is delivered: the DTM changes
  // its state while Disconnect is still waiting.
  dtm_.Channel().SetDamage([&](std::u16string&) { dtm_.SetState(DtmState::kZombie, u""); });
  EXPECT_EQ(Failure([&] { dtm_.Access().Disconnect(); }), "none");
}

TEST_F(HartAccess, GivesUpADeviceThatStaysSilentAndConnectsAgain) {
  Connect();
  dtm_.Access().ConfirmDevice();
  dtm_.TakeEvents();
  Event go_on(Event::Reset::kManual);
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
  // Holds the answer back within the channel until go_on is set, long after the exchange has given
  // up.
  dtm_.Channel().SetDamage([&](auto&) { Wait::For(go_on, Clock::kForever); });
  Clock::SetSpeed(1000);
  EXPECT_EQ(Failure([&] { Exchange(1); }), "568 0");
  // The exchange has not only failed but also ended the connection, and the frame is told so.
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre("CommunicationSet"));
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
  EXPECT_EQ(Failure([&] { Connect(); }), "568 0");
  Clock::SetSpeed(1);
  dtm_.Channel().SetDamage({});
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
  Connect();
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
  go_on.Set();  // the late answer comes before that of the next request
  // The late answer belongs to a request without data and would read 1 alone. Getting 2, 1 shows
  // that it was not taken for the answer to this request.
  EXPECT_THAT(Exchange(1, {2}), ElementsAre(2, 1));
}

// A multiplexer serves one request after another, of as many detectors as it has.
TEST_F(HartAccess, WaitsForAChannelThatServesOthersFirst) {
  Connect();
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
  // At this speed the 90 seconds pass in about 90 milliseconds. The access must not take such a
  // delay for a lost channel.
  dtm_.Channel().SetDamage([](auto&) { Clock::Sleep(std::chrono::seconds(90)); });
  Clock::SetSpeed(1000);
  EXPECT_THAT(Exchange(1, {2}), ElementsAre(2, 1));
  Clock::SetSpeed(1);
}

// A first connection may take minutes, since some channels dial. After an outage, readings of gas must not wait so
// long.
TEST_F(HartAccess, WaitsForALostConnectionLittleLongerThanItEverTook) {
  int seconds = 0;
  const auto fail = [&] {
    // Never cancels, as the count stays above zero. It counts how often the wait asks whether the
    // work is cancelled, and that number stands for the seconds waited.
    const CCancellableWork count([&] { return ++seconds < 0; });
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
    Clock::SetSpeed(1000);
    EXPECT_EQ(Failure([&] { Connect(); }), "568 0");
    Clock::SetSpeed(1);
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
    // Returns the count and sets it to 0 for the next run.
    return std::exchange(seconds, 0);
  };
  // Nothing has connected yet, so the limit is still kLongestWait, 120 seconds.
  EXPECT_GT(fail(), 100);
  Connect();
  dtm_.Channel().LoseConnection();
  // The connection before was quick, so the limit has shrunk.
  EXPECT_LT(fail(), 60);
  fail();
  // The short limit does not last: after two failures in a row the access allows a long wait
  // again. The run between them is not checked.
  EXPECT_GT(fail(), 60) << "it may have to dial now";

  // New parameters discard what was learned from the old connection. The next connection takes 50
  // seconds, so after its loss the access must wait longer than 60.
  dtm_.Access().SetConnectParameters({});  // another channel
  dtm_.Channel().SetDamage([](auto&) { Clock::Sleep(std::chrono::seconds(50)); });
  Clock::SetSpeed(1000);
  Connect();
  dtm_.Channel().SetDamage({});
  dtm_.Channel().LoseConnection();
  EXPECT_GT(fail(), 60) << "it had to dial";
}

TEST_F(HartAccess, ForgetsARequestThatFindsAnotherWaiting) {
  Connect();
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
  const auto wait = [&](std::u16string_view invoke_id, Clock::milliseconds timeout) {
    CommunicationResponse response;
    return dtm_.Provider().WaitForResponse(invoke_id, timeout, response);
  };
  // The buffer takes one waiting caller at a time. Either thread may find the other one in it, so
  // this one tries again until it gets in, and the loop below goes on until kBusy proves that it
  // is there.
  Thread other([&] {
    while (wait(u"other", Clock::kForever) == CResponseBuffer::Result::kBusy) std::this_thread::yield();
  });
  while (wait(u"own", {}) != CResponseBuffer::Result::kBusy) std::this_thread::yield();
  // The request cannot wait for its answer, so Disconnect fails and the connection stays.
  EXPECT_EQ(Failure([&] { dtm_.Access().Disconnect(); }), "568 2");
  EXPECT_TRUE(dtm_.Access().IsConnected());
  // Ends the endless wait of the other thread, which could not finish otherwise.
  dtm_.Provider().GetResponseBuffer().SetRunning(false);
}

TEST_F(HartAccess, AbortAndSilenceEndAWaitingExchange) {
  // Each entry pairs a way to end the wait with the beginning of the expected failure. For Release
  // only the code is compared, not the details.
  const std::pair<std::function<void()>, std::string> ends[] = {
      {[&] { dtm_.Channel().LoseConnection(); }, "568 3"},
      {[&] { dtm_.Access().Abort(); }, "568 3"},
      {[&] { dtm_.Provider().GetResponseBuffer().SetRunning(false); }, "568 1"},
      {[&] { dtm_.Provider().EndWaitsAfter(Clock::milliseconds(1)); }, "568 1"},
      {[&] { dtm_.Provider().Release(); }, "568"},
  };
  for (const auto& [end, expected] : ends) {
    // An earlier round may have stopped the waits or released the provider; this makes both usable
    // again. The connection is restored only where the round before has ended it.
    dtm_.Provider().Initialize(dtm_, dtm_);
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
    if (!dtm_.Access().IsConnected()) Connect();
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
    std::string failure;
    Thread exchange([&] { failure = Failure([&] { Exchange(1); }); });
    // Makes sure that the request has reached the channel, so that end() meets an exchange under
    // way and not one that has yet to begin.
    Wait::For(dtm_.Channel().Unanswered(), Clock::kForever);
    end();
    Wait::For(exchange, Clock::kForever);
    EXPECT_THAT(failure, StartsWith(expected));
  }
}

// The user cancels work that waits without end. The next work gets its answer again.
TEST_F(HartAccess, GivesUpASilentChannelForCancelledWork) {
  Connect();
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
  std::atomic<bool> is_cancelled = false;
  Thread work([&] {
    const CCancellableWork outer([&] { return is_cancelled.load(); });
    // The inner work is never cancelled. The exchange must still give up, because the outer work
    // around it is.
    const CCancellableWork inner([] { return false; });
    EXPECT_EQ(Failure([&] { Exchange(1); }), "568 1");
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
    // The channel would answer at once now, but cancelled work gets no answer any more.
    EXPECT_EQ(Failure([&] { Exchange(1); }), "568 1");
  });
  Wait::For(dtm_.Channel().Unanswered(), Clock::kForever);
  is_cancelled = true;
  Clock::SetSpeed(1000);
  Wait::For(work, Clock::kForever);
  Clock::SetSpeed(1);
  // This thread has no cancelled work, and the connection was not aborted, so the exchange
  // succeeds without connecting again.
  EXPECT_THAT(Exchange(1), ElementsAre(1));
}

TEST_F(HartAccess, ForgetsASlowAnswerInTime) {
  // Measures how long an exchange goes on waiting although its work is cancelled from the start.
  // The time is that of the accelerated clock.
  const auto cancel = [&] {
    const CCancellableWork work([] { return true; });
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
    const auto begin = Clock::Elapsed();
    EXPECT_EQ(Failure([&] { Exchange(1); }), "568 1");
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
    return Clock::Elapsed() - begin;
  };
  Connect();
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
  dtm_.Channel().SetDamage([](auto&) { Clock::Sleep(std::chrono::seconds(9)); });
  Clock::SetSpeed(20);
  // One answer after 9 seconds teaches the access that the channel is slow, so cancelled work then
  // waits more than 10 seconds for it.
  Exchange(1);
  EXPECT_GT(cancel(), std::chrono::seconds(10));
  dtm_.Channel().SetDamage([](auto&) { Clock::Sleep(std::chrono::milliseconds(100)); });
  // A hundred quick answers outweigh the slow one, and the wait for cancelled work falls below 10
  // seconds again.
  for (int i = 0; i < 100; ++i) Exchange(1);
  EXPECT_LT(cancel(), std::chrono::seconds(10));
  Clock::SetSpeed(1);
}

TEST_F(HartAccess, LeavesNoConnectionOpenThatComesTooLate) {
  Event is_given_up(Event::Reset::kManual);
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
  // Keeps the answer to the connect request back until the access has given up.
  dtm_.Channel().SetDamage([&](auto&) { Wait::For(is_given_up, Clock::kForever); });
  // The version serves as a signal: it is empty until the provider has handled the late response,
  // and the loop below waits for it to change.
  dtm_.Channel().SetVersionDocument(
      u"<FDT xmlns:dtmInfo='x-schema:DTMInformationSchema.xml'><dtmInfo:FDTVersion major='1' minor='2'/></FDT>");
  Clock::SetSpeed(1000);
  {
    const CCancellableWork work([] { return true; });
    EXPECT_EQ(Failure([&] { dtm_.Access().ConnectWithStoredParameters(); }), "568 1");
  }
  Clock::SetSpeed(1);
  is_given_up.Set();
  while (dtm_.Provider().GetSchemaVersion() == SchemaVersion()) std::this_thread::yield();  // the response comes
  dtm_.Provider().Release();
  // Starts as true, so that false can come only from the channel. The channel is asked directly,
  // past the provider: it accepts no sequence without a connection, so a refusal shows that none
  // was left open.
  VARIANT_BOOL is_open = VARIANT_TRUE;
  dtm_.Channel().SequenceBegin(nullptr, &is_open);
  EXPECT_EQ(is_open, VARIANT_FALSE);
}

TEST_F(HartAccess, LeavesAloneTheConnectionOfAnother) {
  const auto channel = MakeCom<WatchedChannel>(device_);
  dtm_.Provider().Initialize(dtm_, *channel);
  Connect();
  channel->LoseConnection();
  // Carries an invoke id and a reference that the provider did not ask for. It must neither take
  // this connection for its own nor abort it.
  channel->events->OnConnectResponse(Bstr(u"another").Get(),
                                     Bstr(u"<FDT><ConnectResponse communicationReference='B'/></FDT>").Get());
  Connect();
  // Connect requests are not noted, so the list stays empty although the test has connected twice;
  // an Abort would show.
  EXPECT_THAT(channel->calls, IsEmpty());
  // The channel is local to this test, while the provider lives on in the fixture and must let go
  // of it first.
  dtm_.Provider().Release();
}

TEST_F(HartAccess, PassesOnWhatSomeChannelsOffer) {
  const auto channel = MakeCom<WatchedChannel>(device_);
  auto& provider = dtm_.Provider();
  provider.Initialize(dtm_, *channel);
  EXPECT_THAT(ToUtf8(provider.GetSupportedProtocols()), HasSubstr("036D1498-387B-11D4-86E1-00E0987270B9"));
  EXPECT_EQ(Failure([&] { provider.SequenceBegin(u"1"); }), "546 ");
  Connect();
  provider.SequenceBegin(u"1");
  provider.SequenceStart(u"2");
  provider.SequenceEnd(u"3");
  // The first SequenceBegin, without a connection, is missing here: the provider refused it before
  // it reached the channel.
  EXPECT_THAT(channel->calls, ElementsAre("Begin 1", "Start 2", "End 3"));
  // The channel can refuse in two ways. A successful call that does not accept gives 567; a failed
  // call gives 549 with the HRESULT, here E_FAIL as a decimal number.
  channel->SetRefusal(S_OK, false);
  EXPECT_EQ(Failure([&] { provider.SequenceStart(u"2"); }), "567 ");
  channel->SetRefusal(E_FAIL, true);
  EXPECT_EQ(Failure([&] { provider.SequenceEnd(u"3"); }), "549 -2147467259");

  // One request, and an answer whenever the device has news.
  channel->SetRefusal(S_OK, true);
  channel->SetAnswers(CommunicationChannel::Answers::kNever);
  provider.TransactionRequest(u"news", u"", true);
  CommunicationResponse response;
  for (const char16_t* news : {u"first", u"second"}) {
    // With no time to wait, this only looks into the buffer. It also proves that the news before
    // has been taken out and is not delivered twice.
    EXPECT_EQ(provider.WaitForResponse(u"news", {}, response), CResponseBuffer::Result::kTimeOut);
    channel->events->OnTransactionResponse(Bstr(u"news").Get(), Bstr(news).Get());
    EXPECT_EQ(provider.WaitForResponse(u"news", {}, response), CResponseBuffer::Result::kResponse);
    EXPECT_EQ(response.xml, news);
  }
  // Disconnect waits for an answer of its own, which the channel would not give otherwise.
  channel->SetAnswers(CommunicationChannel::Answers::kInsideTheCall);
  dtm_.Access().Disconnect();
  EXPECT_EQ(provider.WaitForResponse(u"news", {}, response), CResponseBuffer::Result::kResponse);
  EXPECT_TRUE(response.has_failed) << "nobody waits for a connection that has ended";
  provider.Release();
}

TEST_F(HartAccess, FailsAtOnceWhenTheWaitsHaveEnded) {
  Connect();
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
  dtm_.Provider().GetResponseBuffer().SetRunning(false);
  EXPECT_EQ(Failure([&] { Exchange(1); }), "568 1");
  dtm_.Provider().Initialize(dtm_, dtm_);
  dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
  // Works without a new Connect: stopping the waits has left the connection open, and Initialize
  // lets the buffer run again.
  EXPECT_THAT(Exchange(1), ElementsAre(1));
}

TEST_F(HartAccess, LeavesAChannelThatNeverConnects) {
  const std::function<void()> ends[] = {[&] { dtm_.Provider().GetResponseBuffer().SetRunning(false); },
                                        [&] { dtm_.Provider().Release(); }};
  for (const auto& end : ends) {
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kNever);
    Thread connect([&] { EXPECT_EQ(Failure([&] { dtm_.Access().ConnectWithStoredParameters(); }), "568 1"); });
    Wait::For(dtm_.Channel().Unanswered(), Clock::kForever);
    end();
    Wait::For(connect, Clock::kForever);
    // The frame hears of the attempt and of its end, so it does not keep showing a DTM that is
    // going online.
    EXPECT_THAT(dtm_.TakeEvents(), ElementsAre("GoingOnline", "CommunicationSet"));

    dtm_.Provider().Initialize(dtm_, dtm_);
    dtm_.Channel().SetAnswers(CommunicationChannel::Answers::kLater);
    Connect();
    // The next round needs a DTM without a connection, and without events from this one.
    dtm_.Access().Disconnect();
    dtm_.TakeEvents();
  }
}

TEST_F(HartAccess, TellsALostConnection) {
  Connect();
  dtm_.Channel().LoseConnection();
  EXPECT_THAT(dtm_.TakeEvents(),
              ElementsAre(AllOf(StartsWith("CommunicationSet|"), HasSubstr("\"abort\""), HasSubstr("GD-1"))));
  // A connection that the channel has lost is told apart from one that the DTM has aborted itself,
  // for which Abort passes kNotConnected.
  EXPECT_EQ(dtm_.Provider().GetState(), CCommunicationProviderEx::State::kLost);
  EXPECT_EQ(Failure([&] { Exchange(1); }), "546 ");
  Connect();
  EXPECT_THAT(Exchange(1), ElementsAre(1));
}

// Some channels report what the DTM has aborted, perhaps late, and use the reference for the next connection.
TEST_F(HartAccess, TakesNoReportOfAnEarlierConnectionForTheEndOfTheNext) {
  const auto channel = MakeCom<WatchedChannel>(device_);
  const Bstr reference(u"0B5A6D6E-7C5D-4A54-9C0E-3C2F3B8D1A01");
  const auto report = [&] { channel->events->OnAbort(reference.Get()); };
  std::function<void()> before_answer = [] {};
  // Gives every connection the same reference, so that the provider cannot tell by it which
  // connection a report means. The 24 is the length of communicationReference=" up to the value.
  channel->SetDamage([&](std::u16string& answer) {
    before_answer();
    const auto at = answer.find(u"communicationReference=\"") + 24;
    answer.replace(at, reference.View().size(), reference.View());
  });
  dtm_.Provider().Initialize(dtm_, *channel);
  Connect();
  dtm_.Access().Abort();
  // This report comes while the DTM is connecting, before the answer.
  before_answer = report;
  Connect();
  before_answer = [] {};
  EXPECT_THAT(Exchange(1), ElementsAre(1));
  // Put down to the connection aborted before, so the present one stays.
  report();
  EXPECT_THAT(Exchange(1), ElementsAre(1));
  // One Abort excuses one report once the next connection is there. That one is used up, so this
  // report ends the connection; the one during connecting did not count.
  report();
  EXPECT_FALSE(dtm_.Access().IsConnected()) << "only one was aborted";

  Connect();
  dtm_.Access().Abort();
  Connect();
  before_answer = report;  // the connection ends while the DTM disconnects
  dtm_.Access().Close();
  before_answer = [] {};
  Connect();
  EXPECT_THAT(Exchange(1), ElementsAre(1));
  dtm_.Provider().Release();
}

// A multiplexer has no time now and then. The frame hears nothing of that.
TEST_F(HartAccess, AsksABusyChannelAgain) {
  Clock::SetSpeed(10);  // faster, and a busy computer lets the time run out
  // Eleven refusals are within the patience of the access: the twelfth attempt succeeds, and the
  // caller notices nothing.
  dtm_.Channel().SetBusy(11);
  dtm_.Access().ConnectWithStoredParameters();
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre("GoingOnline"));
  EXPECT_THAT(Exchange(1), ElementsAre(1));
  dtm_.Channel().SetBusy(11);
  EXPECT_THAT(Exchange(1), ElementsAre(1));
  // The first exchange fails after twelve refusals. The second meets the thirteenth and gives up
  // at once, as no answer of the device came in between. The third is answered.
  dtm_.Channel().SetBusy(13);
  EXPECT_EQ(Failure([&] { Exchange(1); }), "567 ");
  EXPECT_EQ(Failure([&] { Exchange(1); }), "567 ") << "nobody waits as long again";
  EXPECT_THAT(Exchange(1), ElementsAre(1));
  for (const auto error : {CommunicationError::kBusy, CommunicationError::kNoParallelServices}) {
    dtm_.Access().Disconnect();
    int left = 0;
    dtm_.Channel().SetDamage([&](std::u16string& answer) {
      // Here the channel accepts the request and reports being busy in its answer. With left at 3,
      // the first three answers become errors and the fourth passes, so each operation must ask
      // four times.
      if (left-- > 0) answer = CreateCommunicationErrorXml(error, u"GD-1", {}, {}, u"");
    });
    for (const auto& ask : {std::function([&] { Connect(); }), std::function([&] { Exchange(1); })}) {
      left = 3;
      EXPECT_EQ(Failure(ask), "none");
    }
    dtm_.Channel().SetDamage({});
  }
  Clock::SetSpeed(1);
}

TEST_F(HartAccess, ConnectsAgainAfterARefusal) {
  Clock::SetSpeed(100);
  const std::tuple<HRESULT, bool, std::string> refusals[] = {{S_OK, false, "567 "}, {E_FAIL, true, "549 -2147467259"}};
  // A failed HRESULT counts even if the channel also sets accepted to true, as the second case
  // does.
  for (const auto& [result, accepts, expected] : refusals) {
    dtm_.Channel().SetRefusal(result, accepts);
    EXPECT_EQ(Failure([&] { dtm_.Access().ConnectWithStoredParameters(); }), expected);
    // The state changes once, and tells why.
    EXPECT_THAT(dtm_.TakeEvents(),
                ElementsAre("GoingOnline", AllOf(StartsWith("CommunicationSet|"), HasSubstr("\"noConnection\""))));
  }
  dtm_.Channel().SetRefusal(S_OK, true);
  Connect();
  // A second request while connected is an error of its own and does not touch the connection.
  EXPECT_EQ(Failure([&] { dtm_.Provider().ConnectRequest(u"1", u"", u""); }), "2402 ");

  dtm_.Channel().SetRefusal(S_OK, false);
  EXPECT_EQ(Failure([&] { Exchange(1); }), "567 ");
  EXPECT_EQ(Failure([&] { dtm_.Access().Disconnect(); }), "567 ");
  // A refused Disconnect must not leave the DTM believing that it is offline while the channel
  // keeps the connection.
  EXPECT_TRUE(dtm_.Access().IsConnected());
  Clock::SetSpeed(1);
}

TEST_F(HartAccess, RefusesWhatIsNoAnswer) {
  Connect();
  EXPECT_THAT(Failure([&] { Exchange(99); }), AllOf(StartsWith("563 "), HasSubstr("fdt:CommunicationError")));

  const auto replace = [&](std::u16string from, std::u16string to) {
    // Copies both texts, because the channel keeps this function after replace has returned. The
    // ASSERT catches a text that the answer does not contain, where nothing would be damaged.
    dtm_.Channel().SetDamage([=](std::u16string& answer) {
      const auto at = answer.find(from);
      ASSERT_NE(at, answer.npos);
      answer.replace(at, from.size(), to);
    });
    return Failure([&] { Exchange(5); });
  };
  EXPECT_EQ(replace(u"commandNumber=\"5\"", u"commandNumber=\"6\""),
            "555 Mismatch of request and response command number.");
  EXPECT_EQ(replace(u"commandNumber", u"x"), "545 //@commandNumber");
  // 261 is 256 + 5 and would turn into the right number 5 if it were cut to a byte. It must be
  // refused for its range instead.
  EXPECT_THAT(replace(u"commandNumber=\"5\"", u"commandNumber=\"261\""),
              AllOf(StartsWith("549 "), HasSubstr("//@commandNumber")));
  EXPECT_EQ(replace(u"CommandResponse", u"Other"), "545 //Status/CommandResponse");
  EXPECT_EQ(replace(u"deviceStatus", u"x"), "545 //Status/@deviceStatus");
  EXPECT_THAT(replace(u"<FDT", u"<"), StartsWith("526 "));
  // An answer may lack its data, as a command can return its status alone.
  EXPECT_EQ(replace(u"fdt:CommunicationData byteArray", u"fdt:CommunicationData x"), "none");
}

TEST_F(HartAccess, NeedsACommunicationReference) {
  const LogCapture log;
  dtm_.Channel().SetDamage([](std::u16string& answer) {
    const auto at = answer.find(u"communicationReference=\"") + 24;
    answer.replace(at, 36, u"00000000-0000-0000-0000-000000000000");
  });
  EXPECT_EQ(Failure([&] { dtm_.Access().ConnectWithStoredParameters(); }), "578 ");
  EXPECT_THAT(dtm_.TakeEvents(), ElementsAre("GoingOnline", StartsWith("CommunicationSet|<FDT")));
}

TEST_F(HartAccess, KeepsTheVersionThatTheChannelTells) {
  const auto document = [](std::u16string_view attributes) {
    return u"<FDT xmlns='x-schema:FDTConnectResponseSchema.xml' xmlns:dtmInfo='x-schema:DTMInformationSchema.xml'>"
           u"<ParentVersion><dtmInfo:FDTVersion " +
           std::u16string(attributes) + u"/></ParentVersion></FDT>";
  };
  LogCapture log;
  const std::tuple<std::u16string, SchemaVersion, std::size_t> cases[] = {
      {document(u"major='1' minor='2' release='1' build='0'"), {1, 2, 1, 0}, 0},
      {document(u"major='1' minor='2'"), {1, 2, 0, 0}, 0},
      {document(u"major='x' minor='2'"), {1, 2, 0, 0}, 1},  // unreadable: the connection is there all the same
      {u"no document", {1, 2, 0, 0}, 1},
      {u"", {}, 0},  // the channel does not tell its version
  };
  for (const auto& [text, version, errors] : cases) {
    dtm_.Channel().SetVersionDocument(text);
    Connect();
    EXPECT_EQ(dtm_.Provider().GetSchemaVersion(), version);
    EXPECT_EQ(log.Take().size(), errors);
    dtm_.Access().Disconnect();
  }
}

TEST_F(HartAccess, NeedsAProvider) {
  CHartAccessSynchron access;
  LogCapture log;
  EXPECT_EQ(Failure([&] { access.ConnectWithStoredParameters(); }), "528 ");
  // Abort raises nothing even without a provider; it logs the error, so callers need no handler.
  access.Abort();
  EXPECT_EQ(log.Take().size(), 1u);

  dtm_.Provider().Release();
  // A second Release must do no harm, since the owner may release a provider that is released
  // already.
  dtm_.Provider().Release();
  EXPECT_EQ(Failure([&] { Connect(); }), "528 ");
}

TEST_F(HartAccess, KnowsTheThreadingModels) {
  const std::pair<int, std::string> cases[] = {
      {1, "531 Not supported threading model!"}, {3, "none"}, {4, "549 -2147467261"}};  // without a proxy, no events
  for (const auto& [model, expected] : cases) {
    dtm_.Provider().Release();
    // Both calls stand in one operation because the error may come from either. The number in the
    // last case is E_POINTER as a decimal HRESULT.
    EXPECT_EQ(Failure([&] {
                dtm_.Provider().Initialize(dtm_, dtm_, model);
                dtm_.Access().ConnectWithStoredParameters();
              }),
              expected);
  }
}

TEST(ResponseBuffer, MatchesWaitsAndResponses) {
  using Result = CResponseBuffer::Result;
  CResponseBuffer buffer;
  CommunicationResponse response;
  EXPECT_EQ(buffer.WaitForResponse(u"1", {}, response), Result::kTimeOut);
  // Two responses share the id 1. Taking 2 first shows that the id decides, not the order of
  // arrival.
  for (const char16_t* id : {u"1", u"2", u"1"}) buffer.StoreResponse({id, id});
  EXPECT_EQ(buffer.WaitForResponse(u"2", {}, response), Result::kResponse);
  EXPECT_EQ(response.xml, u"2");
  // Removes only one of the two with this id. The wait with an empty id takes whatever is stored,
  // and still finds the other.
  buffer.RemoveStoredResponse(u"1");
  EXPECT_EQ(buffer.WaitForResponse(u"", {}, response), Result::kResponse);
  EXPECT_EQ(response.invoke_id, u"1");

  auto result = Result::kTimeOut;
  Thread first([&] {
    do {
      result = buffer.WaitForResponse(u"3", Clock::kForever, response);
    } while (result == Result::kBusy);
  });
  // The first thread writes into response, so this thread needs a variable of its own.
  CommunicationResponse other;
  while (buffer.WaitForResponse(u"4", {}, other) != Result::kBusy) std::this_thread::yield();
  // A response for somebody else must not end the wait for 3.
  buffer.StoreResponse({u"5", u"5"});
  buffer.StoreResponse({u"3", u"late"});
  Wait::For(first, Clock::kForever);
  EXPECT_EQ(result, Result::kResponse);
  EXPECT_EQ(response.xml, u"late");

  buffer.SetRunning(false);
  EXPECT_FALSE(buffer.StoreResponse({u"6", u"6"}));
  // The wait would be endless, yet a stopped buffer returns at once.
  EXPECT_EQ(buffer.WaitForResponse(u"6", Clock::kForever, response), Result::kStopped);
}

TEST(ResponseBuffer, LosesNoResponseThatComesAsTheWaitEnds) {
  CResponseBuffer buffer;
  for (int i = 0; i < 100; ++i) {
    Thread sender([&] {
      // Sleeps as long as the wait below lasts, so that over a hundred rounds the response comes
      // shortly before, during or after its end.
      Clock::Sleep(Clock::milliseconds(1));
      buffer.StoreResponse({u"1", u"1"});
    });
    CommunicationResponse response;
    if (buffer.WaitForResponse(u"1", Clock::milliseconds(1), response) == CResponseBuffer::Result::kResponse) continue;
    // The response missed the first wait, so it must be in the buffer or still on its way. If it
    // were lost, this wait would never end.
    EXPECT_EQ(buffer.WaitForResponse(u"1", Clock::kForever, response), CResponseBuffer::Result::kResponse);
  }
}

TEST(HartDocuments, TellTheSystemTagFromItsVersionOn) {
  const auto build = [](SchemaVersion version, std::u16string system_tag) {
    return ToUtf8(CHartXMLBuilder::BuildConnectRequest({u"A<\"&B", 15, std::move(system_tag), version}));
  };
  // The tag contains characters that have a meaning in XML, and they must be escaped for the
  // document to stay readable.
  EXPECT_THAT(build({1, 2, 1, 0}, u"plant"), AllOf(HasSubstr("fdt:systemTag=\"plant\""), HasSubstr("fdt:tag=\"A&lt;"),
                                                   HasSubstr("shortAddress=\"15\"")));
  EXPECT_THAT(build({1, 2, 0, 9}, u"plant"), Not(HasSubstr("systemTag")));
  EXPECT_THAT(build({1, 2, 1, 0}, u""), Not(HasSubstr("systemTag")));
}

TEST(SchemaVersion, ReadsTheShortForm) {
  const LogCapture log;
  const std::pair<std::u16string_view, SchemaVersion> cases[] = {
      {u"1.21", {1, 2, 1, 9}}, {u"2.1", {2, 1, 9, 9}}, {u"1.2.1", {1, 1, 9, 9}},
      {u"12", {9, 9, 9, 9}},   {u"x.2", {9, 9, 9, 9}}, {u"1.2x34", {1, 2, 0, 3}},
  };
  for (const auto& [text, expected] : cases) {
    // The nines show which parts Parse leaves alone. In "1.21" each digit after the point is a
    // part of its own, giving 1, 2, 1, and the build keeps its 9. A text without a point, or
    // without a number before it, changes nothing.
    SchemaVersion version{9, 9, 9, 9};
    version.Parse(text);
    EXPECT_EQ(version, expected) << ToUtf8(text);
  }
}

}  // namespace dtm
