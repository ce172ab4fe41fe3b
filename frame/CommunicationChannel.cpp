/*
 * Answers a DTM's communication requests on behalf of one device. Connect, disconnect, transaction
 * and sequence requests go through `Take`, which decides under the mutex whether to accept, then
 * runs the answer as a job inside the call, on the worker queue, or not at all. The connect job
 * stores the events sink and a new reference, and the other requests are accepted only while a
 * sink is held. Jobs release the mutex before they call the sink, since it may call the channel
 * again at once.
 */
#include "frame/CommunicationChannel.h"

#include "foundation/IdGenerator.h"
#include "foundation/documents/CommunicationError.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr std::u16string_view kHartNamespace = u"x-schema:FDTHARTCommunicationSchema.xml";
constexpr std::u16string_view kDataTypes = u"x-schema:FDTDataTypesSchema.xml";

// Fills an answer document, and returns the element that is the answer.
XmlNode AddAnswer(XmlDocument& document, std::u16string_view name, std::u16string_view reference) {
  auto root = document.AddElement(u"FDT", kHartNamespace);
  // Declared on the root because `Exchange` adds an element with the `fdt` prefix further down.
  root.SetAttribute(u"xmlns:fdt", kDataTypes);
  auto answer = root.AddElement(name, kHartNamespace);
  answer.SetAttribute(u"communicationReference", reference);
  return answer;
}

void AddNumber(XmlNode& element, std::u16string_view name, std::uint32_t number) {
  element.SetAttribute(name, CConversions::ToString(number));
}

}  // namespace

CommunicationChannel::CommunicationChannel(IHartDevice& device) : device_(device) {
  later_.Start([](Job& job) { job(); });
}

void CommunicationChannel::SetAnswers(Answers answers) {
  const std::lock_guard lock(mutex_);
  answers_ = answers;
}

void CommunicationChannel::SetRefusal(HRESULT result, bool accepts) {
  const std::lock_guard lock(mutex_);
  result_ = result;
  accepts_ = accepts;
}

void CommunicationChannel::SetBusy(int requests) {
  const std::lock_guard lock(mutex_);
  busy_requests_ = requests;
}

void CommunicationChannel::SetDamage(std::function<void(std::u16string&)> damage) {
  const std::lock_guard lock(mutex_);
  damage_ = std::move(damage);
}

void CommunicationChannel::SetVersionDocument(std::u16string document) {
  const std::lock_guard lock(mutex_);
  version_ = std::move(document);
}

void CommunicationChannel::LoseConnection() {
  std::unique_lock lock(mutex_);
  // Sink and reference leave together under the lock, so a second call finds no sink and reports
  // nothing. `OnAbort` follows the unlock, because a sink that calls back would otherwise wait for
  // a mutex its own thread holds.
  const auto events = std::exchange(events_, {});
  const Bstr reference(std::exchange(reference_, {}));
  lock.unlock();
  if (events) events->OnAbort(reference.Get());
}

HRESULT CommunicationChannel::Abort(BSTR) {
  const std::lock_guard lock(mutex_);
  // Sends no event. A transaction still queued at this point finds no sink later, and its answer
  // is dropped.
  events_.Reset();
  reference_.clear();
  return S_OK;
}

HRESULT CommunicationChannel::ConnectRequest(IFdtCommunicationEvents* events, BSTR invoke_id, BSTR, BSTR request,
                                             VARIANT_BOOL* accepted) {
  if (!events) return E_POINTER;
  const auto address = GetXMLLoader().LoadFromString(ViewText(request)).Select(u"//@shortAddress").Text();
  // The job may run after this call has returned, when the caller's strings may be gone, so it
  // owns copies of the texts and a reference to the sink. Connecting again while connected
  // replaces both sink and reference.
  return Take(accepted, Needs::kNothing,
              [this, sink = ComPtr(events), id = std::u16string(ViewText(invoke_id)), address] {
                std::unique_lock lock(mutex_);
                events_ = sink;
                reference_ = CIdGenerator::GetGuid();
                XmlDocument document;
                AddAnswer(document, u"ConnectResponse", reference_)
                    .AddElement(u"ShortAddress", kHartNamespace)
                    .SetAttribute(u"shortAddress", address);
                const auto version = version_;
                // `Finish` locks the same mutex, so it has to be free by then; that is why the
                // version is copied first.
                lock.unlock();

                const Bstr answer(Finish(document.Xml()));
                // The second form needs both a sink that offers the newer interface and a version
                // document; otherwise the plain response is sent.
                if (const auto events_2 = sink.As<IFdtCommunicationEvents2>(); events_2 && !version.empty()) {
                  events_2->OnConnectResponse2(Bstr(id).Get(), Bstr(version).Get(), answer.Get());
                } else {
                  sink->OnConnectResponse(Bstr(id).Get(), answer.Get());
                }
              });
}

