#include "dtm/DTMCore.h"
#include "platform/com/ClassObjects.h"

namespace dtm {

namespace {

// By these, frames find the DTMs that are installed.
constexpr Guid kCategories[] = {
    {0x036D1490, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}},
    {0x036D1491, 0x387B, 0x11D4, {0x86, 0xE1, 0x00, 0xE0, 0x98, 0x72, 0x70, 0xB9}},
};

constexpr ClassDefinition kClasses[] = {
    {CDTMCore::kClassId, u"Velmor_Zemla.DTMCore.1", CreateInstanceOf<CDTMCore>, kCategories}};

}  // namespace

EXPORT_CLASSES(kClasses)

}  // namespace dtm
