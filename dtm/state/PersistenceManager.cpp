#include "dtm/state/PersistenceManager.h"

#include <algorithm>
#include <span>

#include "foundation/LanguageSupport.h"
#include "foundation/data/Checksum.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kTimeToSave = std::chrono::seconds(5);
constexpr Clock::milliseconds kMoment{1};
constexpr Clock::milliseconds kTimeToLock = std::chrono::seconds(2);
constexpr std::u16string_view kHeader = u"786733B6-1A38-4008-8279-35199C31106C";

// What came with each version of the stored form. The first had no header.
enum Version : std::uint32_t { kWithDataSetState = 2, kWithModifiedInDevice = 3, kWithRepository = 4, kPresent = 4 };

// Returns the bytes from `start` to the stream's present position.
std::vector<std::uint8_t> ReadBack(const ComPtr<IStream>& stream, std::uint64_t start) {
  CStreamWrapper source(stream);
  std::vector<std::uint8_t> bytes(source.GetPosition() - start);
  source.SetPosition(start);
  std::uint32_t read = 0;
  const HRESULT result = ReadFully(*stream, bytes.data(), static_cast<std::uint32_t>(bytes.size()), &read);
  if (result != S_OK || read != bytes.size()) {
    throw CBaseException(HERE, kErrorStream, CConversions::ToString(result));
  }
  return bytes;
}

// Returns the text with which a data set begins. In a foreign file, the first bytes are no size of a text. After a
// power cut, a file is empty or full of zeros.
std::u16string ReadBeginning(CStreamWrapper& source) {
  std::u16string text;
  try {
    text = source.ReadString();
  } catch (...) {
    LogCaught(HERE);
    throw CBaseException(HERE, kErrorDeviceTypeNotSupported);
  }
  if (text.empty()) throw CBaseException(HERE, kErrorStream);
  return text;
}

// Whether one of the next texts is a document, as all items but the tag are. The stream's position does not change.
bool IsDocumentNext(const ComPtr<IStream>& stream, std::size_t texts) {
  CStreamWrapper source(stream);
  const auto position = source.GetPosition();
  bool is_document = false;
  try {
    while (!is_document && texts-- > 0) is_document = source.ReadString().starts_with(u'<');
  } catch (const CBaseException&) {  // what follows is no text
  }
  source.SetPosition(position);
  return is_document;
}

std::u16string GetSum(std::span<const std::u16string> texts) {
  CChecksum sum;
  for (const auto& text : texts) sum.Add(text).Add(u"");  // the place where a text ends counts as well
  return sum.GetText();
}

}  // namespace

CPersistenceManager::~CPersistenceManager() {
  if (lock_count_ > 0) GetLogger().Log(kLogError, {}, HERE, u"Missing UnlockDataSet!");
}

// The time during which the frame is asked to lock or to unlock. Others who need the lock wait for the end.
class CPersistenceManager::LockChange {
 public:
  // Releases `lock` until the end.
  LockChange(CPersistenceManager& data_set, std::unique_lock<std::mutex>& lock) : data_set_(data_set), lock_(lock) {
    data_set_.lock_change_ = LogicalCall::Current();
    data_set_.lock_settled_.Clear();
    lock_.unlock();
  }
  LockChange(const LockChange&) = delete;
  LockChange& operator=(const LockChange&) = delete;
  ~LockChange() {
    lock_.lock();
    data_set_.lock_change_.reset();
    data_set_.lock_settled_.Set();
  }

  bool Ask(bool (IFrame::*change)()) const { return (data_set_.frame_.*change)(); }

 private:
  CPersistenceManager& data_set_;
  std::unique_lock<std::mutex>& lock_;
};

// Returns false when the change does not end in time, or can't end before the caller returns.
bool CPersistenceManager::WaitForLockChange(std::unique_lock<std::mutex>& lock) {
  const auto end = Clock::Elapsed() + kTimeToLock;
  while (lock_change_) {
    const auto left = end - Clock::Elapsed();
    if (left <= Clock::milliseconds() || lock_change_->WaitsForThisThread()) return false;
    lock.unlock();
    Wait::For(lock_settled_, left, Pump::kMessages);
    lock.lock();
  }
  return true;
}

