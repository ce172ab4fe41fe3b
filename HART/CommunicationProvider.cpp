/*
 * Turns requests into calls on the frame's channel and matches the answers, which come back as
 * events, with the threads that wait for them. A connect, disconnect or transaction request is
 * entered in `requests_` before the channel is called; the event stores its answer in
 * `responses_`, where WaitForResponse picks it up. SetState couples the connection's state with
 * the DTM's status. Shared members change under `mutex_`, which is released around calls to the
 * channel. Initialize must come before the requests, and Release ends the connection before it
 * lets go of the event proxy and the caller's objects.
 */
#include "HART/CommunicationProvider.h"

#include "HART/HartDocuments.h"
#include "foundation/documents/CommunicationError.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "foundation/threads/CancellableWork.h"
#include "platform/com/ClassObjects.h"

namespace dtm {

namespace {

void LogRequest(const Place& place, std::u16string_view message, std::u16string_view request) {
  GetLogger().Log(kLogLibraryTrace, {}, place, message, request);
}

// Raises the error of a request that the channel did not take.
void CheckAccepted(const Place& place, HRESULT result, VARIANT_BOOL accepted) {
  // The result of the call is tested first, because `accepted` says nothing when the call itself
  // failed. S_OK with VARIANT_FALSE is a refusal and gets its own code, which
  // CHartAccessSynchron::Ask treats as a busy channel.
  if (Failed(result)) throw CBaseException(place, kErrorComCaught, CConversions::ToString(result));
  if (!accepted) throw CBaseException(place, kErrorRequestDenied);
}

// Returns an empty text when the channel gave no reference.
std::u16string ReadCommunicationReference(std::u16string_view response) try {
  const auto document = GetXMLLoader().LoadFromString(response);
  auto reference = CXMLUtilities::GetNodeValue(document, u"//@communicationReference");
  if (reference.empty()) reference = CXMLUtilities::GetNodeValue(document, u"//@fftypes:communicationReference");
  return reference == u"00000000-0000-0000-0000-000000000000" ? u"" : reference;
} catch (...) {
  LogCaught(HERE);
  return {};
}

// An answer that can't be read counts as an error, so OnDisconnectResponse does not take it as
// proof that the connection has ended.
bool HasCommunicationError(std::u16string_view response) try {
  return !CXMLUtilities::GetNodeValue(GetXMLLoader().LoadFromString(response), u"//@communicationError").empty();
} catch (...) {
  LogCaught(HERE);
  return true;
}

// Returns the old version when the document can't be read: a connection does not fail for that.
SchemaVersion ReadFdtVersion(std::u16string_view xml, const SchemaVersion& old) try {
  if (xml.empty()) return old;
  const auto element =
      GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes).Select(u"//dtmInfo:FDTVersion");
  // Release and build may be missing and then count as 0: major 1 and minor 2 alone give {1, 2, 0,
  // 0}.
  const auto read = [&](std::u16string_view name, bool is_optional) {
    const auto text = CXMLUtilities::GetAttributeValue(element, name);
    return is_optional && text.empty() ? 0 : static_cast<std::int32_t>(CConversions::ToULong(text, 10));
  };
  return {read(u"major", false), read(u"minor", false), read(u"release", true), read(u"build", true)};
} catch (...) {
  LogCaught(HERE);
  return old;
}

}  // namespace

void CCommunicationProviderEx::Initialize(IDTMStatus& status, IFdtInterfaceAccess& interfaces, int threading_model) {
  Lock lock(mutex_);
  if (!events_proxy_) {
    lock.unlock();
    // The proxy is made without the lock and before any other member changes. If that raises,
    // `is_initialized_` and the stored pointers stay as they were.
    auto proxy = CreateEventsProxy(threading_model);
    lock.lock();
    events_proxy_ = std::move(proxy);
  }
  status_ = &status;
  interfaces_ = &interfaces;
  responses_.SetRunning(true);
  is_initialized_ = true;
}

