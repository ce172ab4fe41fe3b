#include "ui/controls/ControlFactory.h"

#include <algorithm>

#include "ui/controls/AnalogDisplayControl.h"
#include "ui/controls/ButtonControl.h"
#include "ui/controls/HeadingControls.h"
#include "ui/controls/TextControl.h"

namespace dtm {

namespace {

template <typename Control>
ControlPointer Make(IControlView& view, ControlSettings settings) {
  return ControlPointer(new Control(view, std::move(settings)));
}

struct Kind {
  std::u16string_view element;
  ControlPointer (*make)(IControlView& view, ControlSettings settings);
};

constexpr Kind kKinds[] = {
    {u"FdtAnalogDisplayControl", Make<CAnalogDisplayControl>},
    {u"FdtButtonControl", Make<CButtonControl>},
    {u"FdtCaptionControl", Make<CCaptionControl>},
    {u"FdtPackedAsciiControl", Make<CPackedAsciiControl>},
    {u"FdtStaticTextControl", Make<CStaticTextControl>},
    {u"FdtTextControl", Make<CTextControl>},
};

}  // namespace

ControlPointer CreateControl(IControlView& view, const XmlNode& element, int label_width) {
  const auto kind = std::ranges::find(kKinds, element.Name(), &Kind::element);
  if (kind == std::end(kKinds)) return {};
  auto settings = ReadControlSettings(element);
  settings.label_width = label_width;
  return kind->make(view, std::move(settings));
}

}  // namespace dtm
