#pragma once

#include <string_view>

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

class CDTMCoreImpl;

// What a user changes in the data set while no device is needed. Changes wait until they are applied; only then does
// the frame save them. For the frame's thread.
class COfflineEdits {
 public:
  explicit COfflineEdits(CDTMCoreImpl& core) : core_(core) {}

  // Without the frame's lock on the data set the changes go on waiting, and the user is told.
  void Commit();
  // Sets one value and commits it alone, unless it is refused.
  void Apply(ParameterId parameter, std::u16string_view text);
  void Discard();
  // When changes wait, asks the user whether to keep them. Without an answer they go on waiting.
  void AskWhatToKeep();
  // Shows the offline control which views hold changes now.
  void RefreshMenu();

 private:
  template <typename Change>
  void Publish(Change change);

  CDTMCoreImpl& core_;
};

}  // namespace dtm
