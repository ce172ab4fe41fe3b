/*
 * Numbers each set of bytes and each change, and tells whether the frame is up to date by
 * comparing these numbers. A Save notes the version it wrote, and Settle turns that into stored_,
 * also when the Save ends without a write.
 */
#include "dtm/state/DataSetImage.h"

#include <algorithm>
#include <utility>

#include "foundation/data/StreamWrapper.h"

namespace dtm {

void CDataSetImage::Set(std::vector<std::uint8_t> bytes, bool is_change) {
  const std::lock_guard lock(mutex_);
  bytes_ = std::move(bytes);
  ++version_;
  if (is_change) last_change_ = version_;
}

void CDataSetImage::SetLoaded(std::vector<std::uint8_t> bytes) {
  const std::lock_guard lock(mutex_);
  bytes_ = std::move(bytes);
  stored_ = last_change_ = ++version_;
}

void CDataSetImage::SetModified() {
  const std::lock_guard lock(mutex_);
  last_change_ = ++version_;
}

std::uint32_t CDataSetImage::GetSize() const {
  const std::lock_guard lock(mutex_);
  return static_cast<std::uint32_t>(bytes_.size());
}

CDataSetImage::Version CDataSetImage::GetLastChange() const {
  const std::lock_guard lock(mutex_);
  return last_change_;
}

bool CDataSetImage::IsModified() const {
  const std::lock_guard lock(mutex_);
  return stored_ < last_change_;
}

bool CDataSetImage::IsNew() const {
  const std::lock_guard lock(mutex_);
  return stored_ == 0 && saves_ == 0;
}

bool CDataSetImage::IsStored() const {
  const std::lock_guard lock(mutex_);
  return stored_ == version_;
}

CDataSetImage::Save::Save(CDataSetImage& image, bool clears_modified) : image_(image) {
  const std::lock_guard lock(image.mutex_);
  if (clears_modified) number_ = ++image.saves_;
}

void CDataSetImage::Save::Write(ComPtr<IStream> stream) {
  std::unique_lock lock(image_.mutex_);
  // Belongs to the bytes taken under the same lock. A Set while the stream is being written gets a
  // higher number, so IsStored stays false after this save.
  const auto version = image_.version_;
  const auto size = static_cast<std::uint32_t>(image_.bytes_.size());
  CStreamWrapper source(CreateMemoryStream(image_.bytes_));
  lock.unlock();
  CStreamWrapper target(std::move(stream));
  CopyStream(source, target, size);
  // Reached only when the copy raised nothing. Otherwise written_ keeps its old value, 0 for a
  // first write, and the destructor settles with that.
  written_ = version;
  Settle();
}

void CDataSetImage::Save::Settle() {
  if (number_ == 0) return;
  const std::lock_guard lock(image_.mutex_);
  const bool is_last = number_ > image_.last_save_;
  // Say save 2 ended first with version 5, so stored_ is 5. Save 1 then ends with version 4, and
  // the smaller number makes stored_ 4: a change made in 5 counts as modified again.
  image_.stored_ = is_last ? written_ : std::min(image_.stored_, written_);
  if (is_last) image_.last_save_ = number_;
}

}  // namespace dtm