bool CPersistenceManager::TryLockDataSet() {
  std::unique_lock lock(mutex_);
  if (!WaitForLockChange(lock) || is_shut_down_) return false;
  if (std::exchange(is_unlock_pending_, false)) return true;
  if (lock_count_ == 0) {
    if (!LockChange(*this, lock).Ask(&IFrame::LockDataSet)) return false;
    is_locked_elsewhere_ = false;
  }
  ++lock_count_;
  if (!is_shut_down_) return true;
  is_unlock_pending_ = true;
  lock.unlock();
  GiveLockBack();
  return false;
}

void CPersistenceManager::UnlockDataSet() {
  {
    const std::lock_guard lock(mutex_);
    if (lock_count_ != 1) {
      if (lock_count_ > 1) --lock_count_;
      return;
    }
    is_unlock_pending_ = true;
  }
  if (IsModified()) {
    RequestSave();
  } else {
    GiveLockBack();
  }
}

// Unless somebody has taken the lock over meanwhile.
void CPersistenceManager::GiveLockBack() {
  std::unique_lock lock(mutex_);
  if (!std::exchange(is_unlock_pending_, false)) return;
  lock_count_ = 0;
  const bool is_unlocked = LockChange(*this, lock).Ask(&IFrame::UnlockDataSet);
  lock.unlock();
  if (!is_unlocked) frame_.SignalError(CBaseException(HERE, kErrorCannotUnlockDataSet).GetErrorText());
}

void CPersistenceManager::SetExternalLockState(bool is_locked) {
  std::unique_lock lock(mutex_);
  // The mark is already gone when the DTM has got a new lock since then.
  const bool was_locked = std::exchange(is_locked_elsewhere_, is_locked);
  const bool has_kept_lock = lock_count_ > 0;
  lock.unlock();
  if (was_locked && !is_locked && has_kept_lock) Publish();
}

void CPersistenceManager::Shutdown() try {
  std::unique_lock lock(mutex_);
  is_shut_down_ = true;
  promised_change_ = 0;
  settled_.Set();
  WaitForLockChange(lock);
  is_unlock_pending_ = lock_count_ > 0;
  lock.unlock();
  GiveLockBack();
} catch (...) {
  LogCaught(HERE, dtm_.GetLogTag());
}

void CPersistenceManager::RequestSave() {
  const auto change = image_->GetLastChange();
  has_save_failed_ = false;
  const bool is_accepted = frame_.SignalSaveRequest();
  const std::lock_guard lock(mutex_);
  const bool is_promised = is_accepted && !is_shut_down_ && image_->IsModified();  // the frame may have saved at once
  if (is_promised && promised_change_ != change) promised_at_ = Clock::Elapsed();
  promised_change_ = is_promised ? change : 0;
}

void CPersistenceManager::Change(const std::function<void()>& change) {
  const std::lock_guard lock(items_mutex_);
  change();
}

void CPersistenceManager::Publish() {
  {
    const std::lock_guard lock(mutex_);
    if (lock_count_ == 0 || is_locked_elsewhere_) {
      GetLogger().Log(kLogError, dtm_.GetLogTag(), HERE, u"Publish was called without having a lock!");
      return;
    }
  }
  {
    const std::lock_guard lock(items_mutex_);
    if (dtm_.IsModified() || HasChanges()) CreateImage(true);
  }
  if (IsModified()) RequestSave();
}

void CPersistenceManager::PublishNew() {
  const std::lock_guard lock(items_mutex_);
  CreateImage(true);
}

bool CPersistenceManager::HasChanges() const {
  if (std::any_of(items_.begin(), items_.end(), [](const auto* item) { return item->IsModified(); })) return true;
  const std::lock_guard lock(mutex_);
  return repository_.IsModified() || is_image_due_;  // asked last, as CreateImage sets it first
}

// The marks of changes go first: a change that comes while the image is written leaves a new mark. Meanwhile, nobody
// may find the data set unmodified.
void CPersistenceManager::CreateImage(bool is_change) {
  is_image_due_ = true;
  dtm_.ResetModified();
  for (auto* item : items_) item->ResetModified();
  {
    const std::lock_guard lock(mutex_);
    repository_.ResetModified();
  }
  image_->Set(WriteDataSet(), is_change);
  is_image_due_ = false;
}