ComPtr<ICommunicationEventsProxy> CCommunicationProviderEx::CreateEventsProxy(int threading_model) {
  if (threading_model < 2) throw CBaseException(HERE, kErrorNotSupported, u"Not supported threading model!");
  if (threading_model > 3) return nullptr;
  const bool is_2 = threading_model == 2;
  ComPtr<ICommunicationEventsProxy> proxy;
  Check(CreateObject(is_2 ? ICommunicationEventsProxy2::kClassId : ICommunicationEventsProxy3::kClassId, nullptr,
                     is_2 ? ICommunicationEventsProxy2::kIid : ICommunicationEventsProxy3::kIid,
                     reinterpret_cast<void**>(proxy.Out())));
  Check(proxy->AttachSink(this));
  Check(proxy->AttachSecondSink(this));
  return proxy;
}

void CCommunicationProviderEx::Release() {
  {
    const Lock lock(mutex_);
    // Clearing the flag first turns away new requests and makes OnAbort return early. It also
    // makes a second call harmless, such as the one from the destructor after an explicit Release.
    if (!std::exchange(is_initialized_, false)) return;
  }
  AbortConnection();
  responses_.SetRunning(false);
  DropPendingRequests();

  // The pointers go last: until Detach returns, an event may still run and use `status_`, and
  // AbortConnection above needed both of them.
  Lock lock(mutex_);
  const auto proxy = std::exchange(events_proxy_, {});
  lock.unlock();  // an event that runs may need the lock, and Detach waits for the event
  if (proxy) proxy->Detach();
  lock.lock();
  status_ = nullptr;
  interfaces_ = nullptr;
}

void CCommunicationProviderEx::AbortConnection() try {
  Lock lock(mutex_);
  const auto late_reference = std::exchange(late_reference_, {});
  // A connection that came too late is still open on the channel's side, so without a current
  // connection that one is aborted instead.
  const auto& reference = communication_reference_.empty() ? late_reference : communication_reference_;
  if (!reference.empty()) {
    // The request is built before anything else changes, since `reference` may refer to the member
    // that SetState clears at the end.
    const Bstr request(CHartXMLBuilder::BuildAbortRequest(reference));
    // The field is set directly, so that other threads see the end at once, while the DTM's status
    // hears of it from SetState after the channel was called.
    state_ = State::kNotConnected;
    FailAllRequests();
    const auto channel = interfaces_->GetCommunication();
    lock.unlock();
    if (channel) channel->Abort(request.Get());
    lock.lock();
  } else if (state_ != State::kConnecting) {
    return;
  }
  SetState(State::kNotConnected);
} catch (...) {
  LogCaught(HERE);
}

ComPtr<IFdtCommunication> CCommunicationProviderEx::GetChannel(const Place& place, DtmCondition condition,
                                                               Needs needs) const {
  // The caller must hold `mutex_`. The checks run from the general to the particular, so a
  // provider that is not initialized raises that error before `status_`, which is null then, is
  // used.
  if (!is_initialized_) throw CBaseException(place, kErrorNotInitialized);
  status_->VerifyCondition(condition);
  // Abort and GetSupportedProtocols pass kNothing and skip these checks, so a connection can still
  // be aborted after its silent channel was given up.
  if (needs != Needs::kNothing) {
    if (!responses_.IsRunning() || CCancellableWork::GivesUp({})) {
      throw CBaseException(place, kErrorNoResponse,
                           CConversions::ToString(static_cast<int>(CResponseBuffer::Result::kStopped)));
    }
    const bool is_connected = !communication_reference_.empty();
    if (needs == Needs::kConnection && !is_connected) throw CBaseException(place, kErrorInvalidCommunicationReference);
    if (needs == Needs::kNoConnection && is_connected) throw CBaseException(place, kErrorAlreadyConnected);
  }
  // The channel is fetched anew for each operation, because the pointer is meant for the calling
  // thread.
  auto channel = interfaces_->GetCommunication();
  if (!channel) throw CBaseException(place, kErrorInvalidCommunicationPointer);
  return channel;
}

