#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "dtm/DTMCoreImpl.h"
#include "dtm/topology/DTMProxy.h"
#include "platform/fdt/ChannelInterfaces.h"

namespace dtm {

// Handlers do the work of a channel. The code that gives a DTM a channel supplies them. A handler serves one channel,
// on the frame's thread, and may release the channel or the DTM during a call. An error that a handler raises is
// logged, and the call is refused. The channel may keep its handlers beyond the end of the DTM, but does not call them
// any more.

// The exchange between the DTMs below the channel and their devices, as FDT lays it down.
class IChannelCommunicationHandler {
 public:
  virtual ~IChannelCommunicationHandler() = default;

  // Called only for a protocol that the channel supports.
  virtual bool ConnectRequest(IFdtCommunicationEvents* events, std::u16string_view invoke_id,
                              std::u16string_view protocol, std::u16string_view request) = 0;
  virtual bool DisconnectRequest(std::u16string_view invoke_id, std::u16string_view request) = 0;
  virtual bool TransactionRequest(std::u16string_view invoke_id, std::u16string_view request) = 0;
  virtual void Abort(std::u16string_view request) = 0;
  virtual bool SequenceBegin(std::u16string_view request) = 0;
  virtual bool SequenceStart(std::u16string_view request) = 0;
  virtual bool SequenceEnd(std::u16string_view request) = 0;

  // Looks for DTMs that could stand below the channel.
  virtual bool SubTopologyScanRequest(std::u16string_view invoke_id) = 0;
  // Looks for devices on the bus.
  virtual bool ChannelScanRequest(std::u16string_view invoke_id, std::u16string_view request) = 0;
  virtual bool CancelAction(std::u16string_view invoke_id) = 0;
};

// The channel's parameters, and the DTMs below it.
class IChannelTopologyHandler {
 public:
  virtual ~IChannelTopologyHandler() = default;

  // Returning nothing leaves the answer to the channel. An empty text says that there are no parameters for this
  // protocol.
  virtual std::optional<std::u16string> GetChannelParameters(std::u16string_view protocol) = 0;
  virtual bool SetChannelParameters(std::u16string_view protocol, std::u16string_view parameters) = 0;
  // Whether the child may be added, or removed if `adds` is false.
  virtual bool ValidateChild(CDTMProxy& child, bool adds) = 0;
  virtual void OnChildChanged(CDTMProxy& child, bool is_added) = 0;
  // Writes the addresses of the children into the `Device` elements of the frame's list.
  virtual void SetChildrenAddresses(const std::vector<XmlNode>& devices) = 0;
};

// The parts of a channel. Either handler may be missing.
struct ChannelSetup {
  std::u16string id;                           // may be empty: SetChannelId can set it later
  std::uint8_t modes = kCommunicationChannel;  // a set of ChannelMode
  std::shared_ptr<IChannelCommunicationHandler> communication = {};
  std::shared_ptr<IChannelTopologyHandler> topology = {};
};

// Gives the DTM another channel. The frame finds the channel by its id in the collection of channels. Raises
// kErrorInvalidArgument for an id that another channel has. The modes decide which interfaces the channel offers. The
// DTM's data set keeps the channel's tag and protection. The frame may hold the channel longer than the DTM: then each
// call fails. Only for the frame's thread.
ComPtr<IChannelConfiguration> AddChannel(CDTMCoreImpl& dtm, ChannelSetup setup);

}  // namespace dtm
