/*
 * Keeps the bytes of a stream in a vector, and reads from a stream until a wanted size is there.
 * Both follow the rule that a short read is still S_OK and only the count tells how much came.
 */
#include "platform/com/Stream.h"

#include <algorithm>
#include <cstring>
#include <exception>
#include <mutex>

#include "platform/com/Unknown.h"

namespace dtm {

namespace {

class MemoryStream : public Unknown<IStream> {
 public:
  explicit MemoryStream(std::vector<std::uint8_t> content) : content_(std::move(content)) {}

  HRESULT Read(void* data, std::uint32_t size, std::uint32_t* read) override {
    const std::lock_guard lock(mutex_);
    // Seek may have put the position past the end, where the subtraction would wrap. With 10 bytes
    // and position 6, a read of 8 gives 4.
    const std::size_t left = position_ < content_.size() ? content_.size() - position_ : 0;
    const auto count = static_cast<std::uint32_t>(std::min<std::size_t>(size, left));
    if (count > 0) std::memcpy(data, content_.data() + position_, count);
    position_ += count;
    if (read) *read = count;
    return S_OK;
  }

  HRESULT Write(const void* data, std::uint32_t size, std::uint32_t* written) override {
    const std::lock_guard lock(mutex_);
    if (written) *written = 0;
    try {
      // After a Seek past the end this fills the gap with zeros: 4 bytes, position 10 and a write
      // of 2 make 12 bytes. If it throws, content and position stay as they were.
      if (position_ + size > content_.size()) content_.resize(position_ + size);
    } catch (const std::exception&) {
      return E_OUTOFMEMORY;
    }
    if (size > 0) std::memcpy(content_.data() + position_, data, size);
    position_ += size;
    if (written) *written = size;
    return S_OK;
  }

  HRESULT Seek(std::int64_t offset, SeekOrigin origin, std::uint64_t* position) override {
    const std::lock_guard lock(mutex_);
    const std::size_t start = origin == SeekOrigin::kStart     ? 0
                              : origin == SeekOrigin::kCurrent ? position_
                                                               : content_.size();
    std::int64_t target = 0;
    // The sum must fit into 64 signed bits: 10 and -12 give -2, which is refused and leaves the
    // position alone.
    if (__builtin_add_overflow(start, offset, &target) || target < 0) return E_INVALIDARG;
    position_ = static_cast<std::size_t>(target);
    if (position) *position = position_;
    return S_OK;
  }

 private:
  std::mutex mutex_;  // guards the rest
  std::vector<std::uint8_t> content_;
  std::size_t position_ = 0;
};

}  // namespace

HRESULT ReadFully(IStream& stream, void* data, std::uint32_t size, std::uint32_t* read) {
  *read = 0;
  while (*read < size) {
    std::uint32_t count = 0;
    const HRESULT result = stream.Read(static_cast<std::uint8_t*>(data) + *read, size - *read, &count);
    if (result != S_OK) return result;
    // The stream ended early: the result is S_OK all the same, so the caller must compare `read`
    // with `size`.
    if (count == 0) break;
    *read += count;
  }
  return S_OK;
}

ComPtr<IStream> CreateMemoryStream(std::vector<std::uint8_t> content) {
  return MakeCom<MemoryStream>(std::move(content));
}

}  // namespace dtm
