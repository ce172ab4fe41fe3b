/*
 * Translates the attributes of one layout element into ControlSettings, with a default for what is
 * missing. Texts, numbers and sizes build on one another: ReadSize limits what ReadNumber converts
 * from the text that Read finds. Errors of the conversion pass through to the caller.
 */
#include "ui/base/ControlSettings.h"

#include <algorithm>

#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

std::u16string Read(const XmlNode& element, std::u16string_view query, std::u16string_view otherwise = {}) {
  // The default stands in only for a missing attribute. One that is present but empty comes back
  // empty.
  const auto found = element.Select(query);
  return found ? found.Text() : std::u16string(otherwise);
}

int ReadNumber(const XmlNode& element, std::u16string_view query) {
  return CConversions::ToLong(Read(element, query, u"0"), 10);
}

// A size is in pixels, lines or letters. No view can hold more than this, and sums and products would overflow.
int ReadSize(const XmlNode& element, std::u16string_view query) {
  constexpr int kMost = 100'000;
  // Negative numbers survive here, since a position may have them; the caller raises sizes to
  // their own minimum. A width of 250000 becomes 100000, and one of -5 becomes 0.
  return std::clamp(ReadNumber(element, query), -kMost, kMost);
}

}  // namespace

ControlSettings ReadControlSettings(const XmlNode& element) {
  ControlSettings settings;
  settings.element = element;
  settings.tag = Read(element, u"./@tag");
  settings.label = Read(element, u"./@label");
  settings.unit = Read(element, u"./@unit");
  settings.label_lines = std::max(1, ReadSize(element, u"./OverwriteLabelLines/@labelLines"));
  settings.width = std::max(0, ReadSize(element, u"./OverwriteSize/@controlWidth"));
  settings.height = std::max(0, ReadSize(element, u"./OverwriteSize/@controlHeight"));
  settings.text_length = std::max(0, ReadSize(element, u"./@stringLength"));
  settings.fits_text = Read(element, u"./@autoSize") == u"1";
  settings.is_enabled = Read(element, u"./@enabled", u"1") == u"1";
  settings.is_data_set_value = CConversions::ToBool(Read(element, u"./@showInstanceDatasetIcon"));
  // The path starts at the root of the document, not at this element, so all its controls share
  // the setting.
  settings.explains_state = Read(element, u"//ApplicationArea/@enableIconTooltip") == u"1";
  settings.place.group = ReadNumber(element, u"./@groupType");
  // A missing attribute reads as empty, which is not "0", so a control begins a row unless told
  // otherwise.
  settings.place.begins_row = Read(element, u".//Location/@newRow") != u"0";
  settings.place.is_second_column = Read(element, u".//Location/@column", u"0") != u"0";
  settings.place.x = ReadSize(element, u".//Location/@x");
  settings.place.y = ReadSize(element, u".//Location/@y");
  return settings;
}

}  // namespace dtm
