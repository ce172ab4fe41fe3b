/*
 * Turns one visible parameter into a labelled entry of a printed document, with its text, unit,
 * status and ranges. An exception is logged and ends here, so the caller can go on with the next
 * parameter.
 */
#include "DeviceModel/printing/DocumentVariables.h"

#include <utility>

#include "DeviceModel/parameters/NumericParameter.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

void InsertDocumentVariable(const CVirtualMemory& image, ParameterId id, const CDeviceModelLogger& logger,
                            CDocumentation& document, bool is_new) try {
  const auto* parameter = image.FindValue(id);
  if (!parameter || !parameter->IsVisible()) return;

  DocumentVariable variable{.label = Translate(parameter->GetLabel())};
  // With is_new, the value is printed even if it is neither up to date nor edited.
  const bool is_known = is_new || parameter->IsUpToDate() || parameter->IsEdited();
  if (is_known && parameter->IsUnitKnown()) {
    variable.display = parameter->GetDisplayText();
  } else {
    variable.status = ErrorLevel::kInvalid;
  }
  variable.unit = parameter->GetUnitText();
  // An entry already marked invalid has no text to which a remark could be added.
  const auto remark = variable.status || is_new ? std::nullopt : parameter->FindRemark();
  if (remark) {
    variable.status = ErrorLevel::kWarning;
    // Moves the unit into the text, so that it stands before the remark and is not given a second
    // time.
    if (!variable.unit.empty()) variable.display += u" " + std::exchange(variable.unit, {});
    variable.display += u" (" + *remark + u")";
  }
  const auto* number = dynamic_cast<const CNumericParameter*>(parameter);
  // A range that merely follows from the data type is left out.
  if (number && !number->HasOnlyTypeRange()) variable.ranges = number->GetRangeTexts();
  document.AddDocumentVariable(variable);
} catch (...) {
  const auto error = Caught(HERE);
  logger.Log(kLogError,
             u"CDocumentationService::InsertDocumentVariable - failed to create <DocumentVariable> for Parameter",
             FormatText(u"%u: %s %s", id, error.GetErrorText(), error.GetDetails()));
}

}  // namespace dtm
