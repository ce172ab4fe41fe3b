/*
 * Turns whatever was thrown into a CBaseException and manages its text and its trail of places.
 * Caught, Rethrow and LogCaught share Thrown::Examine, which throws the current exception again to
 * find out its type, so they must run while an exception is being handled. Error texts are looked
 * up when asked for, and ToHRESULT hands code and text over to COM.
 */
#include "foundation/errors/BaseException.h"

#include "foundation/errors/Logger.h"
#include "foundation/text/StringUtilities.h"
#include "platform/Format.h"
#include "platform/Text.h"
#include "platform/com/ClassRegistry.h"

IBaseExceptionAdapter::IBaseExceptionAdapter() = default;
IBaseExceptionAdapter::IBaseExceptionAdapter(const IBaseExceptionAdapter&) = default;
IBaseExceptionAdapter& IBaseExceptionAdapter::operator=(const IBaseExceptionAdapter&) = default;
// The destructor is the first virtual function that is neither pure nor inline. Under the Itanium
// C++ ABI its definition here puts the vtable and type information into this library, where other
// modules can share them and the catch clause below can match their types.
IBaseExceptionAdapter::~IBaseExceptionAdapter() = default;

namespace dtm {

namespace {

// "virtual std::vector<int> {anonymous}::CFoo<T>::Bar(int) const [with T = int]" is "CFoo::Bar".
std::string MethodName(std::string_view function) {
  // Collects characters outside template arguments and starts over at each space, until the
  // argument list opens. In the example "virtual" and "std::vector" are collected and dropped,
  // then "CFoo" and "::Bar" remain.
  std::string name;
  int depth = 0;  // of template arguments
  for (; !function.empty(); function.remove_prefix(1)) {
    // In this order "dtm::{anonymous}::" disappears in one pass. Once a name has begun, such parts
    // are kept.
    for (const std::string_view left_out : {"dtm::", "{anonymous}::"}) {
      if (name.empty() && function.starts_with(left_out)) function.remove_prefix(left_out.size());
    }
    const char c = function.front();
    if (c == '<') ++depth;
    if (depth == 0) {
      if (c == '(') break;
      if (c == ' ') {
        name.clear();  // that was the return type
      } else {
        name += c;
      }
    }
    // Lowered only after the character was judged, while '<' raises the depth before, so both
    // brackets stay out of the name.
    if (c == '>') --depth;
  }
  return name;
}

}  // namespace

// What was thrown, as an error of this library and as the texts for the log.
struct Thrown {
  CBaseException error;
  std::u16string log_location;
  std::u16string log_message;

  static Thrown Examine(const Place& place);
};

Thrown Thrown::Examine(const Place& place) {
  const auto location = FormatLocation(place);
  try {
    // Without an exception in flight this would end the process through std::terminate.
    throw;
  } catch (const CBaseException& error) {
    auto copy = error;
    copy.AddLocation(location);
    // The log gets the trail as it arrived, while the returned copy also has the new place in
    // front.
    return {copy, error.GetLocation(), error.GetErrorText()};
  } catch (const ComError& error) {
    return {{place, kErrorComCaught, FormatComErrorReport(error)}, location, u"COM exception"};
  } catch (const std::u16string& text) {
    return {{place, text}, location, text};
  } catch (const std::exception& error) {
    return {{place, kErrorStandardCaught, FromUtf8(error.what())}, location, u"C++ Exception"};
  } catch (const IBaseExceptionAdapter& error) {
    // Code and details come from the adapter, but its location goes only to the log. The error
    // itself starts with the place of the catch.
    CBaseException converted(place, error.GetErrorCode(), error.GetDetails());
    converted.location_ += u'\n';
    return {converted, error.GetLocation(),
            FormatText(u"IBaseExceptionAdapter Exception, ErrorCode=%d", error.GetErrorCode())};
  } catch (...) {
    return {{place, kErrorUnknown}, location, u"Unhandled Exception"};
  }
}

std::u16string FormatLocation(const Place& place) {
  return FormatLocation(FromUtf8(MethodName(place.function)), FromUtf8(place.file), place.line);
}

std::u16string FormatLocation(std::u16string_view function, std::u16string_view file, std::int32_t line) {
  return FormatText(u"%s (%s:%d)", function, file, line);
}

std::u16string GetErrorKey(std::uint16_t code) { return FormatText(u"ERROR_TEXT_%d", code); }

CBaseException::CBaseException(const Place& place, std::uint16_t code, std::u16string details)
    : location_(FormatLocation(place)), details_(std::move(details)), code_(code) {}

// Leaves code_ at its initial value kErrorWithText, which makes GetErrorText return text_ instead
// of looking up a key.
CBaseException::CBaseException(const Place& place, std::u16string text, std::u16string details)
    : location_(FormatLocation(place)), details_(std::move(details)), text_(std::move(text)) {}

std::u16string CBaseException::GetErrorText() const {
  if (code_ == kErrorWithText) return text_;
  // Looked up at each call, so an error made earlier follows a change of language.
  return FindLanguageText(GetErrorKey(code_)).value_or(std::u16string(GetDefaultErrorText(code_)));
}

const char* CBaseException::what() const noexcept try {
  // The returned pointer refers to what_, so it holds until the next call or the end of the
  // object. Building the text can throw, which a noexcept function must not let out; hence the
  // fixed text below.
  what_ = ToUtf8(Format(u"%m\n%d\n%s"));
  return what_.c_str();
} catch (...) {
  return "CBaseException";
}

void CBaseException::AddLocation(std::u16string_view location) {
  location_ = std::u16string(location) + u"\n" + location_;
}

void CBaseException::Throw(const Place& place) {
  AddLocation(FormatLocation(place));
  // Throws the static type: an object of a derived class would arrive as a plain CBaseException.
  throw CBaseException(*this);
}

std::u16string CBaseException::Format(std::u16string_view pattern) const {
  auto text = CStringUtilities::Replace(pattern, u"%m", GetErrorText());
  text = CStringUtilities::Replace(text, u"%d", details_);
  return CStringUtilities::Replace(text, u"%s", location_);
}

HRESULT CBaseException::ToHRESULT(const Guid& class_id, const Guid& interface_id) const {
  const auto entry = ClassRegistry::Find(class_id);
  // A class that is not registered gives an empty source.
  SetErrorInfo({interface_id, entry ? entry->prog_id : std::u16string(), GetErrorText()});
  // The qualifier is needed because the member of the same name hides the free function. Code 526,
  // which is 0x20E, becomes 0x8004020E.
  return dtm::ToHRESULT(code_);
}

CBaseException Caught(const Place& place) { return Thrown::Examine(place).error; }

void Rethrow(const Place& place) { throw Caught(place); }

void LogCaught(const Place& place, std::u16string_view logger) {
  const auto thrown = Thrown::Examine(place);
  // Location and message are those that Examine chose for the log. For a CBaseException this means
  // its own trail, without the place passed in here.
  GetLogger().Log(kLogError, logger, thrown.log_location, thrown.log_message, thrown.error.GetDetails());
}

std::u16string FormatComErrorReport(const ComError& error) {
  return FormatText(u"Report:\nDescription: %s\nError Message: %s\nSource: %s\n", error.Description(), error.Message(),
                    error.Source());
}

}  // namespace dtm
