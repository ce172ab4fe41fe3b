#pragma once

#include <functional>

#include "platform/com/Unknown.h"
#include "platform/fdt/ControlInterfaces.h"
#include "ui/edit/EditModelBase.h"

namespace dtm {

// A control as the frame and the DTM see it. The frame first gives it a widget, then a function of the DTM. The widget
// may end before the control, or after it.
class CUICtrl : public Unknown<IUpdateUI, IDtmActiveXControl, IUICtrl, IControlWidget, IControlEntry> {
 public:
  HRESULT CreateWidget(void* parent, void** widget) override;
  HRESULT Init(BSTR invoke_id, BSTR function_call, IDtm* dtm, VARIANT_BOOL* accepted) override;
  HRESULT PrepareToRelease(VARIANT_BOOL* accepted) override;
  HRESULT EndEntry(VARIANT_BOOL* accepted) override;
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override;

 protected:
  using EditModelMaker = std::shared_ptr<CEditModelBase> (*)(CUIController& controller, const CDtmAccess& dtm,
                                                             bool has_data_set_lock);
  template <typename EditModel>
  static std::shared_ptr<CEditModelBase> MakeEditModel(CUIController& controller, const CDtmAccess& dtm,
                                                       bool has_data_set_lock) {
    return std::make_shared<EditModel>(controller, dtm, has_data_set_lock);
  }
  CUICtrl(UIKind kind, std::u16string_view prog_id, EditModelMaker make_edit_model)
      : kind_(kind), prog_id_(prog_id), make_edit_model_(make_edit_model) {}
  ~CUICtrl() override;

 private:
  void Open(const CDtmAccess& dtm);
  void EndModel();
  void Leave();

  const UIKind kind_;
  const std::u16string_view prog_id_;
  const EditModelMaker make_edit_model_;
  std::unique_ptr<CUIController> controller_;
  std::shared_ptr<CEditModelBase> model_;
  std::function<void()> sign_off_;  // from the DTM, while the control is registered there
};

}  // namespace dtm
