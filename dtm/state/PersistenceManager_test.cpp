#include "dtm/state/PersistenceManager.h"

#include <gmock/gmock.h>
#include <random>

#include "dtm/state/FrameStandIn_test.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/LogCapture_test.h"
#include "foundation/text/Conversions.h"
#include "frame/WindowCalls_test.h"
#include "platform/com/Apartment_test.h"
#include "platform/com/Unknown.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using Bytes = std::vector<std::uint8_t>;

// The text "786733B6-1A38-4008-8279-35199C31106C" behind its size.
constexpr std::string_view kHeader =
    "48000000"
    "370038003600370033003300420036002D00310041003300"
    "38002D0034003000300038002D0038003200370039002D00"
    "330035003100390039004300330031003100300036004300";
// A stored text is its size in bytes as a little-endian 32-bit number, then UTF-16 without a
// terminator: 02000000 and 4100 make "A".
constexpr std::string_view kTypeA = "020000004100";
constexpr std::string_view kTypeB = "020000004200";
constexpr std::string_view kAllLoaded = "03000000";
constexpr std::string_view kModifiedInDevice = "01000000";
// One value: the text "abc" with the name "k".
constexpr std::string_view kRepository =
    "01000000"
    "020000006B00"
    "0800"
    "08000000"
    "6100620063000000";
// The texts "tag", "" and "x".
constexpr std::string_view kItems =
    "06000000740061006700"
    "00000000"
    "020000007800";

// The parts are hex digits and are joined before the conversion, so a part may be cut anywhere as
// long as the whole has complete bytes.
Bytes Join(std::initializer_list<std::string_view> parts) {
  std::string text;
  for (const auto part : parts) text += part;
  return CConversions::to_byte_array(FromUtf8(text));
}

// The layout of the present version: header, version 4, number of items, device type, state, the
// flag for changes in the device, named values, item texts. Many tests start from these bytes, and
// expect them again once the values are back to "tag", "" and "x".
const auto kStored =
    Join({kHeader, "04000000", "03000000", kTypeA, kAllLoaded, kModifiedInDevice, kRepository, kItems});

// Refuses the text "bad" and delivers none when it is damaged.
class Item : public CStringObject {
 public:
  // The text is taken before the error is raised. A load that fails here has therefore already
  // changed this item, and must put back the old texts to leave the data set as it was.
  void SetValue(std::u16string_view value) override {
    CStringObject::SetValue(value);
    if (value == u"bad") throw std::runtime_error("refused");
  }
  // The value is fetched before the hook runs, so a hook that updates the item changes what the
  // next reader gets, not this one. Taking the hook out before calling it lets it run once only,
  // even when it reads the item again.
  std::u16string GetValue() const override {
    if (is_damaged) throw std::runtime_error("damaged");
    auto value = CStringObject::GetValue();
    if (on_read) std::exchange(on_read, {})();
    return value;
  }

  // Here the hook runs before the answer is formed, so the answer reflects what another thread has
  // done to the item meanwhile.
  bool IsModified() const override {
    if (on_question) std::exchange(on_question, {})();
    return CStringObject::IsModified();
  }

  bool is_damaged = false;
  mutable std::function<void()> on_read;
  mutable std::function<void()> on_question;
};

// Takes as many bytes as there is room.
class SmallStream : public Unknown<IStream> {
 public:
  explicit SmallStream(std::size_t room) : room_(room) {}

  HRESULT Read(void*, std::uint32_t, std::uint32_t*) override { return E_NOTIMPL; }
  // Reports success even when it takes fewer bytes than offered, so a caller notices the shortage
  // only by comparing the written count. That count is needed here: a null pointer for it is not
  // allowed for.
  HRESULT Write(const void*, std::uint32_t size, std::uint32_t* written) override {
    *written = static_cast<std::uint32_t>(std::min<std::size_t>(size, room_));
    // The room covers all writes together. With room for 9, a write of 4 leaves 5, and a following
    // write of 8 takes 5 and leaves 0; the minimum above keeps the unsigned number from wrapping.
    room_ -= *written;
    return S_OK;
  }
  HRESULT Seek(std::int64_t, SeekOrigin, std::uint64_t*) override { return E_NOTIMPL; }

 private:
  std::size_t room_;
};

// Finds the size by seeking to the end, then goes back to the start, since a stream that was just
// written stands behind its data.
Bytes Content(const ComPtr<IStream>& stream) {
  std::uint64_t size = 0;
  stream->Seek(0, SeekOrigin::kEnd, &size);
  stream->Seek(0, SeekOrigin::kStart, nullptr);
  Bytes bytes(size);
  std::uint32_t read = 0;
  ReadFully(*stream, bytes.data(), static_cast<std::uint32_t>(size), &read);
  return bytes;
}

// The number at the end of the last text; 0 when there is none.
int LastNumber(const Bytes& stored) {
  std::string digits;
  // Goes back one UTF-16 character at a time. For the text "12", stored as 04000000 31003200, it
  // takes '2' and '1' and stops at the zero bytes of the size in front of them. At least one
  // character's worth of bytes must be there.
  for (auto i = stored.size() - 2; std::isdigit(stored[i]) && stored[i + 1] == 0; i -= 2) {
    digits.insert(digits.begin(), static_cast<char>(stored[i]));
  }
  // std::stoi raises an error for an empty string, and the initial data set ends with "x", which
  // has no digits.
  return digits.empty() ? 0 : std::stoi(digits);
}

