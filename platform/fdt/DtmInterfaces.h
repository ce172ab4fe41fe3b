#pragma once

#include "platform/com/Bstr.h"
#include "platform/com/Com.h"
#include "platform/com/Variant.h"
#include "platform/fdt/FdtCommunication.h"
#include "platform/fdt/FrameInterfaces.h"

namespace dtm {

// What a DTM offers to its frame, beside IPersistStreamInit for its data set. Documents are XML texts.
//
// A call that the DTM refuses still returns S_OK: its answer is VARIANT_FALSE, or empty. The reason stands in the log,
// and the user may learn it through IDtmEvents::OnErrorMessage.

// A device in the frame's project, from the first call to the last.
class IDtm : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1481, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // The first call after IPersistStreamInit has made or loaded the data set. The container is the frame.
  virtual HRESULT Environment(BSTR system_tag, IFdtContainer* container, VARIANT_BOOL* accepted) = 0;
  // Gives a new instance its device type. A loaded instance has the device type in its data set.
  virtual HRESULT InitNew(BSTR device_type, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT Config(BSTR user_information, VARIANT_BOOL* accepted) = 0;
  // The channel stays in use until ReleaseCommunication.
  virtual HRESULT SetCommunication(IFdtCommunication* channel, VARIANT_BOOL* accepted) = 0;
  // IDtmEvents::OnPreparedToRelease tells when the object may be released.
  virtual HRESULT PrepareToRelease(VARIANT_BOOL* accepted) = 0;
  // Closes the connection to the device. IDtmEvents::OnPreparedToReleaseCommunication tells the end, perhaps before
  // this returns.
  virtual HRESULT PrepareToReleaseCommunication(VARIANT_BOOL* accepted) = 0;
  virtual HRESULT ReleaseCommunication(VARIANT_BOOL* accepted) = 0;
  // Refused while a control is open, and while the DTM has a channel.
  virtual HRESULT PrepareToDelete(VARIANT_BOOL* accepted) = 0;
  // The language is its number in the operating platform: 1033 is English.
  virtual HRESULT SetLanguage(std::int32_t language, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT GetFunctions(BSTR operation_phase, BSTR* functions) = 0;
  // For functions without a control. IDtmEvents::OnInvokedFunctionFinished tells the outcome, perhaps before this
  // returns.
  virtual HRESULT InvokeFunctionRequest(BSTR invoke_id, BSTR function_call, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT PrivateDialogEnabled(VARIANT_BOOL enabled, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IDtm() = default;
};

// Names the control of a function, which the frame creates. Both answers are empty for a function without a control.
class IDtmActiveXInformation : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1480, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // The class id has no braces.
  virtual HRESULT GetActiveXGuid(BSTR function_call, BSTR* class_id) = 0;
  virtual HRESULT GetActiveXProgId(BSTR function_call, BSTR* prog_id) = 0;

 protected:
  ~IDtmActiveXInformation() = default;
};

// Tells which device types the DTM knows.
class IDtmInformation : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D147F, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  virtual HRESULT GetInformation(BSTR* information) = 0;

 protected:
  ~IDtmInformation() = default;
};

// Tells how a device type is recognised on the bus.
class IDtmInformation2 : public IDispatch {
 public:
  static constexpr Guid kIid{0xC2934CC6, 0xB72D, 0x4611, {0x89, 0x0F, 0x1C, 0x65, 0x31, 0xD1, 0xF8, 0xEB}};

  virtual HRESULT GetDeviceIdentificationInformation(BSTR device_type, BSTR protocol_id, BSTR* information) = 0;

 protected:
  ~IDtmInformation2() = default;
};

// The DTM's parameters as one document, whatever the path.
class IDtmParameter : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D147D, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  virtual HRESULT GetParameters(BSTR path, BSTR* parameters) = 0;
  virtual HRESULT SetParameters(BSTR path, BSTR parameters, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IDtmParameter() = default;
};

// Moves all parameters between the data set and the device. A request only begins it: IDtmEvents::OnDownloadFinished or
// OnUploadFinished tells the end.
class IDtmOnlineParameter : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1483, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // Accepted also when no transfer with this id runs. Neither event tells the end of a cancelled transfer, unless it
  // had already succeeded.
  virtual HRESULT CancelAction(BSTR invoke_id, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT DownloadRequest(BSTR invoke_id, BSTR path, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT UploadRequest(BSTR invoke_id, BSTR path, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IDtmOnlineParameter() = default;
};

// Documents a function for printing.
class IDtmDocumentation : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D147C, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // Blocks until the device has delivered the values that are missing; the caller's windows repaint meanwhile.
  virtual HRESULT GetDocumentation(BSTR function_call, BSTR* documentation) = 0;

 protected:
  ~IDtmDocumentation() = default;
};

// The channels below which other DTMs can stand.
class IFdtChannelCollection : public IDispatch {
 public:
  static constexpr Guid kIid{0xE4F31A10, 0x45BF, 0x11D4, {0xBB, 0xB3, 0x00, 0x60, 0x08, 0x09, 0x93, 0xFF}};

  // Finds a channel by its id, or by its number, counted from 1. Fails when no channel has it.
  virtual HRESULT GetItem(const Variant& id, IUnknown** channel) = 0;
  virtual HRESULT GetCount(std::int32_t* count) = 0;

 protected:
  ~IFdtChannelCollection() = default;
};

class IDtmChannel : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1489, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // Returns the same collection each time.
  virtual HRESULT GetChannels(IFdtChannelCollection** channels) = 0;

 protected:
  ~IDtmChannel() = default;
};

// What the frame tells a DTM about other users and DTMs that work with the same data.
class IFdtEvents : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1478, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  virtual HRESULT OnChildParameterChanged(BSTR system_tag) = 0;
  virtual HRESULT OnParameterChanged(BSTR system_tag, BSTR parameter) = 0;
  // Another user holds the data set until OnUnlockDataSet.
  virtual HRESULT OnLockDataSet(BSTR system_tag, BSTR user) = 0;
  virtual HRESULT OnUnlockDataSet(BSTR system_tag, BSTR user, VARIANT_BOOL* answer) = 0;

 protected:
  ~IFdtEvents() = default;
};

// Has no operations: it marks this DTM among others.
class IDTMCore : public IDispatch {
 public:
  static constexpr Guid kIid{0xB654614F, 0xBA6F, 0x43BE, {0xB2, 0xAC, 0x4A, 0x3F, 0x82, 0x47, 0xBA, 0xD7}};

 protected:
  ~IDTMCore() = default;
};

}  // namespace dtm