void CCommunicationProviderEx::ConnectRequest(std::u16string_view invoke_id, std::u16string_view protocol,
                                              std::u16string_view request) {
  Lock lock(mutex_);
  const auto channel = GetChannel(HERE, DtmCondition::kConnectRequest, Needs::kNoConnection);
  SetState(State::kConnecting);
  // The entry must exist before the channel is called: the answer may arrive before that call
  // returns, and HandleConnectResponse drops an answer whose id it can't find.
  requests_.insert_or_assign(std::u16string(invoke_id), Kind::kConnect);
  const auto events = events_proxy_.As<IFdtCommunicationEvents>();
  // Taken out under the lock, so that two threads can't both abort the same late connection.
  const auto late_reference = std::exchange(late_reference_, {});
  lock.unlock();

  // The channel may refuse a second connection.
  if (!late_reference.empty()) channel->Abort(Bstr(CHartXMLBuilder::BuildAbortRequest(late_reference)).Get());
  LogRequest(HERE, u"Connect Request", request);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = channel->ConnectRequest(events.Get(), Bstr(invoke_id).Get(), Bstr(protocol).Get(),
                                                 Bstr(request).Get(), &accepted);
  if (Succeeded(result) && accepted) return;
  // Unlike the other requests, this one is not withdrawn with WithdrawRequest. The state stays
  // kConnecting, so the caller can try again without the DTM's status going back and forth, until
  // EndConnecting is called.
  lock.lock();
  if (const auto sent = requests_.find(invoke_id); sent != requests_.end()) requests_.erase(sent);
  CheckAccepted(HERE, result, accepted);
}

void CCommunicationProviderEx::EndConnecting() {
  const Lock lock(mutex_);
  // After a timeout WithdrawRequest has already set kLost, and this does nothing. It takes effect
  // after refusals and busy answers, which leave the state at kConnecting.
  if (state_ == State::kConnecting) SetState(State::kLost, CreateErrorDocument(CommunicationError::kNoConnection));
}

void CCommunicationProviderEx::DisconnectRequest(std::u16string_view invoke_id, std::u16string_view request) {
  Lock lock(mutex_);
  const auto channel = GetChannel(HERE, DtmCondition::kDisconnectRequest, Needs::kConnection);
  SetState(State::kDisconnecting);
  requests_.insert_or_assign(std::u16string(invoke_id), Kind::kDisconnect);
  lock.unlock();

  LogRequest(HERE, u"Disconnect Request", request);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = channel->DisconnectRequest(Bstr(invoke_id).Get(), Bstr(request).Get(), &accepted);
  // Must come before CheckAccepted, which raises the error. It removes the entry and puts the
  // state back to kConnected, as the connection is still open.
  if (Failed(result) || !accepted) WithdrawRequest(invoke_id);
  CheckAccepted(HERE, result, accepted);
}

void CCommunicationProviderEx::TransactionRequest(std::u16string_view invoke_id, std::u16string_view request,
                                                  bool stays) {
  Lock lock(mutex_);
  const auto channel = GetChannel(HERE, DtmCondition::kTransactionRequest, Needs::kConnection);
  // The state stays as it is, since a transaction neither opens nor ends a connection. The kind
  // decides whether CompleteRequest and WaitForResponse keep the entry.
  requests_.insert_or_assign(std::u16string(invoke_id), stays ? Kind::kLastingTransaction : Kind::kTransaction);
  lock.unlock();

  LogRequest(HERE, u"Transaction Request", request);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = channel->TransactionRequest(Bstr(invoke_id).Get(), Bstr(request).Get(), &accepted);
  if (Failed(result) || !accepted) WithdrawRequest(invoke_id);
  CheckAccepted(HERE, result, accepted);
}

