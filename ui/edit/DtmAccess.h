#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/ControlContract.h"
#include "foundation/documents/FdtEnumerations.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

// The DTM as an edit model calls it. An operation that fails raises a ComError.
class CDtmAccess {
 public:
  // Raises E_NOINTERFACE for a DTM that does not offer what a control needs.
  CDtmAccess(IUnknown* dtm, UIKind kind, std::u16string_view prog_id, std::u16string_view invoke_id);

  const ComPtr<IDTMBaseServices>& GetServices() const { return services_; }

  // False when the data set could not be locked for this control.
  bool Register(IDtmActiveXControl* control) const;
  void Unregister(bool has_lock) const;
  // The frame closes the control later.
  void RequestClose() const;

  std::u16string GetState() const;
  // A number comes as decimal text, an unknown name as an empty one.
  std::u16string GetItem(std::u16string_view name) const;
  // Whether there are changes that wait to be applied, also such as the DTM does not have yet.
  void SetOfflineChanges(bool exist) const;
  // Returns at once: the frame may ask the user something first, while the window goes on.
  void RequestPrint() const;
  // Opens the page that tells what a view is for, if the frame allows it.
  void ShowHelp(std::uint32_t view_id) const;

  // Documents: the tree, one view, and the values of controls.
  std::u16string GetLayout() const;
  std::u16string GetViewLayout(std::uint32_t view_id) const;
  std::u16string GetViewData(std::u16string_view list_of_controls) const;
  std::u16string GetParameter(std::uint32_t id) const;

  // Gives the reason when the value is refused, else an empty text.
  std::u16string SetParameter(std::uint32_t id, std::u16string_view value) const;
  // Both are done later, a write before the readings that wait. False when the DTM will not write.
  void ReadFromDevice(std::uint32_t id) const;
  bool WriteToDevice(std::uint32_t id) const;
  void CancelReads() const;
  bool ManageEditSession(EditAction action, std::u16string_view text = {}) const;

  // Runs a method of the device later. False when the DTM refuses.
  bool RunMethod(std::u16string_view name) const;
  void CancelMethod() const;
  // Gives a page back with what the user did.
  void AnswerMethod(std::u16string_view page) const;

  // Returns when the user has read it.
  void ShowMessage(std::u16string_view title, std::u16string_view text) const;
  // kNone when the question could not be asked.
  MessageAnswer Ask(std::u16string_view title, std::u16string_view text, MessageButtons buttons,
                    MessageButton default_button) const;

 private:
  const ComPtr<IDTMBaseServices> services_;
  const ComPtr<IParameterAccess> parameters_;
  const ComPtr<IMethodInteraction> methods_;
  const ComPtr<IUserInteraction> user_;
  const std::int32_t kind_;
  const std::u16string prog_id_;
  const std::u16string invoke_id_;
};

}  // namespace dtm
