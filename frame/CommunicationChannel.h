#pragma once

#include <functional>
#include <mutex>
#include <string>

#include "foundation/threads/WorkerQueue.h"
#include "frame/IHartDevice.h"
#include "platform/com/Unknown.h"
#include "platform/fdt/FdtCommunication.h"

namespace dtm {

// The frame's channel to one device. It can be told to behave as real ones do on a bad day; several threads may use it.
// Without a connection it accepts nothing but the request for one.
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
  // The result of the next calls, and whether they accept.
  void SetRefusal(HRESULT result, bool accepts);
  // Changes the following answers on their way.
  void SetDamage(std::function<void(std::u16string& answer)> damage);
  // Tells the FDT version with each connection, unless empty.
  void SetVersionDocument(std::u16string document);
  // The connection is lost.
  void LoseConnection();
  // Is set by each request that gets no answer.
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
  std::mutex mutex_;  // guards what follows, up to the queue
  Answers answers_ = Answers::kInsideTheCall;
  HRESULT result_ = S_OK;
  bool accepts_ = true;
  std::function<void(std::u16string&)> damage_;
  std::u16string version_;
  ComPtr<IFdtCommunicationEvents> events_;  // of the open connection
  std::u16string reference_;
  Event unanswered_{Event::Reset::kAutomatic};
  Threading::CWorkerQueue<Job> later_;
};

}  // namespace dtm
