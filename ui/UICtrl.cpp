/*
 * Leads one control through its life between the frame and the DTM. CreateWidget makes the
 * controller of the window, Init registers with the DTM and puts an edit model into that window,
 * and PrepareToRelease or the end of the window takes this back through Leave. controller_, model_
 * and sign_off_ tell how far the control has come. The window can end during a call to the DTM or
 * the user, so some steps check these members again afterwards.
 */
#include "ui/UICtrl.h"

#include <optional>

#include "foundation/errors/BaseException.h"
#include "platform/fdt/DtmInterfaces.h"

namespace dtm {

CUICtrl::~CUICtrl() {
  Leave();
  if (controller_) CUIController::End(std::move(controller_));
}

HRESULT CUICtrl::CreateWidget(void* parent, void** widget) try {
  if (!widget) return E_POINTER;
  if (controller_) return E_UNEXPECTED;
  controller_ = std::make_unique<CUIController>(static_cast<QWidget*>(parent), [this] {
    const ComPtr<IUpdateUI> alive(this);  // the DTM may hold the last reference
    Leave();
    CUIController::End(std::move(controller_));
  });
  *widget = controller_->GetWidget();
  return S_OK;
} catch (...) {
  LogCaught(HERE);
  return E_FAIL;
}

HRESULT CUICtrl::Init(BSTR invoke_id, BSTR function_call, IDtm* dtm, VARIANT_BOOL* accepted) {
  if (!accepted) return E_POINTER;
  *accepted = VARIANT_FALSE;
  const bool is_function_call =
      ViewText(function_call).find(u"x-schema:DTMFunctionCallSchema.xml") != std::u16string::npos;
  // A set sign_off_ means that the control is registered already, so a second function call gets
  // S_OK with accepted left false.
  if (!dtm || !is_function_call || !controller_ || sign_off_) return S_OK;

  HRESULT result = S_OK;
  controller_->Handle([&] {
    try {
      Open(CDtmAccess(dtm, kind_, prog_id_, ViewText(invoke_id)));
    } catch (...) {
      LogCaught(HERE);
      Leave();
      result = E_FAIL;
    }
  });
  if (Succeeded(result) && controller_) *accepted = VARIANT_TRUE;
  return result;
}

void CUICtrl::Open(const CDtmAccess& dtm) {
  const bool has_lock = dtm.Register(this);
  // Kept before the next step can throw: if GetTexts or the model fails, the catch in Init calls
  // Leave, which finds the registration here and ends it. dtm is captured by copy, as Init passes
  // a temporary.
  sign_off_ = [dtm, has_lock] { dtm.Unregister(has_lock); };
  auto texts = dtm.GetTexts();
  if (!controller_) return Leave();  // the frame has closed the window meanwhile
  controller_->SetTexts(std::move(texts));
  model_ = make_edit_model_(*controller_, dtm, has_lock);
  controller_->SetEditModel(model_);
  model_->BuildUI();
}

HRESULT CUICtrl::PrepareToRelease(VARIANT_BOOL* accepted) {
  if (!accepted) return E_POINTER;
  *accepted = VARIANT_FALSE;
  try {
    if (model_) {
      // An answer to the user is on its way through the widgets that would end, or he is being asked something.
      if (controller_->IsHandlingEvent()) return S_OK;
      std::optional<bool> can_close;
      controller_->Handle([&] { can_close = model_->CanClose(); });
      // Still empty if Handle comes back without an answer from CanClose, which counts as an error
      // and not as a refusal.
      if (!can_close) return E_FAIL;
      if (!*can_close) return S_OK;
      if (const auto model = model_) model->PrepareToRelease();  // the frame may close the window meanwhile
    }
    Leave();
    *accepted = VARIANT_TRUE;
    return S_OK;
  } catch (...) {
    LogCaught(HERE);
    return E_FAIL;
  }
}

HRESULT CUICtrl::EndEntry(VARIANT_BOOL* accepted) {
  if (!accepted) return E_POINTER;
  *accepted = model_ ? VARIANT_FALSE : VARIANT_TRUE;
  if (!model_) return S_OK;
  controller_->Handle([&] {
    if (model_->EndEntry()) *accepted = VARIANT_TRUE;
  });
  return S_OK;
}

void CUICtrl::EndModel() {
  if (controller_) controller_->LeaveDtm();
  model_.reset();
}

void CUICtrl::Leave() {
  EndModel();
  if (!sign_off_) return;
  try {
    // Emptied before the call, so that a Leave arriving during the sign-off returns early and
    // doesn't sign off twice.
    std::exchange(sign_off_, nullptr)();
  } catch (...) {
    LogCaught(HERE);
  }
}

HRESULT CUICtrl::UpdateUI(std::int32_t code, const Variant& value) {
  const auto notification = static_cast<NotificationCode>(code);
  if (notification == NotificationCode::kDtmEnded) {
    EndModel();  // the frame may leave the window open
  } else if (controller_) {
    controller_->Notify(notification, value.text.value_or(u""));
  }
  return S_OK;
}

}  // namespace dtm
