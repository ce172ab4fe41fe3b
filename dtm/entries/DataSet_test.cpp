/*
 * Checks that a DTM reads data sets of older layouts, gives them back byte for byte until
 * something changes, and refuses damaged ones with a reason. Store builds such data sets by hand
 * and ReadStored takes them from files. The tests load them into a fresh DTM, since a DTM takes no
 * second data set once a load has succeeded. StoredDtm compares DTMs through GetValues and
 * Describe. BusyFrame adds a frame that calls the DTM at random, even from inside its own events,
 * and checks that a DTM that is not dirty equals the bytes in stored_.
 */
#include <fstream>

#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "foundation/data/StreamWrapper.h"
#include "foundation/text/Conversions.h"
#include "frame/DetectorTruth_test.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr std::u16string_view kDeviceType =
    u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
    u"<fdt:VersionInformation name='HART gas detector'/></fdt:DtmDeviceType>";

// A data set as the DTM wrote it in the course of its versions. The values are those of the device model.
DataSet Store(std::uint32_t version, std::u16string_view device_type, std::u16string_view values,
              const std::u16string& address = u"12") {
  // From version 1 on, a GUID string, the version and the number of items come first; version 0
  // starts with the device type at once. A string takes four bytes for its size and two for each
  // letter, so the 36 letters of the GUID end at 4 + 72 = 76. There the version begins, and at 80
  // the number of items. The tests below change bytes by these offsets.
  const auto memory = CreateMemoryStream();
  CStreamWrapper stream(memory);
  if (version > 0) {
    stream.WriteString(u"786733B6-1A38-4008-8279-35199C31106C");
    stream.WriteDWORD(version);
    stream.WriteDWORD(3);
  }
  stream.WriteString(device_type);
  // Versions 2, 3 and 4 each add one number: version 1 gets none, version 3 two and version 4
  // three.
  for (const std::uint32_t since : {2, 3, 4}) {
    if (version >= since) stream.WriteDWORD(0);
  }
  stream.WriteString(u"PUMP 7");
  stream.WriteString(u"<BusInformation xmlns='x-schema:DTMParameterSchema.xml'><SlaveAddress slaveAddress='" + address +
                     u"'/></BusInformation>");
  stream.WriteString(values);
  DataSet bytes(stream.GetPosition());
  stream.SetPosition(0);
  std::uint32_t read = 0;
  ReadFully(*memory, bytes.data(), static_cast<std::uint32_t>(bytes.size()), &read);
  return bytes;
}

// A data set that version 1.0.0 has stored.
DataSet ReadStored(const std::string& name) {
  std::ifstream file(std::string(SOURCE_FOLDER "/dtm/entries/stored/") + name, std::ios::binary);
  // A file that cannot be opened gives an empty data set, which the DTM refuses to load.
  return {std::istreambuf_iterator(file), {}};
}

class StoredDtm : public DtmTest {
 protected:
  // Returns the stored values, but without the sums over the texts before them, which are the test's own.
  std::u16string GetValues() {
    // Cuts a copy from the first sum up to the end tag, which stays. The sums must be there, as
    // erase throws std::out_of_range if the first search finds nothing. Without them Store can put
    // other texts before these values.
    auto values = Core().GetDeviceModel().GetPersistence().GetValue();
    const auto sums = values.find(u"<TextChecksum");
    return values.erase(sums, values.find(u"</AdditionalData>") - sums);
  }
  HRESULT Load(const DataSet& stored) { return dtm_->Load(CreateMemoryStream(stored).Get()); }
  // Returns what may lead to another detector, or change its settings.
  std::string Describe() {
    const auto image = Core().GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
    return ToUtf8(Core().GetTag().GetValue() + u" " + Core().GetSlaveAddress().GetValue() + u" " +
                  CConversions::ByteArrayToString(image->SaveBytes()) + u" " + MetDevice().GetValue()) +
           testing::PrintToString(image->GetMissingIds());
  }
  IPersistence& MetDevice() { return *Core().GetDeviceModel().GetPersistence().GetAdditionalData(u"MetDevice"); }
};

// A frame that locks, refuses and saves whenever it likes, also inside its own events, and ends without a word.
class BusyFrame : public StoredDtm {
 protected:
  BusyFrame() {
    BringIntoService();
    Save();
  }
  // The events hold functions that point to this object. They must go before its members do, or a
  // late event would call Act on an object that has ended.
  ~BusyFrame() override { SetManners(false); }

  bool OneIn(std::uint32_t count) { return random_.Below(count) == 0; }
  std::u16string Number(std::uint32_t limit) { return CConversions::ToString(random_.Below(limit)); }

