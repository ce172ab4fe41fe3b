#include "ui/areas/IdentificationArea.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QProcess>
#include <QVBoxLayout>

#include "gui/Colours.h"
#include "gui/Text.h"

namespace dtm {

namespace {

constexpr int kMargin = 3;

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
  line->setTextFormat(Qt::PlainText);
  // A long name is cut at the logo and does not widen the window.
  line->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  lines->addWidget(line);
  return line;
}

}  // namespace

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
  bool Opens() const { return is_enabled_ && !address_.isEmpty(); }
  void ShowWhetherItOpens() {
    setCursor(Opens() ? Qt::PointingHandCursor : Qt::ArrowCursor);
    setToolTip(Opens() ? address_ : QString());
  }

  void mouseReleaseEvent(QMouseEvent* event) override {
    if (event->button() == Qt::LeftButton && Opens()) QProcess::startDetached("xdg-open", {address_});
  }

  QString address_;
  bool is_enabled_ = false;
};

CIdentificationArea::CIdentificationArea(QWidget* parent) : widget_(std::make_unique<QWidget>(parent)) {
  widget_->setAutoFillBackground(true);
  widget_->setBackgroundRole(QPalette::Base);

  auto* parts = new QHBoxLayout(widget_.get());
  parts->setContentsMargins(kMargin, kMargin, 2 * kMargin, kMargin);
  parts->setSpacing(14);
  picture_ = new QLabel;
  parts->addWidget(picture_);
  auto* lines = new QVBoxLayout;
  lines->setSpacing(4);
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

void CIdentificationArea::SetDeviceName(std::u16string_view text) { name_->setText(ToQt(text)); }

void CIdentificationArea::SetDescription(std::u16string_view text) { description_->setText(ToQt(text)); }

void CIdentificationArea::SetManufacturer(std::u16string_view text) { manufacturer_->setText(ToQt(text)); }

void CIdentificationArea::SetDevicePicture(const std::filesystem::path& file) { ShowPicture(picture_, file); }

void CIdentificationArea::SetLogo(const std::filesystem::path& file) { ShowPicture(logo_, file); }

void CIdentificationArea::SetHomePage(std::u16string_view address) { logo_->SetAddress(ToQt(address)); }

void CIdentificationArea::EnableLinks(bool are_enabled) { logo_->Enable(are_enabled); }

}  // namespace dtm
