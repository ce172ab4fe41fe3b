/*
 * Builds a strip of buttons with a title at the left and a warning in the middle, and passes
 * presses on to the controller. A button's id is kept as its object name, which is how later calls
 * find it again. The outer layout holds the left group, the warning, the right buttons and, last,
 * the help button. Resizes and layout requests of the strip lead back into the area, which then
 * hides the left buttons that have no room.
 */
#include "ui/areas/ActionArea.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QToolButton>
#include <algorithm>

#include "gui/Icons.h"
#include "gui/Look.h"
#include "gui/Text.h"
#include "ui/base/PushButton.h"

namespace dtm {

namespace {

constexpr int kGap = 10;
// The strip's height less a gap above and below: 46 - 2 * 10 = 26 pixels.
constexpr int kTitleHeight = CActionArea::kHeight - 2 * kGap;

}  // namespace

class CActionArea::Strip : public QWidget {
 public:
  Strip(QWidget* parent, CActionArea& area) : QWidget(parent), area_(area) {}

 private:
  bool event(QEvent* event) override {
    // A layout request arrives when a part changes its size or visibility, so the left buttons are
    // fitted anew without a call from each setter.
    if (event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest) area_.ShowWhatFits();
    return QWidget::event(event);
  }

  CActionArea& area_;
};

// Takes the room that the buttons leave. When the text does not fit, each line shows only its beginning, and the
// tooltip shows all.
class CActionArea::Warning : public QLabel {
 public:
  Warning() {
    // With an ignored size hint, a long warning neither widens the window nor pushes the buttons
    // away.
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    setTextFormat(Qt::PlainText);
    setWordWrap(true);
    SetWarningLook(this);
  }

  void Tell(const QString& text) {
    text_ = text;
    SetTip(this, text);
    Fit();
  }

 private:
  void resizeEvent(QResizeEvent*) override { Fit(); }
  // Measures the whole text with word wrap in the present size. It works from `text_` and not from
  // the label's text, which may already be cut, so a wider strip brings the full text back.
  void Fit() {
    const auto metrics = fontMetrics();
    const bool fits = metrics.boundingRect(rect(), Qt::TextWordWrap, text_).height() <= height();
    auto lines = text_.split('\n');
    for (auto& line : lines) line = fits ? line : metrics.elidedText(line, Qt::ElideRight, width());
    setText(lines.join('\n'));
  }

