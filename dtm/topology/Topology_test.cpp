/*
 * Tests the topology functions and CDTMProxy against a simulated frame and one child DTM, "V-1". A
 * test first sets what frame_ and child_ will answer, then calls the code and compares the result
 * or the error code. Some tests also compare the calls that the frame recorded, or the log.
 * TakeLines and Take empty what they return, so each check sees just what happened since the one
 * before.
 */
#include "dtm/topology/Topology.h"

#include <gmock/gmock.h>

#include "dtm/topology/Channel.h"
#include "dtm/topology/Project_test.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr auto kHart = u"036D1498-387B-11D4-86E1-00E0987270B9";
// V-2 sits inside another element, so a search of direct children alone would miss it.
constexpr auto kNodes = u"<FDT><DtmSystemTag systemTag='V-1'/><Other><DtmSystemTag systemTag='V-2'/></Other></FDT>";

using Topology = Project;

// Gives 0 when the action raises nothing. Exceptions of other types pass through and fail the
// test.
std::uint16_t CodeOf(const std::function<void()>& action) {
  try {
    action();
  } catch (const CBaseException& error) {
    return error.GetCode();
  }
  return 0;
}

}  // namespace

TEST_F(Topology, ChildrenBelongToTheFrame) {
  AddChannel(Core(), {.id = u"A'1"});
  frame_->Set("GetChildNodes", {.answer = kNodes});
  frame_->Set("CreateChild", {.answer = u"V-3"});
  EXPECT_THAT(GetChildren(Core(), u"A'1"), ElementsAre(u"V-1", u"V-2"));
  EXPECT_EQ(CreateChild(Core(), u"A'1", u"<a/>"), u"V-3");
  DeleteChild(Core(), u"A'1", u"V-3");
  EXPECT_THAT(frame_->TakeLines(),
              ElementsAre("GetChildNodes GD-1 GD-1/A'1", "CreateChild <a/> GD-1/A'1", "DeleteChild V-3 GD-1/A'1"));

  EXPECT_EQ(CodeOf([&] { GetChildren(Core(), u"B"); }), kErrorChannelNotFound);
  // With S_OK, CreateChild yields no tag and DeleteChild no confirmation, so a good HRESULT alone
  // must not pass. GetChildren gets past CheckAnswer in that round and fails later, when it parses
  // the answer.
  for (const HRESULT result : {S_OK, E_FAIL}) {
    for (const auto* operation : {"GetChildNodes", "CreateChild", "DeleteChild"}) {
      frame_->Set(operation, {result, Failed(result)});
    }
    EXPECT_EQ(CodeOf([&] { GetChildren(Core(), u"A'1"); }), Failed(result) ? kErrorFrameRefused : kErrorInvalidXml);
    EXPECT_EQ(CodeOf([&] { CreateChild(Core(), u"A'1", u""); }), kErrorFrameRefused);
    EXPECT_EQ(CodeOf([&] { DeleteChild(Core(), u"A'1", u""); }), kErrorFrameRefused);
  }
  // This comes last, since the frame offers no IFdtTopology from here on. The channel itself is
  // still found, so the error is about the interface.
  Core().GetFrame().Disconnect();
  EXPECT_EQ(CodeOf([&] { GetChildren(Core(), u"A'1"); }), kErrorInterfaceNotSupported);
}

TEST_F(Topology, ListsTheDtmsOfAChannelAsTheyDescribeThemselves) {
  frame_->Set("GetChildNodes", {.answer = kNodes});
  child_->parameters = WriteChild(u"");
  const auto linked = GetLinkedDTMs(Core().GetFrame(), u"M-1", u"M-1/1", kHart);
  ASSERT_EQ(linked.size(), 1u) << "the frame does not know V-2";
  EXPECT_EQ(linked[0].system_tag, u"V-1");
  EXPECT_EQ(linked[0].tag, u"V 1");
  EXPECT_EQ(linked[0].device_type, u"Valve");
  EXPECT_EQ(dynamic_cast<CSlaveAddressInfo&>(*linked[0].bus_information).GetSlaveAddress(), 3);
  // kNodes is still the answer here, and it has to be: the category is tried only once a tag was
  // found.
  EXPECT_EQ(CodeOf([&] { GetLinkedDTMs(Core().GetFrame(), u"M-1", u"M-1/1", u"Other"); }), kErrorProtocolNotSupported);

  // The unknown V-2 was logged above, and expect_none wants exactly one entry.
  log_.Take();
  const auto expect_none = [&](std::string_view logged) {
    EXPECT_THAT(GetLinkedDTMs(Core().GetFrame(), u"M-1", u"M-1/1", kHart), IsEmpty());
    EXPECT_THAT(log_.Take(), ElementsAre(logged));
  };
  frame_->Set("GetChildNodes", {E_FAIL, false});
  // -2147467259 is E_FAIL, 0x80004005, as a signed 32-bit number.
  expect_none("2 IFdtContainer::GetChildNodes failed!|-2147467259");
  Core().GetFrame().Disconnect();
  expect_none("2 Container application does not suppoert IFdtTopology");
}

