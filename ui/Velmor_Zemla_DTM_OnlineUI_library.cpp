/*
 * Offers the online control as a creatable class: the class table ties its class id and versioned
 * name to a function that makes instances, and the shared base does the rest.
 */
#include "platform/com/ClassObjects.h"
#include "ui/UICtrl.h"
#include "ui/online/OnlineEditModel.h"

namespace dtm {

namespace {

constexpr Guid kClassId{0x1EFD18C8, 0x5E04, 0x40E6, {0x92, 0xD6, 0x71, 0x4E, 0xC0, 0x1F, 0x4D, 0x58}};

class COnlineUICtrl : public CUICtrl {
 public:
  COnlineUICtrl() : CUICtrl(UIKind::kOnline, u"Velmor_Zemla_DTM_OnlineUI.UICtrl", MakeEditModel<COnlineEditModel>) {}
};

constexpr ClassDefinition kClasses[] = {
    {kClassId, u"Velmor_Zemla_DTM_OnlineUI.UICtrl.1", CreateInstanceOf<COnlineUICtrl>}};

}  // namespace

EXPORT_CLASSES(kClasses)

}  // namespace dtm
