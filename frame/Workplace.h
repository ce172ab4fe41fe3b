#pragma once

#include <functional>
#include <optional>

#include "foundation/errors/BaseException.h"
#include "frame/CommunicationChannel.h"
#include "frame/DtmInstance.h"
#include "frame/InstalledDtm.h"
#include "frame/SimulatedDetector.h"

namespace dtm {

// An engineer's place of work: the DTM and its controls are installed, and the frame's project holds one detector, with
// a link to it. Needs a thread that is an apartment.
class Workplace {
 public:
  // With `device`, another device stands at the end of the link. That device must outlive the workplace.
  explicit Workplace(ComPtr<FrameApplication> frame, IHartDevice* device = nullptr,
                     CreateDtm create_dtm = InstalledDtm::CreateDtm)
      : frame_(std::move(frame)),
        channel_(MakeCom<CommunicationChannel>(device ? *device : detector_)),
        create_dtm_(std::move(create_dtm)) {
    for (const auto* library :
         {"libCommunicationEvents_library.so", "libVelmor_Zemla_DTM_OnlineUI.so", "libVelmor_Zemla_DTM_OfflineUI.so"}) {
      Check(RegisterLibrary(installation_.Library().parent_path() / library));
    }
    channel_->SetAnswers(CommunicationChannel::Answers::kLater);  // a slow link does not hold up the windows
    frame_->Set("SaveRequest", {.accepts = false});  // the project has no file: nobody need wait until it is saved
    const auto dtm = Create();
    DtmInstance(dtm, frame_).SetUp();
    Connect(dtm);
    Use(dtm);
  }
  ~Workplace() {
    try {
      Stop();
    } catch (...) {
      LogCaught(HERE);
    }
  }

  // Lets the DTM end. The caller has closed all controls before. Once the DTM has told what it leaves behind, `may_end`
  // can still say no: then the DTM goes on, and the result is false. When the DTM refuses to end, it goes on too, and
  // an error is raised.
  bool Stop(const std::function<bool()>& may_end = {}) {
    if (instance_ && !EndDtm(may_end, [] {})) return false;
    instance_.reset();
    return true;
  }
  // Opens the project with another data set, in a new DTM, and lets the old DTM end as Stop does. When anything fails,
  // as with a text that is no data set, raises an error, and the old DTM goes on.
  bool Load(const DataSet& stored, const std::function<bool()>& may_end = {}) {
    const auto dtm = Create();
    DtmInstance(dtm, frame_).Load(stored);
    if (!EndDtm(may_end, [&] { Connect(dtm); })) return false;
    Use(dtm);
    return true;
  }

  const InstalledDtm& GetInstallation() const { return installation_; }
  SimulatedDetector& GetDetector() { return detector_; }
  CommunicationChannel& GetChannel() { return *channel_; }
  const ComPtr<IDtm>& GetDtm() const { return dtm_; }
  DtmInstance& GetInstance() { return *instance_; }

 private:
  ComPtr<IDtm> Create() const {
    ComPtr<IDtm> dtm;
    Check(create_dtm_(dtm));
    return dtm;
  }
  void Connect(const ComPtr<IDtm>& dtm) const {
    DtmInstance(dtm, frame_).Connect(channel_.Get());
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Check(dtm->PrivateDialogEnabled(VARIANT_TRUE, &accepted));
  }
  void Use(const ComPtr<IDtm>& dtm) {
    dtm_ = dtm;
    instance_.emplace(dtm_, frame_);
    frame_->AddDtm(kSystemTag, dtm_.Get());
  }
  // Lets the DTM end, if `may_end` agrees. The successor begins when the DTM has given back the channel, but before the
  // DTM ends: should the successor fail, the DTM takes the channel again and goes on.
  bool EndDtm(const std::function<bool()>& may_end, const std::function<void()>& begin_successor) {
    instance_->Disconnect();
    try {
      if (!may_end || may_end()) {
        begin_successor();
        instance_->End();
        return true;
      }
    } catch (...) {
      instance_->Connect(channel_.Get());
      throw;
    }
    instance_->Connect(channel_.Get());
    return false;
  }

  const ComPtr<FrameApplication> frame_;
  SimulatedDetector detector_;
  const ComPtr<CommunicationChannel> channel_;
  const CreateDtm create_dtm_;
  const InstalledDtm installation_;
  ComPtr<IDtm> dtm_;
  std::optional<DtmInstance> instance_;
};

}  // namespace dtm
