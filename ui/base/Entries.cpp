/*
 * Keeps the entries of all views in one list, in the order they began, with at most one for each
 * pair of view and tag. Callers share the entries and change them in place, so an entry that was
 * taken out lives on while someone holds it.
 */
#include "ui/base/Entries.h"

#include <algorithm>

#include "foundation/text/StringUtilities.h"

namespace dtm {

std::u16string Entry::Explain() const {
  return typed.empty() ? reason : CStringUtilities::PutReasonFirst(reason, u"\"" + typed + u"\"");
}

std::u16string Entry::ExplainAnywhere() const {
  const auto entry = typed.empty() ? std::u16string() : u"\"" + typed + u"\": ";
  // For example: Limit, "35": Too high. An empty label or entry drops out together with its
  // punctuation.
  return (label.empty() ? label : label + u", ") + entry + reason;
}

std::shared_ptr<Entry> CEntries::Find(std::uint32_t view_id, std::u16string_view tag) const {
  const auto found =
      std::ranges::find_if(entries_, [&](const auto& entry) { return entry->view_id == view_id && entry->tag == tag; });
  return found == entries_.end() ? nullptr : *found;
}

std::shared_ptr<Entry> CEntries::Begin(Entry entry) {
  // Must come before the move below, which empties the tag.
  End(entry.view_id, entry.tag);
  return entries_.emplace_back(std::make_shared<Entry>(std::move(entry)));
}

void CEntries::End(std::uint32_t view_id, std::u16string_view tag) {
  std::erase_if(entries_, [&](const auto& entry) { return entry->view_id == view_id && entry->tag == tag; });
}

void CEntries::EndAll(std::uint32_t view_id) {
  std::erase_if(entries_, [&](const auto& entry) { return entry->view_id == view_id; });
}

std::vector<std::shared_ptr<Entry>> CEntries::GetLost() const {
  std::vector<std::shared_ptr<Entry>> lost;
  std::ranges::copy_if(entries_, std::back_inserter(lost),
                       [](const auto& entry) { return !entry->reason.empty() && !entry->is_reason_known; });
  return lost;
}

std::shared_ptr<Entry> CEntries::FindLost() const {
  const auto lost = GetLost();
  return lost.empty() ? nullptr : lost.front();
}

void CEntries::SetKnown(std::uint32_t view_id) {
  // Marks entries without a reason as well, and never takes a mark back. GetLost passes over an
  // entry as long as it is marked.
  for (const auto& entry : entries_) entry->is_reason_known |= entry->view_id == view_id;
}

}  // namespace dtm
