/*
 * Stands in for the process-wide log from construction to destruction and collects the accepted
 * entries under a mutex, so that a test can take and compare them.
 */
#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "foundation/errors/Logger.h"
#include "platform/Text.h"

namespace dtm {

// Replaces the process-wide log during a test, and keeps the entries: "1 message|details".
class LogCapture : public CLogger {
 public:
  explicit LogCapture(std::int32_t level = kLogWarning) : level_(level), replaced_(ReplaceLogger(this)) {}
  // Puts back the former log, so nested captures have to end in reverse order.
  ~LogCapture() override { ReplaceLogger(replaced_); }

  bool IsLogged(LogKind kind, std::int32_t level) const override { return kind == LogKind::kDirect || level <= level_; }
  bool LogEx(LogKind kind, std::int32_t level, std::u16string_view, std::u16string_view, std::u16string_view message,
             std::u16string_view details) override {
    if (!IsLogged(kind, level)) return false;
    const std::lock_guard lock(mutex_);
    entries_.push_back(std::to_string(level) + " " + ToUtf8(message) + (details.empty() ? "" : "|" + ToUtf8(details)));
    return true;
  }
  bool Configure(std::u16string_view) override { return true; }

  // Returns the entries since the last call.
  std::vector<std::string> Take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(entries_, {});
  }

 private:
  const std::int32_t level_;
  std::mutex mutex_;
  std::vector<std::string> entries_;
  // Has to stay the last member: its initializer publishes this object to other threads, which
  // need the mutex and entries ready.
  CLogger* replaced_;
};

}  // namespace dtm