  // The frame keeps the data set of the call that ends last, unless it was a copy for somebody else.
  void Save() {
    // Drawn before the call, since events inside it may draw numbers and save too. An inner Save
    // then sets stored_ first, and this one replaces it on its return. While stored_ is empty,
    // even a copy fills it.
    const bool is_kept = !OneIn(5);
    try {
      auto saved = DtmInstance(dtm_, frame_).Save(is_kept);
      if (is_kept || stored_.empty()) stored_ = std::move(saved);
    } catch (const ComError&) {  // the data set is just being changed
    }
  }
  void Apply(ParameterId id, const std::u16string& text) {
    dtm_->SetParameterValue(1, id, Bstr(text).Get(), nullptr);
    dtm_->ManageEditSession(1, 2, nullptr, &accepted_);
  }
  void Act() {
    const std::function<void()> actions[] = {
        [&] { Save(); },
        [&] { Apply(ids::VAR_alarmSetpoint_1, Number(30)); },
        [&] { Apply(ids::tag, u"PUMP " + Number(100)); },
        [&] { DtmInstance(dtm_, frame_).SetParameters(u"VALVE " + Number(100), Number(16)); },
        [&] { dtm_->OnLockDataSet(nullptr, nullptr); },
        [&] { dtm_->OnUnlockDataSet(nullptr, nullptr, &accepted_); },
        [&] { dtm_->LockDataSet(&accepted_); },
        [&] { dtm_->UnlockDataSet(&accepted_); },
        [&] {  // the DTM takes over the detector's own tag
          // Only hands the work over. The tag may change after Act has returned, which is why the
          // test calls Settle before it compares.
          Push([](CDTMCoreImpl& core) { core.GetDeviceModel().GetCommunicationService().ReadParameter(ids::tag); });
        },
    };
    actions[random_.Below(std::size(actions))]();
  }
  // The answer to an event is drawn here once and holds until the next call, so the test calls
  // this at each step. With is_busy false, each of these events is accepted and starts nothing.
  void SetManners(bool is_busy) {
    const auto meanwhile = [this] {
      // Events start an action only while depth_ is 0 to 3, so at most four run inside the
      // outermost one. Without a limit, actions that cause events that cause actions might never
      // end.
      if (depth_ > 3 || OneIn(2)) return;
      ++depth_;
      Act();
      --depth_;
    };
    for (const auto* event : {"LockDataSet", "SaveRequest", "UnlockDataSet", "OnParameterChanged", "OnErrorMessage"}) {
      frame_->Set(event,
                  {.accepts = !is_busy || !OneIn(4), .meanwhile = is_busy ? meanwhile : std::function<void()>()});
    }
  }
  // Queues a last task and waits until it has run, and with it the tasks before it. The task
  // refers to the local is_free, so the wait must not end early. If Push refuses, nobody would set
  // the event, and there is no wait.
  void Settle() {
    Event is_free(Event::Reset::kManual);
    if (Push([&](auto&) { is_free.Set(); })) Wait::For(is_free, Clock::kForever, Pump::kMessages);
  }
  // Goes on with a new DTM from stored_, so changes that were not saved are lost. The frame has to
  // be quiet first, and Watch must come before Reset, as dtm_ is empty afterwards. The next step
  // makes the frame busy again.
  void Reopen() {
    SetManners(false);
    const auto watched = Watch();
    dtm_.Reset();
    WaitForEndOf(watched);
    dtm_ = MakeCom<TestDtm>();
    DtmInstance(dtm_, frame_).Load(stored_);
    DtmInstance(dtm_, frame_).Connect(channel_.Get());
  }

  const ComPtr<TestDtm> another_ = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  DataSet stored_;

 private:
  // The seed is the value of the GoogleTest flag, so the same flag draws the same numbers again.
  Random random_{static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed))};
  int depth_ = 0;
  VARIANT_BOOL accepted_ = VARIANT_FALSE;
};

}  // namespace

