#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "foundation/ControlContract.h"
#include "foundation/documents/FdtEnumerations.h"
#include "platform/fdt/SatelliteInterfaces.h"
#include "ui/base/Entries.h"

namespace dtm {

// The calls of an edit model to its DTM. An operation that fails raises a ComError.
class CDtmAccess {
 public:
  // Raises E_NOINTERFACE when the DTM lacks an interface that a control needs.
  CDtmAccess(IUnknown* dtm, UIKind kind, std::u16string_view prog_id, std::u16string_view invoke_id);

  // Runs the work on the DTM's thread, with this object, and logs its errors. Waits for nobody, and runs the work at
  // once only when the DTM lives on the calling thread: it may stand in a dialog of the frame for as long as a user
  // reads. That dialog may run in the event loop of the calling thread, which then must not wait for the DTM.
  void Post(std::function<void(const CDtmAccess& dtm)> work) const;
  // The same, but never during the present event: the frame may ask the user something, while the window goes on.
  void PostLater(std::function<void(const CDtmAccess& dtm)> work) const;

  // These operations are posted. The frame closes the control later.
  void RequestClose() const;
  void RequestPrint() const;
  // Opens the page that tells what a view is for, if the frame allows it.
  void ShowHelp(std::uint32_t view_id) const;
  // Tells the DTM whether there are changes that wait to be applied, including changes that the DTM does not have yet.
  void SetOfflineChanges(bool exist) const;
  void CancelReads() const;
  void CancelMethod() const;
  // Returns a method's page to the DTM, with what the user did there.
  void AnswerMethod(std::u16string_view page) const;

  ComPtr<ILanguageTexts> GetTexts() const;

  // Returns false when the data set could not be locked for this control.
  bool Register(IDtmActiveXControl* control) const;
  void Unregister(bool has_lock) const;

  std::u16string GetState() const;
  // Returns a number as decimal text. For an unknown name, the text is empty.
  std::u16string GetItem(std::u16string_view name) const;

  // These operations return documents: the tree, one view, the values of several controls, and the value of one
  // parameter.
  std::u16string GetLayout() const;
  std::u16string GetViewLayout(std::uint32_t view_id) const;
  std::u16string GetViewData(std::u16string_view list_of_controls) const;
  std::u16string GetParameter(std::uint32_t id) const;

  // Returns the reason when the value is refused, otherwise an empty text.
  std::u16string SetParameter(std::uint32_t id, std::u16string_view value) const;
  // The same for a value of the device. The DTM also refuses it when the unit or the device is another one by now than
  // the user saw.
  std::u16string EnterForDevice(std::uint32_t id, const Entry& entry) const;
  // Has the device read. The DTM tells the user when it has not the value that the entry names.
  void ConfirmForDevice(std::uint32_t id, const Entry& entry) const;
  // ReadFromDevice and WriteToDevice only queue the work. A write comes before the readings that wait. Returns false
  // when the DTM will not write.
  void ReadFromDevice(std::uint32_t id) const;
  bool WriteToDevice(std::uint32_t id) const;
  bool ManageEditSession(EditAction action, std::u16string_view text = {}) const;

  // Queues a method of the device. Returns false when the DTM refuses.
  bool RunMethod(std::u16string_view name) const;

  // Returns when the user has read the message.
  void ShowMessage(std::u16string_view title, std::u16string_view text) const;
  // Returns kNone when the question could not be asked.
  MessageAnswer Ask(std::u16string_view title, std::u16string_view text, MessageButtons buttons,
                    MessageButton default_button) const;

 private:
  void SetItem(std::u16string_view name, std::uint32_t value) const;

  const ComPtr<IDTMBaseServices> services_;
  const ComPtr<IParameterAccess> parameters_;
  const ComPtr<IMethodInteraction> methods_;
  const ComPtr<IUserInteraction> user_;
  const std::int32_t kind_;
  const std::u16string prog_id_;
  const std::u16string invoke_id_;
};

}  // namespace dtm
