#include "ui/controls/ButtonControl.h"

#include <QPushButton>
#include <algorithm>

#include "gui/Text.h"
#include "ui/base/PushButton.h"

namespace dtm {

CButtonControl::CButtonControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)),
      button_(MakePushButton(settings_.label, GetWidget(),
                             [this] {
                               GetController().DoAction({ReadId(settings_.element, u"actionId"), settings_.tag});
                             })),
      is_enabled_(settings_.is_enabled) {
  FitText();
  RefreshEditState();
}

void CButtonControl::FitText() {
  constexpr int kMargins = 20;
  const int text_width = GetTextWidth(FromQt(button_->text()), button_->font());
  GetWidget()->resize(std::max(180, text_width + kMargins), 24);
  button_->resize(GetWidget()->size());
}

void CButtonControl::Update(const XmlNode& data) {
  if (const auto tooltip = data.Attribute(u"tooltip")) button_->setToolTip(ToQt(*tooltip));
  if (const auto label = data.Attribute(u"label")) button_->setText(ToQt(*label));
  FitText();
  is_enabled_ = ReadFlag(data, u"enabled", true);
  RefreshEditState();
}

void CButtonControl::RefreshEditState() { button_->setEnabled(is_enabled_ && GetController().IsEditingAllowed()); }

}  // namespace dtm
