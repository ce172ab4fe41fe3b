#pragma once

#include "platform/com/Bstr.h"
#include "platform/com/Com.h"

namespace dtm {

// The frame's communication channel and the interfaces that it calls back, as FDT defines them.

// Receives the answers of a channel, during the request or later, on any thread.
class IFdtCommunicationEvents : public IDispatch {
 public:
  static constexpr Guid kIid{0x036D1485, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}};

  virtual HRESULT OnAbort(BSTR communication_reference) = 0;
  virtual HRESULT OnConnectResponse(BSTR invoke_id, BSTR response) = 0;
  virtual HRESULT OnDisconnectResponse(BSTR invoke_id, BSTR response) = 0;
  virtual HRESULT OnTransactionResponse(BSTR invoke_id, BSTR response) = 0;

 protected:
  ~IFdtCommunicationEvents() = default;
};

// Receives the connect responses of channels that tell their FDT version as they connect.
class IFdtCommunicationEvents2 : public IDispatch {
 public:
  static constexpr Guid kIid{0x7E0C4D52, 0x91B6, 0x4F0A, {0xA3, 0x5D, 0x18, 0xC2, 0x64, 0xEF, 0x07, 0x9B}};

  virtual HRESULT OnConnectResponse2(BSTR invoke_id, BSTR version, BSTR response) = 0;

 protected:
  ~IFdtCommunicationEvents2() = default;
};

class IFdtCommunication : public IDispatch {
 public:
  static constexpr Guid kIid{0x039ECFC4, 0x9CA8, 0x44E6, {0x94, 0x4D, 0xB3, 0x7F, 0x28, 0x8A, 0x34, 0xD8}};

  virtual HRESULT Abort(BSTR request) = 0;
  virtual HRESULT ConnectRequest(IFdtCommunicationEvents* events, BSTR invoke_id, BSTR protocol, BSTR request,
                                 VARIANT_BOOL* accepted) = 0;
  virtual HRESULT DisconnectRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT TransactionRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT GetSupportedProtocols(BSTR* protocols) = 0;
  virtual HRESULT SequenceBegin(BSTR request, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT SequenceStart(BSTR request, VARIANT_BOOL* accepted) = 0;
  virtual HRESULT SequenceEnd(BSTR request, VARIANT_BOOL* accepted) = 0;

 protected:
  ~IFdtCommunication() = default;
};

// Receives a channel's events from an ICommunicationEventsProxy. No operation raises.
class CommunicationEventsSink {
 public:
  virtual ~CommunicationEventsSink() = default;

  virtual void OnAbort(BSTR communication_reference) = 0;
  virtual void OnConnectResponse(BSTR invoke_id, BSTR response) = 0;
  virtual void OnDisconnectResponse(BSTR invoke_id, BSTR response) = 0;
  virtual void OnTransactionResponse(BSTR invoke_id, BSTR response) = 0;
};

class CommunicationEventsSink2 {
 public:
  virtual ~CommunicationEventsSink2() = default;

  virtual void OnConnectResponse2(BSTR invoke_id, BSTR version, BSTR response) = 0;
};

// A COM object that is installed with the frame. A channel sends its events to this object, which passes them to the
// sinks. Each threading model below has its own class; the objects of both may be called on any thread.
class ICommunicationEventsProxy : public IUnknown {
 public:
  virtual HRESULT AttachSink(CommunicationEventsSink* sink) = 0;
  virtual HRESULT AttachSecondSink(CommunicationEventsSink2* sink) = 0;
  // When this returns, no further event reaches the sinks.
  virtual HRESULT Detach() = 0;

 protected:
  ~ICommunicationEventsProxy() = default;
};

// For threading model 2.
class ICommunicationEventsProxy2 : public ICommunicationEventsProxy {
 public:
  static constexpr Guid kClassId{0xF40E95DA, 0xD29C, 0x4C89, {0x9E, 0x07, 0x89, 0xF6, 0x16, 0x01, 0x15, 0x85}};
  static constexpr Guid kIid{0xA946729B, 0xAEC1, 0x4529, {0xBE, 0x46, 0x71, 0xA3, 0xC2, 0xE3, 0x74, 0xE0}};

 protected:
  ~ICommunicationEventsProxy2() = default;
};

// For threading model 3.
class ICommunicationEventsProxy3 : public ICommunicationEventsProxy {
 public:
  static constexpr Guid kClassId{0x5F2650D9, 0x9672, 0x4A24, {0xAE, 0xED, 0x10, 0x21, 0x70, 0x6D, 0x48, 0x57}};
  static constexpr Guid kIid{0x5F88F7D8, 0x5FB8, 0x4CAA, {0x9A, 0x5F, 0xE1, 0x49, 0x77, 0x4C, 0x42, 0x10}};

 protected:
  ~ICommunicationEventsProxy3() = default;
};

}  // namespace dtm
