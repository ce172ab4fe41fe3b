/*
 * Places a push button that passes an action to the controller, alone or after a label. Update
 * takes over the texts and flags of an element, then RefreshEditState weighs the flags against
 * what the controller allows at that moment. Both kinds of button differ in ShowTexts, and share
 * PlaceButton for the size.
 */
#include "ui/controls/ButtonControl.h"

#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <algorithm>

#include "gui/Text.h"
#include "ui/base/FieldLabel.h"
#include "ui/base/PushButton.h"

namespace dtm {

CButtonControl::CButtonControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)), button_(MakePushButton({}, GetWidget(), [this] {
        // The action is read from the layout's element at each click; later updates do not change
        // it.
        GetController().DoAction({ReadId(settings_.element, u"actionId"), settings_.tag});
      })) {}

void CButtonControl::ShowTexts(const XmlNode& element) {
  if (const auto label = element.Attribute(u"label")) button_->setText(ToButtonText(*label));
  PlaceButton(0, 180);
}

void CButtonControl::PlaceButton(int x, int least_width) {
  constexpr int kMargins = 20;
  const int text_width = GetTextWidth(FromQt(button_->text()), button_->font());
  // With a least width of 180, a text of 150 pixels leaves it at 180, and one of 200 makes it 220.
  button_->setGeometry(x, 0, std::max(least_width, text_width + kMargins), 24);
  GetWidget()->resize(x + button_->width(), button_->height());
}

void CButtonControl::Update(const XmlNode& data) {
  if (const auto tooltip = data.Attribute(u"tooltip")) SetTip(button_, ToQt(*tooltip));
  ShowTexts(data);
  is_enabled_ = ReadEnabled(data);
  needs_lock_ = ReadFlag(data, u"needsLock", true);
  RefreshEditState();
}

void CButtonControl::RefreshEditState() {
  const auto& controller = GetController();
  // A button that needs no lock depends on CanEndWork instead of IsEditingAllowed; without the
  // attribute, the lock is needed.
  button_->setEnabled(is_enabled_ && (needs_lock_ ? controller.IsEditingAllowed() : controller.CanEndWork()));
}

CLabelButtonControl::CLabelButtonControl(IControlView& view, ControlSettings settings)
    : CButtonControl(view, std::move(settings)), label_(MakeFieldLabel(settings_, GetWidget())) {
  if (const auto icon = settings_.element.Attribute(u"icon")) button_->setIcon(QIcon(ToQt(GetPicturePath(*icon))));
}

void CLabelButtonControl::ShowTexts(const XmlNode& element) {
  constexpr int kStateIcon = 26;  // the width of the icon that stands there in other controls
  if (const auto label = element.Attribute(u"label")) SetLabelText(label_, *label);
  if (const auto text = element.Attribute(u"buttonText")) button_->setText(ToButtonText(*text));
  PlaceButton(settings_.label_width + kStateIcon, 150);
  FitLabel(label_);
  // Comes last, as PlaceButton has given the widget the height of the button, and the label's
  // height is to count.
  GetWidget()->resize(GetWidget()->width(), label_->height());
}

}  // namespace dtm
