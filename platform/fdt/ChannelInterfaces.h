#pragma once

#include "platform/com/Bstr.h"
#include "platform/com/Com.h"

namespace dtm {

// What a channel of a DTM offers beside IFdtCommunication, to its frame and to the DTMs below it. Documents are XML
// texts. A call that is refused still returns S_OK: its answer is VARIANT_FALSE, or empty.

class IFdtChannel : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1488, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  // Names the channel to the frame: the DTM's system tag, a slash and the channel's id.
  virtual HRESULT GetChannelPath(BSTR* path) = 0;
  // The parameters of a channel are one document, whatever the path.
  virtual HRESULT GetChannelParameters(BSTR path, BSTR protocol, BSTR* parameters) = 0;
  virtual HRESULT SetChannelParameters(BSTR path, BSTR protocol, BSTR parameters, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IFdtChannel() = default;
};

// The DTMs below the channel, by their system tags.
class IFdtChannelSubTopology : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1484, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  virtual HRESULT ScanRequest(BSTR invoke_id, VARIANT_BOOL* accepted) = 0;
  // The frame asks before it adds or removes a DTM, and tells when it has done so.
  virtual HRESULT ValidateAddChild(BSTR system_tag, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT ValidateRemoveChild(BSTR system_tag, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT OnAddChild(BSTR system_tag) = 0;
  virtual HRESULT OnRemoveChild(BSTR system_tag) = 0;

 protected:
  ~IFdtChannelSubTopology() = default;
};

class IFdtChannelSubTopology2 : public IDispatch {
 public:
  static constexpr Guid kIid{0x6359FBF1, 0xD373, 0x4202, {0x90, 0xE8, 0xE6, 0x96, 0xC3, 0x77, 0x39, 0xD4}};

  // Returns the list of devices with their addresses.
  virtual HRESULT SetChildrenAddresses(BSTR devices, BSTR* addressed_devices) = 0;

 protected:
  ~IFdtChannelSubTopology2() = default;
};

// Looks for devices on the channel's bus.
class IFdtChannelScan : public IDispatch {
 public:
  static constexpr Guid kIid{0x64A4310D, 0xF9EE, 0x411D, {0xB4, 0xF9, 0x51, 0xD3, 0x36, 0x0D, 0xF3, 0x59}};

  virtual HRESULT ScanRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT CancelAction(BSTR invoke_id, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IFdtChannelScan() = default;
};

// What takes the place of a value when the device fails.
class IFdtFunctionBlockData : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1475, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  virtual HRESULT HasFailSafeData(BSTR path, VARIANT_BOOL* has_data) = 0;
  virtual HRESULT GetFailSafeData(BSTR path, BSTR* data) = 0;

 protected:
  ~IFdtFunctionBlockData() = default;
};

// What a channel is for. GetChannelModes gives a set of these bits.
enum ChannelMode : std::uint8_t { kCommunicationChannel = 1, kModuleSlot = 2, kProcessValue = 4 };

// How a DTM sets up its channels. These calls tell a failure with their HRESULT.
class IChannelConfiguration : public IDispatch {
 public:
  static constexpr Guid kIid{0x1FDCA682, 0xBC31, 0x4637, {0x8A, 0x27, 0xA7, 0xA1, 0x43, 0xD0, 0x08, 0xE4}};

  // Refused while the channel is protected.
  virtual HRESULT SetParameterXML(BSTR parameters) = 0;
  virtual HRESULT GetParameterXML(BSTR* parameters) = 0;
  virtual HRESULT IsChannelProtected(VARIANT_BOOL* is_protected) = 0;
  virtual HRESULT GetChannelModes(std::int32_t* modes) = 0;
  virtual HRESULT GetChannelId(BSTR* id) = 0;
  // The first id stays for good: later ones are ignored.
  virtual HRESULT SetChannelId(BSTR id) = 0;
  virtual HRESULT GetChannelTag(BSTR* tag) = 0;
  virtual HRESULT SetChannelTag(BSTR tag) = 0;
  // Fails while the channel supports no protocol.
  virtual HRESULT GetSupportedProtocolsXML(BSTR* protocols) = 0;
  virtual HRESULT AddSupportedProtocol(BSTR protocol, BSTR name) = 0;
  // The next two operations belong to the interface, but no channel supports them.
  virtual HRESULT NotSupported1(BSTR, BSTR, BSTR, BSTR, BSTR) = 0;
  virtual HRESULT NotSupported2(BSTR, BSTR) = 0;

 protected:
  ~IChannelConfiguration() = default;
};

}  // namespace dtm