// The first image is made by PublishNew.
void CPersistenceManager::UpdateImage() {
  const std::lock_guard lock(items_mutex_);
  if (image_->GetSize() == 0) return;
  const bool has_changes = HasChanges();
  if (has_changes || dtm_.IsModified()) CreateImage(has_changes);
}

std::vector<std::uint8_t> CPersistenceManager::WriteDataSet() {
  const auto memory = CreateMemoryStream();
  CStreamWrapper stream(memory);
  stream.WriteString(kHeader);
  stream.WriteDWORD(kPresent);
  stream.WriteDWORD(static_cast<std::uint32_t>(items_.size()));
  stream.WriteString(dtm_.GetDeviceType());
  stream.WriteDWORD(static_cast<std::uint32_t>(dtm_.GetDataSetState()));
  stream.WriteDWORD(dtm_.IsModifiedInDevice());
  {
    const std::lock_guard lock(mutex_);
    repository_.WriteToStream(stream);
  }
  std::vector<std::u16string> texts;
  for (const auto* item : items_) {
    if (item == items_.back()) text_sum_.SetValue(GetSum(texts));
    stream.WriteString(texts.emplace_back(item->GetValue()));
  }
  return ReadBack(memory, 0);
}

// Whether nobody has entered anything in a new data set, and no transfer has filled it. What else it holds comes again,
// such as the tag that the device tells.
bool CPersistenceManager::IsWithoutWork() const {
  if (!image_->IsNew() || dtm_.GetDataSetState() != DataSetState::kDefault) return false;
  const std::lock_guard lock(mutex_);
  return repository_.IsEmpty();
}

void CPersistenceManager::SaveLastChanges() try {
  const bool has_changes = IsModified() && !IsWithoutWork();
  if (!has_changes) {
    if (!dtm_.IsModified() && image_->IsStored()) return;
    SetModified();  // no later change will take along what the DTM tells of itself
  }
  const auto end = Clock::Elapsed() + 2 * kTimeToSave;  // a frame may change the data set whenever it saves
  // The frame may not try again by itself.
  if (has_save_failed_) {
    const std::lock_guard lock(mutex_);
    promised_change_ = 0;
  }
  settled_.Clear();
  bool has_saved = false;
  do {
    RequestLastSave();
    Apartment::PumpMessages();
    if (!has_changes) return;
    has_saved = Wait::For(settled_, std::max(GetTimeToSave(), kMoment), Pump::kMessages);
  } while (IsModified() && (has_saved || GetTimeToSave() > kMoment) && Clock::Elapsed() < end);
  if (IsModified()) GetLogger().Log(kLogWarning, dtm_.GetLogTag(), HERE, u"The frame did not save the last changes");
} catch (...) {
  LogCaught(HERE, dtm_.GetLogTag());
}

void CPersistenceManager::RequestLastSave() {
  UpdateImage();
  std::unique_lock lock(mutex_);
  if (promised_change_ == image_->GetLastChange()) return;
  const bool has_lock = lock_count_ > 0;
  const bool may_save = !is_locked_elsewhere_;
  lock.unlock();
  if (!has_lock) {
    if (TryLockDataSet()) UnlockDataSet();  // the unlock asks for the save
  } else if (may_save) {
    RequestSave();
  }
}

Clock::milliseconds CPersistenceManager::GetTimeToSave() const {
  const std::lock_guard lock(mutex_);
  return promised_change_ == 0 ? Clock::milliseconds() : promised_at_ + kTimeToSave - Clock::Elapsed();
}

bool CPersistenceManager::IsModified() const { return HasChanges() || image_->IsModified(); }

void CPersistenceManager::SetModified() { image_->SetModified(); }

std::uint32_t CPersistenceManager::GetSizeMax() {
  UpdateImage();
  return image_->GetSize();
}

void CPersistenceManager::SaveToStream(ComPtr<IStream> stream, bool clear_modified) try {
  CDataSetImage::Save save(*image_, clear_modified);
  UpdateImage();
  const bool was_modified = image_->IsModified();
  save.Write(std::move(stream));
  if (clear_modified) {
    {
      const std::lock_guard lock(mutex_);
      promised_change_ = 0;
    }
    settled_.Set();
    if (was_modified) frame_.SignalParameterChanged();
  }
  if (save.IsNewest()) GiveLockBack();  // a newer image has to be saved first
} catch (...) {
  has_save_failed_ = true;
  Rethrow(HERE);
}

