#pragma once

#include "platform/com/Bstr.h"
#include "platform/com/Com.h"
#include "platform/com/Variant.h"
#include "platform/fdt/ControlInterfaces.h"

namespace dtm {

// What the DTM object offers to its controls beyond FDT. A control on another thread than the DTM's calls it through
// proxies. The actions of an edit session are listed in foundation/ControlContract.h, the codes of notifications in
// foundation/NotificationCode.h, and the names of methods in DtmSpecific/MethodTable.cpp.

// The texts of the DTM's language. Any thread may call the object itself, whatever the DTM's thread does: the interface
// has no proxy.
class ILanguageTexts : public IUnknown {
 public:
  static constexpr Guid kIid{0x8E2C7A54, 0x19D3, 0x4F6B, {0xA7, 0x50, 0x3B, 0xC1, 0x6E, 0x94, 0xD8, 0x2F}};

  // The key's text, or "##" and the key when there is none.
  virtual HRESULT GetText(BSTR key, BSTR* text) = 0;

 protected:
  ~ILanguageTexts() = default;
};

// What every control needs of its DTM.
class IDTMBaseServices : public IDispatch {
 public:
  static constexpr Guid kIid{0x70EBB744, 0x50D3, 0x41DE, {0xA1, 0x32, 0x2E, 0x4A, 0x96, 0x7D, 0x6B, 0x4A}};

  // Returns at once; the frame closes the control later.
  virtual HRESULT CloseRequest(BSTR invoke_id) = 0;
  // As ILanguageTexts, which GetItem gives under the name "Texts".
  virtual HRESULT GetText(BSTR key, BSTR* text) = 0;
  // Locks count: only the last UnlockDataSet gives the data set back.
  virtual HRESULT LockDataSet(VARIANT_BOOL* locked) = 0;
  virtual HRESULT UnlockDataSet(VARIANT_BOOL* unlocked) = 0;
  virtual HRESULT GetVersionInfo(BSTR* version) = 0;
  // The DTM's state as a document. After a failure, the document has no attributes.
  virtual HRESULT GetDTMInfo(BSTR* state) = 0;
  // The value is empty for an unknown name. SetItem fails for an unknown name.
  virtual HRESULT GetItem(BSTR name, Variant* value) = 0;
  virtual HRESULT SetItem(BSTR name, const Variant& value, VARIANT_BOOL* accepted) = 0;
  // From now on the control's IUpdateUI gets the notifications for `name` and those for all controls. Those of single
  // values are only for the names of the DTM's own controls. The control is registered even when the answer is that the
  // data set could not be locked.
  virtual HRESULT RegisterActiveXControl(BSTR name, BSTR invoke_id, IDtmActiveXControl* control,
                                         VARIANT_BOOL lock_data_set, VARIANT_BOOL* accepted) = 0;
  // A control that got the lock gives it back here.
  virtual HRESULT UnregisterActiveXControl(BSTR invoke_id, VARIANT_BOOL unlock_data_set, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IDTMBaseServices() = default;
};

// Parameters as a control shows and edits them. A control names itself by its ProgID, and its kind by the UI type: 1
// offline, 2 online.
class IParameterAccess : public IDispatch {
 public:
  static constexpr Guid kIid{0xDA3367B7, 0xD428, 0x4EC1, {0xB1, 0x93, 0xAD, 0xE5, 0x70, 0x5D, 0xCC, 0x33}};

