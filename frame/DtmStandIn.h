#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "HART/HartAccessSynchron.h"
#include "frame/CommunicationChannel.h"
#include "platform/Text.h"
#include "platform/com/Proxy.h"

namespace dtm {

// Replaces the DTM core where the rooms below it are tested alone. Stands between the frame's channel to one device and
// the device model. Allows every operation, moves through the states of a connection as the DTM does, and notes each
// event as a line.
class DtmStandIn : public IDTMStatus,
                   public IFdtInterfaceAccess,
                   public IDTMNotification,
                   public IUIManager,
                   public IDataSet,
                   public IUserDialog {
 public:
  // The device outlives this object. The channel is set, but not connected.
  explicit DtmStandIn(IHartDevice& device);
  ~DtmStandIn() override { provider_.Release(); }

  CommunicationChannel& Channel() { return *channel_; }
  CCommunicationProviderEx& Provider() { return provider_; }
  CHartAccessSynchron& Access() { return access_; }
  // The interfaces for a device model.
  CBaseLibraryInterfaces Interfaces() { return {this, this, this, this, &access_, {}, {}, this}; }
  // The events since the last call.
  std::vector<std::string> TakeEvents();

  DtmState GetState() const override;
  void SetState(DtmState state, std::u16string_view details) override;
  void VerifyCondition(DtmCondition) const override {}
  std::u16string GetLogTag() const override { return u"GD-1"; }
  void SetIsModifiedInDevice(bool modified) override;
  ComPtr<IFdtCommunication> GetCommunication() override { return lent_channel_.Get(); }
  void SignalError(std::u16string_view text) override { Tell("error: " + ToUtf8(text)); }
  void SignalProgress(std::u16string_view, std::uint16_t percent, bool) override {
    Tell("progress " + std::to_string(percent));
  }
  void SetDataSetState(DataSetState state) override { Tell("data set: " + ToUtf8(DataSetStateToString(state))); }
  void SetModified() override { Tell("data set: modified"); }
  void Publish() override { Tell("data set: published"); }
  void NotifyControl(std::u16string_view control, NotificationCode code, std::u16string_view text) override;
  bool HasControl(std::u16string_view) const override { return true; }
  void NotifyAllControls(NotificationCode code, std::u16string_view text) override {
    NotifyControl(u"all", code, text);
  }
  // The user presses the default button.
  MessageAnswer ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text,
                           MessageButtons buttons, MessageButton default_button) override;
  void ShowMessage(MessageType, std::u16string_view, std::u16string_view text) override {
    Tell("dialog: " + ToUtf8(text));
  }
  bool IsThere() const override { return true; }

 private:
  void Tell(std::string event);

  mutable std::mutex mutex_;  // guards `state_` and `events_`
  DtmState state_ = DtmState::kCommunicationSet;
  std::vector<std::string> events_;
  ComPtr<CommunicationChannel> channel_;
  GlobalInterface<IFdtCommunication> lent_channel_;
  CCommunicationProviderEx provider_;
  CHartAccessSynchron access_;
};

}  // namespace dtm
