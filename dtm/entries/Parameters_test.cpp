/*
 * Tests how the DTM takes a parameter document from the frame and how its tag and address follow.
 * The fixture builds small documents, hands them to SetParameters and returns the calls that the
 * frame received, so the tests can check their exact order. The first two tests need no device;
 * the later ones bring the DTM into service and use the simulated detector and channel to see what
 * an upload or a new address does.
 */
#include "DtmSpecific/ParameterIds.h"
#include "dtm/Dtm_test.h"
#include "foundation/documents/XMLLoader.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Parameters : public DtmTest {
 protected:
  // Returns what the frame heard.
  std::vector<std::string> Set(std::u16string_view document, bool is_accepted) {
    // Throws away what the frame heard earlier, so the lines returned below belong to this call
    // alone.
    frame_->TakeLines();
    // Starts as true, so that a refusal passes only if the DTM really writes false.
    VARIANT_BOOL accepted = VARIANT_TRUE;
    EXPECT_EQ(dtm_->SetParameters(nullptr, Bstr(document).Get(), &accepted), S_OK);
    EXPECT_EQ(accepted == VARIANT_TRUE, is_accepted) << ToUtf8(document);
    return frame_->TakeLines();
  }
  void SetUser(const std::u16string& level) {
    dtm_->GetCore()->GetUserInfo().LoadFromXML(
        u"<FDT xmlns='x-schema:FDTUserInformationSchema.xml'><FDTUserInformation userLevel='" + level + u"'/></FDT>");
  }
  // `tag` is the whole attribute, such as fdt:tag='PUMP 8', not just its value. An empty one gives
  // a document that tells no tag.
  static std::u16string DocumentWith(std::u16string_view tag, const std::u16string& bus) {
    return u"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'><DtmDevice " +
           std::u16string(tag) + u">" + bus + u"</DtmDevice></FDT>";
  }
  static std::u16string Document(std::u16string_view tag, std::u16string_view address) {
    return DocumentWith(
        tag, u"<BusInformation><SlaveAddress slaveAddress='" + std::u16string(address) + u"'/></BusInformation>");
  }

  DtmInstance instance_{dtm_, frame_};
};

}  // namespace

TEST_F(Parameters, AreRefusedAsAWholeAndTheFrameHearsWhy) {
  instance_.SetUp();
  EXPECT_TRUE(instance_.SetParameters(u"Pump 7_", u"5"));
  // Both forms are kept, the stored data set and the document, because a refused document must
  // change neither.
  const auto saved = instance_.Save();
  const auto before = instance_.GetParameters();
  // The accent ` is 0x60 and stands just between the two ranges that CheckTag allows, which end at
  // _ (0x5F) and begin at a (0x61). The empty text skips the first validation and fails only under
  // the lock, so it belongs to these cases and not to the one below.
  std::vector<std::pair<std::u16string, const char*>> cases = {
      {Document(u"fdt:tag='PUMP`8'", u"6"), "Packed ASCII"}, {Document(u"fdt:tag='PUMP \u00C4'", u"6"), "Packed ASCII"},
      {Document(u"fdt:tag='PUMP 8'", u"256"), "0 to 63"},    {Document(u"fdt:tag='PUMP 8'", u"-1"), "0 to 63"},
      {Document(u"fdt:tag='PUMP 8'", u"abc"), "0 to 63"},    {u"", "XML"},
      {u"<FDT xmlns='x-schema:DTMInitSchema.xml'/>", "XML"},
  };
  // An address that the DTM does not find is not accepted either.
  for (const char16_t* bus : {u"<BusInformation><SlaveAdress slaveAddress='6'/></BusInformation>",
                              u"<BusInformation><SlaveAddress slaveAdress='6'/></BusInformation>",
                              u"<BusInfo><SlaveAddress slaveAddress='6'/></BusInfo>",
                              u"<BusInformation xmlns=''><SlaveAddress slaveAddress='6'/></BusInformation>"}) {
    // The tag is new and fits a HART device in each of these, so only the part about the bus can
    // be why the document is refused.
    cases.emplace_back(DocumentWith(u"fdt:tag='PUMP 8'", bus), "");
  }
  // Text that is no XML fails before the lock is taken, so the frame hears just the two messages,
  // the cause and the general one. The cases below fail under the lock, which is given back only
  // after both messages.
  EXPECT_THAT(Set(u"no XML", false), ElementsAre(HasSubstr("XML"), HasSubstr("were not accepted")));
  for (const auto& [document, reason] : cases) {
    EXPECT_THAT(Set(document, false), ElementsAre("LockDataSet GD-1", HasSubstr(reason), HasSubstr("were not accepted"),
                                                  "UnlockDataSet GD-1"));
    EXPECT_EQ(ToUtf8(instance_.GetParameters()), ToUtf8(before));
    EXPECT_EQ(dtm_->IsDirty(), S_FALSE);
    EXPECT_EQ(instance_.Save(), saved);
  }
  SetUser(u"observer");
  // The user level is checked before the lock, so there are two messages and no LockDataSet.
  EXPECT_THAT(Set(Document(u"fdt:tag='PUMP 8'", u"6"), false), testing::SizeIs(2)) << "an observer changes nothing";
  SetUser(u"operator");
  frame_->Set("LockDataSet", {S_OK, false});
  // A frame that refuses the lock gets the answer false without any message, and no UnlockDataSet
  // for a lock it never gave.
  EXPECT_THAT(Set(Document(u"fdt:tag='PUMP 8'", u"6"), false), ElementsAre("LockDataSet GD-1"));
}

