/*
 * Turns changes of the connection's state into what the frame and the open controls hear.
 * OnStateChanged tells the controls directly, but pushes the frame's part to a queue, so that the
 * frame's methods don't run inside the state change. From there, TellFrame picks the form by FDT
 * version: an online or offline signal for 1.2, a transition document otherwise. The device-lost
 * mark carries over between calls, so these must come in the order of the changes.
 */
#include "dtm/state/OnlineStateObserver.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/errors/BaseException.h"
#include "foundation/errors/Logger.h"

namespace dtm {

namespace {

std::u16string_view GetTransitionStateName(DtmState state) {
  switch (state) {
    case DtmState::kGoingOffline:
      return u"goingOffline";
    case DtmState::kOnline:
      return u"online";
    case DtmState::kGoingOnline:
      return u"goingOnline";
    case DtmState::kCommunicationSet:
      return u"communicationSet";
    default:
      // Configured would get an empty name here, but OnStateChanged passes on no move from or to
      // it.
      return {};
  }
}

// Returns the error that ended the connection, or nothing. Details that can't be read are no reason to keep the
// transition from the frame.
XmlNode FindCommunicationError(std::u16string_view details) try {
  if (details.empty()) return {};
  return GetXMLLoader().LoadFromString(details, Validation::kNone, kFdtPrefixes).Select(u"//fdt:CommunicationError");
} catch (...) {
  LogCaught(HERE);
  return {};
}

std::u16string MakeTransitionDocument(DtmState previous, DtmState state, std::u16string_view details) {
  constexpr std::u16string_view kNamespace = u"x-schema:DTMStateSchema.xml";
  XmlDocument document;
  auto root = document.AddElement(u"FDT", kNamespace);
  root.SetAttribute(u"xmlns:fdt", u"x-schema:FDTDataTypesSchema.xml");
  auto transition = root.AddElement(u"DtmStateTransition", kNamespace);
  transition.AddElement(u"PreviousState", kNamespace)
      .SetAttribute(u"fdt:dtmStateMachine", GetTransitionStateName(previous));
  transition.AddElement(u"CurrentState", kNamespace)
      .SetAttribute(u"fdt:dtmStateMachine", GetTransitionStateName(state));
  if (const auto error = FindCommunicationError(details)) transition.Append(error);
  auto text = document.Xml();
  GetLogger().Log(kLogLibraryTrace, {}, HERE, text);
  return text;
}

// A 1.2 frame hears only of a connection made or ended. A failed try (GoingOnline to
// CommunicationSet) or a return from GoingOffline to Online tells it nothing.
void TellFrame(IFrame& frame, DtmState previous, DtmState state, std::u16string_view details) {
  if (frame.GetFdtVersion() != FdtVersion::k1_2) {
    frame.SignalStateTransition(MakeTransitionDocument(previous, state, details));
  } else if (previous == DtmState::kGoingOnline && state == DtmState::kOnline) {
    frame.SignalOnlineStateChanged(true);
  } else if ((previous == DtmState::kGoingOffline || previous == DtmState::kOnline) &&
             state == DtmState::kCommunicationSet) {
    frame.SignalOnlineStateChanged(false);
  }
}

}  // namespace

void COnlineStateObserver::OnStateChanged(DtmState previous, DtmState state, std::u16string_view details) {
  // With the channel, functions come and go.
  const bool has_channel = IsCommunicationSet(state);
  if (has_channel != IsCommunicationSet(previous)) {
    frame_events_.Push([frame = frame_] { frame->SignalFunctionChanged(); });
  }
  if (!has_channel && state != DtmState::kConfigured) return;
  if (previous != DtmState::kConfigured && state != DtmState::kConfigured) {
    // The details are only a view, which may not outlast the call, so the queued function keeps
    // its own text. It also holds a share of the frame and doesn't need this observer.
    frame_events_.Push([frame = frame_, previous, state, text = std::u16string(details)] {
      TellFrame(*frame, previous, state, text);
    });
  }
  // The user sees nothing of the tries to find a lost device again.
  if (state == DtmState::kOnline || !has_channel) is_device_lost_ = false;
  // CommunicationSet right after Configured is no loss. After a failed try it sets the mark, the
  // next GoingOnline still shows it, and Online clears it.
  if (state == DtmState::kCommunicationSet && previous != DtmState::kConfigured) is_device_lost_ = true;
  const bool is_aborted = state == DtmState::kCommunicationSet && !details.empty();
  ui_manager_.NotifyAllControls(NotificationCode::kDtmInfo,
                                std::u16string(u"<DTMInfo state='")
                                    .append(is_aborted ? u"Aborted" : GetStateName(state))
                                    .append(is_device_lost_ ? u"' isDeviceLost='1' />" : u"' />"));
}

}  // namespace dtm