// The IsModified of this class speaks for the DTM's own state alone; tests ask
// manager_.IsModified() for the data set.
class PersistenceManager : public testing::Test, protected IInternalPersistenceAdapter {
 protected:
  bool IsModified() const override { return is_modified_; }
  void ResetModified() override { is_modified_ = false; }
  std::u16string GetDeviceType() const override { return type_; }
  // The check stands before the assignment to keep the promise of the interface that a refused
  // type changes nothing. The empty type, with which the fixture starts, is refused too.
  void SetDeviceType(std::u16string_view document) override {
    if (document != u"A" && document != u"B") throw CBaseException(HERE, kErrorDeviceTypeNotSupported);
    type_ = document;
  }
  DataSetState GetDataSetState() const override { return state_; }
  void SetDataSetState(DataSetState state) override { state_ = state; }
  bool IsModifiedInDevice() const override { return is_modified_in_device_; }
  void SetIsModifiedInDevice(bool modified) override { is_modified_in_device_ = modified; }
  std::u16string GetLogTag() const override { return u"GD-1"; }

  // With clear_modified the save counts as the frame's own, otherwise as a copy that leaves the
  // changes to be saved.
  Bytes Save(bool clear_modified = true) {
    const auto stream = CreateMemoryStream();
    manager_.SaveToStream(stream, clear_modified);
    return Content(stream);
  }
  void Load(const Bytes& bytes) { manager_.LoadFromStream(CreateMemoryStream(bytes)); }
  // Gives the device type and the items in stored order, such as "A:tag,,x" for the initial data
  // set. It reads through GetValue, so it also sets off a waiting on_read hook.
  std::string Texts() const {
    return ToUtf8(type_ + u":" + tag_.GetValue() + u"," + address_.GetValue() + u"," + model_.GetValue());
  }

  std::u16string type_;
  DataSetState state_ = {};
  bool is_modified_in_device_ = false;
  bool is_modified_ = false;
  Item tag_, address_, model_;
  FrameStandIn frame_;
  // Declared last because it keeps references to the items, the frame and this adapter: they are
  // built before it and destroyed after it.
  CPersistenceManager manager_{frame_, *this, {&tag_, &address_, &model_}};
};

}  // namespace

TEST_F(PersistenceManager, StoresTheDataSetAsFramesKnowIt) {
  // A new manager has something to save but no image yet, so the size is 0 and a save writes
  // nothing.
  EXPECT_TRUE(manager_.IsModified());
  EXPECT_EQ(manager_.GetSizeMax(), 0u);
  EXPECT_EQ(Save(false), Bytes());

  type_ = u"A";
  state_ = DataSetState::kAllDataLoaded;
  is_modified_in_device_ = true;
  manager_.SetItem(u"k", Variant::Of(u"abc"));
  tag_.Update(u"tag");
  model_.Update(u"x");
  manager_.PublishNew();
  EXPECT_EQ(manager_.GetSizeMax(), kStored.size());
  EXPECT_EQ(Save(false), kStored);
  EXPECT_TRUE(manager_.IsModified());
  // Neither PublishNew nor saving a copy calls the frame. Only the save that clears the changes
  // tells it something, and no unlock follows because nothing was locked.
  EXPECT_THAT(frame_.Take(), ElementsAre());
  EXPECT_EQ(Save(), kStored);
  EXPECT_FALSE(manager_.IsModified());
  EXPECT_THAT(frame_.Take(), ElementsAre("parameters changed"));
}

// An old data set is saved as it was loaded, until something is published.
TEST_F(PersistenceManager, LoadsAllVersions) {
  // Each version adds one field to the one before: version 1 has the device type, 2 adds the
  // state, 3 the flag for changes in the device, 4 the named values. The first row has no header
  // at all and starts with the device type. Version 5 is read with the layout of version 4.
  const struct {
    Bytes stored;
    DataSetState state;
    bool is_modified_in_device;
    const char* texts;
  } cases[] = {
      {Join({kTypeA, kItems}), DataSetState::kDefault, false, "A:tag,,x"},
      {Join({kHeader, "01000000", "03000000", kTypeB, kItems}), DataSetState::kDefault, false, "B:tag,,x"},
      {Join({kHeader, "02000000", "03000000", kTypeA, kAllLoaded, kItems}), DataSetState::kAllDataLoaded, false,
       "A:tag,,x"},
      {Join({kHeader, "03000000", "03000000", kTypeA, kAllLoaded, kModifiedInDevice, kItems}),
       DataSetState::kAllDataLoaded, true, "A:tag,,x"},
      {kStored, DataSetState::kAllDataLoaded, true, "A:tag,,x"},
      {Join({kHeader, "05000000", "03000000", kTypeA, kAllLoaded, kModifiedInDevice, kRepository, kItems}),
       DataSetState::kAllDataLoaded, true, "A:tag,,x"},
  };
  for (const auto& test : cases) {
    const auto number = std::to_string(&test - cases);
    // Values from the row before would hide a text that was not loaded, or a state that an old
    // version does not contain.
    for (auto* item : {&tag_, &address_, &model_}) item->Update(u"old");
    state_ = DataSetState::kDefault;
    is_modified_in_device_ = false;

    // Bytes behind the data set must neither disturb the load nor come back in the save, which is
    // compared with the row's own bytes.
    auto longer = test.stored;
    longer.insert(longer.end(), {1, 2, 3});
    Load(longer);
    EXPECT_EQ(Texts(), test.texts) << number;
    EXPECT_EQ(state_, test.state) << number;
    EXPECT_EQ(is_modified_in_device_, test.is_modified_in_device) << number;
    EXPECT_FALSE(manager_.IsModified()) << number;
    EXPECT_EQ(Save(), test.stored) << number;
  }
  EXPECT_EQ(manager_.GetItem(u"k"), Variant::Of(u"abc"));

  // This data set has no state, flag or named values, and loading it leaves those of the last row
  // in place. That is why the publication below gives the complete initial data set.
  Load(cases[0].stored);
  manager_.TryLockDataSet();
  // Publish makes a new image only for a change. Setting the DTM's own flag provides one without
  // touching a text.
  is_modified_ = true;
  manager_.Publish();
  EXPECT_EQ(Save(), kStored) << "in the present version";
  manager_.UnlockDataSet();
}