TEST_F(Parameters, ReachTheFramesDataSetOnlyWhenTheyAreNew) {
  instance_.SetUp();
  instance_.Save();
  // The frame saves inside the request, so the DTM has nothing left to store when the same
  // document comes again.
  frame_->Set("SaveRequest", {S_OK, true, {}, [this] { instance_.Save(); }});
  EXPECT_THAT(Set(Document(u"fdt:tag='PUMP 8'", u"6"), true),
              ElementsAre("LockDataSet GD-1", "SaveRequest GD-1", "OnParameterChanged GD-1 ", "UnlockDataSet GD-1"));
  EXPECT_THAT(Set(Document(u"fdt:tag='PUMP 8'", u"6"), true), ElementsAre("LockDataSet GD-1", "UnlockDataSet GD-1"));
  // Without a tag in the document, TakeParameters goes on with the DTM's own, so nothing is new
  // here.
  EXPECT_THAT(Set(Document(u"", u"6"), true), ElementsAre("LockDataSet GD-1", "UnlockDataSet GD-1"));
  EXPECT_THAT(ToUtf8(instance_.GetParameters()), HasSubstr("tag=\"PUMP 8\"")) << "it was not told";
}

// The tag of a detector names its DTM in the plant, unless nobody has given the detector any.
TEST_F(Parameters, KeepTheirTagWhenTheDetectorHasNone) {
  BringIntoService();
  const auto read_tag_of = [&](std::vector<std::uint8_t> tag) {
    // Builds 21 bytes: 6 for the tag, 12 filled with 0x20, and 3 for the date. The tag is taken by
    // value because it grows here.
    tag.resize(6 + 12, 0x20);
    tag.insert(tag.end(), {14, 3, 125});  // a date goes with it
    EXPECT_EQ(detector_.Exchange(18, tag)->response_code, 0);
    VARIANT_BOOL accepted = VARIANT_FALSE;
    dtm_->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted);
    // UploadRequest only queues the transfer, so the tag can be compared only after this.
    FinishTransfers();
    return ToUtf8(Core().GetTag().GetValue());
  };
  EXPECT_EQ(read_tag_of({0x1C, 0x14, 0xED, 0xC6, 0x08, 0x20}), "GAS-1");
  // Gives the DTM a name that differs from the detector's, so the loop below can tell whether an
  // upload has replaced it.
  EXPECT_TRUE(instance_.SetParameters(u"PUMP 8", u"0"));
  const std::vector<std::uint8_t> zeros(6, 0), question_marks(6, 0xFF);
  const std::vector<std::uint8_t> blanks = {0x82, 0x08, 0x20, 0x82, 0x08, 0x20};
  for (const auto& none : {zeros, blanks, question_marks}) EXPECT_EQ(read_tag_of(none), "PUMP 8");
  // Shows that a real tag still gets through, so the names kept above were not kept by uploads
  // that did nothing.
  EXPECT_EQ(read_tag_of({0x1C, 0x14, 0xED, 0xC6, 0x08, 0x20}), "GAS-1");
}

// Behind another address stands another detector.
TEST_F(Parameters, ANewAddressEndsTheConnectionToTheOldOne) {
  BringIntoService();
  std::vector<std::string> addresses;
  // Reads on the worker and waits until it is done. `done` is captured by reference, which works
  // because the wait has no time limit and outlives the worker's use of it.
  const auto read_tag = [&] {
    Event done(Event::Reset::kManual);
    Push([&](CDTMCoreImpl& core) {
      core.GetDeviceModel().GetCommunicationService().ReadParameter(ids::tag);
      done.Set();
    });
    Wait::For(done, Clock::kForever, Pump::kMessages);
  };
  const auto get = [this](std::int32_t key, ParameterId id) -> const CPrimitiveParameter& {
    return dtm_->GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(key)->GetPrimitiveParameter(id);
  };
  read_tag();
  EXPECT_TRUE(get(kOnlineImage, ids::tag).IsUpToDate());
  // Only listens here and leaves the answer unchanged. It is set after the first read, so the list
  // holds no answer from the old address.
  channel_->SetDamage([&](std::u16string& answer) {
    const auto address = GetXMLLoader().LoadFromString(answer).Select(u"//@shortAddress").Text();
    if (!address.empty()) addresses.push_back(ToUtf8(address));
  });
  EXPECT_TRUE(instance_.SetParameters(u"PUMP 8", u"6"));
  // The move aborts the connection, and what was read from the old detector no longer counts as up
  // to date.
  EXPECT_FALSE(get(kOnlineImage, ids::tag).IsUpToDate());
  EXPECT_EQ(get(kOfflineImage, ids::polling_address).GetEngineeringValue(), u"6") << "a download would change it back";
  read_tag();
  EXPECT_THAT(addresses, ElementsAre("6"));
  EXPECT_TRUE(get(kOnlineImage, ids::tag).IsUpToDate());
  // 6 and 006 are equal as addresses, so TakeParameters sees no move and does not abort the
  // connection.
  EXPECT_TRUE(instance_.SetParameters(u"PUMP 8", u"006"));
  EXPECT_TRUE(get(kOnlineImage, ids::tag).IsUpToDate()) << "the same place";
  channel_->LoseConnection();
  EXPECT_FALSE(get(kOnlineImage, ids::tag).IsUpToDate());
}

}  // namespace dtm
