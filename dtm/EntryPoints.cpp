/*
 * Brings calls from outside into the DTM's core and turns whatever is thrown there into a returned
 * error, so that no exception leaves through an entry.
 */
#include "dtm/EntryPoints.h"

#include "dtm/DTMCoreImpl.h"
#include "foundation/errors/Logger.h"

namespace dtm {

void TraceEntry(const std::shared_ptr<CDTMCoreImpl>& core, const Place& place, std::u16string_view message,
                std::u16string_view details) {
  // Asked first, so that a trace that is switched off does not cost a look at the tag.
  if (!GetLogger().IsLogged(LogKind::kDefault, kLogLibraryTrace)) return;
  GetLogger().Log(kLogLibraryTrace, core ? core->GetTag().GetValue() : u"_tag_not_available", place, message, details);
}

std::optional<CBaseException> RunEntry(const std::shared_ptr<CDTMCoreImpl>& core, const Place& place,
                                       std::optional<DtmCondition> condition,
                                       const std::function<void(CDTMCoreImpl&)>& work) {
  // Controls that close late come here in normal use, so this error is not logged.
  if (!core) return CBaseException(place, kErrorNotInitialized);
  try {
    // Stands inside the try, so a call that the state forbids is logged and returned just like an
    // error of the work itself.
    if (condition) core->GetStatus().VerifyCondition(*condition);
    work(*core);
    return std::nullopt;
  } catch (...) {
    LogCaught(place, core->GetTag().GetValue());
    return Caught(place);
  }
}

}  // namespace dtm
