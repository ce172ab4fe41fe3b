#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "DeviceModel/parameters/ParameterDefinition.h"

namespace dtm {

// Parameters that are printed together, in this order.
struct CDocumentSection {
  std::int32_t id;
  std::u16string title;  // may be empty
  std::vector<ParameterId> entries = {};
};

// A printout whose parameters are chosen in advance. Its sections stand in the order in which they were added.
class CDMDocumentation {
 public:
  static constexpr std::int32_t kGeneralSection = 0;

  // A printout begins with the general section.
  CDMDocumentation(std::u16string_view title, std::u16string_view general_title) : title_(title) {
    AddSection(kGeneralSection, general_title);
  }

  const std::u16string& GetTitle() const { return title_; }
  const std::vector<CDocumentSection>& GetSections() const { return sections_; }
  // Null for an unknown id.
  CDocumentSection* FindSection(std::int32_t id) {
    const auto found = std::ranges::find(sections_, id, &CDocumentSection::id);
    return found == sections_.end() ? nullptr : &*found;
  }
  // Returns false when there is already a section with this id.
  bool AddSection(std::int32_t id, std::u16string_view title) {
    if (FindSection(id)) return false;
    sections_.push_back({id, std::u16string(title)});
    return true;
  }
  // Returns false for an unknown id.
  bool RemoveSection(std::int32_t id) {
    return std::erase_if(sections_, [id](const CDocumentSection& section) { return section.id == id; }) > 0;
  }

 private:
  std::u16string title_;
  std::vector<CDocumentSection> sections_;
};

}  // namespace dtm
