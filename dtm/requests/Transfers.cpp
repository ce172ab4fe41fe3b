#include "dtm/requests/Transfers.h"

#include "DtmSpecific/MenuTable.h"
#include "dtm/DTMCoreImpl.h"
#include "foundation/LanguageSupport.h"
#include "foundation/threads/InvokeAsync.h"
#include "platform/Format.h"

namespace dtm {

namespace {

using End = CTransferResult::End;

struct Direction {
  NotificationCode accepted;
  NotificationCode ended;
  std::u16string_view failed;    // what the controls are told
  std::u16string_view progress;  // a language key
  std::u16string_view cancelled_progress;
  void (CFrame::*tell_end)(std::u16string_view invoke_id, bool succeeded);
  // Returns null when the user refuses.
  std::shared_ptr<CTransferRequest> (*prepare)(CDTMCoreImpl& core, std::u16string_view invoke_id);
  CTransferResult (*perform)(CHARTDeviceModel& model, CTransferRequest& request);
};

constexpr Direction kUpload{
    .accepted = NotificationCode::kUploadAccepted,
    .ended = NotificationCode::kUploadEnded,
    .failed = u"Failed",
    .progress = u"UPLOAD_SERVICE_PROGRESS",
    .cancelled_progress = u"UPLOAD_SERVICE_PROGRESS",
    .tell_end = &CFrame::SignalUploadFinished,
    .prepare = [](auto& core,
                  auto invoke_id) { return core.GetDeviceModel().GetUploadService().PrepareUpload(invoke_id); },
    .perform = [](auto& model, auto& request) { return model.GetUploadService().PerformUploadFromDevice(request); }};

constexpr Direction kDownload{
    .accepted = NotificationCode::kDownloadAccepted,
    .ended = NotificationCode::kDownloadEnded,
    .failed = u"Error",
    .progress = u"DOWNLOAD_SERVICE_PROGRESS",
    .cancelled_progress = {},
    .tell_end = &CFrame::SignalDownloadFinished,
    .prepare =
        [](auto& core, auto invoke_id) {
          const bool has_control_edits = core.HasOfflineChanges() && core.GetUIManager().HasControl(kOfflineControl);
          auto transfer = core.GetDeviceModel().GetDownloadService().PrepareDownload(invoke_id, has_control_edits);
          if (transfer) transfer->question = core.GetDownloadQuestion();
          return transfer;
        },
    .perform = [](auto& model, auto& request) { return model.GetDownloadService().PerformDownloadToDevice(request); }};

// A question to the user. The worker serves other requests until the user agrees, and others may use the data set.
struct Question {
  std::shared_ptr<void> lock;            // on the data set
  std::atomic<bool> has_agreed = false;  // the lock counts only then
};

// While a method of the device runs, whose user may take his time, no transfer begins.
bool IsMethodRunning(CDTMCoreImpl& core) { return core.GetDeviceModel().GetMethods().IsMethodRunning(); }

class FrameTransfer : public CRequest {
 public:
  FrameTransfer(CDTMCoreImpl& core, const Direction& direction, std::shared_ptr<CTransferRequest> transfer)
      : core_(core),
        direction_(direction),
        frame_(core.GetFrame().Keep()),
        transfer_(std::move(transfer)),
        lock_(core.LockDataSet()) {
    core.GetUIManager().NotifyAllControls(direction.accepted, {});
  }

  // Goes on with an earlier request, which has met a question.
  FrameTransfer(FrameTransfer& earlier, std::shared_ptr<Question> question)
      : core_(earlier.core_),
        direction_(earlier.direction_),
        frame_(earlier.frame_),
        transfer_(earlier.transfer_),
        question_(std::move(question)) {
    earlier.goes_on_ = true;
  }

  ~FrameTransfer() override {
    if (goes_on_) return;
    lock_.reset();
    const bool has_succeeded = end_ == End::kSuccess;
    const bool is_cancelled = !has_succeeded && transfer_->is_cancelled;
    const auto invoke_id = transfer_->invoke_id;
    transfer_.reset();  // whoever is told of the end may ask whether another transfer goes on
    core_.GetUIManager().NotifyAllControls(direction_.ended, is_cancelled    ? u"Canceled"
                                                             : has_succeeded ? u"Success"
                                                                             : direction_.failed);
    if (is_refused_) return;
    const auto progress = is_cancelled ? direction_.cancelled_progress : direction_.progress;
    core_.GetFrameEvents().EndProgress(frame_, progress.empty() ? std::u16string() : Translate(progress));
    if (is_cancelled) return;
    core_.GetFrameEvents().Push([has_succeeded, tell_end = direction_.tell_end, frame = frame_, invoke_id] {
      ((*frame).*tell_end)(invoke_id, has_succeeded);
    });
  }

