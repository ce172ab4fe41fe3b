#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "platform/com/Com.h"

namespace dtm {

enum class SeekOrigin : std::uint32_t { kStart = 0, kCurrent = 1, kEnd = 2 };

// A sequence of bytes with a position, as the frame hands it over to store a data set.
class IStream : public IUnknown {
 public:
  static constexpr Guid kIid{0x0000000C, 0x0000, 0x0000, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

  // May deliver fewer bytes than asked for, with S_OK: `read` tells how many. 0 bytes mean the end.
  virtual HRESULT Read(void* data, std::uint32_t size, std::uint32_t* read) = 0;
  virtual HRESULT Write(const void* data, std::uint32_t size, std::uint32_t* written) = 0;
  virtual HRESULT Seek(std::int64_t offset, SeekOrigin origin, std::uint64_t* position) = 0;

 protected:
  ~IStream() = default;
};

// An object that can be stored in a stream. The frame stores the DTM's data set this way.
class IPersistStreamInit : public IUnknown {
 public:
  static constexpr Guid kIid{0x7FD52380, 0x4E07, 0x101B, {0xAE, 0x2D, 0x08, 0x00, 0x2B, 0x2E, 0xC7, 0x13}};

  virtual HRESULT GetClassID(Guid* class_id) = 0;
  // Returns S_OK when the object has changed since it was last saved, else S_FALSE.
  virtual HRESULT IsDirty() = 0;
  virtual HRESULT Load(IStream* stream) = 0;
  virtual HRESULT Save(IStream* stream, bool clear_dirty) = 0;
  virtual HRESULT GetSizeMax(std::uint64_t* size) = 0;
  virtual HRESULT InitNew() = 0;

 protected:
  ~IPersistStreamInit() = default;
};

// Reads until `size` bytes are there or the stream ends; `read` tells how many came.
HRESULT ReadFully(IStream& stream, void* data, std::uint32_t size, std::uint32_t* read);

ComPtr<IStream> CreateMemoryStream(std::vector<std::uint8_t> content = {});

}  // namespace dtm
