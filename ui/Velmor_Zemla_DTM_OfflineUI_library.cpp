/*
 * Offers the offline control as a creatable class: the class table ties its class id and versioned
 * name to a function that makes instances. The constructor gives the shared control its kind, name
 * and edit model, and FindInterface swaps interface ids.
 */
#include "platform/com/ClassObjects.h"
#include "ui/UICtrl.h"
#include "ui/offline/OfflineEditModel.h"

namespace dtm {

namespace {

constexpr Guid kClassId{0x2B7228CF, 0x98A1, 0x422C, {0xBE, 0xFB, 0xF1, 0x57, 0x49, 0xE2, 0x93, 0x25}};

class COfflineUICtrl : public CUICtrl {
 public:
  COfflineUICtrl()
      : CUICtrl(UIKind::kOffline, u"Velmor_Zemla_DTM_OfflineUI.UICtrl", MakeEditModel<COfflineEditModel>) {}

 private:
  // Another id tells it from the online control; the interfaces are alike.
  void* FindInterface(const Guid& iid) override {
    // The base class answers to this id, so it must be refused before the offline id is translated
    // into it.
    if (iid == IUICtrl::kIid) return nullptr;
    return CUICtrl::FindInterface(iid == IOfflineUICtrl::kIid ? IUICtrl::kIid : iid);
  }
};

constexpr ClassDefinition kClasses[] = {
    {kClassId, u"Velmor_Zemla_DTM_OfflineUI.UICtrl.1", CreateInstanceOf<COfflineUICtrl>}};

}  // namespace

EXPORT_CLASSES(kClasses)

}  // namespace dtm
