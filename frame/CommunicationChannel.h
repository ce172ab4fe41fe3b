#pragma once

#include <functional>
#include <mutex>
#include <string>

#include "foundation/threads/WorkerQueue.h"
#include "frame/IHartDevice.h"
#include "platform/com/Unknown.h"
#include "platform/fdt/FdtCommunication.h"

namespace dtm {

// The frame's channel to one device. It can be told to behave as real channels do on a bad day. Safe to use from any
// thread. Without a connection, the channel accepts no request but the one to connect.
class CommunicationChannel : public Unknown<IFdtCommunication> {
 public:
  enum class Answers {
    kInsideTheCall,
    kLater,  // from a thread of its own
    kNever,
  };

  // The device outlives the channel.
  explicit CommunicationChannel(IHartDevice& device);

  void SetAnswers(Answers answers);
  // Sets the result of the next calls, and whether they accept.
  void SetRefusal(HRESULT result, bool accepts);
  // Accepts none of the next requests, as a channel that serves others.
  void SetBusy(int requests);
  // From now on, `damage` changes each answer on its way.
  void SetDamage(std::function<void(std::u16string& answer)> damage);
  // The channel sends this document, which tells the FDT version, with each new connection. Without it, no version is
  // told.
  void SetVersionDocument(std::u16string document);
  // Ends the connection, and tells the DTM that it is lost.
  void LoseConnection();
  // This event is set by each request that gets no answer.
  Event& Unanswered() { return unanswered_; }

  HRESULT Abort(BSTR request) override;
  HRESULT ConnectRequest(IFdtCommunicationEvents* events, BSTR invoke_id, BSTR protocol, BSTR request,
                         VARIANT_BOOL* accepted) override;
  HRESULT DisconnectRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) override;
  HRESULT TransactionRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) override;
  HRESULT GetSupportedProtocols(BSTR* protocols) override;
  HRESULT SequenceBegin(BSTR, VARIANT_BOOL* accepted) override { return Take(accepted, Needs::kConnection, {}); }
  HRESULT SequenceStart(BSTR, VARIANT_BOOL* accepted) override { return Take(accepted, Needs::kConnection, {}); }
  HRESULT SequenceEnd(BSTR, VARIANT_BOOL* accepted) override { return Take(accepted, Needs::kConnection, {}); }

 private:
  using Job = std::function<void()>;

  enum class Needs { kNothing, kConnection };

  HRESULT Take(VARIANT_BOOL* accepted, Needs needs, Job answer);
  std::u16string Finish(std::u16string answer);
  std::u16string Exchange(std::u16string_view request);

  IHartDevice& device_;
  std::mutex mutex_;  // guards the members from here to `reference_`
  Answers answers_ = Answers::kInsideTheCall;
  HRESULT result_ = S_OK;
  bool accepts_ = true;
  int busy_requests_ = 0;
  std::function<void(std::u16string&)> damage_;
  std::u16string version_;
  ComPtr<IFdtCommunicationEvents> events_;  // of the open connection
  std::u16string reference_;
  Event unanswered_{Event::Reset::kAutomatic};
  Threading::CWorkerQueue<Job> later_;
};

}  // namespace dtm
