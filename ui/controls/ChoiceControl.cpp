#include "ui/controls/ChoiceControl.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QStylePainter>
#include <algorithm>

#include "gui/Look.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kMargin = 2;
constexpr int kArrow = 30;  // and the frame of a list

}  // namespace

// Looks like the other fields.
class CChoiceControl::List : public QComboBox {
 public:
  List(QWidget* parent, CChoiceControl& control) : QComboBox(parent), control_(control) {
    setMaxVisibleItems(7);
    setStyleSheet("combobox-popup: 0");  // a list that scrolls, in place of a menu
    SetLook(view());
    view()->installEventFilter(this);
    connect(this, &QComboBox::activated, [this] {
      control_.OnChanged();
      if (!is_key_down_) control_.EndEntry();
    });
  }

 private:
  void showPopup() override {
    control_.OnLooking();
    QComboBox::showPopup();
  }
  // What was picked in the list comes after it is hidden.
  bool eventFilter(QObject*, QEvent* event) override {
    const auto go_on = [this] { control_.OnListClosed(); };
    if (event->type() == QEvent::Hide) QMetaObject::invokeMethod(this, go_on, Qt::QueuedConnection);
    return false;
  }
  // With the keys, the user goes through the choices one by one.
  void keyPressEvent(QKeyEvent* event) override {
    if (!control_.IsEditable()) control_.WaitForPause();
    is_key_down_ = true;
    QComboBox::keyPressEvent(event);
    is_key_down_ = false;
  }
  void initStyleOption(QStyleOptionComboBox* option) const override {
    QComboBox::initStyleOption(option);
    option->editable = true;
  }
  void paintEvent(QPaintEvent*) override {
    QStylePainter painter(this);
    QStyleOptionComboBox option;
    initStyleOption(&option);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    const bool has_choice = currentIndex() >= 0;
    const auto room = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
    const auto text = fontMetrics().elidedText(has_choice ? currentText() : placeholderText(), Qt::ElideMiddle,
                                               room.width() - 2 * kMargin);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawText(room.adjusted(kMargin, 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, text);
  }

  CChoiceControl& control_;
  bool is_key_down_ = false;
};

CChoiceControl::CChoiceControl(IControlView& view, ControlSettings settings)
    : CValueControl(view, std::move(settings)), list_(new List(GetWidget(), *this)) {
  constexpr int kUnitWidth = 70;
  Fill(ReadChoices(settings_.element));
  SetField(list_, 150, 24, kUnitWidth);
}

void CChoiceControl::Fill(std::vector<Choice> choices) {
  if (choices == choices_) return;
  choices_ = std::move(choices);
  list_->clear();
  int width = 0;
  for (const auto& choice : choices_) {
    list_->addItem(ToQt(choice.caption));
    width = std::max(width, GetTextWidth(choice.caption, list_->font()));
  }
  list_->view()->setMinimumWidth(width + kArrow);
  list_->setCurrentIndex(-1);
}

void CChoiceControl::ShowValue(const XmlNode& data) {
  latest_ = data;
  latest_tag_ = IsKnown() ? data.Attribute(u"value").value_or(u"") : u"";
  if (!IsOpen() && !IsEdited()) ShowTold();
}

void CChoiceControl::ShowTold() {
  if (latest_) {
    if (latest_.Select(u".//ChoiceCollection")) Fill(ReadChoices(latest_));
    const auto value = latest_.Attribute(u"value").value_or(u"");
    // First: with an empty one, Qt takes the first choice for none.
    list_->setPlaceholderText(ToQt(IsKnown() ? value : kNoValue));
    list_->setCurrentIndex(IsKnown() ? FindChoice(choices_, value) : -1);
    ShowIfCut(list_, list_->currentText(), list_->width() - kArrow);
  }
  entry_ = Entry::kNone;
}

void CChoiceControl::OnLooking() {
  if (entry_ != Entry::kNone) return;
  BeginEntry();
  entry_ = IsEditable() ? Entry::kLooking : Entry::kReading;
}

void CChoiceControl::OnChanged() {
  OnLooking();
  if (entry_ == Entry::kReading) return ShowTold();
  entry_ = GetPicked() == latest_tag_ ? Entry::kLooking : Entry::kPicked;
  RefreshState();
}

void CChoiceControl::OnListClosed() {
  if (!IsEdited()) EndEntry();  // shows what came meanwhile
}

void CChoiceControl::EndEntry() {
  if (entry_ == Entry::kNone) return;
  if (!IsEdited()) {
    if (IsOpen()) return;
    ShowTold();
    RefreshEditState();
    return RefreshState();
  }
  latest_tag_ = GetPicked();
  entry_ = Entry::kNone;
  if (!SetValue(latest_tag_, FromQt(list_->currentText()))) latest_tag_.clear();
}

bool CChoiceControl::IsOpen() const {
  const auto* popup = QApplication::activePopupWidget();
  const auto* field = popup ? popup->parentWidget() : nullptr;
  return field && field->parentWidget() == GetWidget();
}

std::u16string CChoiceControl::GetPicked() const {
  const int index = list_->currentIndex();
  return index < 0 ? std::u16string() : choices_[static_cast<std::size_t>(index)].tag;
}

void CChoiceControl::SetEditable(bool) { SetFieldLook(list_); }

}  // namespace dtm
