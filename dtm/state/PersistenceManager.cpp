#include "dtm/state/PersistenceManager.h"

#include <algorithm>
#include <span>

#include "foundation/data/Checksum.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

constexpr Clock::milliseconds kTimeToSave = std::chrono::seconds(5);
constexpr Clock::milliseconds kMoment{1};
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

bool CPersistenceManager::TryLockDataSet() {
  const std::lock_guard lock(data_set_);
  if (is_shut_down_ || is_lock_changing_) return false;
  if (std::exchange(is_unlock_pending_, false)) return true;
  if (lock_count_ == 0) {
    is_lock_changing_ = true;
    const bool is_granted = Tell(&IFrame::LockDataSet);
    is_lock_changing_ = false;
    if (!is_granted) return false;
    is_locked_elsewhere_ = false;
  }
  ++lock_count_;
  return true;
}

void CPersistenceManager::UnlockDataSet() {
  const std::lock_guard lock(data_set_);
  if (lock_count_ > 1) {
    --lock_count_;
  } else if (lock_count_ == 1 && IsModified()) {
    is_unlock_pending_ = true;
    RequestSave();
  } else if (lock_count_ == 1) {
    GiveLockBack();
  }
}

void CPersistenceManager::SetExternalLockState(bool is_locked) {
  const std::lock_guard lock(data_set_);
  // The mark is already gone when the DTM has got a new lock since then.
  const bool was_locked = std::exchange(is_locked_elsewhere_, is_locked);
  if (was_locked && !is_locked && lock_count_ > 0) Publish();
}

void CPersistenceManager::Shutdown() try {
  const std::lock_guard lock(data_set_);
  is_shut_down_ = true;
  {
    const std::lock_guard guard(mutex_);
    promised_change_ = 0;
  }
  settled_.Set();
  if (lock_count_ > 0) GiveLockBack();
} catch (...) {
  LogCaught(HERE, dtm_.GetLogTag());  // the thread that uses the data set waits for this very call
}

void CPersistenceManager::GiveLockBack() {
  lock_count_ = 0;
  is_unlock_pending_ = false;
  is_lock_changing_ = true;
  const bool is_unlocked = Tell(&IFrame::UnlockDataSet);
  is_lock_changing_ = false;
  if (!is_unlocked) Tell(&IFrame::SignalError, CBaseException(HERE, kErrorCannotUnlockDataSet).GetErrorText());
}

void CPersistenceManager::RequestSave() {
  std::unique_lock lock(mutex_);
  const auto change = last_change_;
  lock.unlock();
  const bool is_promised = Tell(&IFrame::SignalSaveRequest) && !is_shut_down_;
  lock.lock();
  if (is_promised && promised_change_ != change) promised_at_ = Clock::Elapsed();
  promised_change_ = is_promised ? change : 0;
}

void CPersistenceManager::Change(const std::function<void()>& change) {
  const std::lock_guard lock(data_set_);
  change();
}

void CPersistenceManager::Publish(Publishes what) {
  const std::lock_guard lock(data_set_);
  if (lock_count_ == 0 || is_locked_elsewhere_) {
    GetLogger().Log(kLogError, dtm_.GetLogTag(), HERE, u"Publish was called without having a lock!");
    return;
  }
  if (what == Publishes::kAlways || dtm_.IsModified() || HasChanges()) CreateImage();
  if (IsModified()) RequestSave();
}

void CPersistenceManager::PublishNew() {
  const std::lock_guard lock(data_set_);
  CreateImage();
}

bool CPersistenceManager::HasChanges() const {
  if (is_image_due_) return true;
  if (std::any_of(items_.begin(), items_.end(), [](const auto* item) { return item->IsModified(); })) return true;
  const std::lock_guard lock(mutex_);
  return repository_.IsModified();
}

void CPersistenceManager::CreateImage() {
  // The marks of changes go first: a change that comes while the image is written leaves a new mark. The new number
  // stands for the marks that go, so that nobody finds the data set unmodified meanwhile.
  is_image_due_ = true;
  SetModified();
  dtm_.ResetModified();
  for (auto* item : items_) item->ResetModified();
  std::unique_lock lock(mutex_);
  repository_.ResetModified();
  lock.unlock();
  WriteImage();
  is_image_due_ = false;
}

// The first image is made by PublishNew.
void CPersistenceManager::UpdateImage() {
  std::unique_lock lock(mutex_);
  const bool has_image = !image_.empty();
  lock.unlock();
  if (!has_image) return;
  if (HasChanges()) {
    CreateImage();
  } else if (HasNewState()) {
    is_state_due_ = true;
    dtm_.ResetModified();
    WriteImage();
  }
}

