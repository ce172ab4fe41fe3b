#pragma once

#include <string_view>

namespace dtm {

class CDTMCoreImpl;

// QueueUpload and QueueDownload queue a transfer for the frame, which knows the transfer by its invoke id. They return
// false when the transfer is refused, as while a method of the device runs, whose user may take his time. The end of
// an accepted transfer is told once, whatever happens: the controls learn how it ended, and the frame whether it
// succeeded, also when the frame has let go of the DTM by then. Of a cancelled transfer, the frame only learns that
// the progress is over.
bool QueueUpload(CDTMCoreImpl& core, std::u16string_view invoke_id);
bool QueueDownload(CDTMCoreImpl& core, std::u16string_view invoke_id);
// Whether an accepted transfer has not ended yet.
bool IsTransferring(CDTMCoreImpl& core);
// Without effect on a transfer that has ended.
void CancelTransfer(CDTMCoreImpl& core, std::u16string_view invoke_id);

}  // namespace dtm
