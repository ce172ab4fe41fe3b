#include "dtm/requests/Printing.h"

#include <optional>

#include "dtm/DTMCoreImpl.h"
#include "dtm/requests/OnlineValues.h"
#include "dtm/requests/Transfers.h"
#include "foundation/LanguageSupport.h"

namespace dtm {

namespace {

constexpr std::u16string_view kMethodRuns = u"NO_PRINTING_METHOD_RUNNING";
constexpr std::u16string_view kTransferRuns = u"NO_PRINTING_TRANSFER_RUNNING";
constexpr std::u16string_view kFailed = u"DOCUMENTATION_SERVICE_CONSTRUCTING_ERROR";

// The result that the caller waits for. The caller may give up before.
struct Printout {
  Event is_ended{Event::Reset::kManual};
  std::atomic<bool> has_begun = false;
  std::optional<std::u16string> document;
};

class OnlinePrintRequest : public CRequest {
 public:
  OnlinePrintRequest(PrintRequest wanted, std::shared_ptr<Printout> printout)
      : wanted_(std::move(wanted)), printout_(std::move(printout)) {}
  ~OnlinePrintRequest() override { printout_->is_ended.Set(); }

  void Execute(CDTMCoreImpl& core) override {
    printout_->has_begun = true;
    if (!core.GetConnectedDevice().IsExpected()) core.GetConnectedDevice().Reset();
    PrepareOnlineValues(core);
    wanted_.reads_device = core.GetConnectedDevice().IsExpected();  // a busy device tells its readings all the same
    printout_->document = core.GetDeviceModel().GetDocumentationService().GetDocumentation(wanted_);
  }

  const Printout& GetPrintout() const { return *printout_; }

 private:
  PrintRequest wanted_;
  const std::shared_ptr<Printout> printout_;
};

// The reason to wait for a printout no longer, as a language key, or an empty text. A method may wait for the user,
// whom this call locks out, and transfers that come first take a minute each. A channel can stay silent with this
// request or an earlier one.
std::u16string_view FindObstacle(CDTMCoreImpl& core, const Printout& printout) {
  if (core.GetDeviceModel().GetMethods().IsMethodRunning()) return kMethodRuns;
  if (!printout.has_begun && IsTransferring(core)) return kTransferRuns;
  return core.GetHartAccess().IsSilent() ? kFailed : u"";
}

// Returns an empty text when the printout has ended, else the reason as a language key. Nobody reads on for a printout
// that is given up, and after a silent channel, the next request tries a new connection.
std::u16string_view WaitForEnd(CDTMCoreImpl& core, Printout& printout) {
  while (!Wait::For(printout.is_ended, std::chrono::seconds(1), Pump::kMessages)) {
    const auto obstacle = FindObstacle(core, printout);
    if (obstacle.empty()) continue;
    core.GetRequests().Cancel([&](const CRequest& request) {
      const auto* printing = dynamic_cast<const OnlinePrintRequest*>(&request);
      return printing && &printing->GetPrintout() == &printout;
    });
    if (obstacle == kFailed) core.GetHartAccess().Abort();
    return obstacle;
  }
  return printout.document ? u"" : kFailed;
}

std::u16string PrintOnline(CDTMCoreImpl& core, const PrintRequest& wanted) {
  auto& requests = core.GetRequests();
  const auto printout = std::make_shared<Printout>();
  const bool may_wait = !requests.IsWaitingForCaller();  // the worker may just call the channel
  const bool is_queued =
      may_wait && requests.PushBeforeReadings(std::make_unique<OnlinePrintRequest>(wanted, printout));
  const auto problem = is_queued ? WaitForEnd(core, *printout) : kFailed;
  if (problem.empty()) return std::move(*printout->document);
  core.GetFrame().SignalError(Translate(problem));
  return {};
}

}  // namespace

std::u16string GetPrintout(CDTMCoreImpl& core, std::u16string_view function_call) {
  const auto function = core.GetFunctionManager().GetPrintedFunction(function_call);
  if (core.GetDeviceModel().GetMethods().IsMethodRunning()) {
    core.GetFrame().SignalError(Translate(kMethodRuns));
    return {};
  }
  const PrintRequest wanted{.function_id = function,
                            .user = core.GetUserInfo().GetRoles(),
                            .version = CDeviceType(core.GetStatus().GetDeviceType()).GetVersionInfo(),
                            .get_tag = [&core] { return core.GetTag().GetValue(); }};
  const bool has_channel = IsCommunicationSet(core.GetStatus().GetState());
  if (function == kOnlineFunction && has_channel) return PrintOnline(core, wanted);
  return core.GetDeviceModel().GetDocumentationService().GetDocumentation(wanted);
}

}  // namespace dtm
