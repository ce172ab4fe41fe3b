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

// Who gives a DTM a channel supplies what the channel does. A handler serves one channel, on the frame's thread, and
// may let go of the channel or the DTM during a call. What it raises is logged, and the caller gets a no. The channel
// may keep it beyond the end of the DTM, but does not call it any more.

// The exchange between the DTMs below the channel and their devices, as FDT lays it down.
class IChannelCommunicationHandler {
 public:
  virtual ~IChannelCommunicationHandler() = default;

  // Only for a protocol that the channel supports.
  virtual bool ConnectRequest(IFdtCommunicationEvents* events, std::u16string_view invoke_id,
                              std::u16string_view protocol, std::u16string_view request) = 0;
  virtual bool DisconnectRequest(std::u16string_view invoke_id, std::u16string_view request) = 0;
  virtual bool TransactionRequest(std::u16string_view invoke_id, std::u16string_view request) = 0;
  virtual void Abort(std::u16string_view request) = 0;
  virtual bool SequenceBegin(std::u16string_view request) = 0;
  virtual bool SequenceStart(std::u16string_view request) = 0;
  virtual bool SequenceEnd(std::u16string_view request) = 0;

  // Looks for DTMs to stand below the channel.
  virtual bool SubTopologyScanRequest(std::u16string_view invoke_id) = 0;
  // Looks for devices on the bus.
  virtual bool ChannelScanRequest(std::u16string_view invoke_id, std::u16string_view request) = 0;
  virtual bool CancelAction(std::u16string_view invoke_id) = 0;
};

// The channel's parameters, and the DTMs below it.
class IChannelTopologyHandler {
 public:
  virtual ~IChannelTopologyHandler() = default;

  // None leaves the answer to the channel; an empty text says that there is nothing for this protocol.
  virtual std::optional<std::u16string> GetChannelParameters(std::u16string_view protocol) = 0;
  virtual bool SetChannelParameters(std::u16string_view protocol, std::u16string_view parameters) = 0;
  // Whether the child may be added, or removed.
  virtual bool ValidateChild(CDTMProxy& child, bool adds) = 0;
  virtual void OnChildChanged(CDTMProxy& child, bool is_added) = 0;
  // Writes the addresses into the `Device` elements of the frame's list.
  virtual void SetChildrenAddresses(const std::vector<XmlNode>& devices) = 0;
};

// What a channel is made of. It may lack either handler.
struct ChannelSetup {
  std::u16string id;                           // may come later, from SetChannelId
  std::uint8_t modes = kCommunicationChannel;  // a set of ChannelMode
  std::shared_ptr<IChannelCommunicationHandler> communication = {};
  std::shared_ptr<IChannelTopologyHandler> topology = {};
};

// Gives the DTM another channel. With its id, the frame finds it in the collection of channels; error 551 refuses one
// that another channel has. The modes decide which interfaces the channel offers. The DTM's data set keeps the
// channel's tag and protection. The frame may hold the channel longer than the DTM: then each call fails. For the
// frame's thread.
ComPtr<IChannelConfiguration> AddChannel(CDTMCoreImpl& dtm, ChannelSetup setup);

}  // namespace dtm
