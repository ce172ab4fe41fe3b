/*
 * Wraps the COM interfaces of one DTM, so that callers deal with strings, bools and enums instead
 * of BSTR and VARIANT_BOOL. The constructor fetches four interfaces and keeps the kind and the
 * identifiers that many of the calls pass along. Some methods call at once and return the answer;
 * others hand their work to Post or PostLater and return before it is done, so a failure there
 * reaches only the log. Take and IsAccepted turn the out parameter of a call into a return value
 * and pass the result of the call itself to Check.
 */
#include "ui/edit/DtmAccess.h"

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "platform/com/Proxy.h"

namespace dtm {

namespace {

// QueryInterface hands out a pointer whose reference is already counted, so the result must be
// received through Out() and not be counted again.
template <typename Interface>
ComPtr<Interface> Query(IUnknown* object) {
  ComPtr<Interface> found;
  Check(object->QueryInterface(Interface::kIid, reinterpret_cast<void**>(found.Out())));
  return found;
}

// Returns the text that a call gives.
template <typename Call>
std::u16string Take(const Call& call) {
  // The text is copied before the Bstr goes out of scope, so the result does not depend on memory
  // that the call has allocated.
  Bstr text;
  Check(call(text.Out()));
  return std::u16string(text.View());
}

template <typename Call>
bool IsAccepted(const Call& call) {
  // Starts as a refusal, in case the call succeeds without writing an answer. VARIANT_TRUE is -1,
  // so another nonzero value such as 1 does not count as accepted.
  VARIANT_BOOL accepted = VARIANT_FALSE;
  Check(call(&accepted));
  return accepted == VARIANT_TRUE;
}

}  // namespace

CDtmAccess::CDtmAccess(IUnknown* dtm, UIKind kind, std::u16string_view prog_id, std::u16string_view invoke_id)
    : services_(Query<IDTMBaseServices>(dtm)),
      parameters_(Query<IParameterAccess>(dtm)),
      methods_(Query<IMethodInteraction>(dtm)),
      user_(Query<IUserInteraction>(dtm)),
      kind_(static_cast<std::int32_t>(kind)),
      prog_id_(prog_id),
      invoke_id_(invoke_id) {}

void CDtmAccess::Post(std::function<void(const CDtmAccess& dtm)> work) const {
  // The work gets a copy of this object, so it can still run when the original is gone. Work
  // passed here should use its dtm argument and not capture this.
  ObjectReference::Lend(services_.Get(), IDTMBaseServices::kIid)->Post([dtm = *this, work = std::move(work)] {
    try {
      work(dtm);
    } catch (...) {
      // Whoever called Post has long gone on and can't catch anything, so an exception ends here
      // in the log.
      LogCaught(HERE);
    }
  });
}

void CDtmAccess::PostLater(std::function<void(const CDtmAccess& dtm)> work) const {
  // Takes two steps: the queue of the calling apartment comes first, and only from there is the
  // work posted to the DTM.
  Apartment::Current()->Post([dtm = *this, work = std::move(work)] { dtm.Post(work); });
}

ComPtr<ILanguageTexts> CDtmAccess::GetTexts() const {
  // The texts come as an object inside the variant. GetItem can't be used for them, since it turns
  // what it gets into a string.
  Variant texts;
  Check(services_->GetItem(Bstr(u"Texts").Get(), &texts));
  return texts.object.As<ILanguageTexts>();
}

bool CDtmAccess::Register(IDtmActiveXControl* control) const {
  return IsAccepted([&](auto* accepted) {
    // The temporary Bstr objects live until the end of the whole call expression, so their
    // pointers are valid during the call and not after it. The same invoke id is used again to
    // unregister.
    return services_->RegisterActiveXControl(Bstr(prog_id_).Get(), Bstr(invoke_id_).Get(), control, VARIANT_TRUE,
                                             accepted);
  });
}

void CDtmAccess::Unregister(bool has_lock) const {
  // The answer is dropped, but a failed call still goes to Check.
  IsAccepted([&](auto* accepted) {
    return services_->UnregisterActiveXControl(Bstr(invoke_id_).Get(), has_lock ? VARIANT_TRUE : VARIANT_FALSE,
                                               accepted);
  });
}

void CDtmAccess::RequestClose() const {
  Post([](const CDtmAccess& dtm) { Check(dtm.services_->CloseRequest(Bstr(dtm.invoke_id_).Get())); });
}

std::u16string CDtmAccess::GetState() const {
  return Take([&](auto* state) { return services_->GetDTMInfo(state); });
}

std::u16string CDtmAccess::GetItem(std::u16string_view name) const {
  Variant value;
  Check(services_->GetItem(Bstr(name).Get(), &value));
  // A text is returned as it is, and an empty variant gives an empty string. Any other type is
  // read as an unsigned number from its lower 32 bits, so 5 becomes "5", but a negative number
  // would lose its sign.
  if (value.type == VarType::kText) return value.text.value_or(u"");
  return value.type == VarType::kEmpty ? u"" : CConversions::ToString(static_cast<std::uint32_t>(value.bits));
}

void CDtmAccess::RequestPrint() const {
  // Worked out before posting, so the lambda carries only the number. A kind other than kOnline
  // counts as offline.
  const auto function = kind_ == static_cast<std::int32_t>(UIKind::kOnline) ? kOnlineFunction : kOfflineFunction;
  PostLater([function](const CDtmAccess& dtm) { dtm.SetItem(u"PrintRequest", static_cast<std::uint32_t>(function)); });
}

void CDtmAccess::SetOfflineChanges(bool exist) const {
  // The flag travels as a number, 1 or 0, since SetItem sends integers only.
  Post([exist](const CDtmAccess& dtm) { dtm.SetItem(u"HasOfflineChanges", exist); });
}

void CDtmAccess::ShowHelp(std::uint32_t view_id) const {
  Post([view_id](const CDtmAccess& dtm) { dtm.SetItem(u"ShowHelp", view_id); });
}

void CDtmAccess::SetItem(std::u16string_view name, std::uint32_t value) const {
  // A refusal by the DTM is not reported to the caller; only a failed call goes to Check.
  IsAccepted([&](auto* accepted) {
    return services_->SetItem(Bstr(name).Get(), Variant{VarType::kInt, value, {}, {}}, accepted);
  });
}

std::u16string CDtmAccess::GetLayout() const {
  return Take([&](auto* layout) { return parameters_->GetLayoutDescription(Bstr(prog_id_).Get(), kind_, layout); });
}

std::u16string CDtmAccess::GetViewLayout(std::uint32_t view_id) const {
  return Take([&](auto* layout) {
    return parameters_->GetViewLayoutDescription(Bstr(prog_id_).Get(), kind_, static_cast<std::int32_t>(view_id),
                                                 layout);
  });
}

std::u16string CDtmAccess::GetViewData(std::u16string_view list_of_controls) const {
  return Take([&](auto* data) { return parameters_->GetViewData(kind_, Bstr(list_of_controls).Get(), data); });
}

std::u16string CDtmAccess::GetParameter(std::uint32_t id) const {
  // The call requires a place for the type, which is not passed on.
  std::int32_t type = 0;
  return Take([&](auto* data) { return parameters_->GetParameterDescription(kind_, id, &type, data); });
}

std::u16string CDtmAccess::SetParameter(std::uint32_t id, std::u16string_view value) const {
  // What comes back is the error text of the call and not the stored value.
  return Take([&](auto* error) { return parameters_->SetParameterValue(kind_, id, Bstr(value).Get(), error); });
}

std::u16string CDtmAccess::EnterForDevice(std::uint32_t id, const Entry& entry) const {
  return Take([&](auto* error) {
    // Unlike SetParameter, this also passes the unit and the device of the entry, so the number is
    // not separated from what the user saw when he typed it.
    return parameters_->EnterSeenValue(id, Bstr(entry.value).Get(), Bstr(entry.unit).Get(), Bstr(entry.device).Get(),
                                       error);
  });
}

void CDtmAccess::ConfirmForDevice(std::uint32_t id, const Entry& entry) const {
  IsAccepted([&](auto* queued) {
    return parameters_->ConfirmSeenValue(id, Bstr(entry.value).Get(), Bstr(entry.unit).Get(), Bstr(entry.device).Get(),
                                         queued);
  });
}

void CDtmAccess::ReadFromDevice(std::uint32_t id) const {
  // Whether the read was queued is not passed on, in contrast to WriteToDevice, whose caller gets
  // that answer.
  IsAccepted([&](auto* queued) {
    return parameters_->ReadParameterFromDevice(kind_, Bstr(prog_id_).Get(), id, VARIANT_FALSE, queued);
  });
}

bool CDtmAccess::WriteToDevice(std::uint32_t id) const {
  return IsAccepted([&](auto* queued) {
    return parameters_->WriteParameterToDevice(kind_, Bstr(prog_id_).Get(), id, VARIANT_TRUE, queued);
  });
}

void CDtmAccess::CancelReads() const {
  // Uses the members of the copy through dtm, since this object may no longer exist when the work
  // runs.
  Post([](const CDtmAccess& dtm) {
    IsAccepted([&](auto* accepted) {
      return dtm.parameters_->CancelParameterReads(Bstr(dtm.prog_id_).Get(), VARIANT_FALSE, accepted);
    });
  });
}

bool CDtmAccess::ManageEditSession(EditAction action, std::u16string_view text) const {
  // Called directly and not posted, because the caller needs the answer.
  return IsAccepted([&](auto* accepted) {
    return parameters_->ManageEditSession(kind_, static_cast<std::int32_t>(action), Bstr(text).Get(), accepted);
  });
}

bool CDtmAccess::RunMethod(std::u16string_view name) const {
  // The result tells only whether the DTM accepted the call. CancelMethod later refers to it by
  // the same invoke id.
  return IsAccepted(
      [&](auto* accepted) { return methods_->RunMethod(Bstr(invoke_id_).Get(), Bstr(name).Get(), accepted); });
}

void CDtmAccess::CancelMethod() const {
  Post([](const CDtmAccess& dtm) {
    IsAccepted([&](auto* done) { return dtm.methods_->CancelMethod(Bstr(dtm.invoke_id_).Get(), done); });
  });
}

void CDtmAccess::AnswerMethod(std::u16string_view page) const {
  // The page is copied into a string of its own, because the text behind the view may be gone
  // before the posted work runs.
  Post([page = std::u16string(page)](const CDtmAccess& dtm) {
    IsAccepted([&](auto* done) { return dtm.methods_->SetMethodResponse(Bstr(page).Get(), done); });
  });
}

void CDtmAccess::ShowMessage(std::u16string_view title, std::u16string_view text) const {
  constexpr auto kInformation = static_cast<std::int32_t>(MessageType::kInformation);
  Check(user_->ShowMessage(kInformation, Bstr(title).Get(), Bstr(text).Get()));
}

MessageAnswer CDtmAccess::Ask(std::u16string_view title, std::u16string_view text, MessageButtons buttons,
                              MessageButton default_button) const {
  std::int32_t answer = 0;
  Check(user_->ShowMessageWithResult(static_cast<std::int32_t>(MessageType::kQuestion), Bstr(title).Get(),
                                     Bstr(text).Get(), static_cast<std::int32_t>(buttons),
                                     static_cast<std::int32_t>(default_button), &answer));
  // The number is taken over as it is, so the values of MessageAnswer have to match those that the
  // DTM returns.
  return static_cast<MessageAnswer>(answer);
}

}  // namespace dtm