struct CPersistenceManager::StoredDataSet {
  std::uint32_t version = 0;
  std::u16string device_type;
  DataSetState state = {};
  bool is_modified_in_device = false;
  CRepository repository;
  std::vector<std::u16string> items;
  std::vector<std::uint8_t> image;
};

void CPersistenceManager::LoadFromStream(ComPtr<IStream> stream) try {
  auto stored = Read(stream);
  dtm_.SetDeviceType(stored.device_type);
  const std::lock_guard items(items_mutex_);
  TakeItems(stored.items);
  if (stored.version >= kWithDataSetState) dtm_.SetDataSetState(stored.state);
  if (stored.version >= kWithModifiedInDevice) dtm_.SetIsModifiedInDevice(stored.is_modified_in_device);
  dtm_.ResetModified();
  for (auto* item : items_) item->ResetModified();  // also the items that the data set does not have
  is_image_due_ = false;
  image_->SetLoaded(std::move(stored.image));

  const std::lock_guard lock(mutex_);
  repository_ = std::move(stored.repository);
  repository_.ResetModified();
} catch (...) {
  const auto error = Caught(HERE);
  const auto code = error.GetCode();
  const auto* reason = code == kErrorDeviceTypeNotSupported ? u"DATA_SET_OF_OTHER_DEVICE"
                       : code == kErrorSchemaVersion        ? u"PERSISTENCE_SERVICE_ERROR_DATA_VERSION_MISMATCH"
                                                            : u"DATA_SET_DAMAGED";
  throw CBaseException(HERE, Translate(reason), error.Format(u"%m %d"));
}

CPersistenceManager::StoredDataSet CPersistenceManager::Read(const ComPtr<IStream>& stream) const {
  CStreamWrapper source(stream);
  source.FindInitialReadPosition();
  const auto start = source.GetPosition();

  StoredDataSet stored;
  std::size_t count = items_.size();
  stored.device_type = ReadBeginning(source);
  if (stored.device_type == kHeader) {
    stored.version = source.ReadDWORD();
    count = std::min<std::size_t>(count, source.ReadDWORD());
    stored.device_type = source.ReadString();
  }
  if (stored.version >= kWithDataSetState) stored.state = static_cast<DataSetState>(source.ReadDWORD());
  if (stored.version >= kWithModifiedInDevice) stored.is_modified_in_device = source.ReadDWORD() != 0;
  {
    const std::lock_guard lock(mutex_);
    stored.repository = repository_;
  }
  if (stored.version >= kWithRepository) stored.repository.ReadFromStream(source);

  while (stored.items.size() < count) {
    const auto position = source.GetPosition();
    stored.items.push_back(source.ReadString());
    if (source.GetPosition() == position) throw CBaseException(HERE, kErrorStream);  // the data set was cut
  }
  stored.image = ReadBack(stream, start);
  if (IsDocumentNext(stream, items_.size() - count)) throw CBaseException(HERE, kErrorStream);  // an uncounted item
  return stored;
}

void CPersistenceManager::TakeItems(const std::vector<std::u16string>& texts) {
  const bool had_changes = HasChanges();
  std::vector<std::u16string> old;
  text_sum_.SetValue({});
  try {
    for (std::size_t i = 0; i < texts.size(); ++i) {
      old.push_back(items_[i]->GetValue());
      items_[i]->SetValue(texts[i]);
    }
    const auto sum = text_sum_.GetValue();
    if (!sum.empty() && sum != GetSum(std::span(texts).first(texts.size() - 1))) {
      throw CBaseException(HERE, kErrorUnexpectedFileContent, u"The sum of the texts is wrong");
    }
  } catch (...) {
    is_image_due_ = had_changes;  // the old texts come back without their marks
    for (std::size_t i = 0; i < old.size(); ++i) {
      try {
        items_[i]->SetValue(old[i]);
      } catch (...) {
        LogCaught(HERE, dtm_.GetLogTag());
      }
    }
    Rethrow(HERE);
  }
}

Variant CPersistenceManager::GetItem(std::u16string_view name) const {
  const std::lock_guard lock(mutex_);
  return repository_.GetItem(name);
}

void CPersistenceManager::SetItem(std::u16string_view name, Variant value) {
  const std::lock_guard lock(mutex_);
  repository_.SetItem(name, std::move(value));
}

}  // namespace dtm
