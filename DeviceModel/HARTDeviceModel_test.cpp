/*
 * Loads a library that contains the device model, uses the model on two threads and checks that
 * the library can be unloaded afterwards.
 */
#include "DeviceModel/HARTDeviceModel.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include "platform/System.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/Library_test.h"
#include "platform/com/Waits.h"

namespace dtm {

TEST(HARTDeviceModel, UnloadsWithItsLibrary) {
  const auto path = GetModuleDirectory(&living_objects) / "libHARTDeviceModel_test_library.so";
  auto library = LoadLibrary(path);
  ASSERT_TRUE(library);
  auto* use = reinterpret_cast<bool (*)()>(dlsym(library.get(), "UseDeviceModel"));
  EXPECT_TRUE(use());
  // The second use covers whatever the model sets up once per thread.
  Thread([&] { EXPECT_TRUE(use()); });
  library.reset();
  FreeUnusedLibraries();
  EXPECT_FALSE(IsLoaded(path)) << "something in it keeps it";
}

}  // namespace dtm
