#pragma once

#include <cstdint>
#include <exception>
#include <optional>
#include <string>
#include <string_view>

#include "foundation/errors/ErrorCodes.h"
#include "platform/com/Com.h"
#include "platform/com/ComError.h"

// Lets another module of the process derive exception types that this library understands. The order of the operations
// is a contract with such modules.
class __attribute__((visibility("default"))) IBaseExceptionAdapter {
 public:
  IBaseExceptionAdapter();
  IBaseExceptionAdapter(const IBaseExceptionAdapter&);
  IBaseExceptionAdapter& operator=(const IBaseExceptionAdapter&);
  virtual ~IBaseExceptionAdapter();

  virtual std::uint16_t GetErrorCode() const = 0;
  virtual std::u16string GetErrorText() const = 0;
  virtual std::u16string GetLocation() const = 0;
  virtual std::u16string GetDetails() const = 0;
};

namespace dtm {

// Where something happened: `HERE` names the class, method, file and line where it is written.
struct Place {
  const char* function;  // as the compiler writes it, with return type and arguments
  const char* file;
  std::int32_t line;
};
#define HERE (::dtm::Place{__PRETTY_FUNCTION__, __FILE__, __LINE__})

// "CHartAccessSynchron::Close (HART/HartAccessSynchron.cpp:120)"
std::u16string FormatLocation(const Place& place);
std::u16string FormatLocation(std::u16string_view function, std::u16string_view file, std::int32_t line);

// Returns the text of a key in the current language, or nothing when there is none. LanguageSupport.cpp implements this
// function, which looks up the text of an error when GetErrorText is called.
std::optional<std::u16string> FindLanguageText(std::u16string_view key);
// "ERROR_TEXT_575", the language key of an error's text.
std::u16string GetErrorKey(std::uint16_t code);

// The code as it crosses a library boundary: 0x80040000 with the code.
constexpr HRESULT ToHRESULT(std::uint16_t code) { return static_cast<HRESULT>(0x80040000u | code); }

// The error type for all that a user or a frame may learn of. It has a code, details, and the trail of places that it
// passed on its way up, newest first. An error with the code kErrorWithText carries its own text. Any other error takes
// its text from the current language, or else from the default texts, when GetErrorText is called.
class CBaseException : public std::exception {
 public:
  CBaseException(const Place& place, std::uint16_t code, std::u16string details = {});
  // Makes an error with the code kErrorWithText.
  CBaseException(const Place& place, std::u16string text, std::u16string details = {});

  std::uint16_t GetCode() const { return code_; }
  std::u16string GetErrorText() const;
  // Error text, details and trail, for a test that fails. Only one thread at a time may call this.
  const char* what() const noexcept override;
  const std::u16string& GetDetails() const { return details_; }
  void SetDetails(std::u16string details) { details_ = std::move(details); }
  const std::u16string& GetLocation() const { return location_; }
  void AddLocation(std::u16string_view location);

  // Adds the place and throws a copy.
  [[noreturn]] void Throw(const Place& place);

  // Fills the first "%m", "%d" and "%s" of the pattern with error text, details and location trail, one after another.
  std::u16string Format(std::u16string_view pattern) const;

  // Returns the code as an HRESULT, and sets the thread's error info: the interface, the class's ProgID as source, and
  // the error text.
  HRESULT ToHRESULT(const Guid& class_id, const Guid& interface_id) const;

 private:
  friend struct Thrown;

  std::u16string location_;
  std::u16string details_;
  std::u16string text_;
  std::uint16_t code_ = kErrorWithText;
  mutable std::string what_;
};

// For use inside `catch (...)`. Whatever was thrown (an error of this library, a ComError, a text, a standard
// exception, an IBaseExceptionAdapter, anything else) becomes an error of this library that carries the place.
CBaseException Caught(const Place& place);
// Raises the error that Caught returns.
[[noreturn]] void Rethrow(const Place& place);
// Writes what was thrown to the log at level 1, and returns.
void LogCaught(const Place& place, std::u16string_view logger = {});

std::u16string FormatComErrorReport(const ComError& error);

}  // namespace dtm
