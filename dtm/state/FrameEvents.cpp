/*
 * Turns messages, progress and other calls into queued events for the frame. The methods edit the
 * list of waiting events inside Change, and the kind they give an event decides which unfinished
 * events hold it up.
 */
#include "dtm/state/FrameEvents.h"

#include <algorithm>
#include <string>

namespace dtm {

CFrameEvents::CFrameEvents(std::shared_ptr<IFrame> frame)
    : CEventQueue(std::chrono::seconds(1), Urgency::kNormal,
                  [told = std::weak_ptr(frame)](auto function) {
                    // When the frame is gone, the function runs at once on the calling thread, so
                    // the queue still goes on.
                    const auto receiver = told.lock();  // only events keep it
                    receiver ? receiver->Post(std::move(function)) : function();
                  }),
      frame_(std::move(frame)) {}

void CFrameEvents::SignalError(std::u16string_view text) {
  Change([&](Items& waiting, const Items& begun) {
    const auto is_same = [text](const Item& event) { return event.kind == Kind::kMessage && event.text == text; };
    // While "a" is being read, the texts b, c, b, a leave c and b waiting: the second b replaces
    // the first, and a ends here.
    if (std::ranges::any_of(begun, is_same)) return;
    std::erase_if(waiting, is_same);
    const std::u16string message(text);
    waiting.push_back({[frame = frame_, message] { frame->SignalError(message); }, Kind::kMessage, message});
  });
}

void CFrameEvents::SignalProgress(std::u16string_view text, std::uint16_t percent, bool show) {
  if (!show) return EndProgress(frame_, text, percent);
  Change([&](Items& waiting, const Items&) {
    std::erase_if(waiting, [](const Item& event) { return event.kind == Kind::kProgress; });
    const auto bring = [frame = frame_, title = std::u16string(text), percent] {
      frame->SignalProgress(title, percent, true);
    };
    waiting.push_back({bring, Kind::kProgress});
  });
}

void CFrameEvents::EndProgress(std::shared_ptr<IFrame> frame, std::u16string_view text, std::uint16_t percent) {
  Change([&](Items& waiting, const Items&) {
    std::erase_if(waiting, [](const Item& event) { return event.kind == Kind::kProgress; });
    // No kind is given, so this is kAny and need not wait for a progress call that has not
    // returned.
    waiting.push_back({[frame = std::move(frame), title = std::u16string(text), percent] {
      frame->SignalProgress(title, percent, false);
    }});
  });
}

void CFrameEvents::PushForDataSet(std::function<void()> call) {
  Change([&](Items& waiting, const Items&) { waiting.push_back({std::move(call), Kind::kDataSet}); });
}

void CFrameEvents::PushLast(std::function<void()> event) {
  Change([&](Items& waiting, const Items&) {
    std::u16string rest;
    for (const auto& [bring, kind, text] : waiting) {
      if (kind == Kind::kMessage) rest += (rest.empty() ? u"" : u"\n") + text;
    }
    // An event of another kind could be held up by an unfinished one and come after the last
    // event, so only kAny stays. Waiting messages "b" and "c" were joined above with a line break;
    // they go out as one kAny event, which a message still being read does not delay.
    std::erase_if(waiting, [](const Item& other) { return other.kind != Kind::kAny; });
    if (!rest.empty()) waiting.push_back({[frame = frame_, rest] { frame->SignalError(rest); }});
    waiting.push_back({std::move(event), Kind::kLast});
  });
}

}  // namespace dtm