void CCommunicationProviderEx::Abort(std::u16string_view request, State state) {
  Lock lock(mutex_);
  const auto channel = GetChannel(HERE, DtmCondition::kAbort, Needs::kNothing);
  // Kept for OnAbort, which compares it with the reference that the channel reports. It has to be
  // copied here, because SetState clears the member.
  own_abort_ = communication_reference_;
  own_abort_at_ = Clock::Elapsed();
  // Before the call, in which the channel may report the abort, and during which another thread may connect again.
  Serve(HERE, [&] { SetState(state); });
  // Called without an error document, this marks the answers as failed, so the waiting threads
  // wake up now and not at their time limit.
  FailAllRequests();
  lock.unlock();

  LogRequest(HERE, u"Abort Request", request);
  channel->Abort(Bstr(request).Get());
}

std::u16string CCommunicationProviderEx::GetSupportedProtocols() const {
  Lock lock(mutex_);
  const auto channel = GetChannel(HERE, DtmCondition::kGetSupportedProtocols, Needs::kNothing);
  lock.unlock();
  Bstr protocols;
  // This operation has no accepted flag, so VARIANT_TRUE leaves just the HRESULT to be checked.
  CheckAccepted(HERE, channel->GetSupportedProtocols(protocols.Out()), VARIANT_TRUE);
  return std::u16string(protocols.View());
}

void CCommunicationProviderEx::SequenceBegin(std::u16string_view request) {
  Sequence(HERE, DtmCondition::kSequenceBegin, &IFdtCommunication::SequenceBegin, request);
}

void CCommunicationProviderEx::SequenceStart(std::u16string_view request) {
  Sequence(HERE, DtmCondition::kSequenceStart, &IFdtCommunication::SequenceStart, request);
}

void CCommunicationProviderEx::SequenceEnd(std::u16string_view request) {
  Sequence(HERE, DtmCondition::kSequenceEnd, &IFdtCommunication::SequenceEnd, request);
}

// Shared by the three sequence operations, which differ in the condition and the channel method
// they pass. Nothing is entered in `requests_`: the outcome is known when the call returns.
void CCommunicationProviderEx::Sequence(const Place& place, DtmCondition condition, SequenceOperation operation,
                                        std::u16string_view request) {
  Lock lock(mutex_);
  const auto channel = GetChannel(place, condition, Needs::kConnection);
  lock.unlock();
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = (channel.Get()->*operation)(Bstr(request).Get(), &accepted);
  CheckAccepted(place, result, accepted);
}

CResponseBuffer::Result CCommunicationProviderEx::WaitForResponse(std::u16string_view invoke_id,
                                                                  Clock::milliseconds timeout,
                                                                  CommunicationResponse& response) {
  // Waits without `mutex_`, because the event that brings the answer needs it to store that
  // answer.
  const auto result = responses_.WaitForResponse(invoke_id, timeout, response);
  const Lock lock(mutex_);
  const auto request = requests_.find(invoke_id);
  const bool stays = request != requests_.end() && request->second == Kind::kLastingTransaction;
  if (result != CResponseBuffer::Result::kResponse && !stays) {
    WithdrawRequest(invoke_id);
    // The answer may have come between the end of the wait and the lock. Nobody would fetch it any
    // more, so it is removed.
    if (!invoke_id.empty()) responses_.RemoveStoredResponse(invoke_id);
  }
  return result;
}

void CCommunicationProviderEx::ConfirmDevice() {
  const Lock lock(mutex_);
  // The device's answer may be handled after the connection has ended; the DTM must not go online
  // then. IsConnected locks again, which the recursive mutex allows.
  if (!IsConnected()) return;
  is_confirmed_ = true;
  status_->SetState(DtmState::kOnline, {});
}

bool CCommunicationProviderEx::IsConfirmed() const {
  const Lock lock(mutex_);
  return is_confirmed_;
}

void CCommunicationProviderEx::DropPendingRequests() {
  const Lock lock(mutex_);
  // Both are emptied under one lock. CompleteRequest needs the same lock, so no old answer can
  // slip in between the two steps.
  requests_.clear();
  responses_.DropResponses();
}

bool CCommunicationProviderEx::IsConnected() const {
  const Lock lock(mutex_);
  return is_initialized_ && state_ == State::kConnected;
}

CCommunicationProviderEx::State CCommunicationProviderEx::GetState() const {
  const Lock lock(mutex_);
  return state_;
}

