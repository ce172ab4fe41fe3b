/*
 * Holds, for each call that a DTM makes to its frame, the name used in messages and the states in
 * which the call is allowed. Both public functions reach their row through FindRule, which uses
 * the enumeration value as an index. The rows must therefore stand in the order of FrameCall: the
 * static_assert notices a missing or extra row, but not two rows that have changed places.
 */
#include "dtm/toframe/FrameCalls.h"

#include <iterator>

namespace dtm {

namespace {

// The states in which FDT 1.2.1 allows a call: one letter for each DtmState, in the order of the enumeration.
struct Rule {
  std::u16string_view name;
  // 'x' means allowed. In "......xxx.x." the states 6, 7, 8 and 10 pass, counted from 0.
  std::string_view states;
};

// clang-format off
constexpr Rule kRules[] = {
    {u"IFdtContainer::GetXMLSchemaPath",              "..xxxxxxx.x."},
    {u"IFdtContainer::LockDataSet",                   "....xxxxx.x."},
    {u"IFdtContainer::SaveRequest",                   "....xxxxx.x."},
    {u"IFdtContainer::UnlockDataSet",                 "....xxxxx.x."},
    {u"IDtmEvents::OnApplicationClosed",              "....xxxxx.x."},
    {u"IDtmEvents::OnDownloadFinished",               ".......x...."},
    {u"IDtmEvents::OnErrorMessage",                   "..xxxxxxx.x."},
    {u"IDtmEvents::OnFunctionChanged",                "....xxxxx.x."},
    {u"IDtmEvents::OnInvokedFunctionFinished",        "....xxxxx.x."},
    {u"IDtmEvents::OnOnlineStateChanged",             "......xxx.x."},
    {u"IDtmEvents::OnParameterChanged",               "....xxxxx.x."},
    {u"IDtmEvents::OnPreparedToRelease",              "...........x"},
    {u"IDtmEvents::OnPreparedToReleaseCommunication", "......xxx.x."},
    {u"IDtmEvents::OnPrint",                          "....xxxxx.x."},
    {u"IDtmEvents::OnProgress",                       ".....xxxx.x."},
    {u"IDtmEvents::OnScanResponse",                   ".......x...."},
    {u"IDtmEvents::OnUploadFinished",                 ".......x...."},
    {u"IDtmAuditTrailEvents",                         ".....xxxx.x."},
    {u"IFdtActiveX",                                  "....xxxxx.x."},
    {u"IFdtDialog",                                   "....xxxxx.x."},
    {u"IFdtTopology",                                 ".....xxxx.x."},
};
// clang-format on
static_assert(std::size(kRules) == static_cast<std::size_t>(FrameCall::kTopology) + 1);

const Rule& FindRule(FrameCall call) { return kRules[static_cast<std::size_t>(call)]; }

}  // namespace

std::u16string_view GetConditionName(FrameCall call) { return FindRule(call).name; }

bool VerifyOutgoingCondition(FdtVersion version, FrameCall call, DtmState state) {
  // The version comes first, so FDT 1.2 doesn't depend on the table. Otherwise the state picks one
  // letter: kDownloadFinished has its only 'x' at index 7, so state 7 gives true and state 8 gives
  // false.
  return version == FdtVersion::k1_2 || FindRule(call).states[static_cast<std::size_t>(state)] == 'x';
}

}  // namespace dtm
