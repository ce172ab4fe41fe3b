#pragma once

#include "platform/TemporaryFolder.h"
#include "platform/com/ClassRegistry.h"

namespace dtm {

// From now on, this process has its own registry of classes, which is deleted when the process ends. All code that
// installs something for the process shares this registry.
inline void UseOwnClassRegistry() {
  static const TemporaryFolder folder;
  ClassRegistry::SetFile(folder.Path() / "classes.txt");
}

}  // namespace dtm
