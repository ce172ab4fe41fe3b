#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "dtm/state/DataSetImage.h"
#include "dtm/state/IFrame.h"
#include "foundation/data/StreamWrapper.h"
#include "foundation/data/StringObject.h"
#include "platform/com/Apartment.h"

namespace dtm {

// The part of the data set that describes the DTM itself, and stands before the items. Any thread may ask.
class IInternalPersistenceAdapter {
 public:
  virtual ~IInternalPersistenceAdapter() = default;

  // Whether one of the values below changed since ResetModified.
  virtual bool IsModified() const = 0;
  virtual void ResetModified() = 0;

  virtual std::u16string GetDeviceType() const = 0;
  // Raises an error, and changes nothing, for a device type that the DTM does not support. The first supported device
  // type starts the device model.
  virtual void SetDeviceType(std::u16string_view document) = 0;
  virtual DataSetState GetDataSetState() const = 0;
  virtual void SetDataSetState(DataSetState state) = 0;
  virtual bool IsModifiedInDevice() const = 0;
  virtual void SetIsModifiedInDevice(bool modified) = 0;

  virtual std::u16string GetLogTag() const = 0;
};

// Keeps the data set that the frame stores for the DTM. Whoever changes something publishes the change: Publish puts
// together an image of the whole data set, and the frame saves that image. This happens under the frame's lock on the
// data set, which is given back when the frame has saved. A change that could not be published for want of the lock is
// saved as well, when the frame saves next. Safe to use from any thread. No lock is held while the frame is called, or
// its stream: meanwhile, the frame may wait for another thread that saves.
class CPersistenceManager {
 public:
  // The items stand in the stored data set in this order. Any thread may ask them for their texts.
  CPersistenceManager(IFrame& frame, IInternalPersistenceAdapter& dtm, std::vector<IPersistence*> items)
      : frame_(frame), dtm_(dtm), items_(std::move(items)) {}
  ~CPersistenceManager();

  // Locks are counted, whoever takes them: the frame sees only the first lock and the last unlock. Returns false when
  // the frame refuses, and also when it is still busy with an earlier lock or unlock, for which nobody waits long.
  bool TryLockDataSet();
  // Without effect when nothing is locked.
  void UnlockDataSet();
  // The frame tells that somebody else holds the data set, or no longer does. What changed meanwhile is published
  // then, if the DTM has held its own lock all the time. Otherwise somebody may have stored something newer.
  void SetExternalLockState(bool is_locked);
  // For the end of the DTM, while the frame is still there: gives back the frame's lock, even when somebody still
  // holds it, and takes no lock any more. Never raises.
  void Shutdown();

  // Changes several items at once: no image holds only a part of the change.
  void Change(const std::function<void()>& change);

  // Asks the frame to save what it has not saved yet. Without the lock, only logs an error. Raises an error when the
  // image can't be put together; the old image then stays, and the changes are still to be published.
  void Publish();
  // Makes the first image of a new DTM, which needs no lock. The frame saves that image unasked.
  void PublishNew();
  // The checksum over the texts of all items but the last. The last item stores the sum along with its own text. A
  // data set whose texts have another sum is damaged; a data set without a sum was stored by an earlier version.
  IPersistence& GetTextSum() { return text_sum_; }

  // For the end of the DTM: serves the frame until it has saved what changed. That takes some seconds at most, from
  // the time when the frame has agreed to save, and only a moment when the frame declines. When only the DTM's own
  // state is new, or nobody has worked with a new data set, the frame is asked once, without waiting for the save.
  void SaveLastChanges();

  // Whether the frame has something to save, published or not. The DTM's own state does not count: a user who has only
  // worked with the device need not decide about his data set. Any save takes that state along.
  bool IsModified() const;
  void SetModified();
  // What the frame saves. It may do so until it releases the DTM.
  std::shared_ptr<CDataSetImage> GetImage() const { return image_; }
  // Returns the size of what the frame would save now; 0 before the first image.
  std::uint32_t GetSizeMax();
  // Raises kErrorStream when the stream does not take everything; the data set then counts as not saved.
  void SaveToStream(ComPtr<IStream> stream, bool clear_modified);
  // Reads data sets of all versions. An error tells the user why there is nothing to load: the data are damaged,
  // foreign or too new. It leaves the data set as it was. A loaded data set is saved in its own version until something
  // is published.
  void LoadFromStream(ComPtr<IStream> stream);

  // Named values that are stored along. An unknown name has an empty value.
  Variant GetItem(std::u16string_view name) const;
  void SetItem(std::u16string_view name, Variant value);

 private:
  struct StoredDataSet;
  StoredDataSet Read(const ComPtr<IStream>& stream) const;
  void TakeItems(const std::vector<std::u16string>& texts);

  class LockChange;
  bool WaitForLockChange(std::unique_lock<std::mutex>& lock);
  void GiveLockBack();
  void RequestSave();
  void RequestLastSave();
  Clock::milliseconds GetTimeToSave() const;
  bool HasChanges() const;
  bool IsWithoutWork() const;
  void CreateImage(bool is_change);
  void UpdateImage();
  std::vector<std::uint8_t> WriteDataSet();

  IFrame& frame_;
  IInternalPersistenceAdapter& dtm_;
  const std::vector<IPersistence*> items_;
  CStringObject text_sum_;
  const std::shared_ptr<CDataSetImage> image_ = std::make_shared<CDataSetImage>();
  std::atomic<bool> is_image_due_ = true;      // also when no item is modified
  Event settled_{Event::Reset::kAutomatic};    // the frame has saved, or can't any more
  std::atomic<bool> has_save_failed_ = false;  // since the frame was last asked to save
  Event lock_settled_{Event::Reset::kManual};

  std::mutex items_mutex_;  // held while the items are read or changed together

  mutable std::mutex mutex_;  // guards the rest
  bool is_locked_elsewhere_ = false;
  std::uint32_t lock_count_ = 0;
  bool is_unlock_pending_ = false;          // the last lock waits for the frame to save
  std::optional<LogicalCall> lock_change_;  // the call that just asks the frame to lock or unlock
  bool is_shut_down_ = false;
  CDataSetImage::Version promised_change_ = 0;  // the last change that the frame agreed to save
  Clock::milliseconds promised_at_ = {};
  CRepository repository_;
};

// Holds the frame's lock on the data set for a scope, unless the frame refuses.
class CDataSetLock {
 public:
  explicit CDataSetLock(CPersistenceManager& data_set) : data_set_(data_set), is_held_(data_set.TryLockDataSet()) {}
  CDataSetLock(const CDataSetLock&) = delete;
  CDataSetLock& operator=(const CDataSetLock&) = delete;
  ~CDataSetLock() {
    if (is_held_) data_set_.UnlockDataSet();
  }

  explicit operator bool() const { return is_held_; }

 private:
  CPersistenceManager& data_set_;
  const bool is_held_;
};

}  // namespace dtm
