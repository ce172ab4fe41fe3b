#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "HART/BusInformation.h"

namespace dtm {

class CDTMCoreImpl;
class CFrame;

// The system tags of the DTMs below a channel of this DTM. The frame makes and keeps these DTMs. GetChildren,
// CreateChild and DeleteChild raise kErrorChannelNotFound for an id that no channel has, kErrorInterfaceNotSupported
// when the frame keeps no topology, and kErrorFrameRefused when the frame refuses.
std::vector<std::u16string> GetChildren(CDTMCoreImpl& dtm, std::u16string_view channel_id);
// Creates a DTM below a channel, and returns the new DTM's system tag. The form of `description` is up to the frame.
std::u16string CreateChild(CDTMCoreImpl& dtm, std::u16string_view channel_id, std::u16string_view description);
void DeleteChild(CDTMCoreImpl& dtm, std::u16string_view channel_id, std::u16string_view system_tag);

// A DTM of the project, with what the DTM tells about itself.
struct LinkedDTM {
  std::u16string system_tag;
  std::u16string tag;
  std::u16string device_type;
  std::unique_ptr<CBusInformation> bus_information;
};

// The DTMs below any channel of the project. A DTM whose parameters can't be read is logged and left out. When the
// frame does not tell the DTMs, this is logged and the result is empty. Raises kErrorProtocolNotSupported for an
// unknown bus category.
std::vector<LinkedDTM> GetLinkedDTMs(CFrame& frame, std::u16string_view parent_system_tag,
                                     std::u16string_view channel_path, std::u16string_view bus_category);

// Whether another DTM of the project needs this protocol from the channel above it. Logs an error and returns false
// when that DTM's parameters can't be read.
bool IsProtocolRequired(CFrame& frame, std::u16string_view system_tag, std::u16string_view protocol);

}  // namespace dtm