TEST_F(PersistenceManager, LoadsAsManyItemsAsAreStored) {
  LogCapture log;
  // Cuts the hex digits into single texts: 20 digits are the 4 bytes of the size and the 6 bytes
  // of "tag", and the next 8 are the size of the empty text.
  const std::string_view items[] = {kItems.substr(0, 20), kItems.substr(20, 8), kItems.substr(28)};
  // Items beyond the stored number keep the values they had. The last entry claims four items
  // where the manager has three, and loads the three.
  const char* const texts[] = {"A:1,2,3", "A:tag,2,3", "A:tag,,3", "A:tag,,x", "A:tag,,x"};
  for (std::size_t count = 0; count < std::size(texts); ++count) {
    SCOPED_TRACE(count);
    // Builds a little-endian number from one digit, so it holds for counts up to 9: 3 becomes
    // "03000000".
    const std::string number = "0" + std::to_string(count) + "000000";
    auto stored = Join({kHeader, "01000000", number, kTypeA});
    tag_.SetValue(u"1");
    address_.SetValue(u"2");
    model_.Update(u"3");
    // The data set grows by one text per pass and is tried before each addition, when it is still
    // one text too short. For a count of 4 the loop ends at three texts, and these are enough.
    for (std::size_t i = 0; i < std::min<std::size_t>(count, 3); ++i) {
      EXPECT_THROW(Load(stored), CBaseException) << "it ends before the items that it counts";
      const auto item = Join({items[i]});
      stored.insert(stored.end(), item.begin(), item.end());
    }
    Load(stored);
    EXPECT_EQ(Texts(), texts[count]);
    // This covers items that the stream did not contain as well: with a count of 0, the update of
    // the last item just before no longer counts as a change.
    EXPECT_FALSE(manager_.IsModified());
    EXPECT_EQ(Save(), stored);
  }
}

TEST_F(PersistenceManager, ReadsFromWhereTheStreamStands) {
  LogCapture log;
  Bytes bytes(5);
  bytes.insert(bytes.end(), kStored.begin(), kStored.end());
  const auto stream = CreateMemoryStream(bytes);
  // The five bytes in front belong to somebody else. A load that went back to the start of the
  // stream would take them for the data set.
  stream->Seek(5, SeekOrigin::kStart, nullptr);
  manager_.LoadFromStream(stream);
  EXPECT_EQ(Save(), kStored);
  EXPECT_THROW(manager_.LoadFromStream(nullptr), CBaseException);
}

TEST_F(PersistenceManager, StaysAsItWasWhenAStreamIsDamaged) {
  LogCapture log;
  const auto old = Join({kHeader, "04000000", "03000000", kTypeB, "00000000", "00000000", "00000000", "020000003100",
                         "020000003200", "020000003300"});
  Load(old);
  // Looks at everything a failed load could have left behind. The device type is cut from the
  // texts, but the saved bytes, which contain it, must still be the old ones.
  const auto expect_refused = [&](const Bytes& bytes, const std::string& what) {
    EXPECT_THROW(Load(bytes), CBaseException) << what;
    EXPECT_EQ(Texts().substr(2), "1,2,3") << what;
    EXPECT_EQ(state_, DataSetState::kDefault) << what;
    EXPECT_EQ(manager_.GetItem(u"k"), Variant()) << what;
    EXPECT_FALSE(manager_.IsModified()) << what;
    EXPECT_EQ(Save(), old) << what;
  };
  for (const auto& whole : {kStored, Join({kTypeA, kItems})}) {
    // Tries each length short of the whole, from the empty stream to one missing byte, so the data
    // end inside each field once.
    for (std::size_t size = 0; size < whole.size(); ++size) {
      expect_refused({whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(size)}, std::to_string(size));
    }
  }
  expect_refused(Join({"020000004300", kItems}), "an unknown device type");
  // The size is 7FFFFFFE, a little below 2 GB and even as UTF-16 needs, so only the end of the
  // stream shows that it is wrong.
  expect_refused(Join({kHeader, "04000000", "03000000", "FEFFFF7F"}), "a text of 2 GB");
  // The first two texts are acceptable and the third is refused, so the error may come when items
  // have already been given new texts.
  const auto bad = Join({kTypeA, "020000007400", "020000007500", "06000000620061006400"});
  expect_refused(bad, "a text that an item refuses");
  // A failed load must not clear the mark of an earlier change, or that change would be lost
  // without a word.
  tag_.Update(u"4");
  EXPECT_THROW(Load(bad), CBaseException);
  EXPECT_TRUE(manager_.IsModified()) << "the change is still to be saved";
  Load(kStored);
  EXPECT_EQ(Texts(), "A:tag,,x");
}

