#pragma once

#include <cstdint>
#include <mutex>
#include <vector>

#include "platform/com/Com.h"
#include "platform/com/Stream.h"

namespace dtm {

// The bytes of the data set that the frame is to store, and whether it has stored them. The frame may save until it
// releases the DTM, so this object stays when the DTM's work has ended. Safe to use from any thread.
class CDataSetImage {
 public:
  // Grows with each set of bytes and each change.
  using Version = std::uint64_t;

  // New bytes are a change, unless the frame need not store them for their own sake.
  void Set(std::vector<std::uint8_t> bytes, bool is_change);
  // The bytes are as the frame has stored them.
  void SetLoaded(std::vector<std::uint8_t> bytes);
  void SetModified();

  // 0 before the first bytes.
  std::uint32_t GetSize() const;
  Version GetLastChange() const;
  // Whether the frame has not stored the last change.
  bool IsModified() const;
  // Whether the frame has never stored any bytes, nor tried to.
  bool IsNew() const;
  // Whether the frame has stored the present bytes.
  bool IsStored() const;

  // A save by the frame, from the moment when the frame asks for it until it has the answer. A frame may store what it
  // got from the save that began last, or from the one that ended last. So when saves overlap, only changes that both
  // have count as stored.
  class Save {
   public:
    // When `clears_modified` is false, the save is a copy for somebody else, and changes nothing here.
    Save(CDataSetImage& image, bool clears_modified);
    Save(const Save&) = delete;
    Save& operator=(const Save&) = delete;
    ~Save() { Settle(); }

    // Raises kErrorStream when the stream does not take everything. The data set then counts as not stored.
    void Write(ComPtr<IStream> stream);
    // Whether nothing has changed since the bytes that were written.
    bool IsNewest() const { return written_ >= image_.GetLastChange(); }

   private:
    void Settle();

    CDataSetImage& image_;
    std::uint64_t number_ = 0;  // 0 for a copy
    Version written_ = 0;
  };

 private:
  mutable std::mutex mutex_;  // guards the rest
  std::vector<std::uint8_t> bytes_;
  Version version_ = 0;
  Version last_change_ = 0;
  Version stored_ = 0;
  std::uint64_t saves_ = 0;      // that have begun
  std::uint64_t last_save_ = 0;  // of those that have ended, the one that began last
};

}  // namespace dtm