std::u16string CCommunicationProviderEx::GetCommunicationReference() const {
  const Lock lock(mutex_);
  return communication_reference_;
}

std::uint32_t CCommunicationProviderEx::GetConnectionNumber() const {
  const Lock lock(mutex_);
  return connections_;
}

SchemaVersion CCommunicationProviderEx::GetSchemaVersion() const {
  const Lock lock(mutex_);
  return parent_version_;
}

void CCommunicationProviderEx::Serve(const Place& place, const std::function<void()>& handler) try {
  handler();
} catch (...) {
  // The lock is needed for `status_`, which Release sets to null. Without a status the entry is
  // logged with an empty tag.
  const Lock lock(mutex_);
  LogCaught(place, status_ ? status_->GetLogTag() : std::u16string());
}

void CCommunicationProviderEx::OnAbort(BSTR communication_reference) {
  Serve(HERE, [&] {
    const Lock lock(mutex_);
    const auto reference = ViewText(communication_reference);
    // A report for another connection is ignored, such as a late one for a connection that has
    // been replaced.
    if (!is_initialized_ || reference != communication_reference_) return;
    const auto error = CreateErrorDocument(CommunicationError::kAbort);
    // Some channels also report what the DTM has aborted, and that late, and use a reference again. Then this
    // connection is sound. Whoever uses it next finds out.
    const bool may_be_late = std::exchange(own_abort_, {}) == reference && !reference.empty() &&
                             Clock::Elapsed() - own_abort_at_ < CResponseBuffer::kLongSilence;
    // Say the DTM aborts connection A, connects again and is given A once more. A report for A
    // within kLongSilence then fails the pending requests but leaves the state alone. The exchange
    // above has used up `own_abort_`, so the next report for A ends the connection.
    if (may_be_late && state_ == State::kConnected) return FailAllRequests(error);
    Serve(HERE, [&] { SetState(State::kLost, error); });
    FailAllRequests();
  });
}

void CCommunicationProviderEx::OnConnectResponse(BSTR invoke_id, BSTR response) {
  // This form of the event carries no version, so the default SchemaVersion is stored as the
  // parent's version.
  Serve(HERE, [&] { HandleConnectResponse(ViewText(invoke_id), {}, ViewText(response)); });
}

void CCommunicationProviderEx::OnConnectResponse2(BSTR invoke_id, BSTR version, BSTR response) {
  Serve(HERE, [&] {
    HandleConnectResponse(ViewText(invoke_id), ReadFdtVersion(ViewText(version), GetSchemaVersion()),
                          ViewText(response));
  });
}

void CCommunicationProviderEx::HandleConnectResponse(std::u16string_view invoke_id, const SchemaVersion& version,
                                                     std::u16string_view response) {
  const auto reference = ReadCommunicationReference(response);
  const Lock lock(mutex_);
  parent_version_ = version;
  if (!requests_.contains(invoke_id)) {
    // The attempt was given up, yet the channel has connected. The reference is kept for the next
    // ConnectRequest or for Release to abort. If it equals the present one, it is left out, as
    // aborting it would end the connection in use.
    if (std::erase(given_up_, invoke_id) > 0 && reference != communication_reference_) late_reference_ = reference;
    return;  // no request waits for this connection
  }
  Serve(HERE, [&] {
    // A busy answer leaves the state at kConnecting, so that another try can follow. Any other
    // answer without a reference means that the connection failed.
    if (reference.empty()) return TellsBusy(response) ? void() : SetState(State::kLost, response);
    ++connections_;
    SetState(State::kConnected);
    communication_reference_ = reference;
  });
  // Comes after the state and the reference are set, because the thread that this wakes checks
  // both.
  CompleteRequest(invoke_id, response);
}

