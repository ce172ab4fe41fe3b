/*
 * Lays out a band with a device picture, three lines of text, an optional view and a logo. The
 * setters pass texts, pictures and addresses to the child widgets, and both pictures are links
 * that share one way of opening an address. The view is shown only if it is wanted and the texts
 * have room beside it. That is decided again when a view is set, shown or hidden, and when the
 * band is resized or its layout changes.
 */
#include "ui/areas/IdentificationArea.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QProcess>
#include <QVBoxLayout>
#include <algorithm>

#include "gui/Colours.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kMargin = 3;

// Shrinks a picture that is higher than the band allows, 70 - 2 * 3 = 64 pixels, and keeps its
// proportions: 256 x 128 becomes 128 x 64. An unreadable file gives a null picture of height 0,
// which clears the label.
void ShowPicture(QLabel* label, const std::filesystem::path& file) {
  QPixmap picture(ToQt(file.u16string()));
  constexpr int height = CIdentificationArea::kHeight - 2 * kMargin;
  if (picture.height() > height) picture = picture.scaledToHeight(height, Qt::SmoothTransformation);
  label->setPixmap(picture);
}

QLabel* AddLine(QVBoxLayout* lines, Colour colour) {
  auto* line = new QLabel;
  auto palette = line->palette();
  palette.setColor(QPalette::WindowText, QColor(colour));
  line->setPalette(palette);
  // Device texts come from outside, so markup in them is shown as it stands.
  line->setTextFormat(Qt::PlainText);
  // A long name is cut at the logo and does not widen the window.
  line->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  lines->addWidget(line);
  return line;
}

}  // namespace

class CIdentificationArea::Band : public QWidget {
 public:
  Band(QWidget* parent, CIdentificationArea& area) : QWidget(parent), area_(area) {}

  void SetBackground(const QPixmap& background) {
    background_ = background;
    update();
  }

 private:
  void paintEvent(QPaintEvent*) override {
    // Stretches the picture over the whole band without regard to its proportions. A null picture
    // leaves the plain base colour.
    if (!background_.isNull()) QPainter(this).drawPixmap(rect(), background_);
  }

  bool event(QEvent* event) override {
    // A label asks for a new layout when its text or picture changes, so the setters need not call
    // PlaceView themselves.
    if (event->type() == QEvent::Resize || event->type() == QEvent::LayoutRequest) area_.PlaceView();
    return QWidget::event(event);
  }

  CIdentificationArea& area_;
  QPixmap background_;
};

// A picture that opens an address.
class CIdentificationArea::Link : public QLabel {
 public:
  void SetAddress(const QString& address) {
    address_ = address;
    ShowWhetherItOpens();
  }
  void Enable(bool is_enabled) {
    is_enabled_ = is_enabled;
    ShowWhetherItOpens();
  }

 private:
  // Both conditions can change in either order; cursor, tool tip and click all ask here, so they
  // agree.
  bool Opens() const { return is_enabled_ && !address_.isEmpty(); }
  void ShowWhetherItOpens() {
    setCursor(Opens() ? Qt::PointingHandCursor : Qt::ArrowCursor);
    setToolTip(Opens() ? address_ : QString());
  }

  void mouseReleaseEvent(QMouseEvent* event) override {
    // The address is an argument of its own, so spaces in it do not split it. The program runs
    // detached and the window does not wait for it.
    if (event->button() == Qt::LeftButton && Opens()) QProcess::startDetached("xdg-open", {address_});
  }

  QString address_;
  // Links stay shut until EnableLinks is called, even if an address is already set.
  bool is_enabled_ = false;
};

CIdentificationArea::CIdentificationArea(QWidget* parent) : widget_(std::make_unique<Band>(parent, *this)) {
  widget_->setAutoFillBackground(true);
  widget_->setBackgroundRole(QPalette::Base);

  auto* parts = new QHBoxLayout(widget_.get());
  parts->setContentsMargins(kMargin, kMargin, 2 * kMargin, kMargin);
  parts->setSpacing(14);
  picture_ = new Link;
  parts->addWidget(picture_);
  auto* lines = new QVBoxLayout;
  lines->setSpacing(4);
  // This stretch and the one after the lines keep the texts in the middle of the band's height.
  lines->addStretch();
  name_ = AddLine(lines, colours::kText);
  auto bold = name_->font();
  bold.setPixelSize(15);
  bold.setBold(true);
  name_->setFont(bold);
  description_ = AddLine(lines, colours::kText);
  manufacturer_ = AddLine(lines, colours::kQuietText);
  lines->addStretch();
  parts->addLayout(lines, 1);
  logo_ = new Link;
  parts->addWidget(logo_);
}

CIdentificationArea::~CIdentificationArea() = default;

QWidget* CIdentificationArea::GetWidget() const { return widget_.get(); }

void CIdentificationArea::SetDeviceName(std::u16string_view text) { name_->setText(ToQt(text)); }

void CIdentificationArea::SetDescription(std::u16string_view text) { description_->setText(ToQt(text)); }

void CIdentificationArea::SetManufacturer(std::u16string_view text) { manufacturer_->setText(ToQt(text)); }

void CIdentificationArea::SetDevicePicture(const std::filesystem::path& file) { ShowPicture(picture_, file); }

void CIdentificationArea::SetLogo(const std::filesystem::path& file) { ShowPicture(logo_, file); }

void CIdentificationArea::SetView(std::unique_ptr<QWidget> view) {
  // Deleting the old view also takes it out of the layout. On the first call the pointer is null
  // and nothing happens.
  delete view_;
  // The band becomes the view's parent when the layout takes it and deletes it in the end, so a
  // plain pointer is enough. The new view must not be null.
  view_ = view.release();
  // Fixes the width that the caller gave the view, so the layout cannot squeeze or stretch it.
  view_->setFixedWidth(view_->width());
  auto* parts = static_cast<QHBoxLayout*>(widget_->layout());
  parts->insertWidget(parts->indexOf(logo_), view_);
  PlaceView();
}

void CIdentificationArea::ShowView(bool is_shown) {
  // Kept even while there is no view, so it holds for one that is set later.
  is_view_shown_ = is_shown;
  PlaceView();
}

// Compares the widest text and the other parts with the band's width. With a picture of 64, a logo
// of 120 and a view of 200, `taken` is 434. In a band of 600, a text of 150 leaves room for the
// view (584), and one of 180 does not (614).
void CIdentificationArea::PlaceView() {
  if (!view_) return;
  constexpr int kGaps = 50;
  int text_width = 0;
  for (const auto* line : {name_, description_, manufacturer_}) {
    // The labels ignore their size hint in the layout, but it still tells how wide the uncut text
    // is.
    text_width = std::max(text_width, line->sizeHint().width());
  }
  // Takes the view's fixed width rather than a layout hint, so the sum is the same while the view
  // is hidden.
  const int taken = picture_->sizeHint().width() + logo_->sizeHint().width() + view_->width() + kGaps;
  view_->setVisible(is_view_shown_ && text_width + taken <= widget_->width());
}

void CIdentificationArea::SetBackground(const std::filesystem::path& file) {
  widget_->SetBackground(QPixmap(ToQt(file.u16string())));
}

void CIdentificationArea::SetDeviceLink(std::u16string_view address) { picture_->SetAddress(ToQt(address)); }

void CIdentificationArea::SetHomePage(std::u16string_view address) { logo_->SetAddress(ToQt(address)); }

void CIdentificationArea::EnableLinks(bool are_enabled) {
  logo_->Enable(are_enabled);
  picture_->Enable(are_enabled);
}

}  // namespace dtm
