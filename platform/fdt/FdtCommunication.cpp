/*
 * Lists the operations of the three communication interfaces for their proxies, in the order in
 * which the interfaces declare them.
 */
#include "platform/fdt/FdtCommunication.h"

#include "platform/com/Proxy.h"

namespace dtm {

PROXY(IFdtCommunicationEvents, OnAbort, OnConnectResponse, OnDisconnectResponse, OnTransactionResponse);
PROXY(IFdtCommunicationEvents2, OnConnectResponse2);
PROXY(IFdtCommunication, Abort, ConnectRequest, DisconnectRequest, TransactionRequest, GetSupportedProtocols,
      SequenceBegin, SequenceStart, SequenceEnd);

}  // namespace dtm