void CPersistenceManager::WriteImage() {
  auto image = WriteDataSet();
  const std::lock_guard lock(mutex_);
  image_ = std::move(image);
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

void CPersistenceManager::SaveLastChanges() try {
  const bool has_changes = IsModified();
  if (HasNewState()) is_image_due_ = true;  // no later change will take the state along
  if (!IsModified()) return;
  const auto end = Clock::Elapsed() + 2 * kTimeToSave;  // a frame may change the data set whenever it saves
  Clock::milliseconds left;
  do {
    RequestLastSave();
    Apartment::PumpMessages();
    if (!has_changes) return;
    left = GetTimeToSave();
    Wait::For(settled_, std::max(left, kMoment), Pump::kMessages);
  } while (IsModified() && left > kMoment && Clock::Elapsed() < end);
  if (IsModified()) GetLogger().Log(kLogWarning, dtm_.GetLogTag(), HERE, u"The frame did not save the last changes");
} catch (...) {
  LogCaught(HERE, dtm_.GetLogTag());
}

void CPersistenceManager::RequestLastSave() {
  const std::lock_guard lock(data_set_);
  UpdateImage();
  std::unique_lock guard(mutex_);
  const bool is_promised = promised_change_ == last_change_;
  guard.unlock();
  if (is_promised) return;
  if (lock_count_ == 0) {
    if (TryLockDataSet()) UnlockDataSet();  // the unlock asks for the save
  } else if (!is_locked_elsewhere_) {
    RequestSave();
  }
}

Clock::milliseconds CPersistenceManager::GetTimeToSave() const {
  const std::lock_guard lock(mutex_);
  return promised_change_ == 0 ? Clock::milliseconds() : promised_at_ + kTimeToSave - Clock::Elapsed();
}

bool CPersistenceManager::IsModified() const {
  if (HasChanges()) return true;
  const std::lock_guard lock(mutex_);
  return saved_change_ != last_change_;
}

void CPersistenceManager::SetModified() {
  const std::lock_guard lock(mutex_);
  ++last_change_;
}

std::vector<std::uint8_t> CPersistenceManager::GetImage() const {
  const std::lock_guard lock(mutex_);
  return image_;
}

std::uint32_t CPersistenceManager::GetSizeMax() {
  const std::lock_guard data_set(data_set_);
  UpdateImage();
  const std::lock_guard lock(mutex_);
  return static_cast<std::uint32_t>(image_.size());
}

void CPersistenceManager::SaveToStream(ComPtr<IStream> stream, bool clear_modified) try {
  // Another thread may save a newer image while this one waits for the lock. An image taken before the wait would
  // overwrite the newer one.
  const std::lock_guard data_set(data_set_);
  UpdateImage();
  std::unique_lock lock(mutex_);
  const auto size = static_cast<std::uint32_t>(image_.size());
  CStreamWrapper image(CreateMemoryStream(image_));
  const auto change = last_change_;
  const bool was_modified = saved_change_ != change;
  lock.unlock();

  {
    const Threading::CLogicalThreadLock::Opening opening(data_set_);  // the stream is the frame's
    CStreamWrapper target(std::move(stream));
    CopyStream(image, target, size);
  }
  if (clear_modified) {
    is_state_due_ = false;
    SetSaved(change);
    if (was_modified) Tell(&IFrame::SignalParameterChanged);
  }
  lock.lock();
  const bool is_newest = change == last_change_;  // a newer image has to be saved before the lock is given back
  lock.unlock();
  if (is_unlock_pending_ && is_newest) GiveLockBack();
  // An image that the frame has saved inside one of these calls is stored before this one, which replaces it.
  if (clear_modified) SetSaved(change);
} catch (...) {
  Rethrow(HERE);
}

void CPersistenceManager::SetSaved(std::uint64_t change) {
  {
    const std::lock_guard lock(mutex_);
    if (saved_change_ > change) promised_change_ = 0;  // what the frame saved as promised is overwritten
    saved_change_ = change;
  }
  settled_.Set();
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
  const std::lock_guard lock(data_set_);
  auto stored = Read(stream);
  dtm_.SetDeviceType(stored.device_type);
  TakeItems(stored.items);
  if (stored.version >= kWithDataSetState) dtm_.SetDataSetState(stored.state);
  if (stored.version >= kWithModifiedInDevice) dtm_.SetIsModifiedInDevice(stored.is_modified_in_device);
  dtm_.ResetModified();
  for (auto* item : items_) item->ResetModified();  // also the items that the data set does not have
  is_image_due_ = is_state_due_ = false;

  const std::lock_guard guard(mutex_);
  repository_ = std::move(stored.repository);
  repository_.ResetModified();
  image_ = std::move(stored.image);
  saved_change_ = last_change_;
} catch (...) {
  Rethrow(HERE);
}

CPersistenceManager::StoredDataSet CPersistenceManager::Read(const ComPtr<IStream>& stream) const {
  CStreamWrapper source(stream);
  source.FindInitialReadPosition();
  const auto start = source.GetPosition();

  StoredDataSet stored;
  std::size_t count = items_.size();
  stored.device_type = source.ReadString();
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
      throw CBaseException(HERE, u"The data set is damaged");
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
