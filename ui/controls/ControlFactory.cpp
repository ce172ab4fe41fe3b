#include "ui/controls/ControlFactory.h"

#include <algorithm>

#include "ui/controls/AnalogDisplayControl.h"
#include "ui/controls/ButtonControl.h"
#include "ui/controls/ChoiceControl.h"
#include "ui/controls/DateControl.h"
#include "ui/controls/FlagControls.h"
#include "ui/controls/FloatBarControl.h"
#include "ui/controls/HeadingControls.h"
#include "ui/controls/IPAddressControl.h"
#include "ui/controls/NumericControl.h"
#include "ui/controls/OptionControl.h"
#include "ui/controls/PictureControl.h"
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
    {u"FdtBitControl", Make<CLampControl>},
    {u"FdtBitEnumeratedControl", Make<CBitListControl>},
    {u"FdtButtonControl", Make<CButtonControl>},
    {u"FdtCaptionControl", Make<CCaptionControl>},
    {u"FdtComboBoxControl", Make<CChoiceControl>},
    {u"FdtCustomComboBoxControl", Make<CChoiceControl>},
    {u"FdtDatePickerControl", Make<CDateControl>},
    {u"FdtEnumTextControl", Make<CEnumTextControl>},
    {u"FdtFloatBarControl", Make<CFloatBarControl>},
    {u"FdtIPAddressControl", Make<CIPAddressControl>},
    {u"FdtImageControl", Make<CPictureControl>},
    {u"FdtLEDControl", Make<CLampsControl>},
    {u"FdtLEDControl2", Make<CHeadedLampsControl>},
    {u"FdtLabelButtonControl", Make<CLabelButtonControl>},
    {u"FdtNumericControl", Make<CNumericControl>},
    {u"FdtOptionControl", Make<COptionControl>},
    {u"FdtPackedAsciiControl", Make<CPackedAsciiControl>},
    {u"FdtStaticControl", Make<CSectionControl>},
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
