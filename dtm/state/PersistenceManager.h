#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "dtm/state/IFrame.h"
#include "foundation/data/StreamWrapper.h"
#include "foundation/data/StringObject.h"
#include "foundation/threads/LogicalThreadLock.h"

namespace dtm {

// What the data set holds of the DTM itself, before its items. Any thread may ask.
class IInternalPersistenceAdapter {
 public:
  virtual ~IInternalPersistenceAdapter() = default;

  // Whether one of the values below changed since ResetModified.
  virtual bool IsModified() const = 0;
  virtual void ResetModified() = 0;

  virtual std::u16string GetDeviceType() const = 0;
  // Raises an error, and changes nothing, for a device type that the DTM does not support. The first one that it takes
  // starts the device model.
  virtual void SetDeviceType(std::u16string_view document) = 0;
  virtual DataSetState GetDataSetState() const = 0;
  virtual void SetDataSetState(DataSetState state) = 0;
  virtual bool IsModifiedInDevice() const = 0;
  virtual void SetIsModifiedInDevice(bool modified) = 0;

  virtual std::u16string GetLogTag() const = 0;
};

// Keeps the data set that the frame stores for the DTM. Who changes something publishes it, which puts together an
// image of the whole data set, and the frame saves that image. This happens under the frame's lock on the data set,
// which is given back when the frame has saved. What could not be published for want of the lock is saved as well, when
// the frame saves next. Safe to use from any thread.
class CPersistenceManager : public IDataSet {
 public:
  // The items stand in the stored data set in this order. Any thread may ask them for their texts.
  CPersistenceManager(IFrame& frame, IInternalPersistenceAdapter& dtm, std::vector<IPersistence*> items)
      : frame_(frame), dtm_(dtm), items_(std::move(items)) {}
  ~CPersistenceManager() override;

  // Locks count, whoever takes them: the frame sees the first one and the last unlock. False when the frame refuses.
  bool TryLockDataSet();
  // Without effect when nothing is locked.
  void UnlockDataSet();
  // The frame tells that somebody else holds the data set, or no longer does. What changed meanwhile is published then,
  // if the DTM has held its own lock all the time: else somebody may have stored something newer.
  void SetExternalLockState(bool is_locked);
  // Whether the data set is not free for others before the caller returns: the frame calls while it is asked something.
  bool IsWaitingForCaller() const { return data_set_.IsWaitingForCaller(); }
  // Gives back the frame's lock, whoever still holds it, and takes no other. For the end, while the frame is there.
  // Never raises.
  void Shutdown();

  // Changes several items at once: no image holds half of it.
  void Change(const std::function<void()>& change);

  enum class Publishes { kChanges, kAlways };
  // Asks the frame to save what it has not saved yet. Needs the lock: without it nothing happens but an entry in the
  // log. What can't be put together raises an error; the old image and what is to be published stay.
  void Publish(Publishes what);
  void Publish() override { Publish(Publishes::kChanges); }
  // The first image of a new DTM, which needs no lock. The frame saves it unasked.
  void PublishNew();
  // Over the texts of all items but the last, which stores it along. A data set that comes back with another one is
  // damaged; one without it was stored by an earlier version.
  IPersistence& GetTextSum() { return text_sum_; }

  // For the end: serves the frame until it has saved what changed. That is some seconds at most, from the time when it
  // has agreed to save, and only a moment for a frame that declines. When nothing is new but the DTM's own state, the
  // frame is asked once, and nobody waits.
  void SaveLastChanges();

  // Whether the frame has something to save, published or not. The DTM's own state does not count: a user who has only
  // worked with the device need not decide about his data set. Any save takes that state along.
  bool IsModified() const;
  void SetModified() override;
  void SetDataSetState(DataSetState state) override { dtm_.SetDataSetState(state); }
  // Of what the frame would save now; 0 before the first image.
  std::uint32_t GetSizeMax();
  // Raises error 522 when the stream does not take everything; the data set then counts as not saved.
  void SaveToStream(ComPtr<IStream> stream, bool clear_modified);
  // Reads data sets of all versions. An error leaves the data set as it was. What was loaded is saved in its own
  // version until it is published.
  void LoadFromStream(ComPtr<IStream> stream);

  // Named values that are stored along. An unknown name has an empty one.
  Variant GetItem(std::u16string_view name) const;
  void SetItem(std::u16string_view name, Variant value);

 private:
  struct StoredDataSet;
  StoredDataSet Read(const ComPtr<IStream>& stream) const;
  void TakeItems(const std::vector<std::u16string>& texts);

  // Calls the frame. What that does meanwhile, such as to save from its message loop, may use the data set.
  template <typename Call, typename... Arguments>
  auto Tell(Call call, Arguments... arguments) {
    const Threading::CLogicalThreadLock::Opening opening(data_set_);
    return std::invoke(call, frame_, arguments...);
  }
  void RequestSave();
  void RequestLastSave();
  Clock::milliseconds GetTimeToSave() const;
  bool HasChanges() const;
  // Whether the frame has not saved yet what the DTM tells of itself.
  bool HasNewState() const { return is_state_due_ || dtm_.IsModified(); }
  void CreateImage();
  void UpdateImage();
  void WriteImage();
  std::vector<std::uint8_t> WriteDataSet();
  void SetSaved(std::uint64_t change);
  void GiveLockBack();

  IFrame& frame_;
  IInternalPersistenceAdapter& dtm_;
  const std::vector<IPersistence*> items_;
  CStringObject text_sum_;
  std::atomic<bool> is_image_due_ = true;    // whatever the items say
  std::atomic<bool> is_state_due_ = false;   // the image holds a state of the DTM that the frame has not saved
  Event settled_{Event::Reset::kAutomatic};  // the frame has saved, or can't any more

  Threading::CLogicalThreadLock data_set_;  // guards the next five; the frame is called under it
  bool is_locked_elsewhere_ = false;
  std::uint32_t lock_count_ = 0;
  bool is_lock_changing_ = false;   // at the frame; a call that comes meanwhile gets none
  bool is_unlock_pending_ = false;  // the last lock waits for the frame to save
  bool is_shut_down_ = false;

  mutable std::mutex mutex_;  // guards the rest
  std::vector<std::uint8_t> image_;
  std::uint64_t last_change_ = 1;
  std::uint64_t saved_change_ = 0;
  std::uint64_t promised_change_ = 0;  // the last one that the frame agreed to save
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