void CCommunicationProviderEx::OnDisconnectResponse(BSTR invoke_id, BSTR response) {
  Serve(HERE, [&] {
    const bool has_error = HasCommunicationError(ViewText(response));
    const Lock lock(mutex_);
    if (!requests_.contains(ViewText(invoke_id))) return;
    Serve(HERE, [&] {
      if (!has_error) return SetState(State::kNotConnected);
      // The state is tested because an abort may have ended the connection in the meantime, and an
      // error answer must not bring it back.
      if (state_ == State::kDisconnecting) SetState(State::kConnected);
    });
    CompleteRequest(ViewText(invoke_id), ViewText(response));
    if (state_ == State::kNotConnected) FailAllRequests();  // such as a request that stays
  });
}

void CCommunicationProviderEx::OnTransactionResponse(BSTR invoke_id, BSTR response) {
  Serve(HERE, [&] { CompleteRequest(ViewText(invoke_id), ViewText(response)); });
}

void CCommunicationProviderEx::CompleteRequest(std::u16string_view invoke_id, std::u16string_view response) {
  const Lock lock(mutex_);
  const auto request = requests_.find(invoke_id);
  if (request == requests_.end()) return;
  if (request->second != Kind::kLastingTransaction) requests_.erase(request);
  responses_.StoreResponse({std::u16string(invoke_id), std::u16string(response)});
}

void CCommunicationProviderEx::WithdrawRequest(std::u16string_view invoke_id) {
  const Lock lock(mutex_);
  const auto request = requests_.find(invoke_id);
  if (request == requests_.end()) return;
  // Copied before the erase, which makes the iterator invalid.
  const auto kind = request->second;
  requests_.erase(request);
  if (kind == Kind::kConnect) RememberGivenUp(invoke_id);
  // The state is put back just when it still belongs to this request; an event or an abort may
  // have moved it on.
  if (kind == Kind::kConnect && state_ == State::kConnecting) SetState(State::kLost);
  if (kind == Kind::kDisconnect && state_ == State::kDisconnecting) SetState(State::kConnected);
}

void CCommunicationProviderEx::FailAllRequests(std::u16string_view error) {
  // The caller must hold `mutex_`. Requests that stay are answered and removed too, so they get no
  // further answers after this.
  for (const auto& [invoke_id, kind] : requests_) {
    if (kind == Kind::kConnect) RememberGivenUp(invoke_id);
    responses_.StoreResponse({invoke_id, std::u16string(error), error.empty()});
  }
  requests_.clear();
}

void CCommunicationProviderEx::RememberGivenUp(std::u16string_view connect_id) {
  constexpr std::size_t kMost = 16;  // a channel may never answer
  // The 17th id pushes out the first, which keeps the list bounded when answers never come.
  if (given_up_.size() == kMost) given_up_.pop_front();
  given_up_.emplace_back(connect_id);
}

void CCommunicationProviderEx::SetState(State state, std::u16string_view details) {
  // The caller must hold `mutex_`. The provider's own members change before the DTM's status is
  // told, so they are right even if the status refuses the change and raises an error.
  state_ = state;
  if (state == State::kLost || state == State::kNotConnected) {
    communication_reference_.clear();
    is_confirmed_ = false;
  }
  if (!status_) return;
  const auto old = status_->GetState();
  // A connection that succeeds leaves the status at kGoingOnline until ConfirmDevice sets kOnline.
  // A disconnect then moves kOnline to kGoingOffline, and if it fails, kConnected brings kOnline
  // back. A device that was never confirmed passes through both steps without a change of status.
  switch (state) {
    case State::kConnecting:
      return status_->SetState(DtmState::kGoingOnline, details);
    case State::kConnected:  // this tells nothing about the device
      if (old == DtmState::kGoingOffline) status_->SetState(DtmState::kOnline, details);
      return;
    case State::kDisconnecting:
      if (old == DtmState::kOnline) status_->SetState(DtmState::kGoingOffline, details);
      return;
    default:
      return status_->SetState(DtmState::kCommunicationSet, details);
  }
}

std::u16string CCommunicationProviderEx::CreateErrorDocument(CommunicationError error) const {
  return CreateCommunicationErrorXml(error, status_ ? status_->GetLogTag() : std::u16string(), {}, {},
                                     u"x-schema:DTMCommunicationErrorSchema");
}

}  // namespace dtm
