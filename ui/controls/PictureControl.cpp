/*
 * Shows a picture file, scaled if the element gives a size, and starts an action when it is
 * clicked. Load serves both the constructor, where a failure raises an error, and Update, where
 * the old picture stays. path_ remembers the last name tried, and Update compares with it to
 * decide whether to load.
 */
#include "ui/controls/PictureControl.h"

#include <QLabel>
#include <QMouseEvent>
#include <algorithm>

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "gui/Icons.h"
#include "gui/Text.h"

namespace dtm {

class CPictureControl::Picture : public QLabel {
 public:
  Picture(QWidget* parent, CPictureControl& control) : QLabel(parent), control_(control) {}

 private:
  void mouseReleaseEvent(QMouseEvent* event) override {
    // Letting go outside the picture cancels the click.
    if (event->button() == Qt::LeftButton && rect().contains(event->pos())) control_.OnClicked();
  }

  CPictureControl& control_;
};

CPictureControl::CPictureControl(IControlView& view, ControlSettings settings)
    : CFdtControl(view, std::move(settings)), picture_(new Picture(GetWidget(), *this)) {
  if (Load(settings_.element)) return;
  throw CBaseException(HERE, u"A picture can't be shown", path_);
}

std::u16string CPictureControl::ReadPath(const XmlNode& element) const {
  // A path goes before a number; with neither, the current path stays. Number 4711 gives
  // Pictures/4711.png.
  if (auto path = element.Attribute(u"imagePath"); path && !path->empty()) return *path;
  const auto number = ReadId(element, u"resourceId");
  return number == 0 ? path_ : u"Pictures/" + CConversions::ToString(number) + u".png";
}

bool CPictureControl::Load(const XmlNode& element) {
  // Set before loading, so the constructor's error can name the file, and Update does not try a
  // failing name again each time.
  path_ = ReadPath(element);
  auto pixels = LoadPicture(ToQt(GetPicturePath(path_)));
  if (pixels.isNull()) return false;
  constexpr std::uint32_t kMostPixels = 4'000;  // memory ends before a view does
  const auto read = [&](const char16_t* name) {
    // Limited while still unsigned, since a huge number could turn negative as an int.
    return static_cast<int>(std::min(ReadId(element, name), kMostPixels));
  };
  const QSize size(read(u"width"), read(u"height"));
  // Width and height must both be above 0, or the picture keeps its own size.
  if (!size.isEmpty()) pixels = pixels.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  picture_->setPixmap(pixels);
  picture_->resize(pixels.size());
  GetWidget()->resize(pixels.size());
  return true;
}

void CPictureControl::Update(const XmlNode& data) {
  is_enabled_ = ReadEnabled(data);
  // The same picture keeps the size that it was given.
  if (ReadPath(data) != path_) Load(data);
}

void CPictureControl::OnClicked() {
  const auto action = ReadId(settings_.element, u"actionId");
  if (action != 0 && is_enabled_ && GetController().IsEditingAllowed()) GetController().DoAction({action});
}

}  // namespace dtm
