#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "HART/BusInformation.h"

namespace dtm {

class CDTMCoreImpl;
class CFrame;

// The DTMs below a channel of this one, by their system tags. The frame makes and keeps them. Each operation raises
// error 582 for an id that no channel has, 540 when the frame keeps no topology, and 583 when it refuses.
std::vector<std::u16string> GetChildren(CDTMCoreImpl& dtm, std::u16string_view channel_id);
// The frame understands the description. Gives the child's system tag.
std::u16string CreateChild(CDTMCoreImpl& dtm, std::u16string_view channel_id, std::u16string_view description);
void DeleteChild(CDTMCoreImpl& dtm, std::u16string_view channel_id, std::u16string_view system_tag);

// A DTM of the project as it describes itself.
struct LinkedDTM {
  std::u16string system_tag;
  std::u16string tag;
  std::u16string device_type;
  std::unique_ptr<CBusInformation> bus_information;
};

// The DTMs below any channel of the project. One that can't be read is logged and left out, and so are all when the
// frame does not tell them. Raises error 557 for a bus that is not known.
std::vector<LinkedDTM> GetLinkedDTMs(CFrame& frame, std::u16string_view parent_system_tag,
                                     std::u16string_view channel_path, std::u16string_view bus_category);

// Whether another DTM of the project needs this protocol from the channel above it. One that can't be read is logged
// and needs none.
bool IsProtocolRequired(CFrame& frame, std::u16string_view system_tag, std::u16string_view protocol);

}  // namespace dtm
