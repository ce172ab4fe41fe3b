/*
 * Provides two COM classes, made from one template, that hand communication events on to an
 * attached sink. Attaching, detaching and each event take the same mutex. Once `Detach` returns,
 * no other thread is still inside a sink, and later events find none.
 */
#include <mutex>

#include "platform/com/ClassObjects.h"
#include "platform/com/Proxy.h"
#include "platform/fdt/FdtCommunication.h"

namespace dtm {

// The events proxies that a frame's installation brings along.

namespace {

template <typename Interface>
class EventsProxy : public Unknown<Interface, IFdtCommunicationEvents, IFdtCommunicationEvents2, IAgileObject> {
 public:
  HRESULT AttachSink(CommunicationEventsSink* sink) override {
    const std::lock_guard lock(mutex_);
    // Kept as a plain pointer without a reference, so the sink has to live until `Detach`.
    sink_ = sink;
    return S_OK;
  }
  HRESULT AttachSecondSink(CommunicationEventsSink2* sink) override {
    const std::lock_guard lock(mutex_);
    sink_2_ = sink;
    return S_OK;
  }
  HRESULT Detach() override {
    const std::lock_guard lock(mutex_);
    sink_ = nullptr;
    sink_2_ = nullptr;
    return S_OK;
  }

  HRESULT OnAbort(BSTR reference) override {
    return Pass(sink_, [&](auto& sink) { sink.OnAbort(reference); });
  }
  HRESULT OnConnectResponse(BSTR id, BSTR response) override {
    return Pass(sink_, [&](auto& sink) { sink.OnConnectResponse(id, response); });
  }
  HRESULT OnDisconnectResponse(BSTR id, BSTR response) override {
    return Pass(sink_, [&](auto& sink) { sink.OnDisconnectResponse(id, response); });
  }
  HRESULT OnTransactionResponse(BSTR id, BSTR response) override {
    return Pass(sink_, [&](auto& sink) { sink.OnTransactionResponse(id, response); });
  }
  HRESULT OnConnectResponse2(BSTR id, BSTR version, BSTR response) override {
    // Uses the second sink alone: with only the first attached, this event returns S_FALSE and
    // isn't turned into the older one.
    return Pass(sink_2_, [&](auto& sink) { sink.OnConnectResponse2(id, version, response); });
  }

 private:
  template <typename Sink, typename Event>
  HRESULT Pass(Sink* const& sink, Event event) {
    const std::lock_guard lock(mutex_);
    if (!sink) return S_FALSE;
    event(*sink);
    return S_OK;
  }

  std::recursive_mutex mutex_;  // held during an event, which may call the channel and get an answer at once
  CommunicationEventsSink* sink_ = nullptr;
  CommunicationEventsSink2* sink_2_ = nullptr;
};

// Both classes share all code and differ in class id, name and the proxy interface they implement.
constexpr ClassDefinition kClasses[] = {
    {ICommunicationEventsProxy2::kClassId, u"Frame.CommunicationEvents.2",
     CreateInstanceOf<EventsProxy<ICommunicationEventsProxy2>>},
    {ICommunicationEventsProxy3::kClassId, u"Frame.CommunicationEvents.3",
     CreateInstanceOf<EventsProxy<ICommunicationEventsProxy3>>},
};

}  // namespace

EXPORT_CLASSES(kClasses)

}  // namespace dtm
