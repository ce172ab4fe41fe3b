#include "platform/com/ComError.h"

#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

namespace {

thread_local ErrorInfo current_info;

constexpr struct {
  HRESULT result;
  const char16_t* text;
} kMessages[] = {
    {E_NOTIMPL, u"Not implemented"},       {E_NOINTERFACE, u"No such interface supported"},
    {E_POINTER, u"Invalid pointer"},       {E_ABORT, u"Operation aborted"},
    {E_FAIL, u"Unspecified error"},        {E_UNEXPECTED, u"Catastrophic failure"},
    {E_ACCESSDENIED, u"Access is denied"}, {E_OUTOFMEMORY, u"Out of memory"},
    {E_INVALIDARG, u"Invalid argument"},
};

std::u16string MessageOf(HRESULT result) {
  for (const auto& message : kMessages) {
    if (message.result == result) return message.text;
  }
  const auto bits = static_cast<std::uint32_t>(result);
  if (bits >> 16 == 0x8004 && (bits & 0xFFFF) > 512) return FormatText(u"IDispatch error #%d", (bits & 0xFFFF) - 512);
  return FormatText(u"Unknown error 0x%0lX", bits);
}

}  // namespace

void SetErrorInfo(ErrorInfo info) { current_info = std::move(info); }

ErrorInfo TakeErrorInfo() { return std::exchange(current_info, {}); }

ComError::ComError(HRESULT result, ErrorInfo info)
    : std::runtime_error(ToUtf8(MessageOf(result))), result_(result), info_(std::move(info)) {}

std::u16string ComError::Message() const { return MessageOf(result_); }

void Check(HRESULT result) {
  if (Failed(result)) throw ComError(result, TakeErrorInfo());
}

}  // namespace dtm