TEST_F(StoredDtm, IsLoadedFromAllVersionsAndStoredInItsOwnUntilItChanges) {
  DtmInstance(dtm_, frame_).SetUp();
  // Gives the image a tag that differs from PUMP 7. The loaded DTM must still show the text from
  // the data set, not these bytes.
  dtm_->GetCore()
      ->GetDeviceModel()
      .GetParameters()
      .GetVirtualMemory(kOfflineImage)
      ->WriteRaw(ids::tag, DataSet(6, 0x41));
  const auto values = GetValues();
  for (const std::uint32_t version : {0, 1, 2, 3, 4}) {
    SCOPED_TRACE(version);
    dtm_ = MakeCom<TestDtm>();
    DtmInstance instance(dtm_, frame_);
    const auto stored = Store(version, kDeviceType, values);
    instance.Load(stored);
    // Loading alone is no change. So Save has to return the old layout, even that of version 0
    // without its header.
    EXPECT_EQ(dtm_->IsDirty(), S_FALSE);
    EXPECT_THAT(ToUtf8(instance.GetParameters()), HasSubstr("tag=\"PUMP 7\""));
    EXPECT_EQ(instance.Save(), stored);
    EXPECT_TRUE(instance.SetParameters(u"PUMP 8", u"12"));
    EXPECT_EQ(dtm_->IsDirty(), S_OK);
    const auto renewed = instance.Save();

    dtm_ = MakeCom<TestDtm>();
    DtmInstance next(dtm_, frame_);
    next.Load(renewed);
    EXPECT_THAT(ToUtf8(next.GetParameters()), HasSubstr("tag=\"PUMP 8\""));
  }
}

TEST_F(StoredDtm, IsLoadedAsEarlierVersionsHaveStoredIt) {
  const struct {
    const char* file;
    std::u16string_view tag;
    int address;
    std::string limit;
  } cases[] = {{"new.dataset", u"PUMP 7", 12, "missing"}, {"uploaded.dataset", u"PUMP 9", 0, "3.50"}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.file);
    dtm_ = MakeCom<TestDtm>();
    DtmInstance instance(dtm_, frame_);
    const auto stored = ReadStored(test.file);
    instance.Load(stored);
    EXPECT_EQ(instance.Save(), stored);
    EXPECT_EQ(Core().GetTag().GetValue(), test.tag);
    EXPECT_EQ(Core().GetSlaveAddress().GetSlaveAddress(), test.address);
    const auto image = Core().GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
    const auto& limit = image->GetPrimitiveParameter(ids::VAR_alarmSetpoint_1);
    EXPECT_EQ(limit.IsUpToDate() ? ToUtf8(limit.GetEngineeringValue()) : "missing", test.limit);
  }
}

TEST_F(StoredDtm, IsRefusedOrWholeAfterDamage) {
  DtmInstance instance(dtm_, frame_);
  instance.Load(ReadStored("uploaded.dataset"));
  MetDevice().SetValue(u"29683 662316 7");
  instance.SetParameters(u"PUMP 7", u"5");
  const auto good = instance.Save();
  const auto described = Describe();
  const auto living = dtm_;  // keeps the texts that all DTMs share
  Random random(static_cast<std::uint32_t>(testing::GTEST_FLAG(random_seed)));
  // Turns the text into UTF-16 with the low byte first and returns its byte offset in good. A text
  // that does not occur would give good.size(), one past the last byte, so only texts that good
  // contains may be sought.
  const auto find = [&good](std::string_view text) {
    DataSet letters(2 * text.size());
    for (std::size_t i = 0; i < text.size(); ++i) letters[2 * i] = static_cast<std::uint8_t>(text[i]);
    return static_cast<std::size_t>(std::ranges::search(good, letters).begin() - good.begin());
  };
  // Eight bytes each of the version and the number of items, the tag and the address. Then the detector that was met
  // last.
  std::vector<std::size_t> places = {76, find("PUMP"), find("\"5\"/")};
  constexpr std::string_view kMet = "<MetDevice MetDevice=\"29683 662316 7\"/>";
  for (std::size_t i = 0; i < kMet.size(); i += 4) places.push_back(find(kMet) + 2 * i);
  int refused = 0;
  std::map<std::string, int> reasons;
  for (std::size_t i = 0; i < 1200; ++i) {
    auto damaged = good;
    // The 39 letters of kMet give ten places of four letters, which makes 13 places of 64 bits.
    // The first 13 * 64 = 832 rounds flip each of these bits in turn, the other 368 a random one.
    // Round 70, for example, flips bit 6 of the second place, in the first letter of PUMP.
    const auto bit = i / 64 < places.size() ? 8 * places[i / 64] + i % 64
                                            : random.Below(static_cast<std::uint32_t>(8 * good.size()));
    damaged[bit / 8] ^= static_cast<std::uint8_t>(1 << bit % 8);
    dtm_ = MakeCom<TestDtm>();
    if (Load(damaged) != S_OK) {
      ++refused;
      const auto reason = ToUtf8(TakeErrorInfo().description);
      ++reasons[reason.substr(0, reason.find('.'))];
    } else {
      // A flipped bit may pass only if it changes nothing that Describe shows.
      EXPECT_EQ(Describe(), described) << "bit " << bit;
    }
  }
  EXPECT_GT(refused, 900);
  EXPECT_GT(reasons["The data set is damaged"], refused - 20) << testing::PrintToString(reasons);
  dtm_ = living;
}

