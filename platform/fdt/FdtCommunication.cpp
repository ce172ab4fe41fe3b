#include "platform/fdt/FdtCommunication.h"

#include "platform/com/Proxy.h"

namespace dtm {

namespace {

struct EventsProxy : Proxy<IFdtCommunicationEvents> {
  using Proxy::Proxy;
  HRESULT OnAbort(BSTR reference) override { return Forward(&Target::OnAbort, reference); }
  HRESULT OnConnectResponse(BSTR id, BSTR response) override {
    return Forward(&Target::OnConnectResponse, id, response);
  }
  HRESULT OnDisconnectResponse(BSTR id, BSTR response) override {
    return Forward(&Target::OnDisconnectResponse, id, response);
  }
  HRESULT OnTransactionResponse(BSTR id, BSTR response) override {
    return Forward(&Target::OnTransactionResponse, id, response);
  }
};
const ProxyRegistration<EventsProxy> events;

struct Events2Proxy : Proxy<IFdtCommunicationEvents2> {
  using Proxy::Proxy;
  HRESULT OnConnectResponse2(BSTR id, BSTR version, BSTR response) override {
    return Forward(&Target::OnConnectResponse2, id, version, response);
  }
};
const ProxyRegistration<Events2Proxy> events_2;

struct CommunicationProxy : Proxy<IFdtCommunication> {
  using Proxy::Proxy;
  HRESULT Abort(BSTR request) override { return Forward(&Target::Abort, request); }
  HRESULT ConnectRequest(IFdtCommunicationEvents* sink, BSTR id, BSTR protocol, BSTR request,
                         VARIANT_BOOL* accepted) override {
    return Forward(&Target::ConnectRequest, sink, id, protocol, request, accepted);
  }
  HRESULT DisconnectRequest(BSTR id, BSTR request, VARIANT_BOOL* accepted) override {
    return Forward(&Target::DisconnectRequest, id, request, accepted);
  }
  HRESULT TransactionRequest(BSTR id, BSTR request, VARIANT_BOOL* accepted) override {
    return Forward(&Target::TransactionRequest, id, request, accepted);
  }
  HRESULT GetSupportedProtocols(BSTR* protocols) override { return Forward(&Target::GetSupportedProtocols, protocols); }
  HRESULT SequenceBegin(BSTR request, VARIANT_BOOL* accepted) override {
    return Forward(&Target::SequenceBegin, request, accepted);
  }
  HRESULT SequenceStart(BSTR request, VARIANT_BOOL* accepted) override {
    return Forward(&Target::SequenceStart, request, accepted);
  }
  HRESULT SequenceEnd(BSTR request, VARIANT_BOOL* accepted) override {
    return Forward(&Target::SequenceEnd, request, accepted);
  }
};
const ProxyRegistration<CommunicationProxy> communication;

}  // namespace

}  // namespace dtm
