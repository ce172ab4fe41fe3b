#pragma once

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
  explicit Workplace(ComPtr<FrameApplication> frame) : frame_(std::move(frame)) {
    for (const auto* library :
         {"libCommunicationEvents_library.so", "libVelmor_Zemla_DTM_OnlineUI.so", "libVelmor_Zemla_DTM_OfflineUI.so"}) {
      Check(RegisterLibrary(installation_.Library().parent_path() / library));
    }
    Start({});
  }
  ~Workplace() { Stop(); }

  // Opens the project with another data set, in a new DTM. All controls are closed before.
  void Load(const DataSet& stored) {
    Stop();
    Start(stored);
  }

  const InstalledDtm& GetInstallation() const { return installation_; }
  SimulatedDetector& GetDetector() { return detector_; }
  CommunicationChannel& GetChannel() { return *channel_; }
  const ComPtr<IDtm>& GetDtm() const { return dtm_; }
  DtmInstance& GetInstance() { return *instance_; }

 private:
  void Start(const std::optional<DataSet>& stored) {
    Check(InstalledDtm::CreateDtm(dtm_));
    instance_.emplace(dtm_, frame_);
    if (stored) {
      instance_->Load(*stored);
    } else {
      instance_->SetUp();
    }
    frame_->AddDtm(u"GD-1", dtm_.Get());
    instance_->Connect(channel_.Get());
  }
  void Stop() {
    instance_->Disconnect();
    instance_->End();
    frame_->TakeLines();
  }

  const ComPtr<FrameApplication> frame_;
  SimulatedDetector detector_;
  const ComPtr<CommunicationChannel> channel_ = MakeCom<CommunicationChannel>(detector_);
  const InstalledDtm installation_;
  ComPtr<IDtm> dtm_;
  std::optional<DtmInstance> instance_;
};

}  // namespace dtm
