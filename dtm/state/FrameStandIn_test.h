#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "dtm/state/IFrame.h"
#include "platform/Text.h"

namespace dtm {

// A frame for tests: notes each call as a line, and does meanwhile what the test wants.
class FrameStandIn : public IFrame {
 public:
  // Set `on` and `version` before other threads tell the frame something.
  std::map<std::string, std::function<void()>> on;  // runs when the frame is told this line
  FdtVersion version = FdtVersion::k1_2;
  bool grants = true;  // whether it grants locks, unlocks and controls
  bool saves = true;   // whether it agrees to save

  // What was told since the last call.
  std::vector<std::string> Take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(lines_, {});
  }

  bool LockDataSet() override { return Tell("lock"), grants; }
  bool UnlockDataSet() override { return Tell("unlock"), grants; }
  bool SignalSaveRequest() override { return Tell("save request"), saves; }
  void SignalParameterChanged() override { Tell("parameters changed"); }
  void CloseActiveXRequest(std::u16string_view invoke_id) override { Tell("close " + ToUtf8(invoke_id)); }
  void SignalApplicationClosed(std::u16string_view invoke_id) override { Tell("closed " + ToUtf8(invoke_id)); }
  void SignalFunctionChanged() override { Tell("functions changed"); }
  bool OpenActiveXRequest(std::u16string_view function_call) override {
    return Tell("open " + ToUtf8(function_call)), grants;
  }
  void SignalFunctionFinished(std::u16string_view invoke_id, bool succeeded) override {
    Tell("finished " + ToUtf8(invoke_id) + (succeeded ? " yes" : " no"));
  }
  void Post(std::function<void()> function) override { function(); }
  FdtVersion GetFdtVersion() const override { return version; }
  void SignalOnlineStateChanged(bool is_online) override { Tell(is_online ? "online" : "offline"); }
  void SignalStateTransition(std::u16string_view transition) override { Tell(ToUtf8(transition)); }
  void SignalError(std::u16string_view text) override { Tell("error: " + ToUtf8(text)); }
  void SignalProgress(std::u16string_view, std::uint16_t percent, bool show) override {
    Tell("progress " + std::to_string(percent) + (show ? "" : " is over"));
  }

 private:
  void Tell(const std::string& line) {
    {
      const std::lock_guard lock(mutex_);
      lines_.push_back(line);
    }
    if (const auto action = on.find(line); action != on.end()) action->second();
  }

  std::mutex mutex_;
  std::vector<std::string> lines_;
};

}  // namespace dtm