TEST_F(PersistenceManager, CountsAsNotSavedWhenAStreamTakesTooLittle) {
  Load(kStored);
  EXPECT_THROW(manager_.SaveToStream(MakeCom<SmallStream>(9), true), CBaseException);
  EXPECT_TRUE(manager_.IsModified()) << "though nothing has changed";
  // Leaves a published change with its unlock still waiting for a save. The failing saves below
  // must not set that unlock free.
  manager_.TryLockDataSet();
  tag_.Update(u"new");
  manager_.Publish();
  manager_.UnlockDataSet();
  frame_.Take();
  // Tries all sizes below the full one, so each write that makes up the data set falls short at
  // some point.
  for (std::size_t room = 0; room < manager_.GetSizeMax(); ++room) {
    try {
      manager_.SaveToStream(MakeCom<SmallStream>(room), true);
      ADD_FAILURE() << room;
    } catch (const CBaseException& error) {
      EXPECT_EQ(error.GetCode(), kErrorStream);
    }
  }
  EXPECT_TRUE(manager_.IsModified());
  // No failed save was announced or gave the lock back. The complete save does both, first the
  // announcement and then the unlock.
  EXPECT_THAT(frame_.Take(), ElementsAre());
  Save();
  EXPECT_THAT(frame_.Take(), ElementsAre("parameters changed", "unlock"));
  EXPECT_FALSE(manager_.IsModified());
  EXPECT_THROW(manager_.SaveToStream(MakeCom<SmallStream>(9), true), CBaseException);
  EXPECT_TRUE(manager_.IsModified()) << "the frame may have emptied its file";
}

TEST_F(PersistenceManager, IsModifiedWhileAnotherThreadMakesItsImage) {
  Load(kStored);
  tag_.Update(u"new");
  Event is_writing(Event::Reset::kManual);
  Event may_go_on(Event::Reset::kManual);
  // Stops the other thread halfway through the image, when the first item has been read and the
  // second is just being read.
  address_.on_read = [&] {
    is_writing.Set();
    Wait::For(may_go_on, Clock::kForever);
  };
  // Declared behind the events, so the thread object goes before the events that its work uses.
  std::optional<Thread> other;
  // Starts the other thread between the question to the first item and its answer. By then the
  // item may no longer call itself modified while the image is not ready, and IsModified must
  // still not say that all is saved. It must not hold anything the other thread needs either,
  // since this wait has no limit.
  tag_.on_question = [&] {  // whether it is modified
    other.emplace([&] { manager_.GetSizeMax(); });
    Wait::For(is_writing, Clock::kForever);
  };
  EXPECT_TRUE(manager_.IsModified());
  may_go_on.Set();
}

TEST_F(PersistenceManager, GivesTheLockBackWhenTheFrameHasSaved) {
  LogCapture log;
  Load(kStored);
  // Nothing is locked yet. The frame hears of neither this call nor the second of the two nested
  // locks, so the list below has one pair.
  manager_.UnlockDataSet();
  EXPECT_TRUE(manager_.TryLockDataSet() && manager_.TryLockDataSet());
  manager_.Publish();  // nothing changed
  manager_.UnlockDataSet();
  manager_.UnlockDataSet();
  EXPECT_THAT(frame_.Take(), ElementsAre("lock", "unlock"));

  manager_.TryLockDataSet();
  tag_.Update(u"new");
  manager_.Publish();
  manager_.UnlockDataSet();
  // The second request comes from the unlock: the published change has not been saved, so the
  // frame is asked again and its lock is kept.
  EXPECT_THAT(frame_.Take(), ElementsAre("lock", "save request", "save request"));
  EXPECT_TRUE(manager_.TryLockDataSet()) << "the frame's lock is still there";
  Save();
  EXPECT_THAT(frame_.Take(), ElementsAre("parameters changed"));
  // The save came while the lock was held, so nothing is left to wait for and the unlock reaches
  // the frame at once.
  manager_.UnlockDataSet();
  EXPECT_THAT(frame_.Take(), ElementsAre("unlock"));

  // A frame that saves at once.
  frame_.on["save request"] = [&] { Save(); };
  // Here the save is over before Publish returns. The later unlock needs no second request.
  manager_.TryLockDataSet();
  is_modified_ = true;
  manager_.Publish();
  manager_.UnlockDataSet();
  EXPECT_THAT(frame_.Take(), ElementsAre("lock", "save request", "parameters changed", "unlock"));

  frame_.grants = false;
  EXPECT_FALSE(manager_.TryLockDataSet());
  is_modified_ = true;
  manager_.Publish();
  EXPECT_THAT(log.Take(), ElementsAre("1 Publish was called without having a lock!"));
  frame_.grants = true;
  // A lock that the frame grants afterwards outweighs its earlier word that somebody else holds
  // the data set, so this Publish logs nothing.
  manager_.SetExternalLockState(true);
  manager_.TryLockDataSet();
  is_modified_ = true;
  manager_.Publish();
  EXPECT_THAT(log.Take(), ElementsAre()) << "the frame knows best who has the lock";
  Save();
  // In the opposite order, the news comes while the DTM holds its lock, and publishing is refused
  // until the frame says otherwise.
  manager_.SetExternalLockState(true);
  is_modified_ = true;
  manager_.Publish();
  EXPECT_THAT(log.Take(), ElementsAre("1 Publish was called without having a lock!"));
  frame_.Take();
  frame_.grants = false;
  manager_.UnlockDataSet();
  EXPECT_THAT(frame_.Take(), ElementsAre("unlock", testing::StartsWith("error: DataSet cannot be unlocked")));
}

