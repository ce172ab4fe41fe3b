/*
 * Holds two constant tables of marks and finds a row by using an enum value as its index. RowOf
 * picks the row and IsMarked reads one mark from it: in kStates the row is the present state and
 * the mark a next one, in kConditions the row is the call and the mark the present state. Nothing
 * is searched or checked at run time; IsComplete proves order and length while compiling. A new
 * state thus needs a row at its place in kStates and one more mark, at the same place, in each row
 * of both tables.
 */
#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

#include "DeviceModel/DtmState.h"

namespace dtm {

// One mark for each state, in their order: Up, NewCreated, NewEnabled, ExistingCreated, Running, Configured,
// GoingOffline, Online, GoingOnline, Destroyed, CommunicationSet, Zombie. An x says yes.
using StateMarks = std::string_view;

// The state's number is the position in the marks, from 0. The row of kOnline, "......x...x.", has
// an x at 6 and 10, so GoingOffline and CommunicationSet may follow, while position 7, Online
// itself, says no. Only a small x counts; any other character reads as no. The position is not
// checked here, so the marks must have one for each state, as IsComplete demands of both tables.
constexpr bool IsMarked(StateMarks marks, DtmState state) { return marks[static_cast<std::size_t>(state)] == 'x'; }

// Number is the enum that numbers the table, DtmState or DtmCondition. The rows are filled by
// position in braces, so the order of the fields here is the order of the columns in both tables.
// The texts are views of literals, which live as long as the program, so a row owns nothing.
template <typename Number>
struct StateRow {
  // Repeats the row's own index, which lets IsComplete notice a row in the wrong place: if the
  // rows of Online and GoingOnline changed places, the row at 7 would carry 8 and compiling would
  // stop.
  Number number;
  std::u16string_view name;
  // For kScanRequest, ".......xx.x." marks 7, 8 and 10: the call is allowed in Online, GoingOnline
  // and CommunicationSet. For kUp, ".x.x........" marks 1 and 3: NewCreated or ExistingCreated
  // comes next. Dots alone, as for kZombie, mean that no state follows.
  StateMarks marks;
};

// clang-format off
// Which states may follow a state. A released DTM does not start over.
constexpr StateRow<DtmState> kStates[] = {
    {DtmState::kUp,               u"Up",               ".x.x........"},
    {DtmState::kNewCreated,       u"NewCreated",       "..x........."},
    {DtmState::kNewEnabled,       u"NewEnabled",       "....x......x"},
    {DtmState::kExistingCreated,  u"ExistingCreated",  "....x......."},
    {DtmState::kRunning,          u"Running",          ".....x......"},
    {DtmState::kConfigured,       u"Configured",       ".........xxx"},
    {DtmState::kGoingOffline,     u"GoingOffline",     ".......x..x."},
    {DtmState::kOnline,           u"Online",           "......x...x."},
    {DtmState::kGoingOnline,      u"GoingOnline",      ".......x..x."},
    {DtmState::kDestroyed,        u"Destroyed",        "...........x"},
    {DtmState::kCommunicationSet, u"CommunicationSet", ".....x..x..."},
    {DtmState::kZombie,           u"Zombie",           "............"},
};

// Which states allow a call.
constexpr StateRow<DtmCondition> kConditions[] = {
    {DtmCondition::kPersistInitNew,                u"IPersistXXX::InitNew",                          "x..........."},
    {DtmCondition::kPersistLoad,                   u"IPersistXXX::Load",                             "x..........."},
    {DtmCondition::kPersistSave,                   u"IPersistXXX::Save",                             ".....xxxx.x."},
    {DtmCondition::kEnvironment,                   u"IDtm::Environment",                             ".x.x........"},
    {DtmCondition::kInitNew,                       u"IDtm::InitNew",                                 "..x........."},
    {DtmCondition::kConfig,                        u"IDtm::Config",                                  "....x......."},
    {DtmCondition::kSetCommunication,              u"IDtm::SetCommunication",                        ".....x......"},
    {DtmCondition::kReleaseCommunication,          u"IDtm::ReleaseCommunication",                    "..........x."},
    {DtmCondition::kPrepareToDelete,               u"IDtm::PreparedToDelete",                        ".....x......"},
    {DtmCondition::kPrepareToRelease,              u"IDtm::PrepareToRelease",                        "..x..x...x.."},
    {DtmCondition::kSetLanguage,                   u"IDtm::SetLanguage",                             "..x.xx....x."},
    {DtmCondition::kInvokeFunctionRequest,         u"IDtm::InvokeFunctionRequest",                   ".....xxxx.x."},
    {DtmCondition::kPrepareToReleaseCommunication, u"IDtm::PrepareToReleaseCommunication",           "......xxx.x."},
    {DtmCondition::kPrivateDialogEnabled,          u"IDtm::PrivateDialogEnabled",                    ".....xxxx.x."},
    {DtmCondition::kGetFunctions,                  u"IDtm::GetFunctions",                            "....xxxxx.x."},
    {DtmCondition::kActiveXInformation,            u"IDtmActiveXInformation",                        "....xxxxx.x."},
    {DtmCondition::kApplication,                   u"IDtmApplication",                               ".....xxxx.x."},
    {DtmCondition::kChannel,                       u"IDtmChannel",                                   "....xxxxx.x."},
    {DtmCondition::kDocumentation,                 u"IDtmDocumentation",                             ".....xxxx.x."},
    {DtmCondition::kDiagnosis,                     u"IDtmDiagnosis",                                 ".....xxxx.x."},
    {DtmCondition::kInformation,                   u"IDtmInformation",                               "..x.xxxxx.x."},
    {DtmCondition::kImportExport,                  u"IDtmImportExport",                              ".....x......"},
    {DtmCondition::kOnlineDiagnosis,               u"IDtmOnlineDiagnosis",                           ".......xx.x."},
    {DtmCondition::kOnlineParameter,               u"IDtmOnlineParameter",                           ".......xx.x."},
    {DtmCondition::kParameter,                     u"IDtmParameter",                                 ".....xxxx.x."},
    {DtmCondition::kCommunicationEvents,           u"IFdtCommunicationEvents",                       "......xxx.x."},
    {DtmCondition::kFdtEvents,                     u"IFdtEvents",                                    "....xxxxx.x."},
    {DtmCondition::kFdtChannel,                    u"IFdtChannel",                                   "....xxxxx.x."},
    {DtmCondition::kChannelActiveXInformation,     u"IFdtChannelActiveXInformation",                 "....xxxxx.x."},
    {DtmCondition::kAddChild,                      u"IFdtChannelSubTopology::OnAddChild",            "....xxxxx.x."},
    {DtmCondition::kRemoveChild,                   u"IFdtChannelSubTopology::OnRemoveChild",         "....xxxxx.x."},
    {DtmCondition::kScanRequest,                   u"IFdtChannelSubTopology::ScanRequest",           ".......xx.x."},
    {DtmCondition::kValidateAddChild,              u"IFdtChannelSubTopology::ValidateAddChild",      "....xxxxx.x."},
    {DtmCondition::kValidateRemoveChild,           u"IFdtChannelSubTopology::ValidateRemoveChild",   "....xxxxx.x."},
    {DtmCondition::kAbort,                         u"IFdtCommunication::Abort",                      "......xxx.x."},
    {DtmCondition::kConnectRequest,                u"IFdtCommunication::ConnectRequest",             "......xxx.x."},
    {DtmCondition::kDisconnectRequest,             u"IFdtCommunication::DisconnectRequest",          "......xxx.x."},
    {DtmCondition::kTransactionRequest,            u"IFdtCommunication::TransactionRequest",         "......xxx.x."},
    {DtmCondition::kGetSupportedProtocols,         u"IFdtCommunication::GetSupportedProtocols",      ".....xxxx.x."},
    {DtmCondition::kSequenceBegin,                 u"IFdtCommunication::SequenceBegin",              "......xxx.x."},
    {DtmCondition::kSequenceStart,                 u"IFdtCommunication::SequenceStart",              "......xxx.x."},
    {DtmCondition::kSequenceEnd,                   u"IFdtCommunication::SequenceEnd",                "......xxx.x."},
    {DtmCondition::kFunctionBlockData,             u"IFdtFunctionBlockData",                         ".....xxxx.x."},
    {DtmCondition::kEnvironment2,                  u"IDtm2::Environment2",                           ".x.x........"},
    {DtmCondition::kSetSystemGuiLabel,             u"IDtm2::SetSystemGuiLabel",                      "..x.xxxxx.x."},
    {DtmCondition::kInformation2,                  u"IDtmInformation2",                              "..x.xxxxx.x."},
    {DtmCondition::kHardwareIdentification,        u"IDtmHardwareIdentification",                    "......xxx.x."},
    {DtmCondition::kCommunicationEvents2,          u"IFdtCommunicationEvents2",                      "......xxx.x."},
    {DtmCondition::kSetChildrenAddresses,          u"IFdtChannelSubTopology2::SetChildrenAddresses", "....xxxxx.x."},
    {DtmCondition::kChannelScanRequest,            u"IFdtChannelScan::ScanRequest",                  ".......xx.x."},
    {DtmCondition::kChannelScanCancel,             u"IFdtChannelScan::CancelAction",                 ".......xx.x."},
    {DtmCondition::kInstanceItemList,              u"IDtmSingleInstanceDataAccess::GetItemList",     ".....xxxx.x."},
    {DtmCondition::kInstanceRead,                  u"IDtmSingleInstanceDataAccess::Read",            ".....xxxx.x."},
    {DtmCondition::kInstanceWrite,                 u"IDtmSingleInstanceDataAccess::Write",           ".....xxxx.x."},
    {DtmCondition::kDeviceCancelRequest,           u"IDtmSingleDeviceDataAccess::CancelRequest",     "......xxx.x."},
    {DtmCondition::kDeviceItemList,                u"IDtmSingleDeviceDataAccess::ItemListRequest",   ".....xxxx.x."},
    {DtmCondition::kDeviceRead,                    u"IDtmSingleDeviceDataAccess::ReadRequest",       ".......xx.x."},
    {DtmCondition::kDeviceWrite,                   u"IDtmSingleDeviceDataAccess::WriteRequest",      ".......xx.x."},
};
// clang-format on

constexpr const auto& RowOf(DtmState state) { return kStates[static_cast<std::size_t>(state)]; }
// The type of the argument chooses between the tables, so that IsComplete can serve both with the
// same code. The result refers to the table's own row, not to a copy, which the comparison of
// addresses there relies on.
constexpr const auto& RowOf(DtmCondition condition) { return kConditions[static_cast<std::size_t>(condition)]; }

// Rows stand in the order of their numbers, with a mark for each state.
constexpr bool IsComplete(const auto& rows) {
  // The row must come in by reference, since a copy would have an address of its own. Going from
  // the row's number back to the same address proves that number and index agree. The length is
  // measured against the rows of kStates, 12 at present, one for each state.
  return std::all_of(std::begin(rows), std::end(rows), [](const auto& row) {
    return &row == &RowOf(row.number) && row.marks.size() == std::size(kStates);
  });
}
// Stops the build, not the program: both lookups index without a check, so a shifted row would
// silently give the rules of its neighbour. Order and length are proved here, but not the marks
// themselves, so an edited x has to be counted by hand.
static_assert(IsComplete(kStates) && IsComplete(kConditions));

}  // namespace dtm
