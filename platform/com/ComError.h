#pragma once

#include <stdexcept>
#include <string>

#include "platform/com/Com.h"

namespace dtm {

// What a failed call tells beyond its HRESULT. Each thread has one ErrorInfo, which stays until it is taken or
// replaced.
struct ErrorInfo {
  Guid interface_id;
  std::u16string source;  // the ProgID of the class that failed
  std::u16string description;
};
void SetErrorInfo(ErrorInfo info);
// Returns the thread's error info and clears it.
ErrorInfo TakeErrorInfo();

// A failed call of the platform. Thrown by the platform's own functions, and by those that turn an HRESULT into an
// error, such as Check.
class ComError : public std::runtime_error {
 public:
  explicit ComError(HRESULT result, ErrorInfo info = {});

  HRESULT Result() const { return result_; }
  // The system's message for the result; never empty.
  std::u16string Message() const;
  const ErrorInfo& Info() const { return info_; }
  const std::u16string& Description() const { return info_.description; }
  const std::u16string& Source() const { return info_.source; }

 private:
  HRESULT result_;
  ErrorInfo info_;
};

// Throws a ComError with the thread's error info when `result` is a failure.
void Check(HRESULT result);

}  // namespace dtm
