#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>

#include "HART/CommunicationProvider.h"
#include "HART/HartDocuments.h"

namespace dtm {

// Exchanges HART commands with the device over the frame's channel. A channel may be slow, but a channel that stays
// silent for long counts as gone: the exchange fails, and the connection is aborted. Cancelled work (CCancellableWork)
// gives up earlier, and CCommunicationProviderEx::EndWaitsAfter ends all waits. Only ConnectWithStoredParameters and
// DataExchange need the ownership.
class CHartAccessSynchron : public IHartAccess {
 public:
  // The provider must live as long as this object, or until it is replaced.
  void SetCommunicationProvider(CCommunicationProviderEx* provider) { provider_ = provider; }
  // Takes effect with the next connection. Any thread may call this.
  void SetConnectParameters(ConnectParameters parameters);

  bool ObtainOwnership(std::uint32_t timeout_ms) override;
  void ReleaseOwnership() override;
  bool IsConnected() override;
  std::uint32_t GetConnectionNumber() override;
  // Raises kErrorNotConnected when the channel gives no connection, and kErrorConnectionAborted when the address
  // changed meanwhile.
  void ConnectWithStoredParameters() override;
  // Raises an error when the channel refuses that.
  void Disconnect();
  void Close() override;
  void ConfirmDevice() override;
  std::vector<std::uint8_t> DataExchange(std::uint8_t command, CDataExchangeStatus& status,
                                         std::span<const std::uint8_t> data) override;
  // Whether the channel has owed an answer for so long that nobody may wait for it any more. Any thread may call this.
  bool IsSilent() const { return provider_->GetResponseBuffer().GetSilence() >= CResponseBuffer::kLongSilence; }
  // Aborts the connection, and with it an exchange that is going on. Any thread may call this. Errors are logged.
  void Abort() { Abort(CCommunicationProviderEx::State::kNotConnected); }

 private:
  void Abort(CCommunicationProviderEx::State state);
  CCommunicationProviderEx& Provider(const Place& place) const;
  // Sends a request, and waits for its answer. A channel that serves several DTMs may have no time for a moment: it is
  // asked again, as the request has not reached the device.
  CHartXMLExtractor Ask(Clock::milliseconds limit, const std::function<void(std::u16string_view invoke_id)>& send);
  std::u16string WaitForResponse(const Place& place, std::u16string_view invoke_id,
                                 Clock::milliseconds limit = CResponseBuffer::kLongSilence);

  // A channel may have to dial before it connects, and to serve many other devices before it brings an answer. The
  // first connection shows how long the dialling takes, unless the line was open already.
  static constexpr Clock::milliseconds kLongestWait = std::chrono::minutes(2);

  CCommunicationProviderEx* provider_ = nullptr;
  std::mutex mutex_;  // guards parameters_
  ConnectParameters parameters_;
  std::atomic<Clock::milliseconds> connect_limit_ = kLongestWait;  // for the next connection
  int refusals_ = 0;  // by the channel, since it brought an answer of the device; guarded by the ownership
};

}  // namespace dtm