  virtual HRESULT GetLayoutDescription(BSTR prog_id, std::int32_t ui_type, BSTR* layout) = 0;
  virtual HRESULT GetViewDataForControls(BSTR prog_id, std::int32_t ui_type, std::int32_t view_id, BSTR* data) = 0;
  // The data of the controls that a document lists.
  virtual HRESULT GetViewData(std::int32_t ui_type, BSTR controls, BSTR* data) = 0;
  // The type tells how to edit the value.
  virtual HRESULT GetParameterDescription(std::int32_t ui_type, std::uint32_t parameter_id,
                                          std::int32_t* parameter_type, BSTR* data) = 0;
  // The error says why the value was refused, and is empty when it was accepted. `error` may be null. An entry for the
  // data set counts only after ManageEditSession has applied it.
  virtual HRESULT SetParameterValue(std::int32_t ui_type, std::uint32_t parameter_id, BSTR value, BSTR* error) = 0;
  // The next two queue the work. A notification tells the DTM's own controls that it is done.
  virtual HRESULT ReadParameterFromDevice(std::int32_t ui_type, BSTR prog_id, std::uint32_t parameter_id,
                                          VARIANT_BOOL at_front, VARIANT_BOOL* queued) = 0;
  virtual HRESULT WriteParameterToDevice(std::int32_t ui_type, BSTR prog_id, std::uint32_t parameter_id,
                                         VARIANT_BOOL at_front, VARIANT_BOOL* queued) = 0;
  // The next two drop the requests that still wait, of this control or of all controls. A write that has begun is
  // cancelled: it no longer waits for a silent channel.
  virtual HRESULT CancelParameterReads(BSTR prog_id, VARIANT_BOOL all, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT CancelParameterWrites(BSTR prog_id, VARIANT_BOOL all, VARIANT_BOOL* accepted) = 0;
  // VARIANT_FALSE tells that work for the device was not queued. An apply always answers so. It leaves out a refused
  // entry without a word. When the data set can't be locked, nothing is applied, and the frame gets
  // IDtmEvents::OnErrorMessage.
  virtual HRESULT ManageEditSession(std::int32_t ui_type, std::int32_t action, BSTR text, VARIANT_BOOL* accepted) = 0;
  // Leaves `ui_type` unchanged for a function without such a control.
  virtual HRESULT GetUIKindOfFunctionCall(BSTR function_call, std::int32_t* ui_type) = 0;
  virtual HRESULT GetViewLayoutDescription(BSTR prog_id, std::int32_t ui_type, std::int32_t view_id, BSTR* layout) = 0;
  // Enters a value for the device, as SetParameterValue does it for the UI type 2. `unit` and `device` are those in the
  // parameter's description that the user saw when he began to type. When either has changed, the value is refused.
  virtual HRESULT EnterSeenValue(std::uint32_t parameter_id, BSTR value, BSTR unit, BSTR device, BSTR* error) = 0;
  // The same for the very value that the user saw. Writes nothing: the device is read, and the user is told when it has
  // another value by now.
  virtual HRESULT ConfirmSeenValue(std::uint32_t parameter_id, BSTR value, BSTR unit, BSTR device,
                                   VARIANT_BOOL* queued) = 0;

 protected:
  ~IParameterAccess() = default;
};

// Messages of a control, shown by the frame. Both operations return when the user has answered. The numbers are those
// of FDT's user messages.
class IUserInteraction : public IDispatch {
 public:
  static constexpr Guid kIid{0x784AD341, 0x6D8D, 0x40BE, {0x8D, 0x35, 0x60, 0x95, 0x44, 0x12, 0xB7, 0x11}};

  virtual HRESULT ShowMessage(std::int32_t type, BSTR title, BSTR text) = 0;
  // `answer` counts the buttons from 1, and 0 means that there was no answer. `default_button` counts from 0.
  virtual HRESULT ShowMessageWithResult(std::int32_t type, BSTR title, BSTR text, std::int32_t buttons,
                                        std::int32_t default_button, std::int32_t* answer) = 0;

 protected:
  ~IUserInteraction() = default;
};

// Runs the device's methods, one at a time. Their pages arrive as notifications.
class IMethodInteraction : public IDispatch {
 public:
  static constexpr Guid kIid{0x71CBCEDA, 0x2813, 0x4B89, {0xA4, 0x2A, 0x5C, 0x6A, 0x45, 0xA3, 0x81, 0xAF}};

  virtual HRESULT RunMethod(BSTR prog_id, BSTR method, VARIANT_BOOL* accepted) = 0;
  // The next two are accepted also when no method runs.
  virtual HRESULT CancelMethod(BSTR prog_id, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT SetMethodResponse(BSTR page, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IMethodInteraction() = default;
};

// For the control that observes parameters over time.
class IObserveUIAccess : public IDispatch {
 public:
  static constexpr Guid kIid{0xE8647FB8, 0x7ACD, 0x4BAB, {0xAB, 0x1D, 0x3D, 0x62, 0x5A, 0x3C, 0x2B, 0xE0}};

  virtual HRESULT GetObserveUIParams(BSTR* parameters) = 0;

 protected:
  ~IObserveUIAccess() = default;
};

// How a DTM fills its IFdtChannelCollection: an object of this class offers both interfaces.
class IChannelDictionary : public IDispatch {
 public:
  static constexpr Guid kClassId{0x1F876E6A, 0x6836, 0x4A46, {0xA7, 0x25, 0x71, 0xC7, 0xCC, 0x9E, 0x87, 0x72}};
  static constexpr Guid kIid{0x230EF792, 0x64B5, 0x4769, {0x87, 0x77, 0x70, 0x4D, 0x4C, 0x9E, 0x82, 0x65}};

  virtual HRESULT Add(BSTR id, IUnknown* channel) = 0;
  virtual HRESULT Clear() = 0;

 protected:
  ~IChannelDictionary() = default;
};

}  // namespace dtm
