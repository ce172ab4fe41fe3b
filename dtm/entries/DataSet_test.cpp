#include <fstream>
#include <random>

#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "foundation/data/StreamWrapper.h"
#include "foundation/text/Conversions.h"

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
  const auto memory = CreateMemoryStream();
  CStreamWrapper stream(memory);
  if (version > 0) {
    stream.WriteString(u"786733B6-1A38-4008-8279-35199C31106C");
    stream.WriteDWORD(version);
    stream.WriteDWORD(3);
  }
  stream.WriteString(device_type);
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

// One that version 1.0.0 has stored.
DataSet ReadStored(const std::string& name) {
  std::ifstream file(std::string(SOURCE_FOLDER "/dtm/entries/stored/") + name, std::ios::binary);
  return {std::istreambuf_iterator(file), {}};
}

class StoredDtm : public DtmTest {
 protected:
  // Without the sum over the texts that stand before them: those are the test's.
  std::u16string GetValues() {
    auto values = Core().GetDeviceModel().GetPersistence().GetValue();
    const auto sum = values.find(u"<TextChecksum");
    return values.erase(sum, values.find(u">", sum) + 1 - sum);
  }
  HRESULT Load(const DataSet& stored) { return dtm_->Load(CreateMemoryStream(stored).Get()); }
  // What may lead to another detector, or change its settings.
  std::string Describe() {
    const auto image = Core().GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
    return ToUtf8(Core().GetTag().GetValue() + u" " + Core().GetSlaveAddress().GetValue() + u" " +
                  CConversions::ByteArrayToString(image->SaveBytes())) +
           testing::PrintToString(image->GetMissingIds());
  }
};

}  // namespace

TEST_F(StoredDtm, IsLoadedFromAllVersionsAndStoredInItsOwnUntilItChanges) {
  DtmInstance(dtm_, frame_).SetUp();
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
  instance.SetParameters(u"PUMP 7", u"5");
  const auto good = instance.Save();
  const auto described = Describe();
  const auto living = dtm_;  // keeps the texts that all DTMs share
  std::mt19937 random(static_cast<unsigned>(testing::GTEST_FLAG(random_seed)));
  constexpr std::size_t kCounts = 8 * 76;  // the version and the number of items
  int refused = 0;
  for (int i = 0; i < 500; ++i) {
    auto damaged = good;
    const auto bit = i < 64 ? kCounts + i : random() % (8 * good.size());
    damaged[bit / 8] ^= static_cast<std::uint8_t>(1 << bit % 8);
    dtm_ = MakeCom<TestDtm>();
    if (Load(damaged) != S_OK) {
      ++refused;
    } else {
      EXPECT_EQ(Describe(), described) << "bit " << bit;
    }
  }
  EXPECT_GT(refused, 400);
  dtm_ = living;
}

// What a frame can't load it may load again from its backup. It never gets a DTM with default values instead.
TEST_F(StoredDtm, IsNotLoadedHalf) {
  DtmInstance instance(dtm_, frame_);
  instance.SetUp();
  instance.SetParameters(u"PUMP 7", u"12");
  const auto values = GetValues();
  const auto good = Store(4, kDeviceType, values);
  dtm_ = MakeCom<TestDtm>();
  const DataSet refused[] = {
      {},
      {good.begin(), good.end() - 100},
      Store(4, kDeviceType, {}),
      Store(4, kDeviceType, values.substr(0, values.size() / 2)),
      Store(4,
            u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><fdt:VersionInformation name='Valve'/>"
            u"</fdt:DtmDeviceType>",
            values),
  };
  for (const auto& stored : refused) {
    EXPECT_EQ(Load(stored), E_FAIL) << &stored - refused;
    EXPECT_EQ(dtm_->IsDirty(), S_OK) << &stored - refused;
  }
  EXPECT_EQ(Load(good), S_OK);
  EXPECT_EQ(GetValues(), values);
  EXPECT_EQ(Load(good), E_FAIL) << "it has begun its life";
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

  // Nor does it take one while it ends.
  Apartment::Current()->Post([&] { dtm_->InitNew(Bstr(kDeviceType).Get(), &accepted); });
  dtm_->RegisterActiveXControl(nullptr, nullptr, MakeCom<Control>().Get(), VARIANT_FALSE, &accepted);
  dtm_->PrepareToRelease(&accepted);
  EXPECT_EQ(accepted, VARIANT_TRUE);
  EXPECT_TRUE(frame_->WaitFor("OnPreparedToRelease GD-1"));
}

// An earlier version took any address. None of them may lead to another detector.
TEST_F(StoredDtm, TakesNoChannelUntilItsAddressIsRight) {
  DtmInstance(dtm_, frame_).SetUp();
  const auto stored = Store(4, kDeviceType, GetValues(), u"300");
  dtm_ = MakeCom<TestDtm>();
  DtmInstance instance(dtm_, frame_);
  instance.Load(stored);
  EXPECT_THROW(instance.Connect(channel_.Get()), ComError);
  EXPECT_TRUE(instance.SetParameters(u"PUMP 7", u"5"));
  EXPECT_THROW(instance.Connect(nullptr), ComError);
  instance.Connect(channel_.Get());
}

}  // namespace dtm
