#pragma once

#include <stdexcept>
#include <string>

#include "platform/Com.h"

// A failed call of the platform, thrown by the layer's own operations and by those that turn an HRESULT into an error.
class ComError : public std::runtime_error {
 public:
  explicit ComError(HRESULT result, std::u16string description = {}, std::u16string source = {});

  HRESULT Result() const { return result_; }
  // The system's message of the result, without a trailing line break; never empty.
  std::u16string Message() const;
  const std::u16string& Description() const { return description_; }
  const std::u16string& Source() const { return source_; }

 private:
  HRESULT result_;
  std::u16string description_;
  std::u16string source_;
};

// Throws a ComError with the thread's error info when `result` is a failure.
void Check(HRESULT result);
