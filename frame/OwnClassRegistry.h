#pragma once

#include "platform/TemporaryFolder.h"
#include "platform/com/ClassRegistry.h"

namespace dtm {

// From now on, this process has a registry of classes of its own, which ends with it. All who install something for the
// process share it.
inline void UseOwnClassRegistry() {
  static const TemporaryFolder folder;
  ClassRegistry::SetFile(folder.Path() / "classes.txt");
}

}  // namespace dtm