// The frame can load a refused data set again from its backup. It never gets a DTM with default values instead.
TEST_F(StoredDtm, IsNotLoadedHalf) {
  DtmInstance instance(dtm_, frame_);
  instance.SetUp();
  instance.SetParameters(u"PUMP 7", u"12");
  const auto values = GetValues();
  const auto good = Store(4, kDeviceType, values);
  auto with_no_items = good;
  with_no_items[80] = 0;  // their number
  dtm_ = MakeCom<TestDtm>();
  const DataSet refused[] = {
      {},
      {good.begin(), good.end() - 100},
      with_no_items,
      Store(4, kDeviceType, {}),
      Store(4, kDeviceType, values, u"300"),  // an earlier version took any address
      Store(4, kDeviceType, values.substr(0, values.size() / 2)),
      Store(4,
            u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><fdt:VersionInformation name='Valve'/>"
            u"</fdt:DtmDeviceType>",
            values),
  };
  // One DTM gets them all in turn. A refusal must leave it dirty, as it has nothing stored yet,
  // and still able to take the good data set at the end.
  for (const auto& stored : refused) {
    EXPECT_EQ(Load(stored), E_FAIL) << &stored - refused;
    EXPECT_EQ(dtm_->IsDirty(), S_OK) << &stored - refused;
  }
  EXPECT_EQ(Load(good), S_OK);
  EXPECT_EQ(GetValues(), values);
  EXPECT_EQ(Load(good), E_FAIL) << "it has begun its life";
}

// The installer names the device type. A new DTM has this name as its tag, which a frame may send back unchanged.
TEST_F(StoredDtm, IsLoadedWithANameThatNoDetectorCanKeep) {
  DtmInstance first(dtm_, frame_);
  first.SetUp();
  Core().GetTag().Update(u"Gaswarnger\u00E4t");
  const auto stored = first.Save();
  dtm_ = MakeCom<TestDtm>();
  DtmInstance instance(dtm_, frame_);
  instance.Load(stored);
  EXPECT_TRUE(instance.SetParameters(u"Gaswarnger\u00E4t", u"5"));
  EXPECT_EQ(Core().GetSlaveAddress().GetSlaveAddress(), 5);
  EXPECT_FALSE(instance.SetParameters(u"Gasmessger\u00E4t", u"5")) << "somebody has entered this one";
}

// Its user looks for a backup, for a newer version, or for another file.
TEST_F(StoredDtm, TellsWhyItIsNotLoaded) {
  DtmInstance instance(dtm_, frame_);
  instance.SetUp();
  const auto good = instance.Save();
  const auto values = Core().GetDeviceModel().GetPersistence().GetValue();
  // Works on a copy, so that each case starts from the same values. The text must occur in them,
  // or replace throws std::out_of_range.
  const auto replace = [&values](std::u16string_view text, std::u16string_view next) {
    auto changed = values;
    return changed.replace(changed.find(text), text.size(), next);
  };
  auto with_wrong_bit = good;
  with_wrong_bit[good.size() / 2] ^= 4;
  const std::string letter = "Dear all";
  // The newer version is the one inside the values; the header says 4 in both calls of Store. A
  // torn data set must not be called foreign, nor an intact one of another device damaged, as the
  // user would then look for the wrong file.
  const std::pair<DataSet, const char*> cases[] = {
      {{good.begin(), good.end() - 100}, "damaged"},
      {{good.begin(), good.begin() + 300}, "damaged"},
      {with_wrong_bit, "damaged"},
      {Store(4, kDeviceType, replace(u"version=\"1\"", u"version=\"2\"")), "newer version"},
      {{letter.begin(), letter.end()}, "no data set of this detector"},
      {{}, "damaged"},  // this and the next are what a power cut leaves
      {DataSet(good.size()), "damaged"},
      {Store(4,
             u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><fdt:VersionInformation name='Valve'/>"
             u"</fdt:DtmDeviceType>",
             values),
       "no data set of this detector"},
  };
  const auto living = std::exchange(dtm_, MakeCom<TestDtm>());  // keeps the texts that all DTMs share
  for (const auto& [stored, reason] : cases) {
    EXPECT_EQ(Load(stored), E_FAIL) << &reason - &cases[0].second;
    EXPECT_THAT(ToUtf8(TakeErrorInfo().description), HasSubstr(reason)) << &stored - &cases[0].first;
  }
  EXPECT_EQ(Load(good), S_OK);
}

