#include "ui/controls/DialogControl.h"

#include <QWidget>

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// The dialog is no parameter that the device could be asked for.
ControlSettings WithoutTag(ControlSettings settings) {
  settings.tag.clear();
  return settings;
}

}  // namespace

CDialogControl::CDialogControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, WithoutTag(std::move(settings))) {
  const auto number = settings_.element.Attribute(u"tag").value_or(u"");
  const auto* dialog = GetController().MakeDialog(CConversions::ToULong(number, 10), GetWidget());
  if (!dialog) throw CBaseException(HERE, u"There is no such dialog", number);
  GetWidget()->resize(dialog->size());
}

}  // namespace dtm
