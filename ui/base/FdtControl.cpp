/*
 * Holds what controls have in common: a widget inside the view's area, its end, and the reading of
 * attributes. ReadFlag and ReadId answer a std::exception from a conversion with a fallback.
 * ReadEnabled builds on ReadFlag.
 */
#include "ui/base/FdtControl.h"

#include <QWidget>

#include "foundation/text/Conversions.h"
#include "platform/System.h"
#include "platform/com/Unknown.h"

namespace dtm {

Icon GetStateIcon(DisplayState state) {
  if (state == DisplayState::kInvalidAndModified) return Icon::kInvalid;
  // The state's number is the index, so the order must match DisplayState, and a new state needs
  // an entry or a test above.
  constexpr Icon kIcons[] = {Icon::kNormal,   Icon::kRefreshing, Icon::kDataSetValue,
                             Icon::kModified, Icon::kInvalid,    Icon::kNotAvailable};
  return kIcons[static_cast<std::size_t>(state)];
}

CFdtControl::CFdtControl(IControlView& view, ControlSettings settings)
    : view_(view), settings_(std::move(settings)), widget_(std::make_unique<QWidget>(view.GetArea())) {}

CFdtControl::~CFdtControl() = default;

void EndControl::operator()(CFdtControl* control) const {
  // Left to the destructor, the widget would end after the derived part of the control.
  control->widget_.reset();
  delete control;
}

bool ReadFlag(const XmlNode& data, std::u16string_view name, bool otherwise) try {
  const auto value = data.Attribute(name);
  return value ? CConversions::ToBool(*value) : otherwise;
} catch (const std::exception&) {
  return otherwise;
}

// A missing attribute means yes, but an unreadable one means no.
bool ReadEnabled(const XmlNode& data) { return !data.Attribute(u"enabled") || ReadFlag(data, u"enabled", false); }

std::uint32_t ReadId(const XmlNode& element, std::u16string_view name) try {
  return CConversions::ToULong(element.Attribute(name).value_or(u"0"), 10);
} catch (const std::exception&) {
  return 0;
}

std::u16string GetPicturePath(std::u16string_view path) {
  return (GetModuleDirectory(&living_objects) / ToPath(path)).u16string();
}

}  // namespace dtm
