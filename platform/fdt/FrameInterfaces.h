#pragma once

#include "platform/com/Bstr.h"
#include "platform/com/Com.h"

namespace dtm {

class IDtm;

// What a frame application offers to its DTMs, which may call it from any thread. A DTM names itself by the system tag
// that it got with IDtm::Environment.

// The frame itself. Its other services are interfaces of the same object, and a frame may lack any of them.
class IFdtContainer : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1487, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // The folder with the schemas of FDT's documents.
  virtual HRESULT GetXMLSchemaPath(BSTR* path) = 0;
  // A DTM locks its data set before it changes what is stored.
  virtual HRESULT LockDataSet(BSTR system_tag, VARIANT_BOOL* locked) = 0;
  // The frame saves the data set during the call or later, through IPersistStreamInit.
  virtual HRESULT SaveRequest(BSTR system_tag, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT UnlockDataSet(BSTR system_tag, VARIANT_BOOL* unlocked) = 0;

 protected:
  ~IFdtContainer() = default;
};

// What a DTM tells its frame. An invoke id is the id that the frame gave with the request that has now ended.
class IDtmEvents : public IDispatch {
 public:
  static constexpr Guid kIid{0xF15BA42E, 0xBBF1, 0x42ED, {0x80, 0x09, 0x7F, 0x66, 0x4A, 0x00, 0x2C, 0xFB}};

  virtual HRESULT OnApplicationClosed(BSTR invoke_id) = 0;
  virtual HRESULT OnDownloadFinished(BSTR invoke_id, VARIANT_BOOL succeeded) = 0;
  virtual HRESULT OnErrorMessage(BSTR system_tag, BSTR message) = 0;
  // The frame asks for the functions again.
  virtual HRESULT OnFunctionChanged(BSTR system_tag) = 0;
  virtual HRESULT OnInvokedFunctionFinished(BSTR invoke_id, VARIANT_BOOL succeeded) = 0;
  virtual HRESULT OnOnlineStateChanged(BSTR system_tag, VARIANT_BOOL is_online) = 0;
  // An empty parameter stands for all.
  virtual HRESULT OnParameterChanged(BSTR system_tag, BSTR parameter) = 0;
  // The frame may now release the DTM.
  virtual HRESULT OnPreparedToRelease(BSTR system_tag) = 0;
  // The frame may now call IDtm::ReleaseCommunication.
  virtual HRESULT OnPreparedToReleaseCommunication(BSTR system_tag) = 0;
  // The frame asks for the documentation of the function call and prints it.
  virtual HRESULT OnPrint(BSTR system_tag, BSTR function_call) = 0;
  virtual HRESULT OnProgress(BSTR system_tag, BSTR title, std::int32_t percent, VARIANT_BOOL show) = 0;
  virtual HRESULT OnScanResponse(BSTR invoke_id, BSTR response) = 0;
  virtual HRESULT OnUploadFinished(BSTR invoke_id, VARIANT_BOOL succeeded) = 0;

 protected:
  ~IDtmEvents() = default;
};

// Replaces OnOnlineStateChanged for frames of FDT 1.2.1.
class IDtmEvents2 : public IDispatch {
 public:
  static constexpr Guid kIid{0x494FFD2B, 0x6E58, 0x4E42, {0x80, 0xDB, 0x85, 0xEB, 0xDF, 0x6E, 0x2C, 0xF5}};

  // The document tells the old and the new state, and the communication error that led to it.
  virtual HRESULT OnStateChanged(BSTR system_tag, BSTR transition) = 0;

 protected:
  ~IDtmEvents2() = default;
};

// Takes scan responses in a protocol's own form, which IDtmEvents does not.
class IDtmScanEvents : public IDispatch {
 public:
  static constexpr Guid kIid{0x515590B9, 0x5177, 0x474A, {0x93, 0x10, 0x70, 0x8A, 0x3E, 0x78, 0x5B, 0x2B}};

  virtual HRESULT OnScanResponse(BSTR invoke_id, BSTR response) = 0;

 protected:
  ~IDtmScanEvents() = default;
};

// The frame's record of what was changed and by whom. Events stand between start and end of a transaction.
class IDtmAuditTrailEvents : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1479, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  virtual HRESULT OnStartTransaction(BSTR system_tag, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT OnAuditTrailEvent(BSTR system_tag, BSTR event) = 0;
  virtual HRESULT OnEndTransaction(BSTR system_tag, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IDtmAuditTrailEvents() = default;
};

// Opens and closes the controls of a DTM. The caller sets `accepted` to true before each call, so a frame need only
// write a refusal.
class IFdtActiveX : public IDispatch {
 public:
  static constexpr Guid kIid{0x5959F485, 0x2C51, 0x4A55, {0x80, 0xA7, 0xDD, 0x3C, 0x45, 0xD8, 0xBA, 0xF2}};

  virtual HRESULT OpenActiveXControlRequest(BSTR system_tag, BSTR function_call, VARIANT_BOOL* accepted) = 0;
  // The control closes during the call or later, and it may refuse.
  virtual HRESULT CloseActiveXControlRequest(BSTR invoke_id, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IFdtActiveX() = default;
};

// Shows messages to the user.
class IFdtDialog : public IDispatch {
 public:
  static constexpr Guid kIid{0x6B1E7D24, 0x0C93, 0x4F5A, {0x9E, 0x18, 0xD2, 0xA7, 0x4C, 0x60, 0xB3, 0xF5}};

  // Returns when the user has answered; the answer's document names the button.
  virtual HRESULT UserDialog(BSTR system_tag, BSTR message, BSTR* answer) = 0;

 protected:
  ~IFdtDialog() = default;
};

// The DTMs of the project. A channel path says below which channel of the calling DTM a child is.
class IFdtTopology : public IDispatch {
 public:
  static constexpr Guid kIid{0xA4D0935C, 0x7E2B, 0x4861, {0xB5, 0xF7, 0x1C, 0x8E, 0x3A, 0x96, 0xD0, 0x4B}};

  // Gives the system tag of the new child.
  virtual HRESULT CreateChild(BSTR description, BSTR channel_path, BSTR* system_tag) = 0;
  virtual HRESULT DeleteChild(BSTR system_tag, BSTR channel_path, VARIANT_BOOL* deleted) = 0;
  // A document with the system tags of the children.
  virtual HRESULT GetChildNodes(BSTR system_tag, BSTR channel_path, BSTR* children) = 0;
  // The caller must give the DTM back with ReleaseDtmForSystemTag.
  virtual HRESULT GetDtmForSystemTag(BSTR system_tag, IDtm** dtm) = 0;
  virtual HRESULT ReleaseDtmForSystemTag(BSTR system_tag, VARIANT_BOOL* released) = 0;

 protected:
  ~IFdtTopology() = default;
};

// A frame's own view of what DTMs report. Frame and DTM agree on what the texts mean.
class IFdtExplorer : public IDispatch {
 public:
  static constexpr Guid kIid{0x2357691C, 0xE69A, 0x4E0A, {0xA8, 0xAA, 0xEB, 0x7F, 0x1D, 0x08, 0x0C, 0xEF}};

  virtual HRESULT Notify1(BSTR first, BSTR second) = 0;
  virtual HRESULT Notify2(BSTR first, BSTR second) = 0;
  virtual HRESULT Notify3(BSTR first, BSTR second) = 0;
  virtual HRESULT Notify4(BSTR first, BSTR second) = 0;

 protected:
  ~IFdtExplorer() = default;
};

}  // namespace dtm
