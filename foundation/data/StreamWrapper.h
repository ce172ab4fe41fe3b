#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "platform/com/Stream.h"
#include "platform/com/Variant.h"

namespace dtm {

// Writes and reads the parts of a stored data set. Every failure raises a CBaseException: kErrorNotInitialized when
// there is no stream, and kErrorStream, with the HRESULT as details, when the stream refuses an operation or does not
// hold the data.
class CStreamWrapper {
 public:
  explicit CStreamWrapper(ComPtr<IStream> stream) : stream_(std::move(stream)) {}

  // At the end of the stream a number reads as 0 and a string as empty: data sets of old versions end earlier.
  void WriteDWORD(std::uint32_t value);
  std::uint32_t ReadDWORD();
  void WriteString(std::u16string_view text);
  std::u16string ReadString();
  // Objects are written in their own form, but never created from what a stream says: reading an object fails.
  void WriteVariant(const Variant& value);
  Variant ReadVariant();

  std::uint64_t GetPosition();
  void SetPosition(std::uint64_t position);
  // Moves a stream that stands at its end to its start. Any other stream is read from where it stands.
  void FindInitialReadPosition();

 private:
  friend void CopyStream(CStreamWrapper& source, CStreamWrapper& target, std::uint32_t size);

  IStream& Stream();
  void Write(const void* data, std::uint32_t size);
  std::uint32_t ReadUpTo(void* data, std::uint32_t size);
  void Read(void* data, std::uint32_t size);
  void WriteCountedText(const std::optional<std::u16string>& text);
  std::optional<std::u16string> ReadCountedText();

  ComPtr<IStream> stream_;
};

// Copies `size` bytes from where the source stands to where the target stands. Raises an error when the source holds
// fewer. The size may come from a damaged stream, so the copy goes in small blocks and never takes memory for the
// whole.
void CopyStream(CStreamWrapper& source, CStreamWrapper& target, std::uint32_t size);

// Named values that are stored with the data set.
class CRepository {
 public:
  void SetItem(std::u16string_view key, Variant value);
  // Returns an empty value for an unknown key.
  Variant GetItem(std::u16string_view key) const;
  bool IsEmpty() const { return items_.empty(); }

  void WriteToStream(CStreamWrapper& stream) const;
  void ReadFromStream(CStreamWrapper& stream);

  // A new repository counts as modified.
  bool IsModified() const { return is_modified_; }
  void ResetModified() { is_modified_ = false; }

 private:
  std::map<std::u16string, Variant, std::less<>> items_;
  bool is_modified_ = true;
};

}  // namespace dtm
