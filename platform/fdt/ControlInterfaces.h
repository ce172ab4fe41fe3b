#pragma once

#include "platform/com/Bstr.h"
#include "platform/com/Com.h"
#include "platform/com/Variant.h"

namespace dtm {

class IDtm;

// What a control offers: to the frame that opens it, and to the DTM that it shows.

// A control that shows a function of a DTM. The frame creates it by the ProgID that IDtmActiveXInformation gives.
class IDtmActiveXControl : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1486, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // The invoke id names the control from now on, to frame and DTM.
  virtual HRESULT Init(BSTR invoke_id, BSTR function_call, IDtm* dtm, VARIANT_BOOL* accepted) = 0;
  // Refused when the user wants to keep the control open. Otherwise the control has left the DTM, and the frame
  // releases it.
  virtual HRESULT PrepareToRelease(VARIANT_BOOL* accepted) = 0;

 protected:
  ~IDtmActiveXControl() = default;
};

// Takes the DTM's notifications.
class IUpdateUI : public IDispatch {
 public:
  static constexpr Guid kIid{0xB8464836, 0x297A, 0x4AD8, {0x98, 0x62, 0xE5, 0xA5, 0xB7, 0x8F, 0xBB, 0x18}};

  // The value is a text. The code tells what it means.
  virtual HRESULT UpdateUI(std::int32_t code, const Variant& value) = 0;

 protected:
  ~IUpdateUI() = default;
};

// The next two interfaces have no operations: they mark this DTM's online control and its offline control.
class IUICtrl : public IDispatch {
 public:
  static constexpr Guid kIid{0xBD4D518F, 0xAD5A, 0x4EA8, {0x87, 0x43, 0x8F, 0x9A, 0x75, 0x8B, 0x6A, 0xEB}};

 protected:
  ~IUICtrl() = default;
};
class IOfflineUICtrl : public IDispatch {
 public:
  static constexpr Guid kIid{0xA4DFE51E, 0x8E4F, 0x466E, {0x91, 0xC1, 0xE3, 0x3A, 0x61, 0x8C, 0xB4, 0x00}};

 protected:
  ~IOfflineUICtrl() = default;
};

// How a control gets onto the screen. Widgets belong to the window thread, so this interface has no proxy.
class IControlWidget : public IUnknown {
 public:
  static constexpr Guid kIid{0xD5C7A318, 0x4B6E, 0x4D92, {0x8F, 0x03, 0x7A, 0x1E, 0x94, 0xB2, 0xC6, 0x5D}};

  // Makes the control's widget inside `parent`, a widget of the frame. `parent` owns the new widget.
  virtual HRESULT CreateWidget(void* parent, void** widget) = 0;

 protected:
  ~IControlWidget() = default;
};

// For a frame whose own menus print and upload: as with the control's buttons, what the user is typing counts
// as entered first. Used on the window thread, without a proxy.
class IControlEntry : public IUnknown {
 public:
  static constexpr Guid kIid{0x2F0B6E94, 0x83C1, 0x4A5D, {0xB7, 0x1E, 0x60, 0xD8, 0x4C, 0x39, 0xA5, 0x12}};

  // Refused when an entry came to nothing, of which the user is told. He can correct it, or choose the same again.
  virtual HRESULT EndEntry(VARIANT_BOOL* accepted) = 0;

 protected:
  ~IControlEntry() = default;
};

}  // namespace dtm
