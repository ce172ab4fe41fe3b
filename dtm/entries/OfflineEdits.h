#pragma once

#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

class CDTMCoreImpl;

// The user's changes of the data set, for which no device is needed. Changes wait until they are applied; only then
// does the frame save them. For the frame's thread.
class COfflineEdits {
 public:
  explicit COfflineEdits(CDTMCoreImpl& core) : core_(core) {}

  // Applies the changes. Without the frame's lock on the data set, they go on waiting, and the user is told.
  void Commit();
  // Sets one value and applies it alone, unless the value is refused.
  void Apply(ParameterId parameter, std::u16string_view text);
  void Discard();
  // When changes wait, asks the user whether to keep them. Without an answer they go on waiting.
  void AskWhatToKeep();
  // Tells the offline control which views hold changes now.
  void RefreshMenu();

 private:
  template <typename Change>
  void Publish(Change change);

  CDTMCoreImpl& core_;
};

}  // namespace dtm
