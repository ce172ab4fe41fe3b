#include "DeviceModel/HARTDeviceModel.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include "platform/System.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/Waits.h"

namespace dtm {

TEST(HARTDeviceModel, UnloadsWithItsLibrary) {
  const auto path = GetModuleDirectory(&living_objects) / "libHARTDeviceModel_library.so";
  void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
  ASSERT_NE(library, nullptr) << dlerror();
  auto* use = reinterpret_cast<bool (*)()>(dlsym(library, "UseDeviceModel"));
  EXPECT_TRUE(use());
  Thread([&] { EXPECT_TRUE(use()); });
  dlclose(library);
  EXPECT_EQ(dlopen(path.c_str(), RTLD_NOW | RTLD_NOLOAD), nullptr) << "something in it keeps it";
}

}  // namespace dtm