TEST_F(PersistenceManager, LeavesNoLockBehind) {
  // In the first case the count is back to 0 but the unlock waits for a save; in the second the
  // count is still 2. Shutdown must give the frame exactly one unlock in both.
  void (*const cases[])(CPersistenceManager&) = {
      [](CPersistenceManager& manager) { manager.UnlockDataSet(); },   // waits for a save that never comes
      [](CPersistenceManager& manager) { manager.TryLockDataSet(); },  // of a control that closes late
  };
  tag_.Update(u"new");
  for (const auto& leave : cases) {
    CPersistenceManager manager(frame_, *this, {&tag_});
    manager.TryLockDataSet();
    manager.Publish();
    leave(manager);
    frame_.Take();
    manager.Shutdown();
    // A late caller after Shutdown must not cause a second unlock.
    manager.UnlockDataSet();
    EXPECT_FALSE(manager.TryLockDataSet());
    EXPECT_THAT(frame_.Take(), ElementsAre("unlock"));
  }
}

TEST_F(PersistenceManager, WaitsAtItsEndOnlyForAFrameThatWantsToSave) {
  LogCapture log;
  const Apartment::Scope scope;
  Load(kStored);
  int number = 0;
  // The counter makes each text new, so that there is a change to publish each time.
  const auto change = [&] {
    tag_.Update(FromUtf8(std::to_string(++number)));
    manager_.TryLockDataSet();
    manager_.Publish();
    manager_.UnlockDataSet();
  };
  // The save waits in this thread's queue and runs only when messages are served, which in these
  // cases happens inside SaveLastChanges.
  const auto save_soon = [&] { Apartment::Current()->Post([&] { Save(); }); };
  // Longer than the frame is given after it has agreed to save, so its time is over before
  // SaveLastChanges begins.
  const auto wait_long = [] { Clock::Sleep(std::chrono::seconds(6)); };
  const auto fail = [&] { EXPECT_THROW(manager_.SaveToStream(MakeCom<SmallStream>(10), true), CBaseException); };
  // From now on, the frame saves inside each request, and another change comes inside its next save.
  bool is_changed = false;
  // The flag lets only the first announcement bring a change; otherwise each save would cause the
  // next. In the row where the older save ends last, the first request saves "old", its
  // announcement publishes a newer text, and the second request saves that inside the first. The
  // older save then ends last, so the newer text must be requested a third time.
  const auto save_at_once = [&](const std::function<void()>& save) {
    is_changed = false;
    frame_.on["save request"] = save;
    frame_.on["parameters changed"] = [&] { std::exchange(is_changed, true) ? void() : change(); };
  };
  // Here the nesting happens before SaveLastChanges: the outer save announces itself, a newer
  // change is published, and the frame runs save_again inside. The outer save with the older image
  // ends last, so one more request is due.
  const auto save_twice = [&](const std::function<void()>& save_again) {
    change(), save_at_once(save_again), Save();
    frame_.on.clear();
  };
  // The requests are counted during SaveLastChanges only, because the lines from the preparation
  // are taken away first. Waiting means that more than 4 seconds passed.
  const struct {
    const char* name;
    bool saves;
    std::function<void()> before;
    int requests;
    bool is_saved;
    bool waits;  // all the time that a frame has
  } cases[] = {
      {"nothing is new", true, [] {}, 0, true, false},
      {"a frame that declines", false, [&] { change(); }, 1, false, false},
      {"its message comes all the same", false, [&] { change(), save_soon(); }, 1, true, false},
      {"it saves later", true, [&] { change(), Apartment::Current()->Post([&] { Save(); }, std::chrono::seconds(1)); },
       0, true, false},
      {"it agreed and never saves", true, [&] { change(), wait_long(); }, 0, false, false},
      {"an older save ended last", true, [&] { save_twice([&] { Save(); }); }, 1, false, true},
      {"the later save failed", true, [&] { save_twice(fail); }, 1, false, true},
      {"an older save ends last", true, [&] { save_at_once([&] { Save(); }), tag_.Update(u"old"); }, 3, true, false},
      {"it agreed, and its save failed", true, [&] { change(), fail(); }, 1, false, true},
      {"something is new since", true, [&] { change(), wait_long(), tag_.Update(u"new"); }, 1, false, true},
  };
  // The rows contain waits of whole seconds. The speed applies to the whole clock, so it is set
  // back at the end.
  Clock::SetSpeed(20);
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    frame_.saves = test.saves;
    // Settles what the row before left unsaved, along with an unlock that still waited for it.
    Save();
    test.before();
    frame_.Take();
    const auto begin = Clock::Elapsed();
    manager_.SaveLastChanges();
    EXPECT_EQ(Clock::Elapsed() - begin > std::chrono::seconds(4), test.waits);
    EXPECT_EQ(std::ranges::count(frame_.Take(), "save request"), test.requests);
    EXPECT_EQ(manager_.IsModified(), !test.is_saved);
    // The hooks go first, so that a save still in the queue runs without them and before the next
    // row.
    frame_.on.clear();
    Apartment::PumpMessages();
  }
  Clock::SetSpeed(1);
}

// A change of the DTM's own state asks for no decision: its user has only worked with the device.
TEST_F(PersistenceManager, SavesWhatTheDtmTellsOfItselfAlongAndWaitsForNobody) {
  const Apartment::Scope scope;
  Load(kStored);
  const auto tell = [&](DataSetState state) {
    state_ = state;
    is_modified_ = true;
  };
  tell(DataSetState::kValidModified);
  EXPECT_FALSE(manager_.IsModified());
  // The state is stored as a number of fixed size, so a new one leaves the size alone. Asking for
  // the size brings the image up to date, and this must not turn the DTM's state into something
  // the user has to decide about.
  EXPECT_EQ(manager_.GetSizeMax(), kStored.size());
  EXPECT_FALSE(manager_.IsModified());
  EXPECT_NE(Save(false), kStored) << "with any save";
  EXPECT_NE(Save(), kStored);
  manager_.SaveLastChanges();
  EXPECT_THAT(frame_.Take(), ElementsAre()) << "it is saved";

  tell(DataSetState::kAllDataLoaded);
  // A copy takes the new state along but does not count as the frame's save, so one request is
  // still due.
  Save(false);
  const auto begin = Clock::Elapsed();
  manager_.SaveLastChanges();
  EXPECT_LT(Clock::Elapsed() - begin, std::chrono::seconds(2)) << "though the frame wants to save later";
  EXPECT_EQ(std::ranges::count(frame_.Take(), "save request"), 1);
  EXPECT_EQ(Save(), kStored);
}