  void Execute(CDTMCoreImpl& core) override {
    if (question_) {
      if (!question_->has_agreed) return;
      lock_ = std::move(question_->lock);
    }
    if (lock_) {
      const auto result = direction_.perform(core.GetDeviceModel(), *transfer_);
      end_ = result.end;
      if (end_ == End::kSuccess) core.GetDeviceModel().GetConsistencyService().CheckConsistent();
      core.GetDeviceModel().GetMethods().UpdateWarnings();
      if (end_ == End::kAsks && !transfer_->is_cancelled) Ask(core, result.question);
    } else {
      const CBaseException reason(HERE, kErrorCannotLockDataSet);
      core.GetMessages().SignalError(FormatText(Translate(u"ERROR_CONNECTED_DEVICE"), reason.GetErrorText()));
    }
  }

  bool KeepsItsPlace() const override { return true; }
  bool IsReady() const override { return !question_ || question_->has_agreed || transfer_->is_cancelled; }
  bool IsCancelled(CDTMCoreImpl&) const override { return transfer_->is_cancelled; }
  // The frame learns of the refusal from the result of its own call, so no event tells it.
  void Refuse() { is_refused_ = true; }

 private:
  void Ask(CDTMCoreImpl& core, const std::u16string& text) {
    const auto question = std::make_shared<Question>();
    lock_.reset();
    if (!core.GetRequests().PushFront(std::make_unique<FrameTransfer>(*this, question))) return;
    const auto ask = [=, frame = frame_, weak_core = core.weak_from_this(), title = Translate(direction_.progress)] {
      const auto answer = CUserDialog(frame).ShowDialog(MessageType::kQuestion, title, text, MessageButtons::kYesNo,
                                                        MessageButton::kNo);
      const auto asker = weak_core.lock();
      if (!asker) return;
      const bool has_agreed = answer == MessageAnswer::kYes;
      if (has_agreed) question->lock = asker->LockDataSet();  // a method may begin while the frame takes its time
      if (has_agreed && !IsMethodRunning(*asker)) {
        question->has_agreed = true;
        return asker->GetRequests().CheckAgain();
      }
      question->lock.reset();
      if (has_agreed) asker->GetMessages().SignalError(Translate(u"NO_TRANSFER_METHOD_RUNNING"));
      asker->GetRequests().RemoveIf([&](const CRequest& request) {
        const auto* transfer = dynamic_cast<const FrameTransfer*>(&request);
        return transfer && transfer->question_ == question;
      });
    };
    InvokeAsync(ask);
  }

  CDTMCoreImpl& core_;
  const Direction& direction_;
  const std::shared_ptr<CFrame> frame_;
  std::shared_ptr<CTransferRequest> transfer_;
  std::shared_ptr<void> lock_;  // on the data set
  const std::shared_ptr<Question> question_;
  End end_ = End::kFailed;
  bool goes_on_ = false;
  bool is_refused_ = false;
};

bool Queue(CDTMCoreImpl& core, const Direction& direction, std::u16string_view invoke_id) {
  const auto refuse = [&core] {
    core.GetFrame().SignalError(Translate(u"NO_TRANSFER_METHOD_RUNNING"));
    return false;
  };
  if (IsMethodRunning(core)) return refuse();
  auto transfer = direction.prepare(core, invoke_id);
  if (!transfer) return false;
  core.StartRequests();
  auto* waiting = new FrameTransfer(core, direction, std::move(transfer));
  std::unique_ptr<CRequest> request(waiting);
  // A method may have begun while the user was asked, or while the frame locked the data set.
  const bool is_method_running = IsMethodRunning(core);
  if (!is_method_running && core.GetRequests().PushBeforeReadings(std::move(request))) return true;
  waiting->Refuse();
  request.reset();
  return is_method_running ? refuse() : false;
}

}  // namespace

bool QueueUpload(CDTMCoreImpl& core, std::u16string_view invoke_id) { return Queue(core, kUpload, invoke_id); }
bool QueueDownload(CDTMCoreImpl& core, std::u16string_view invoke_id) { return Queue(core, kDownload, invoke_id); }

bool IsTransferring(CDTMCoreImpl& core) {
  return core.GetDeviceModel().GetUploadService().IsBusy() || core.GetDeviceModel().GetDownloadService().IsBusy();
}

void CancelTransfer(CDTMCoreImpl& core, std::u16string_view invoke_id) {
  core.GetDeviceModel().GetUploadService().Cancel(invoke_id);
  core.GetDeviceModel().GetDownloadService().Cancel(invoke_id);
  core.GetRequests().RemoveIf([&core](const CRequest& request) {
    return dynamic_cast<const FrameTransfer*>(&request) && request.IsCancelled(core);
  });
}

}  // namespace dtm
