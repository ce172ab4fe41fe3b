#include "dtm/DTMCore.h"
#include "dtm/DTMCoreImpl.h"
#include "foundation/documents/XMLLoader.h"

namespace dtm {

// How a frame brings the DTM into service.

HRESULT CDTMCore::Environment(BSTR system_tag, IFdtContainer* container, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kEnvironment, accepted, [&](CDTMCoreImpl& core) {
    const bool is_new = core.GetStatus().GetState() == DtmState::kNewCreated;  // also when the frame calls back
    core.GetFrame().Connect(ViewText(system_tag), container);
    if (const auto schemas = core.GetFrame().GetSchemaPath(); !schemas.empty()) {
      GetXMLLoader().LoadSchemas(schemas, true);
    }
    core.GetStatus().SetState(is_new ? DtmState::kNewEnabled : DtmState::kRunning);
    return true;
  });
}

HRESULT CDTMCore::InitNew(BSTR device_type, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kInitNew, accepted, [&](CDTMCoreImpl& core) {
    core.GetStatus().SetDeviceType(ViewText(device_type));
    core.GetPersistenceManager().PublishNew();
    core.GetStatus().SetState(DtmState::kRunning);
    return true;
  });
}

HRESULT CDTMCore::Config(BSTR user_information, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kConfig, accepted, [&](CDTMCoreImpl& core) {
    core.GetDeviceModel();  // there must be something to configure
    core.GetUserInfo().LoadFromXML(ViewText(user_information));
    core.GetStatus().SetState(DtmState::kConfigured);
    return true;
  });
}

HRESULT CDTMCore::SetCommunication(IFdtCommunication* channel, VARIANT_BOOL* accepted) {
  return Answer(HERE, DtmCondition::kSetCommunication, accepted, [&](CDTMCoreImpl& core) {
    core.SetCommunication(channel);
    return true;
  });
}

}  // namespace dtm
