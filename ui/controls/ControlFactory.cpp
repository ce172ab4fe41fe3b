/*
 * Turns an element of a layout into a control by looking its name up in a table. The row found
 * gives the function that builds the control and says which sizes the layout may set. The settings
 * are read only after a match, so an unknown name gives null without its settings being looked at;
 * sizes that the kind does not take are cleared before the control is built.
 */
#include "ui/controls/ControlFactory.h"

#include <algorithm>

#include "ui/controls/AnalogDisplayControl.h"
#include "ui/controls/ButtonControl.h"
#include "ui/controls/ChoiceControl.h"
#include "ui/controls/DateControl.h"
#include "ui/controls/DialogControl.h"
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

// Gives each control class a plain function of the same signature, so that the table can hold it
// as a function pointer.
template <typename Control>
ControlPointer Make(IControlView& view, ControlSettings settings) {
  return ControlPointer(new Control(view, std::move(settings)));
}

// The layout may already have data for the control.
template <typename Control>
ControlPointer MakeWithData(IControlView& view, ControlSettings settings) {
  auto control = Make<Control>(view, std::move(settings));
  // `settings` has been moved into the control by now, so the element has to be read back from
  // there.
  control->Update(control->GetSettings().element);
  return control;
}

// What a layout may say of the size of a field. Kinds with kNone know their own size.
enum class Sizing : std::uint8_t { kNone, kWidth, kFree };

struct Kind {
  std::u16string_view element;
  ControlPointer (*make)(IControlView& view, ControlSettings settings);
  Sizing sizing = Sizing::kNone;
};

// The search compares whole names, so the order of the rows does not matter. A class may stand in
// several rows, as the one for both kinds of combo box does.
constexpr Kind kKinds[] = {
    {u"FdtAnalogDisplayControl", MakeWithData<CAnalogDisplayControl>},
    {u"FdtBitControl", MakeWithData<CLampControl>},
    {u"FdtBitEnumeratedControl", Make<CBitListControl>},
    {u"FdtButtonControl", MakeWithData<CButtonControl>},
    {u"FdtCaptionControl", Make<CCaptionControl>, Sizing::kFree},
    {u"FdtComboBoxControl", Make<CChoiceControl>, Sizing::kWidth},
    {u"FdtCustomComboBoxControl", Make<CChoiceControl>, Sizing::kWidth},
    {u"FdtCustomDialogControl", Make<CDialogControl>},
    {u"FdtDatePickerControl", Make<CDateControl>, Sizing::kFree},
    {u"FdtEnumTextControl", Make<CEnumTextControl>, Sizing::kFree},
    {u"FdtFloatBarControl", Make<CFloatBarControl>},
    {u"FdtIPAddressControl", MakeWithData<CIPAddressControl>},
    {u"FdtImageControl", Make<CPictureControl>},
    {u"FdtLEDControl", MakeWithData<CLampsControl>},
    {u"FdtLEDControl2", MakeWithData<CHeadedLampsControl>},
    {u"FdtLabelButtonControl", MakeWithData<CLabelButtonControl>},
    {u"FdtNumericControl", Make<CNumericControl>},
    {u"FdtOptionControl", Make<COptionControl>},
    {u"FdtPackedAsciiControl", Make<CPackedAsciiControl>, Sizing::kFree},
    {u"FdtStaticControl", Make<CSectionControl>},
    {u"FdtStaticTextControl", Make<CStaticTextControl>, Sizing::kFree},
    {u"FdtTextControl", Make<CTextControl>, Sizing::kFree},
};

}  // namespace

ControlPointer CreateControl(IControlView& view, const XmlNode& element, int label_width) {
  const auto kind = std::ranges::find(kKinds, element.Name(), &Kind::element);
  if (kind == std::end(kKinds)) return {};
  auto settings = ReadControlSettings(element);
  settings.label_width = label_width;
  // A size of 0 replaces what the layout says. A combo box with width 120 and height 30 keeps 120
  // and gets height 0; a bit control gets 0 for both, and a text control keeps both.
  if (kind->sizing == Sizing::kNone) settings.width = 0;
  if (kind->sizing != Sizing::kFree) settings.height = 0;
  return kind->make(view, std::move(settings));
}

}  // namespace dtm