HRESULT CommunicationChannel::DisconnectRequest(BSTR invoke_id, BSTR, VARIANT_BOOL* accepted) {
  return Take(accepted, Needs::kConnection, [this, id = std::u16string(ViewText(invoke_id))] {
    std::unique_lock lock(mutex_);
    // The connection is gone before the sink hears of it, so a transaction requested from inside
    // `OnDisconnectResponse` is refused. Of two queued disconnects, the second finds no sink and
    // stays silent.
    const auto events = std::exchange(events_, {});
    XmlDocument document;
    AddAnswer(document, u"DisconnectResponse", std::exchange(reference_, {}));
    lock.unlock();
    if (events) events->OnDisconnectResponse(Bstr(id).Get(), Bstr(Finish(document.Xml())).Get());
  });
}

HRESULT CommunicationChannel::TransactionRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) {
  return Take(accepted, Needs::kConnection,
              [this, id = std::u16string(ViewText(invoke_id)), request = std::u16string(ViewText(request))] {
                // The device is asked without the mutex, so a slow exchange doesn't hold up other
                // calls. The sink is read only afterwards: if the connection ended meanwhile, the
                // answer goes nowhere.
                const Bstr answer(Finish(Exchange(request)));
                std::unique_lock lock(mutex_);
                const auto events = events_;
                lock.unlock();
                if (events) events->OnTransactionResponse(Bstr(id).Get(), answer.Get());
              });
}

HRESULT CommunicationChannel::GetSupportedProtocols(BSTR* protocols) {
  XmlDocument document;
  document.AddElement(u"FDT", u"x-schema:DTMProtocolsSchema.xml")
      .AddElement(u"BusCategory", u"x-schema:DTMProtocolsSchema.xml")
      .SetAttribute(u"busCategory", u"036D1498-387B-11D4-86E1-00E0987270B9");
  *protocols = AllocateText(document.Xml());
  return S_OK;
}

// Takes a request: accepts or refuses it, and gives the answer in the way that was set.
HRESULT CommunicationChannel::Take(VARIANT_BOOL* accepted, Needs needs, Job answer) {
  std::unique_lock lock(mutex_);
  const bool is_busy = busy_requests_ > 0;
  // Counts down for each request of any kind, even one that fails anyway. After `SetBusy(2)`, two
  // requests are turned down and the third is judged as usual.
  if (is_busy) --busy_requests_;
  const bool accepts = accepts_ && !is_busy && (needs == Needs::kNothing || events_);
  *accepted = accepts ? VARIANT_TRUE : VARIANT_FALSE;
  // A refusal alone still returns S_OK, so callers must look at `accepted`. With a failed result,
  // `accepted` may be true, yet no answer follows.
  if (Failed(result_) || !accepts) return result_;
  const auto answers = answers_;
  // An answer inside the call locks the mutex itself, so holding it here would block for good.
  lock.unlock();
  // Sequence requests bring no job and end here, so they don't set `unanswered_` either.
  if (!answer) return S_OK;
  switch (answers) {
    case Answers::kInsideTheCall:
      answer();
      break;
    case Answers::kLater:
      later_.PushBack(std::make_unique<Job>(std::move(answer)));
      break;
    case Answers::kNever:
      unanswered_.Set();
      break;
  }
  return S_OK;
}

std::u16string CommunicationChannel::Finish(std::u16string answer) {
  std::unique_lock lock(mutex_);
  // Works on a copy, so that the function runs unlocked and may itself change the channel's
  // settings.
  const auto damage = damage_;
  lock.unlock();
  if (damage) damage(answer);
  return answer;
}

std::u16string CommunicationChannel::Exchange(std::u16string_view request) {
  const auto document = GetXMLLoader().LoadFromString(request);
  const auto number = CConversions::ToByte(document.Select(u"//@commandNumber").Text(), 10);
  const auto data = CConversions::to_byte_array(document.Select(u"//@byteArray").Text());
  const auto answer = device_.Exchange(number, data);
  // Silence from the device still produces a document, an error one, which reaches the sink as a
  // transaction response.
  if (!answer) return CreateCommunicationErrorXml(CommunicationError::kNoConnection, u"", {}, {}, kHartNamespace);

  XmlDocument response;
  // The reference is echoed from the request rather than read from `reference_`, so no lock is
  // needed here.
  auto element = AddAnswer(response, u"DataExchangeResponse", document.Select(u"//@communicationReference").Text());
  AddNumber(element, u"commandNumber", number);
  if (!answer->data.empty()) {
    element.AddElement(u"fdt:CommunicationData", kDataTypes)
        .SetAttribute(u"byteArray", CConversions::ByteArrayToString(answer->data));
  }
  auto status = element.AddElement(u"Status", kHartNamespace);
  AddNumber(status, u"deviceStatus", answer->device_status);
  // The highest bit tells that the telegram itself arrived damaged.
  const bool is_damaged = (answer->response_code & 0x80) != 0;
  // The bit only selects the element; the value keeps it. A code of 0x88 goes whole into
  // `CommunicationStatus`, 0x05 into `CommandResponse`.
  auto code = status.AddElement(is_damaged ? u"CommunicationStatus" : u"CommandResponse", kHartNamespace);
  AddNumber(code, u"value", answer->response_code);
  return response.Xml();
}

}  // namespace dtm