TEST_F(Topology, TellsWhichProtocolAnotherDtmNeeds) {
  // Category A has no communication entry and counts as required, even when asked for as "a". B is
  // marked as supported, which is not enough.
  child_->parameters = WriteChild(
      u"<fdt:BusCategory busCategory='A'/><fdt:BusCategory busCategory='B'>"
      u"<fdt:CommunicationTypeEntry communicationType='supported'/></fdt:BusCategory>");
  const auto is_required = [&](auto* tag, auto* protocol) {
    return IsProtocolRequired(Core().GetFrame(), tag, protocol);
  };
  EXPECT_TRUE(is_required(u"V-1", u"a"));
  EXPECT_FALSE(is_required(u"V-1", u"B"));
  EXPECT_FALSE(is_required(u"V-9", u"A"));
}

TEST_F(Topology, SetsTheAddressOfAnotherDtmAndGivesItBackOnce) {
  CSlaveAddressInfo address;
  address.SetSlaveAddress(5);
  // Each call makes a new proxy, so one borrow and one return are expected per call, although the
  // DTM is read twice and written once.
  const auto set = [&] { CDTMProxy(Core().GetFrame(), u"V-1").SetBusInformation(address); };
  child_->parameters = WriteChild(u"");
  set();
  EXPECT_THAT(ToUtf8(child_->parameters), HasSubstr("slaveAddress=\"5\""));
  EXPECT_THAT(frame_->TakeLines(), ElementsAre("GetDtmForSystemTag V-1", "ReleaseDtmForSystemTag V-1"));

  // In order: a plain refusal, a 1 that is not VARIANT_TRUE, a DTM that accepts but keeps address
  // 3, one whose document has no bus information to read back, and three documents that can't be
  // used.
  const struct {
    std::u16string parameters;
    VARIANT_BOOL accepts;
    bool keeps;
    std::uint16_t error;
  } cases[] = {
      {WriteChild(u""), VARIANT_FALSE, true, kErrorParameterDocumentRefused},
      {WriteChild(u""), 1, true, kErrorParameterDocumentRefused},
      {WriteChild(u""), VARIANT_TRUE, false, kErrorParameterDocumentRefused},
      {u"<FDT xmlns='x-schema:DTMParameterSchema.xml'><DtmDevice/></FDT>", VARIANT_TRUE, false,
       kErrorParameterDocumentRefused},
      {u"<FDT/>", VARIANT_TRUE, true, kErrorInvalidXPath},
      {u"<FDT", VARIANT_TRUE, true, kErrorInvalidXml},
      {u"", VARIANT_TRUE, true, kErrorInvalidXml},
  };
  for (const auto& test : cases) {
    // Set anew for each case, because the child may have stored address 5 in the case before.
    child_->parameters = test.parameters;
    child_->accepts = test.accepts;
    child_->keeps = test.keeps;
    // The difference of the pointers is the index of the case, 0 to 6.
    EXPECT_EQ(CodeOf(set), test.error) << &test - cases;
    EXPECT_THAT(frame_->TakeLines(), ElementsAre("GetDtmForSystemTag V-1", "ReleaseDtmForSystemTag V-1"));
  }

  // A proxy that is made but not used borrows nothing, so the frame records no call.
  CDTMProxy(Core().GetFrame(), u"V-1");
  EXPECT_THAT(frame_->TakeLines(), IsEmpty());
  EXPECT_EQ(CDTMProxy(Core().GetFrame(), u"V-1").LoadDTM().Get(), child_.Get());
  EXPECT_EQ(CodeOf([&] { CDTMProxy(Core().GetFrame(), u"V-9").GetParameters(); }), kErrorDtmNotFound);
  // V-8 is known to the frame but has IDtm alone, so the borrowing works and the request for
  // IDtmParameter fails.
  frame_->AddDtm(u"V-8", MakeSilent<IDtm>().Get());
  EXPECT_EQ(CodeOf([&] { CDTMProxy(Core().GetFrame(), u"V-8").GetParameters(); }), kErrorInterfaceNotSupported);
}

}  // namespace dtm
