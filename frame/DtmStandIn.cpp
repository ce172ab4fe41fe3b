/*
 * Plays the DTM core for the layers below it and records what they report. State changes, dialogs
 * and notifications all end in Tell, which appends one line to a list that TakeEvents hands over
 * and empties. SetState lets through just the transitions that CanFollow allows. One mutex guards
 * the state and the list, so calls may come from several threads.
 */
#include "frame/DtmStandIn.h"

#include "foundation/documents/FdtEnumerations.h"
#include "frame/OwnClassRegistry.h"
#include "platform/System.h"
#include "platform/Text.h"
#include "platform/com/ClassObjects.h"

namespace dtm {

namespace {

// Registers the library that a frame's installation brings along.
struct Installation {
  Installation() { Check(RegisterLibrary(GetModuleDirectory(&living_objects) / "libCommunicationEvents_library.so")); }
};

// These names begin the event lines. A state without its own case, such as kZombie, is noted as
// "unexpected".
std::string Name(DtmState state) {
  switch (state) {
    case DtmState::kGoingOffline:
      return "GoingOffline";
    case DtmState::kOnline:
      return "Online";
    case DtmState::kGoingOnline:
      return "GoingOnline";
    case DtmState::kCommunicationSet:
      return "CommunicationSet";
    default:
      return "unexpected";
  }
}

// A connection goes from kCommunicationSet over kGoingOnline to kOnline, and back over
// kGoingOffline. Jumping from kCommunicationSet straight to kOnline is refused. A failed
// disconnection may return from kGoingOffline to kOnline, and kZombie can be entered from
// everywhere but left for no other state.
bool CanFollow(DtmState old, DtmState next) {
  switch (next) {
    case DtmState::kGoingOnline:
      return old == DtmState::kCommunicationSet;
    case DtmState::kOnline:
      return old == DtmState::kGoingOnline || old == DtmState::kGoingOffline;
    case DtmState::kGoingOffline:
      return old == DtmState::kOnline;
    case DtmState::kCommunicationSet:
      return old != DtmState::kZombie;
    case DtmState::kZombie:
      return true;
    default:
      return false;
  }
}

}  // namespace

DtmStandIn::DtmStandIn(IHartDevice& device)
    : channel_(MakeCom<CommunicationChannel>(device)), lent_channel_(channel_.Get()) {
  UseOwnClassRegistry();
  // Being static, this registers the library once per process, at the first construction. It
  // follows UseOwnClassRegistry so that the registry is chosen before anything is entered.
  static const Installation installation;
  provider_.Initialize(*this, *this);
  access_.SetCommunicationProvider(&provider_);
  access_.SetConnectParameters({GetLogTag(), 0, {}, {}});
}

std::vector<std::string> DtmStandIn::TakeEvents() {
  const std::lock_guard lock(mutex_);
  return std::exchange(events_, {});
}

DtmState DtmStandIn::GetState() const {
  const std::lock_guard lock(mutex_);
  return state_;
}

// Setting the current state again is accepted and leaves no event. A forbidden transition throws
// before anything changes.
void DtmStandIn::SetState(DtmState state, std::u16string_view details) {
  {
    const std::lock_guard lock(mutex_);
    if (state == state_) return;
    if (!CanFollow(state_, state)) throw CBaseException(HERE, kErrorInvalidStateTransition);
    state_ = state;
  }
  // The lock has ended by now because Tell takes the same mutex. Details follow a bar, as in
  // "Online|details".
  Tell(Name(state) + (details.empty() ? "" : "|" + ToUtf8(details)));
}

void DtmStandIn::SetIsModifiedInDevice(bool modified) {
  Tell(modified ? "modified in device" : "not modified in device");
}

void DtmStandIn::NotifyControl(std::u16string_view control, NotificationCode code, std::u16string_view text) {
  Tell(ToUtf8(control) + " " + std::to_string(static_cast<std::int32_t>(code)) + " " + ToUtf8(text));
}

MessageAnswer DtmStandIn::ShowDialog(MessageType, std::u16string_view, std::u16string_view text, MessageButtons,
                                     MessageButton default_button) {
  Tell("dialog: " + ToUtf8(text));
  // The default button becomes the answer by way of its text, which both enumerations share.
  return StringToMessageButton(MessageButtonToString(default_button));
}

void DtmStandIn::Tell(std::string event) {
  const std::lock_guard lock(mutex_);
  events_.push_back(std::move(event));
}

}  // namespace dtm
