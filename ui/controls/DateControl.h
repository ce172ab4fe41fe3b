#pragma once

#include <QDate>

#include "ui/controls/TextControl.h"

class QAction;

namespace dtm {

// A field for a date. It is typed as a whole, in the way that the field shows dates or as 2028-02-07, or picked in a
// calendar that the arrow, Alt and Down or F4 open. Two digits stand for a year from 1969 to 2068.
class CDateControl : public CTextControl {
 public:
  CDateControl(IControlView& view, ControlSettings settings);

 private:
  void ShowValue(const XmlNode& data) override;
  std::optional<std::u16string> ReadText(const XmlNode& data) const override;
  void SetEditable(bool is_editable) override;
  std::u16string FindEntryError() const override;
  std::u16string GetEntry() const override;

  // Returns the date that the text in the field tells without doubt, if it does.
  QDate Read() const;
  void OpenCalendar();

  QString format_;
  QAction* const arrow_;
};

}  // namespace dtm