// The frame may store the data set at any time, and asks before whether there is something to store.
TEST_F(PersistenceManager, IsModifiedUntilASaveHasTakenWhatCouldNotBePublished) {
  LogCapture log;
  Load(kStored);
  const auto expect_saved = [&](std::u16string_view tag) {
    SCOPED_TRACE(ToUtf8(tag));
    tag_.Update(tag);
    manager_.Publish();
    EXPECT_TRUE(manager_.IsModified());
    // Asked before the save, the size must already include the change that could not be published,
    // or the frame would reserve the wrong room.
    const auto size = manager_.GetSizeMax();
    const auto saved = Save();
    EXPECT_EQ(saved.size(), size);
    EXPECT_FALSE(manager_.IsModified());
    // Loading the saved bytes replaces the item's text, so the comparison shows what was stored
    // and not what the item still held.
    Load(saved);
    EXPECT_EQ(tag_.GetValue(), tag);
  };
  frame_.grants = false;
  EXPECT_FALSE(manager_.TryLockDataSet());
  expect_saved(u"refused");
  frame_.grants = true;
  manager_.TryLockDataSet();
  manager_.SetExternalLockState(true);
  expect_saved(u"locked by somebody else");
  manager_.UnlockDataSet();
}

// Only while it holds its own lock, the DTM knows that nobody else has stored something meanwhile.
TEST_F(PersistenceManager, PublishesAfterTheLockOfSomebodyElseWhenItHasKeptItsOwn) {
  LogCapture log;
  Load(kStored);
  for (const bool keeps_lock : {true, false}) {
    SCOPED_TRACE(keeps_lock);
    manager_.TryLockDataSet();
    manager_.SetExternalLockState(true);
    // Gives up the lock while somebody else holds the data set, so the DTM can't tell whether its
    // own data are still the newest.
    if (!keeps_lock) manager_.UnlockDataSet();
    tag_.Update(keeps_lock ? u"1" : u"2");
    frame_.Take();
    manager_.SetExternalLockState(false);
    // One request when the lock was kept, none otherwise. The change itself stays marked in both
    // cases, and the next save takes it.
    EXPECT_EQ(frame_.Take(), std::vector<std::string>(keeps_lock ? 1 : 0, "save request"));
    EXPECT_TRUE(manager_.IsModified());
    Save();
    manager_.UnlockDataSet();
  }
}

TEST_F(PersistenceManager, KnowsWhichImageAFrameStoresLast) {
  for (const auto* event : {"parameters changed", "unlock"}) {
    SCOPED_TRACE(event);
    Load(kStored);
    manager_.TryLockDataSet();
    tag_.Update(u"1");
    manager_.Publish();
    manager_.UnlockDataSet();
    Bytes inner;
    // Both events reach the frame while the outer save is still running. The save in the hook
    // therefore gets the newer text but ends first.
    frame_.on[event] = [&] {
      if (!inner.empty()) return;
      tag_.Update(u"2");
      inner = Save();
    };
    const auto outer = Save();
    EXPECT_NE(inner, outer);
    // The outer bytes, with the text "1", are what the frame has in the end. The inner save must
    // not count as the last word, though it was complete.
    EXPECT_TRUE(manager_.IsModified()) << "the frame keeps what it got from the call that ends last";
    EXPECT_EQ(Save(), inner);
    EXPECT_FALSE(manager_.IsModified());
    frame_.on.clear();
  }
}

TEST_F(PersistenceManager, LosesNoChange) {
  Load(kStored);
  manager_.TryLockDataSet();
  tag_.Update(u"1");
  // The tag stands first and may already have been read when the last item fails. Its mark as
  // modified must survive that.
  model_.is_damaged = true;
  // Publish passes on the item's own error, while a save reports a CBaseException.
  EXPECT_THROW(manager_.Publish(), std::runtime_error);
  EXPECT_THROW(Save(), CBaseException);
  EXPECT_TRUE(manager_.IsModified());
  model_.is_damaged = false;
  manager_.Publish();
  EXPECT_NE(Save(), kStored) << "the tag is still to be published";

  model_.Update(u"2");
  // The image gets the text "1", and the tag changes right after it has been read. That change
  // must not be taken for part of the image just being written.
  tag_.on_read = [&] { tag_.Update(u"tag"); };  // while the data set is written
  manager_.Publish();
  model_.Update(u"x");
  manager_.Publish();
  EXPECT_EQ(Save(), kStored);
  manager_.UnlockDataSet();
}

