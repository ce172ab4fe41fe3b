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

// Where something happened: `HERE` names the class, method, file and line of its own place.
struct Place {
  const char* function;  // as the compiler writes it, with return type and arguments
  const char* file;
  std::int32_t line;
};
#define HERE (::dtm::Place{__PRETTY_FUNCTION__, __FILE__, __LINE__})

// "CParameters::SelectVirtualMemory (DeviceModel/Parameters.cpp:31)"
std::u16string FormatLocation(const Place& place);
std::u16string FormatLocation(std::u16string_view function, std::u16string_view file, std::int32_t line);

// The text of a key in the current language, if there is one. The language table implements it: the text of an error is
// looked up when somebody asks for it.
std::optional<std::u16string> FindLanguageText(std::u16string_view key);
// "ERROR_TEXT_575", the language key of an error's text.
std::u16string GetErrorKey(std::uint16_t code);

// The code as it crosses a library boundary: 0x80040000 with the code.
constexpr HRESULT ToHRESULT(std::uint16_t code) { return static_cast<HRESULT>(0x80040000u | code); }

// The one error type of the library: a code, the trail of places that it passed on its way up, newest first, and
// details. An error of code 512 carries its own text; the others take theirs from the language table or the default
// texts when asked.
class CBaseException : public std::exception {
 public:
  CBaseException(const Place& place, std::uint16_t code, std::u16string details = {});
  // Code 512.
  CBaseException(const Place& place, std::u16string text, std::u16string details = {});

  std::uint16_t GetCode() const { return code_; }
  std::u16string GetErrorText() const;
  // Error text, details and trail, for a test that fails. One thread asks at a time.
  const char* what() const noexcept override;
  const std::u16string& GetDetails() const { return details_; }
  void SetDetails(std::u16string details) { details_ = std::move(details); }
  const std::u16string& GetLocation() const { return location_; }
  void AddLocation(std::u16string_view location);

  // Adds the place and throws a copy.
  [[noreturn]] void Throw(const Place& place);

  // Fills the first "%m", "%d" and "%s" of the pattern with error text, details and location trail, one after another.
  std::u16string Format(std::u16string_view pattern) const;

  // Sets the thread's error info: the interface, the class's ProgID as source, the error
  // text.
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
// The same, thrown again.
[[noreturn]] void Rethrow(const Place& place);
// The same, written to the log at level 1; the caller goes on.
void LogCaught(const Place& place, std::u16string_view logger = {});

std::u16string FormatComErrorReport(const ComError& error);

}  // namespace dtm
