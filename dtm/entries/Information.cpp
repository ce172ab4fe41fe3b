#include "dtm/DTMCore.h"

namespace dtm {

// What kind of DTM this is.

HRESULT CDTMCore::GetInformation(BSTR* information) {
  return Answer(HERE, DtmCondition::kInformation, information, NotBuilt(HERE));
}

HRESULT CDTMCore::GetDeviceIdentificationInformation(BSTR, BSTR, BSTR* information) {
  return Answer(HERE, DtmCondition::kInformation2, information, NotBuilt(HERE));
}

HRESULT CDTMCore::GetChannels(IFdtChannelCollection** channels) {
  return Answer(HERE, DtmCondition::kChannel, channels, NotBuilt(HERE));
}

}  // namespace dtm