  QString text_;
};

CActionArea::CActionArea(QWidget* parent, IUIController& controller)
    : controller_(controller), widget_(std::make_unique<Strip>(parent, *this)) {
  auto* buttons = new QHBoxLayout(widget_.get());
  buttons->setContentsMargins(kGap, 0, kGap, 0);
  buttons->setSpacing(kGap);
  buttons->addLayout(left_ = new QHBoxLayout);
  left_->addWidget(title_ = MakeLabel({}, nullptr));
  title_->hide();
  buttons->addWidget(warning_ = new Warning, 1);
}

CActionArea::~CActionArea() = default;

QPushButton* CActionArea::FindButton(std::uint32_t id) const {
  // Searches the left group's buttons too, since they are children of the same widget. Returns
  // null for an unknown id.
  return widget_->findChild<QPushButton*>(QString::number(id));
}

void CActionArea::SetButton(std::uint32_t id, std::u16string_view text, Side side, bool fits_text) {
  // For an existing button only the text changes; its side and its width stay, whatever the other
  // arguments say.
  if (auto* button = FindButton(id)) return button->setText(ToButtonText(text));
  auto* button = MakePushButton(text, widget_.get(), [this, id] { controller_.DoAction({id}); });
  button->setObjectName(QString::number(id));
  const int text_width = fits_text ? GetTextWidth(text, button->font()) + kGap : 0;
  // The width is at least 100: a text of 150 pixels gives 160 with `fits_text`, one of 40 still
  // gives 100.
  button->setFixedSize(std::max(100, text_width), 28);
  // A press on the button leaves the focus in the user's field. Otherwise the press would first enter what he typed,
  // and might find the button disabled.
  button->setFocusPolicy(Qt::TabFocus);
  if (side == Side::kLeft) return left_->addWidget(button);
  auto* buttons = static_cast<QHBoxLayout*>(widget_->layout());
  // Keeps the help button last, even while it is hidden. Without one, index -1 appends.
  buttons->insertWidget(help_ ? buttons->indexOf(help_) : -1, button);
}

void CActionArea::RemoveButton(std::uint32_t id) {
  auto* button = FindButton(id);
  if (!button) return;
  // The button lives on until the event loop deletes it. Without its name it is no longer found,
  // so the same id can be given to a new button at once.
  button->setObjectName({});
  widget_->layout()->removeWidget(button);
  button->hide();
  button->deleteLater();  // the button's own press may be what removes it
}

// Shows the left buttons that end before the space of the right ones begins. In a strip 600 wide
// with one right button of 100, `room` is 580 - 110 = 470. Left buttons of 100 without a title
// then end at 110, 220, 330, 440 and 550, so the fifth is hidden. The warning is not counted, as
// it takes only what is left over.
void CActionArea::ShowWhatFits() {
  auto* parts = widget_->layout();
  int room = widget_->width() - 2 * kGap;
  for (int i = 0; i < parts->count(); ++i) {
    const auto* item = parts->itemAt(i);
    // The left group is a layout and not a widget, so it is skipped here. Hidden widgets count as
    // empty and take no room.
    if (item->widget() && item->widget() != warning_ && !item->isEmpty()) room -= kGap + item->sizeHint().width();
  }
  int end = title_->isHidden() ? 0 : kGap + title_->sizeHint().width();
  // Item 0 is the title.
  for (int i = 1; i < left_->count(); ++i) {
    auto* button = left_->itemAt(i)->widget();
    // Uses the fixed width, because the size hint of a hidden button's layout item is zero and the
    // button would seem to fit.
    end += kGap + button->width();
    button->setVisible(end < room);
  }
}

void CActionArea::SetLogo(const std::filesystem::path& file) {
  auto picture = LoadPicture(ToQt(file.u16string()));
  if (picture.isNull()) return;
  // Only shrinks; a lower picture keeps its size.
  if (picture.height() > kTitleHeight) picture = picture.scaledToHeight(kTitleHeight, Qt::SmoothTransformation);
  title_->setPixmap(picture);
  title_->show();
}

void CActionArea::SetCaption(std::u16string_view text, QFont font, Colour colour) {
  font.setPixelSize(kTitleHeight);
  // A font's line is usually higher than its pixel size, so the size is reduced in proportion. If
  // the line is 32 high at 26 pixels, the font gets 26 * 26 / 32 = 21.
  font.setPixelSize(kTitleHeight * kTitleHeight / QFontMetrics(font).height());
  title_->setFont(font);
  auto palette = title_->palette();
  palette.setColor(QPalette::WindowText, QColor(colour));
  title_->setPalette(palette);
  title_->setText(ToQt(text));
  title_->setVisible(!text.empty());
}

void CActionArea::SetWarning(std::u16string_view text) { warning_->Tell(ToQt(text)); }

void CActionArea::EnableButton(std::uint32_t id, bool is_enabled) {
  if (auto* button = FindButton(id)) button->setEnabled(is_enabled);
}

void CActionArea::EnableAllButtons(bool is_enabled) {
  // The help button is a QToolButton and keeps its state.
  for (auto* button : widget_->findChildren<QPushButton*>()) button->setEnabled(is_enabled);
}

void CActionArea::ShowHelpButton(bool is_shown) {
  // Made at the first call, even if it is to stay hidden. The texts below are read again at each
  // call.
  if (!help_) {
    help_ = new QToolButton(widget_.get());
    help_->setAutoRaise(true);
    help_->setIcon(GetIconWithStates(Icon::kHelp));
    help_->setIconSize({16, 16});
    help_->setFocusPolicy(Qt::TabFocus);
    QObject::connect(help_, &QToolButton::clicked, [this] { controller_.ShowHelp(); });
    widget_->layout()->addWidget(help_);
  }
  const auto name = ToQt(controller_.GetTexts().GetTextByKey(u"BUTTON_LABEL_HELP"));
  help_->setToolTip(name);
  help_->setAccessibleName(name);
  help_->setVisible(is_shown);
}

}  // namespace dtm
