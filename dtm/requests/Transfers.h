#pragma once

#include <string_view>

namespace dtm {

class CDTMCoreImpl;

// Both queue a transfer for the frame, which knows it by its invoke id. Whatever becomes of one that is accepted, its
// end is told once: the controls learn how it ended, and the frame whether it succeeded, also when it has let go of the
// DTM by then. A transfer that was cancelled only closes its progress. False for one that is refused, as while a method
// of the device runs, whose user may take his time.
bool QueueUpload(CDTMCoreImpl& core, std::u16string_view invoke_id);
bool QueueDownload(CDTMCoreImpl& core, std::u16string_view invoke_id);
// Whether any was accepted that has not ended.
bool IsTransferring(CDTMCoreImpl& core);
// Without effect on a transfer that has ended.
void CancelTransfer(CDTMCoreImpl& core, std::u16string_view invoke_id);

}  // namespace dtm
