#pragma once

#include "DeviceModel/parameters/Parameter.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

struct ViewOptions {
  bool is_free = false;  // controls keep their own places; otherwise they stand one below the other
  bool fits_labels = false;
  std::uint32_t help_context = 0;  // 0 for none
};

struct FieldOptions {
  std::int32_t text_length = 0;  // 0 sets no limit
  bool shows_dataset_icon = false;
};

// Writes the layout of a page into a document, control by control. The document may hold other elements too. Controls
// are added to the last view, and are shown in the order in which they were added. Adding a control before the first
// view raises ComError E_POINTER. The caller chooses ids, tags and texts.
class CUILayoutDescription {
 public:
  explicit CUILayoutDescription(const XmlNode& document);

  XmlNode AddGenericView(std::uint32_t id, const ViewOptions& options = {});

  XmlNode AddCaptionControl(std::uint32_t id, std::u16string_view label);
  XmlNode AddStaticTextControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label);
  XmlNode AddButtonControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label, MethodId action);
  XmlNode AddTextControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label,
                         const FieldOptions& options = {}) {
    return AddField(u"FdtTextControl", id, tag, label, options);
  }
  XmlNode AddPackedAsciiControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label,
                                const FieldOptions& options = {}) {
    return AddField(u"FdtPackedAsciiControl", id, tag, label, options);
  }
  // The choices and flags of these controls are added with CSharedUITags.
  XmlNode AddComboBoxControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label,
                             const FieldOptions& options = {});
  XmlNode AddBitEnumeratedControl(std::uint32_t id, std::u16string_view tag, std::u16string_view label,
                                  const FieldOptions& options = {});
  // Adds the control that fits the parameter's type. Without a `label`, the control gets the parameter's own label.
  // Returns an empty node for a type that can't be edited.
  XmlNode AddParameterControl(std::uint32_t id, const CPrimitiveParameter& parameter, std::u16string_view label);

  // Refine a control that was already added. A size of 0 leaves that size unchanged.
  static void SetOverwriteSize(XmlNode control, std::int32_t width, std::int32_t height);
  static void SetOverwriteLabelLines(XmlNode control, std::int32_t lines);
  static void SetGroupType(XmlNode control, std::int32_t type);

 private:
  XmlNode AddControl(std::u16string_view name, std::uint32_t id, std::u16string_view label);
  XmlNode AddField(std::u16string_view name, std::uint32_t id, std::u16string_view tag, std::u16string_view label,
                   const FieldOptions& options = {});

  XmlNode root_;
  XmlNode view_;
};

}  // namespace dtm
