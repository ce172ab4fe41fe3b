#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "HART/ResponseBuffer.h"
#include "HART/SchemaVersion.h"
#include "foundation/errors/BaseException.h"
#include "platform/fdt/FdtCommunication.h"

namespace dtm {

class IFdtInterfaceAccess {
 public:
  virtual ~IFdtInterfaceAccess() = default;

  // The channel that the frame gave, for use on the calling thread; empty when there is none.
  virtual ComPtr<IFdtCommunication> GetCommunication() = 0;
};

// Sends documents over the frame's channel, keeps the state of the connection, and brings each answer to the thread
// that waits for it. Safe to use from any thread; no lock is held while the channel is called.
//
// Requests raise kErrorNotInitialized before Initialize and after Release, kErrorStateRejected when the DTM's state
// does not allow them, kErrorInvalidCommunicationPointer without a channel, kErrorInvalidCommunicationReference without
// a connection (kErrorAlreadyConnected for a second connection), kErrorRequestDenied when the channel refuses,
// kErrorComCaught when it fails, and kErrorNoResponse once a silent channel was given up.
class CCommunicationProviderEx : private CommunicationEventsSink, private CommunicationEventsSink2 {
 public:
  // A lost connection has ended by itself, or could not be made. kNotConnected: the DTM wants none, or ended it.
  enum class State : std::int32_t { kLost, kConnected, kNotConnected, kConnecting, kDisconnecting };

  ~CCommunicationProviderEx() override { Release(); }

  // `status` and `interfaces` must live until Release. The threading model chooses how the channel's events arrive.
  // Raises an error when there is nothing that could receive them.
  void Initialize(IDTMStatus& status, IFdtInterfaceAccess& interfaces, int threading_model = 2);
  // Aborts the connection and ends all waits.
  void Release();

  void ConnectRequest(std::u16string_view invoke_id, std::u16string_view protocol, std::u16string_view request);
  // After a refusal, or the answer that the channel is busy, the DTM still counts as connecting: to be called when
  // there is no further try.
  void EndConnecting();
  void DisconnectRequest(std::u16string_view invoke_id, std::u16string_view request);
  // A request that stays may get further answers, until the connection ends.
  void TransactionRequest(std::u16string_view invoke_id, std::u16string_view request, bool stays = false);
  // Requests that wait for an answer fail. `state` tells whether the DTM wants that, or gives up a silent device.
  void Abort(std::u16string_view request, State state = State::kNotConnected);

  // Other operations of the channel. Their documents have the channel's own form.
  std::u16string GetSupportedProtocols() const;
  void SequenceBegin(std::u16string_view request);
  void SequenceStart(std::u16string_view request);
  void SequenceEnd(std::u16string_view request);

  // Called when the expected device has answered over this connection: the DTM is online until the connection ends.
  void ConfirmDevice();
  bool IsConfirmed() const;

  // A request that gets no answer in time is forgotten, unless it is one that stays.
  CResponseBuffer::Result WaitForResponse(std::u16string_view invoke_id, Clock::milliseconds timeout,
                                          CommunicationResponse& response);
  // As soon as the channel has owed an answer for this long, the waiting exchange fails, and so does every new exchange
  // until Initialize.
  void EndWaitsAfter(Clock::milliseconds silence) { responses_.LimitSilence(silence); }
  void DropPendingRequests();
  CResponseBuffer& GetResponseBuffer() { return responses_; }

  bool IsConnected() const;
  State GetState() const;
  std::u16string GetCommunicationReference() const;
  // The number of connections so far, with the present one. It tells connections apart, since a channel may give the
  // same reference to all of them.
  std::uint32_t GetConnectionNumber() const;
  // The FDT version that the channel told with the last connection.
  SchemaVersion GetSchemaVersion() const;

  // A thread holds this mutex while it exchanges data with the device. A thread that waits for the mutex serves calls,
  // since the exchange may need the channel's thread.
  bool AcquireAccessMutex(Clock::milliseconds timeout) { return access_.Obtain(timeout, Pump::kCalls); }
  void ReleaseAccessMutex() { access_.Release(); }

 private:
  enum class Kind { kConnect, kDisconnect, kTransaction, kLastingTransaction };
  // What an operation needs of the connection.
  enum class Needs { kNothing, kNoConnection, kConnection };
  using Lock = std::unique_lock<std::recursive_mutex>;

  void OnAbort(BSTR communication_reference) override;
  void OnConnectResponse(BSTR invoke_id, BSTR response) override;
  void OnDisconnectResponse(BSTR invoke_id, BSTR response) override;
  void OnTransactionResponse(BSTR invoke_id, BSTR response) override;
  void OnConnectResponse2(BSTR invoke_id, BSTR version, BSTR response) override;
  // Runs the handler of an event, and logs what it raises. So a state that the DTM refuses does not keep an answer from
  // the thread that waits for it.
  void Serve(const Place& place, const std::function<void()>& handler);
  void HandleConnectResponse(std::u16string_view invoke_id, const SchemaVersion& version, std::u16string_view response);

  ComPtr<ICommunicationEventsProxy> CreateEventsProxy(int threading_model);
  void AbortConnection();
  ComPtr<IFdtCommunication> GetChannel(const Place& place, DtmCondition condition, Needs needs) const;

  using SequenceOperation = HRESULT (IFdtCommunication::*)(BSTR request, VARIANT_BOOL* accepted);
  void Sequence(const Place& place, DtmCondition condition, SequenceOperation operation, std::u16string_view request);

  // Gives the answer to the waiting thread. An answer without a request is dropped.
  void CompleteRequest(std::u16string_view invoke_id, std::u16string_view response);
  // Drops a request that got no answer. The connection goes back to the state before the request.
  void WithdrawRequest(std::u16string_view invoke_id);
  // With an `error`, this document is the answer to each. Without, the connection has ended.
  void FailAllRequests(std::u16string_view error = {});
  void RememberGivenUp(std::u16string_view connect_id);
  void SetState(State state, std::u16string_view details = {});
  std::u16string CreateErrorDocument(CommunicationError error) const;

  mutable std::recursive_mutex mutex_;  // guards all members but responses_ and access_
  bool is_initialized_ = false;
  IDTMStatus* status_ = nullptr;
  IFdtInterfaceAccess* interfaces_ = nullptr;
  ComPtr<ICommunicationEventsProxy> events_proxy_;
  State state_ = State::kNotConnected;
  std::u16string communication_reference_;  // of the open connection
  std::deque<std::u16string> given_up_;     // requests for connections that may still come
  std::u16string late_reference_;           // of a connection that came after all
  bool is_confirmed_ = false;               // the expected device has answered
  std::uint32_t connections_ = 0;
  std::u16string own_abort_;  // the reference of the connection that the DTM aborted last, and when
  Clock::milliseconds own_abort_at_ = {};
  SchemaVersion parent_version_;
  std::map<std::u16string, Kind, std::less<>> requests_;  // requests without an answer yet, by invoke id
  CResponseBuffer responses_;
  Mutex access_;  // held for a whole exchange with the device, and what belongs to it
};

}  // namespace dtm