// The frame brings each call to the thread of its windows. There it saves, and locks the data set for somebody else.
TEST_F(PersistenceManager, KeepsNoThreadWaitingThatTheFrameWaitsFor) {
  Load(kStored);
  WindowCalls windows;
  std::atomic<bool> is_over = false;
  Clock::SetSpeed(20);
  // The worker plays the DTM and this thread plays the frame's windows. While a frame call of the
  // worker waits for the window thread, that thread calls the manager, so a mutex held across the
  // frame call would stop both.
  const Thread worker([&] {
    for (const auto* call : {"lock", "save request", "parameters changed", "unlock"}) {
      SCOPED_TRACE(call);
      int calls = 0;
      frame_.on[call] = [&] {
        windows.Call([&] {
          // Only the first call acts, because the save and the lock in here can cause the same
          // call again.
          if (++calls > 1) return;
          Save();
          // The lock may be refused here, since the worker may be in the middle of locking or
          // unlocking. What matters is that the answer comes.
          if (manager_.TryLockDataSet()) manager_.UnlockDataSet();
        });
      };
      tag_.Update(FromUtf8(call));
      EXPECT_TRUE(manager_.TryLockDataSet());
      manager_.Publish();
      manager_.UnlockDataSet();
      Save();
      EXPECT_GT(calls, 0);
      EXPECT_FALSE(manager_.IsModified());
      const auto lines = frame_.Take();
      EXPECT_EQ(std::ranges::count(lines, "lock"), std::ranges::count(lines, "unlock"));
      frame_.on.clear();
    }
    is_over = true;
    // Comes after the flag is set: the window loop waits without limit, and must find the flag
    // when it wakes.
    windows.WakeUp();
  });
  while (!is_over) windows.Run(Clock::kForever);
  Clock::SetSpeed(1);
}

TEST_F(PersistenceManager, LocksAgainAfterAnError) {
  Load(kStored);
  for (const auto* call : {"lock", "unlock"}) {
    frame_.on[call] = [] { throw std::bad_alloc(); };
    // The first pass fails inside TryLockDataSet, the second in the unlock after a lock that
    // worked. Neither may leave the manager believing that a lock or unlock is still going on.
    EXPECT_THROW(manager_.TryLockDataSet() ? manager_.UnlockDataSet() : void(), std::bad_alloc) << call;
    frame_.on.clear();
    EXPECT_TRUE(manager_.TryLockDataSet()) << call;
    manager_.UnlockDataSet();
  }
}

// Two threads change and publish, while the frame saves now or later and a control holds the lock for a while. The
// frame sees one lock at a time, never saves an older data set over a newer one, and has the last one in the end.
TEST_F(PersistenceManager, StandsThroughBusyDays) {
  const Apartment::Scope scope;
  const auto frame = Apartment::Current()->shared_from_this();
  std::mt19937 random(7);
  bool is_locked = false, is_save_due = false;
  Bytes saved = kStored;
  // The last text in the data set is the model's counter, which one thread only raises. A number
  // below the stored one would mean that an older image has replaced a newer one.
  const auto save = [&] {
    const auto next = Save();
    EXPECT_GE(LastNumber(next), LastNumber(saved));
    saved = next;
  };
  // Brings each action to the frame's thread, as a real frame does. The flags, the saved bytes and
  // the random numbers are thus used by one thread alone and need no lock.
  const auto on_frame = [&](const char* line, std::function<void()> action) {
    frame_.on[line] = [frame, action] { frame->Call([&] { return action(), S_OK; }); };
  };
  on_frame("lock", [&] { EXPECT_FALSE(std::exchange(is_locked, true)); });
  on_frame("unlock", [&] { EXPECT_TRUE(std::exchange(is_locked, false)); });
  // Half of the requests are saved on the spot, inside the call. The others only leave a note for
  // the loop below.
  on_frame("save request", [&] { random() % 2 ? save() : void(is_save_due = true); });
  Load(kStored);

  const auto work = [&](Item& item) {
    const Apartment::Scope worker;
    for (int i = 1; i <= 300; ++i) {
      item.Update(FromUtf8(std::to_string(i)));
      if (!manager_.TryLockDataSet()) ADD_FAILURE();
      manager_.Publish();
      manager_.UnlockDataSet();
    }
  };
  Thread first([&] { work(tag_); }), second([&] { work(model_); });
  // Serves calls while it waits. The workers' frame calls need this thread, so a plain wait would
  // hold them up for good.
  while (!Wait::ForAll({&first, &second}, Clock::milliseconds(random() % 2), Pump::kCalls)) {
    // The note is cleared before the save, because a request that arrives during the save must
    // leave a new one.
    if (std::exchange(is_save_due, false)) save();
    // Plays the control: messages are served while its lock is held, so the workers lock, publish
    // and unlock within its time.
    manager_.TryLockDataSet();
    Apartment::PumpMessages();
    manager_.UnlockDataSet();
  }
  // The last request may have come after the last round of the loop.
  if (is_save_due) save();
  EXPECT_FALSE(is_locked);
  EXPECT_FALSE(manager_.IsModified());
  Load(saved);
  EXPECT_EQ(Texts(), "A:300,,300");
}

