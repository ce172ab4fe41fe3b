/*
 * Gives callers a blocking view of the provider: each operation builds a request document, sends
 * it under a new id and waits for the answer. ConnectWithStoredParameters and DataExchange go
 * through Ask, which repeats a request while the channel is busy; Disconnect waits just once.
 * SetConnectParameters has to come before a connect, and a successful connect stores the agreed
 * version and a time limit for the next one. Waits that time out on an open connection abort it.
 */
#include "HART/HartAccessSynchron.h"

#include "foundation/IdGenerator.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "foundation/threads/CancellableWork.h"

namespace dtm {

namespace {

constexpr std::u16string_view kHartProtocol = u"036D1498-387B-11D4-86E1-00E0987270B9";

// The version of the HART communication schema that is loaded. The schema has it as the default of an attribute, which
// is read from a sample request.
SchemaVersion GetCommunicationSchemaVersion() {
  SchemaVersion version;
  try {
    const auto probe = CHartXMLBuilder::BuildConnectRequest({u"tag", 1, u"systag", {}});
    const auto document = GetXMLLoader().LoadFromString(probe, Validation::kSchemas);
    if (const auto text = document.Root().Attribute(u"schemaVersion")) version.Parse(*text);
  } catch (...) {
    // The version is not known, so the oldest is asked for.
  }
  return version;
}

}  // namespace

CCommunicationProviderEx& CHartAccessSynchron::Provider(const Place& place) const {
  if (!provider_) throw CBaseException(place, kErrorNotInitialized);
  return *provider_;
}

bool CHartAccessSynchron::ObtainOwnership(std::uint32_t timeout_ms) {
  // The largest 32-bit value means to wait without limit, as INFINITE does in Windows calls, and
  // is not taken as a number of milliseconds.
  return Provider(HERE).AcquireAccessMutex(timeout_ms == 0xFFFFFFFF ? Clock::kForever
                                                                    : Clock::milliseconds(timeout_ms));
}

void CHartAccessSynchron::ReleaseOwnership() { Provider(HERE).ReleaseAccessMutex(); }

bool CHartAccessSynchron::IsConnected() { return Provider(HERE).IsConnected(); }

std::uint32_t CHartAccessSynchron::GetConnectionNumber() { return Provider(HERE).GetConnectionNumber(); }

void CHartAccessSynchron::SetConnectParameters(ConnectParameters parameters) {
  const std::lock_guard lock(mutex_);
  parameters_ = std::move(parameters);
  // The limit learned so far belongs to the old parameters, so the next attempt may take the
  // longest time again.
  connect_limit_ = kLongestWait;
}

void CHartAccessSynchron::ConnectWithStoredParameters() try {
  auto& provider = Provider(HERE);
  provider.DropPendingRequests();
  std::unique_lock lock(mutex_);
  // Works on a copy, so that SetConnectParameters is not blocked during a long attempt; the
  // address is compared again at the end.
  auto parameters = parameters_;
  lock.unlock();
  if (parameters.version > SchemaVersion()) {
    parameters.version = std::min(parameters.version, GetCommunicationSchemaVersion());
  }

  const auto begin = Clock::Elapsed();
  const auto request = CHartXMLBuilder::BuildConnectRequest(parameters);
  const auto limit = connect_limit_.load();
  try {
    Ask(limit, [&](auto invoke_id) { provider.ConnectRequest(invoke_id, kHartProtocol, request); });
  } catch (const CBaseException& error) {
    const bool is_silent = error.GetCode() == kErrorNoResponse;
    // A limit of 10 seconds becomes 15 after a silent attempt, then 22.5, up to kLongestWait.
    if (is_silent) connect_limit_ = std::min(limit + limit / 2, kLongestWait);  // the next try may need longer
    provider.EndConnecting();
    throw;
  }
  if (provider.GetCommunicationReference().empty() ||
      provider.GetState() != CCommunicationProviderEx::State::kConnected) {
    throw CBaseException(HERE, kErrorNotConnected);
  }
  lock.lock();
  // Another thread has set a different address during the attempt, so this connection leads to the
  // wrong device. The lock is released first, as Abort calls the channel.
  if (parameters_.short_address != parameters.short_address) {
    lock.unlock();
    Abort();
    throw CBaseException(HERE, kErrorConnectionAborted);
  }
  parameters_.version = std::min(parameters.version, provider.GetSchemaVersion());
  // An attempt that took 4 seconds allows the next one 4 seconds plus kLongSilence. The time
  // includes busy retries.
  connect_limit_ = Clock::Elapsed() - begin + CResponseBuffer::kLongSilence;
} catch (...) {
  Rethrow(HERE);
}

void CHartAccessSynchron::Disconnect() try {
  auto& provider = Provider(HERE);
  const auto invoke_id = CIdGenerator::GetGuid();
  provider.DisconnectRequest(invoke_id, CHartXMLBuilder::BuildDisconnectRequest(provider.GetCommunicationReference()));
  // The extractor is not kept: what matters here is whether its construction raises an error.
  CHartXMLExtractor{WaitForResponse(HERE, invoke_id)};
} catch (...) {
  Rethrow(HERE);
}

void CHartAccessSynchron::ConfirmDevice() { Provider(HERE).ConfirmDevice(); }

std::vector<std::uint8_t> CHartAccessSynchron::DataExchange(std::uint8_t command, CDataExchangeStatus& status,
                                                            std::span<const std::uint8_t> data) try {
  auto& provider = Provider(HERE);
  const auto request = CHartXMLBuilder::BuildDataExchangeRequest(command, provider.GetCommunicationReference(), data);
  const auto response = Ask(kLongestWait, [&](auto invoke_id) { provider.TransactionRequest(invoke_id, request); });
  refusals_ = 0;
  // Tested before `status` is written, so an answer to another command leaves the caller's status
  // untouched.
  if (response.GetCommandNumber() != command) {
    throw CBaseException(HERE, kErrorInvalidData, u"Mismatch of request and response command number.");
  }
  status = response.GetDataExchangeStatus();
  return response.GetByteArray();
} catch (...) {
  Rethrow(HERE);
}

void CHartAccessSynchron::Abort(CCommunicationProviderEx::State state) try {
  auto& provider = Provider(HERE);
  provider.Abort(CHartXMLBuilder::BuildAbortRequest(provider.GetCommunicationReference()), state);
} catch (...) {
  LogCaught(HERE);
}

void CHartAccessSynchron::Close() {
  try {
    if (IsConnected()) Disconnect();
  } catch (...) {
    LogCaught(HERE);
    // Asked again, because a disconnect that timed out has already aborted the connection in
    // WaitForResponse.
    if (IsConnected()) Abort();
  }
}

CHartXMLExtractor CHartAccessSynchron::Ask(Clock::milliseconds limit,
                                           const std::function<void(std::u16string_view invoke_id)>& send) {
  const auto end = Clock::Elapsed() + 2 * kBusyRetries * kBusyPause;  // each refusal may take a while
  for (;; Clock::Sleep(kBusyPause)) {
    try {
      // Each try has its own id, so a late answer to an earlier try can't be taken for this one.
      const auto invoke_id = CIdGenerator::GetGuid();
      send(invoke_id);
      return CHartXMLExtractor(WaitForResponse(HERE, invoke_id, limit));
    } catch (const CBaseException& error) {
      const auto code = error.GetCode();
      const bool is_busy =
          code == kErrorRequestDenied || (code == kErrorCommunication && TellsBusy(error.GetDetails()));
      // A channel that has refused for long need not be busy, and nobody waits so long for it again.
      const bool is_over = refusals_ == kBusyRetries || Clock::Elapsed() >= end;
      if (!is_busy || is_over || CCancellableWork::GivesUp(CResponseBuffer::kLongSilence)) throw;
    }
    // The count outlives the call and is reset by an answered DataExchange. Starting from 0, a
    // request is sent at most kBusyRetries + 1 times; after that, further calls get a single try.
    ++refusals_;
  }
}

std::u16string CHartAccessSynchron::WaitForResponse(const Place& place, std::u16string_view invoke_id,
                                                    Clock::milliseconds limit) {
  CommunicationResponse response;
  const auto result = provider_->WaitForResponse(invoke_id, limit, response);
  // A connect that timed out is not connected, so nothing is aborted. A disconnect that timed out
  // has been put back to kConnected by the provider and is aborted here.
  if (result == CResponseBuffer::Result::kTimeOut && IsConnected()) Abort(CCommunicationProviderEx::State::kLost);
  if (result != CResponseBuffer::Result::kResponse || response.has_failed) {
    throw CBaseException(place, kErrorNoResponse, CConversions::ToString(static_cast<std::int32_t>(result)));
  }
  return response.xml;
}

}  // namespace dtm
