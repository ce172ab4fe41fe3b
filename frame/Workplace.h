#pragma once

#include <functional>
#include <optional>

#include "frame/CommunicationChannel.h"
#include "frame/DtmInstance.h"
#include "frame/InstalledDtm.h"
#include "frame/SimulatedDetector.h"

namespace dtm {

// An engineer's place of work: the DTM and its controls are installed, and the frame's project holds one detector, with
// a link to it. Needs a thread that is an apartment.
class Workplace {
 public:
  // Another device can stand at the end of the link. It outlives the workplace.
  explicit Workplace(ComPtr<FrameApplication> frame, IHartDevice* device = nullptr)
      : frame_(std::move(frame)), channel_(MakeCom<CommunicationChannel>(device ? *device : detector_)) {
    for (const auto* library :
         {"libCommunicationEvents_library.so", "libVelmor_Zemla_DTM_OnlineUI.so", "libVelmor_Zemla_DTM_OfflineUI.so"}) {
      Check(RegisterLibrary(installation_.Library().parent_path() / library));
    }
    channel_->SetAnswers(CommunicationChannel::Answers::kLater);  // a slow link does not hold up the windows
    frame_->Set("SaveRequest", {.accepts = false});  // the project has no file: nobody need wait until it is saved
    const auto dtm = Create();
    DtmInstance(dtm, frame_).SetUp();
    Start(dtm);
  }
  ~Workplace() { Stop(); }
  // Lets go of the DTM. All controls are closed before. When it has told what it leaves behind, there is still a way
  // back: without a yes to `may_end` it goes on, and the result is false.
  bool Stop(const std::function<bool()>& may_end = {}) {
    if (!instance_) return true;
    instance_->Disconnect();
    if (may_end && !may_end()) {
      instance_->Connect(channel_.Get());
      return false;
    }
    instance_->End();
    instance_.reset();
    return true;
  }

  // Opens the project with another data set, in a new DTM, when the old one may end. All controls are closed before.
  // What is no data set raises a ComError, and the old DTM goes on.
  bool Load(const DataSet& stored, const std::function<bool()>& may_end = {}) {
    const auto dtm = Create();
    DtmInstance(dtm, frame_).Load(stored);
    if (!Stop(may_end)) return false;
    Start(dtm);
    return true;
  }

  const InstalledDtm& GetInstallation() const { return installation_; }
  SimulatedDetector& GetDetector() { return detector_; }
  CommunicationChannel& GetChannel() { return *channel_; }
  const ComPtr<IDtm>& GetDtm() const { return dtm_; }
  DtmInstance& GetInstance() { return *instance_; }

 private:
  static ComPtr<IDtm> Create() {
    ComPtr<IDtm> dtm;
    Check(InstalledDtm::CreateDtm(dtm));
    return dtm;
  }
  void Start(const ComPtr<IDtm>& dtm) {
    dtm_ = dtm;
    instance_.emplace(dtm_, frame_);
    frame_->AddDtm(u"GD-1", dtm_.Get());
    instance_->Connect(channel_.Get());
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Check(dtm_->PrivateDialogEnabled(VARIANT_TRUE, &accepted));
  }

  const ComPtr<FrameApplication> frame_;
  SimulatedDetector detector_;
  const ComPtr<CommunicationChannel> channel_;
  const InstalledDtm installation_;
  ComPtr<IDtm> dtm_;
  std::optional<DtmInstance> instance_;
};

}  // namespace dtm