namespace {

// A frame that saves inside any call, late, from several threads, to streams that fail, and copies for others. It locks
// the data set for others as well. Some calls it brings to the thread of its windows, and waits there.
class WildFrame : public PersistenceManager {
 protected:
  WildFrame() {
    for (const auto* call : {"lock", "save request", "unlock", "parameters changed"}) {
      frame_.on[call] = [this] { Wander(); };
    }
  }
  // A day of work, to its end, on the thread of the frame's windows.
  void Work(std::uint32_t seed) {
    // Each round has its own manager over the fixture's items and frame. The fixture's manager
    // only serves to load the stored bytes for comparison.
    CPersistenceManager data_set(frame_, *this, {&tag_, &address_, &model_});
    WindowCalls windows;
    data_set_ = &data_set;
    windows_ = &windows;
    Apartment::Current()->SetHost(&windows);
    std::mt19937 random(seed);
    // Settles the character of this round's frame: one in four refuses locks, one in four declines
    // to save, and half keep the file of the save begun last.
    frame_.grants = random() % 4 != 0;
    frame_.saves = random() % 4 != 0;
    stores_last_called_ = random() % 2 != 0;
    data_set.LoadFromStream(CreateMemoryStream(kStored));
    stored_ = kStored;
    {
      Thread first([&] { Apply(tag_, seed); }), second([&] { Apply(model_, seed + 1); });
      while (!Wait::ForAll({&first, &second}, Clock::milliseconds(random() % 2), Pump::kMessages)) Act(random);
    }
    while (Apartment::PumpMessages() != Clock::kForever) continue;
    // When the manager claims that nothing is left to save, the file must already be complete,
    // before SaveLastChanges can help.
    if (!data_set.IsModified()) ExpectStored();
    data_set.SaveLastChanges();
    data_set.Shutdown();
    while (Apartment::PumpMessages() != Clock::kForever) continue;
    // The frame may still save from the image after Shutdown. What SaveLastChanges could not get
    // stored must be found there.
    if (const auto image = data_set.GetImage(); image->IsModified()) {
      const auto stream = CreateMemoryStream();
      // The Save object lives only for this statement, so its work is finished when the next line
      // asks the image.
      CDataSetImage::Save(*image, true).Write(stream);
      EXPECT_FALSE(image->IsModified());
      stored_ = Content(stream);
    }
    ExpectStored();
    Apartment::Current()->SetHost(nullptr);
  }

 private:
  void ExpectStored() {
    // Noted first, because the load overwrites the very items whose texts are compared.
    const auto applied = Texts();
    Load(stored_);
    EXPECT_EQ(Texts(), applied);
  }
  void Apply(Item& item, std::uint32_t seed) {
    const Apartment::Scope worker;
    std::mt19937 random(seed);
    for (int i = 1; i <= 3; ++i) {
      item.Update(FromUtf8(std::to_string(i)));
      // Without the lock the change stays unpublished, and a later save has to take it along.
      if (data_set_->TryLockDataSet()) {
        data_set_->Publish();
        data_set_->UnlockDataSet();
      }
      Act(random);
    }
  }
  void Wander() {
    // Each thread has its own generator, so the hooks need no lock for it.
    thread_local std::mt19937 random(
        static_cast<std::uint32_t>(std::hash<std::thread::id>()(std::this_thread::get_id())));
    // An action can call the frame, which leads back here. The limit lets three levels through,
    // depths 0 to 2, on each thread.
    if (random() % 2 || depth_ > 2) return;
    ++depth_;
    // A thread that stores a file may not wait for another that wants to do the same.
    if (random() % 2 && !is_saving_) {
      windows_->Call([&] { Act(random); });
    } else {
      Act(random);
    }
    --depth_;
  }
  void Act(std::mt19937& random) {
    switch (random() % 9) {
      case 0:
      case 1:
        return SaveFile(CreateMemoryStream());
      case 2:
        return void(own_->Post([this] { SaveFile(CreateMemoryStream()); }));
      case 3:
        // With room for 0 to 99 bytes the stream may be too small, which gives the failed saves
        // among the good ones.
        return SaveFile(MakeCom<SmallStream>(random() % 100));
      case 4:
        return data_set_->SaveToStream(CreateMemoryStream(), false);
      case 5:
        return data_set_->SetExternalLockState(random() % 4 == 0);
      case 6:
        if (data_set_->TryLockDataSet()) data_set_->UnlockDataSet();
        return;
      case 7:
        if (!data_set_->TryLockDataSet()) return;
        address_.Update(FromUtf8(std::to_string(random())));
        data_set_->Publish();
        return data_set_->UnlockDataSet();
      default:
        data_set_->GetSizeMax();
    }
  }
  void SaveFile(const ComPtr<IStream>& stream) {
    // Recursive, because a frame call during a save can start another save on the same thread.
    const std::lock_guard lock(file_);
    const bool is_inner = std::exchange(is_saving_, true);
    const auto number = ++saves_;
    try {
      data_set_->SaveToStream(stream, true);
      // Suppose save 2 runs inside save 1. A frame that keeps the save begun last finds 1 != 2
      // when the outer one ends, and stays with the inner file; the other kind overwrites it with
      // the outer one. After an error the old file stays.
      if (!stores_last_called_ || number == saves_) stored_ = Content(stream);
    } catch (const CBaseException&) {  // the disk is full
    }
    is_saving_ = is_inner;
  }

  static inline thread_local int depth_ = 0;
  static inline thread_local bool is_saving_ = false;
  // Stands before own_, which asks for the apartment of the current thread.
  const Apartment::Scope scope_;
  const std::shared_ptr<Apartment> own_ = Apartment::Current()->shared_from_this();
  WindowCalls* windows_ = nullptr;
  CPersistenceManager* data_set_ = nullptr;
  bool stores_last_called_ = false;
  std::recursive_mutex file_;  // guards the rest
  Bytes stored_;
  int saves_ = 0;
};

}  // namespace

TEST_F(WildFrame, HasStoredWhatWasAppliedLast) {
  LogCapture log;
  Clock::SetSpeed(1000);
  for (std::uint32_t round = 0; round < 300 && !HasFailure(); ++round) {
    SCOPED_TRACE(round);
    // Rounds stay below 1000, so different values of the flag give different seeds: flag 7 and
    // round 12 make 7012. The thread timing still varies between runs.
    Work(round + 1000 * static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed)));
  }
  Clock::SetSpeed(1);
}

}  // namespace dtm