TEST_F(StoredDtm, IsUnchangedWithoutTheValuesThatItsDataSetLacks) {
  // An empty string is written as its size alone, four bytes. Without these and with a count of
  // two, the data set has no third item and loads. IsNotLoadedHalf shows that a third item that is
  // there but empty is refused.
  auto stored = Store(4, kDeviceType, {});
  stored[80] = 2;                    // the number of items
  stored.resize(stored.size() - 4);  // the size of the last item
  DtmInstance instance(dtm_, frame_);
  instance.Load(stored);
  EXPECT_EQ(Core().GetSlaveAddress().GetSlaveAddress(), 12);
  EXPECT_EQ(dtm_->IsDirty(), S_FALSE);
  EXPECT_EQ(instance.Save(), stored);
  instance.SetParameters(u"PUMP 8", u"12");
  EXPECT_EQ(dtm_->IsDirty(), S_OK);
}

TEST_F(StoredDtm, TakesItsOwnDeviceTypeAfterAnotherWasRefused) {
  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(dtm_->InitNew(), S_OK);
  dtm_->Environment(Bstr(u"GD-1").Get(), frame_.Get(), &accepted);
  frame_->TakeLines();
  const Bstr other(
      u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><fdt:VersionInformation name='Valve'/>"
      u"</fdt:DtmDeviceType>");
  EXPECT_EQ(dtm_->InitNew(other.Get(), &accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_FALSE);
  EXPECT_THAT(frame_->TakeLines(), ElementsAre(HasSubstr("not supported")));
  EXPECT_EQ(dtm_->InitNew(Bstr(kDeviceType).Get(), &accepted), S_OK);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  std::uint64_t size = 0;
  EXPECT_EQ(dtm_->GetSizeMax(&size), S_OK);
  EXPECT_GT(size, 4000u);
}

// Without a device type there is nothing to configure, to save or to tell, whatever the frame calls meanwhile.
TEST_F(StoredDtm, WaitsForItsDeviceType) {
  const auto introduce = [this] {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->Environment(Bstr(u"GD-1").Get(), frame_.Get(), &accepted);
    return accepted == VARIANT_TRUE;
  };
  EXPECT_EQ(dtm_->InitNew(), S_OK);
  // The frame introduces itself again from within the first introduction. The handler removes
  // itself before that, or the inner call could trigger it without end.
  frame_->Set("GetXMLSchemaPath", {S_OK, true, {}, [&] {
                                     frame_->Set("GetXMLSchemaPath", {});
                                     EXPECT_TRUE(introduce());
                                   }});
  EXPECT_TRUE(introduce());
  Bstr state;
  EXPECT_EQ(dtm_->GetDTMInfo(state.Out()), static_cast<HRESULT>(0x80040210));
  EXPECT_EQ(state.View(), u"<DTMInfo/>");
  VARIANT_BOOL accepted = VARIANT_TRUE;
  dtm_->Config(nullptr, &accepted);
  EXPECT_EQ(accepted, VARIANT_FALSE);
  EXPECT_EQ(dtm_->Save(CreateMemoryStream().Get(), true), E_FAIL);

  // A DTM that ends takes no device type either.
  Apartment::Current()->Post([&] { dtm_->InitNew(Bstr(kDeviceType).Get(), &accepted); });
  dtm_->RegisterActiveXControl(nullptr, nullptr, MakeCom<Control>().Get(), VARIANT_FALSE, &accepted);
  dtm_->PrepareToRelease(&accepted);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToRelease GD-1"));
}

TEST_F(BusyFrame, HasStoredAllThatIsNotToBeSaved) {
  int comparisons = 0;
  for (int step = 0; step < 1500 && !HasFailure(); ++step) {
    SetManners(true);
    Act();
    Settle();
    if (dtm_->IsDirty() == S_FALSE) {
      SCOPED_TRACE(step);
      // Describe and Load work on dtm_. So the expected text is taken first, then the fresh DTM
      // stands in for the running one, which comes back after the comparison.
      const auto expected = Describe();
      const auto running = std::exchange(dtm_, MakeCom<TestDtm>());
      EXPECT_EQ(Load(stored_), S_OK);
      EXPECT_EQ(Describe(), expected);
      dtm_ = running;
      ++comparisons;
    }
    if (OneIn(50)) Reopen();
    frame_->TakeLines();
  }
  // A DTM that is dirty at nearly every step would pass without being compared, so a least number
  // is asked for.
  EXPECT_GT(comparisons, 100);
}

}  // namespace dtm
