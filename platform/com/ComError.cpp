/*
 * Turns failed results into exceptions that carry a readable message and the details left by the
 * failed call. The details wait in a slot of the calling thread: SetErrorInfo fills it, and Check
 * empties it into the ComError that it throws. The message comes from a fixed table, or is
 * computed from the number when the table lacks it.
 */
#include "platform/com/ComError.h"

#include <algorithm>
#include <iterator>

#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

namespace {

thread_local ErrorInfo current_info;

// Includes the results that frames and their streams return.
constexpr struct {
  std::uint32_t result;
  const char16_t* text;
} kMessages[] = {
    {0x80004001, u"Not implemented"},
    {0x80004002, u"No such interface supported"},
    {0x80004003, u"Invalid pointer"},
    {0x80004004, u"Operation aborted"},
    {0x80004005, u"Unspecified error"},
    {0x8000FFFF, u"Catastrophic failure"},
    {0x80010001, u"The call was rejected by its receiver"},
    {0x80010105, u"The receiver of the call raised an error"},
    {0x80010108, u"The object has left its clients"},
    {0x8001010A, u"The receiver of the call is busy"},
    {0x8001010E, u"The interface belongs to another thread"},
    {0x80020003, u"Member not found"},
    {0x80020009, u"The object raised an error"},
    {0x80030005, u"Access to the storage is denied"},
    {0x8003001D, u"The storage can't be written"},
    {0x8003001E, u"The storage can't be read"},
    {0x80030070, u"The storage is full"},
    {0x80040110, u"The class can't be part of another object"},
    {0x80040111, u"The class is not available"},
    {0x80040154, u"The class is not registered"},
    {0x80070002, u"File not found"},
    {0x80070005, u"Access is denied"},
    {0x80070006, u"Invalid handle"},
    {0x8007000E, u"Out of memory"},
    {0x80070020, u"The file is used by another process"},
    {0x80070057, u"Invalid argument"},
    {0x80070070, u"The disk is full"},
    {0x800706BA, u"The process that owns the object can't be reached"},
    {0x800706BE, u"The process that owns the object has ended"},
};

std::u16string MessageOf(HRESULT result) {
  // The table holds unsigned numbers while a failed HRESULT is negative, so the search compares
  // the bits.
  const auto bits = static_cast<std::uint32_t>(result);
  const auto known = std::ranges::find(kMessages, bits, [](const auto& message) { return message.result; });
  if (known != std::end(kMessages)) return known->text;
  // The numbers count from 512: 0x80040201 has 513 in its low half and gives #1, while 0x80040200
  // has exactly 512 and falls through to the unknown form.
  if (bits >> 16 == 0x8004 && (bits & 0xFFFF) > 512) return FormatText(u"IDispatch error #%d", (bits & 0xFFFF) - 512);
  return FormatText(u"Unknown error 0x%0lX", bits);
}

}  // namespace

void SetErrorInfo(ErrorInfo info) { current_info = std::move(info); }

// Leaves an empty ErrorInfo behind, so that a later failure without details doesn't report these.
ErrorInfo TakeErrorInfo() { return std::exchange(current_info, {}); }

ComError::ComError(HRESULT result, ErrorInfo info)
    : std::runtime_error(ToUtf8(MessageOf(result))), result_(result), info_(std::move(info)) {}

std::u16string ComError::Message() const { return MessageOf(result_); }

// S_FALSE and other results from zero up pass, and leave the thread's info in place.
void Check(HRESULT result) {
  if (Failed(result)) throw ComError(result, TakeErrorInfo());
}

}  // namespace dtm
