/*
 * Turns numbers, texts, variants and named items into bytes on a COM stream and back, and copies
 * byte ranges between streams. Access to the stream goes through one check for a missing stream,
 * and results other than S_OK become exceptions that carry the HRESULT. Two text forms exist:
 * plain strings, and the counted texts inside variants, whose count is in bytes and includes the
 * closing zero. A repository is a count followed by key and variant pairs, so the read calls must
 * follow the order of the write calls.
 */
#include "foundation/data/StreamWrapper.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"

namespace dtm {

namespace {

// Limit in bytes for a counted text, checked before memory is taken for it.
constexpr std::uint32_t kMaxTextSize = 0x100000;

[[noreturn]] void ThrowStreamError(const Place& place, HRESULT result) {
  throw CBaseException(place, kErrorStream, CConversions::ToString(result));
}

// The size in bytes of a number of this type; 0 for a type that is no number.
std::uint32_t NumberSize(VarType type) {
  // Writing and reading both take the size from here, so a changed size makes values that are
  // already stored unreadable. A boolean takes two bytes: true is stored as FFFF.
  switch (type) {
    case VarType::kI1:
    case VarType::kUI1:
      return 1;
    case VarType::kI2:
    case VarType::kBool:
    case VarType::kUI2:
      return 2;
    case VarType::kI4:
    case VarType::kR4:
    case VarType::kError:
    case VarType::kUI4:
    case VarType::kInt:
    case VarType::kUInt:
      return 4;
    case VarType::kR8:
    case VarType::kCurrency:
    case VarType::kDate:
    case VarType::kI8:
    case VarType::kUI8:
      return 8;
    default:
      return 0;
  }
}

bool IsObject(VarType type) { return type == VarType::kUnknown || type == VarType::kDispatch; }

}  // namespace

IStream& CStreamWrapper::Stream() {
  if (!stream_) throw CBaseException(HERE, kErrorNotInitialized);
  return *stream_;
}

void CStreamWrapper::Write(const void* data, std::uint32_t size) {
  std::uint32_t written = 0;
  const HRESULT result = Stream().Write(data, size, &written);
  // S_FALSE counts as a failure too, because only S_OK passes.
  if (result != S_OK) ThrowStreamError(HERE, result);
  // A stream may report success and still take fewer bytes, so the count is checked as well.
  if (written != size) ThrowStreamError(HERE, E_FAIL);
}

// A short read is no error here. The caller decides: Read refuses it, while ReadDWORD accepts zero
// bytes.
std::uint32_t CStreamWrapper::ReadUpTo(void* data, std::uint32_t size) {
  std::uint32_t read = 0;
  const HRESULT result = ReadFully(Stream(), data, size, &read);
  if (result != S_OK) ThrowStreamError(HERE, result);
  return read;
}

void CStreamWrapper::Read(void* data, std::uint32_t size) {
  if (ReadUpTo(data, size) != size) ThrowStreamError(HERE, E_FAIL);
}

void CStreamWrapper::WriteDWORD(std::uint32_t value) { Write(&value, sizeof(value)); }

std::uint32_t CStreamWrapper::ReadDWORD() {
  std::uint32_t value = 0;
  const auto read = ReadUpTo(&value, sizeof(value));
  // No bytes at all means the end of the stream and leaves the 0; one to three bytes mean a number
  // that is cut.
  if (read != 0 && read != sizeof(value)) ThrowStreamError(HERE, E_FAIL);
  return value;
}

void CStreamWrapper::WriteString(std::u16string_view text) try {
  CStringUtilities::WriteToStream(text, Stream());
} catch (const CStringUtilities::StreamError& error) {
  ThrowStreamError(HERE, error.result);
}

std::u16string CStreamWrapper::ReadString() try {
  return CStringUtilities::ReadFromStream(Stream());
} catch (const CStringUtilities::StreamError& error) {
  ThrowStreamError(HERE, error.result);
}

void CStreamWrapper::WriteVariant(const Variant& value) {
  // The type goes first because ReadVariant needs it to know what follows.
  Write(&value.type, sizeof(value.type));
  if (const auto size = NumberSize(value.type)) {
    Write(&value.bits, size);
  } else if (!IsObject(value.type)) {
    // A value without content still gets an empty counted text, 02000000 0000, so that ReadVariant
    // finds a count behind its type. A kText value without a text gets the count 0 instead.
    WriteCountedText(value.type == VarType::kText ? value.text : u"");
  } else if (!value.object) {
    // A null object is stored as a class id of 16 zero bytes, the one form of an object that
    // ReadVariant accepts.
    const Guid no_class;
    Write(&no_class, sizeof(no_class));
  } else {
    const auto object = value.object.As<IPersistStreamInit>();
    if (!object) ThrowStreamError(HERE, E_NOINTERFACE);
    Guid class_id;
    HRESULT result = object->GetClassID(&class_id);
    if (result == S_OK) {
      Write(&class_id, sizeof(class_id));
      // The object writes itself directly behind its class id; true tells it to clear its own
      // modified state.
      result = object->Save(&Stream(), true);
    }
    if (result != S_OK) ThrowStreamError(HERE, result);
  }
}

Variant CStreamWrapper::ReadVariant() {
  Variant value;
  Read(&value.type, sizeof(value.type));
  if (const auto size = NumberSize(value.type)) {
    Read(&value.bits, size);
  } else if (IsObject(value.type)) {
    Guid class_id;
    Read(&class_id, sizeof(class_id));
    if (class_id != Guid{}) ThrowStreamError(HERE, E_ACCESSDENIED);
  } else {
    auto text = ReadCountedText();
    if (value.type == VarType::kText) {
      value.text = std::move(text);
    } else if (value.type != VarType::kEmpty && value.type != VarType::kNull) {
      ThrowStreamError(HERE, E_FAIL);
    }
  }
  return value;
}

void CStreamWrapper::WriteCountedText(const std::optional<std::u16string>& text) {
  if (!text) return WriteDWORD(0);
  // "A" gives 4: two bytes for the letter and two for the closing zero.
  const auto size = static_cast<std::uint32_t>((text->size() + 1) * sizeof(char16_t));
  WriteDWORD(size);
  Write(text->c_str(), size);
}

std::optional<std::u16string> CStreamWrapper::ReadCountedText() {
  const auto start = GetPosition();
  const auto refuse = [&](HRESULT reason) {
    // Puts the stream back before the count, so a refused text leaves the position as it was.
    SetPosition(start);
    ThrowStreamError(HERE, reason);
  };
  std::uint32_t size = 0;
  Read(&size, sizeof(size));
  if (size == 0) return std::nullopt;
  // One byte is not even a whole closing zero. Zero was handled before, so the text below has at
  // least one character and back() is valid.
  if (size == 1) refuse(E_FAIL);
  if (size > kMaxTextSize) refuse(E_ACCESSDENIED);

  // Rounds up so that an odd count fits: 3 bytes get two characters, and the missing fourth byte
  // stays zero.
  std::u16string text((size + 1) / sizeof(char16_t), u'\0');
  std::uint32_t read = 0;
  const HRESULT result = ReadFully(Stream(), text.data(), size, &read);
  if (result != S_OK || read != size || text.back() != u'\0') refuse(result != S_OK ? result : E_FAIL);
  text.pop_back();
  return text;
}

std::uint64_t CStreamWrapper::GetPosition() {
  std::uint64_t position = 0;
  const HRESULT result = Stream().Seek(0, SeekOrigin::kCurrent, &position);
  if (result != S_OK) ThrowStreamError(HERE, result);
  return position;
}

void CStreamWrapper::SetPosition(std::uint64_t position) {
  const HRESULT result = Stream().Seek(static_cast<std::int64_t>(position), SeekOrigin::kStart, nullptr);
  if (result != S_OK) ThrowStreamError(HERE, result);
}

void CStreamWrapper::FindInitialReadPosition() {
  const auto position = GetPosition();
  if (position == 0) return;
  GetLogger().Log(kLogWarning, {}, HERE, u"Stream pointer is not 0!");

  std::uint64_t end = 0;
  const HRESULT result = Stream().Seek(0, SeekOrigin::kEnd, &end);
  // placeholder
  if (result != S_OK) ThrowStreamError(HERE, result);
  if (position == end) {
    GetLogger().Log(kLogWarning, {}, HERE, u"Stream pointer was at the end of the stream. Set pointer to 0!");
  }
  // Finding the end moved the pointer, so it must be set in either case: 5 of 5 bytes goes to 0, 5
  // of 9 goes back to 5.
  SetPosition(position == end ? 0 : position);
}

void CopyStream(CStreamWrapper& source, CStreamWrapper& target, std::uint32_t size) {
  std::array<std::uint8_t, 0x4000> block;
  while (size > 0) {
    const auto part = std::min<std::uint32_t>(size, block.size());
    source.Read(block.data(), part);
    // Blocks are written as they are read, so when the source ends early the target keeps the full
    // blocks copied before.
    target.Write(block.data(), part);
    size -= part;
  }
}

void CRepository::SetItem(std::u16string_view key, Variant value) {
  items_.insert_or_assign(std::u16string(key), std::move(value));
  is_modified_ = true;
}

Variant CRepository::GetItem(std::u16string_view key) const {
  const auto item = items_.find(key);
  return item == items_.end() ? Variant() : item->second;
}

void CRepository::WriteToStream(CStreamWrapper& stream) const {
  stream.WriteDWORD(static_cast<std::uint32_t>(items_.size()));
  // The map is sorted by key, so equal contents give the same bytes whatever the order of the
  // SetItem calls.
  for (const auto& [key, value] : items_) {
    stream.WriteString(key);
    stream.WriteVariant(value);
  }
}

void CRepository::ReadFromStream(CStreamWrapper& stream) {
  // Items already held stay unless the stream has the same key. At the end of the stream the count
  // reads as 0 and nothing is added.
  for (std::uint32_t left = stream.ReadDWORD(); left > 0; --left) {
    // The key is read in its own statement because C++ does not fix the order in which arguments
    // are evaluated, and the key stands first in the stream.
    const auto key = stream.ReadString();
    SetItem(key, stream.ReadVariant());
  }
  // SetItem marks the repository as modified for each item, so the mark is cleared after the loop.
  is_modified_ = false;
}

}  // namespace dtm
