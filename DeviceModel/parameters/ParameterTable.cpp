/*
 * Fills an image from a table and attaches the rules that show and hide its parameters. Values,
 * groups and pictures are created before the rules, because an updater is attached to the watched
 * parameter itself. Values become live last, and a working image then runs its updaters.
 */
#include "DeviceModel/parameters/ParameterTable.h"

#include <algorithm>

#include "DeviceModel/parameters/ParameterFactory.h"

namespace dtm {

namespace {

// Shows and hides parameters of the image by the value of the watched parameter.
class CVisibilityUpdater : public CUpdaterBase {
 public:
  // `rules` must not be empty and must name one watched parameter throughout, as Update() takes it
  // from the first rule. Only the span is kept, so the table has to outlive the image.
  CVisibilityUpdater(CVirtualMemory& image, std::span<const VisibilityRule> rules) : image_(image), rules_(rules) {}

  void OnBeginValueChange() override { Update(); }
  void OnEndValueChange() override { Update(); }

 private:
  void Update() const {
    const auto* watched = image_.FindValue(rules_.front().watched);
    if (!watched) return;
    for (const auto& rule : rules_) {
      auto* target = image_.FindValue(rule.target);
      // Rules for the same target overwrite each other, and the last one decides. With one rule
      // for the value 1 and a later one for 2, the value 1 leaves the target hidden.
      if (target) target->SetVisible(watched->GetValueWrapper().GetUInt32() == rule.visible_when);
    }
  }

  CVirtualMemory& image_;
  std::span<const VisibilityRule> rules_;
};

// Cuts the rules into runs with the same watched parameter and gives each run its updater: watched
// ids 5, 5, 6 make two updaters, with two rules and one.
void AddUpdaters(std::span<const VisibilityRule> rules, CVirtualMemory& image) {
  while (!rules.empty()) {
    const auto end = std::find_if(rules.begin(), rules.end(),
                                  [&](const VisibilityRule& rule) { return rule.watched != rules.front().watched; });
    const auto own = rules.first(static_cast<std::size_t>(end - rules.begin()));
    // A watched id without a value throws here, whereas an unknown target is skipped in Update().
    image.GetPrimitiveParameter(own.front().watched).AddUpdater(std::make_unique<CVisibilityUpdater>(image, own));
    rules = rules.subspan(own.size());
  }
}

}  // namespace

// The handler covers the whole body. What was created before an error stays in the image.
bool DefineParameters(const ParameterTable& table, CVirtualMemory& image, CCommonServices* services) try {
  CParameterFactory factory(image, services);
  for (const auto& definition : table.parameters) factory.Create(definition);
  for (const auto& definition : table.groups) factory.Create(definition);
  for (const auto& definition : table.pictures) factory.Create(definition);
  AddUpdaters(table.visibility, image);
  for (const auto id : image.GetRegisteredIds()) {
    // Groups and pictures have ids but no value, and are passed over.
    if (auto* value = image.FindValue(id)) value->SetLive();
  }
  return true;
} catch (...) {
  LogCaught(HERE);
  return false;
}

CWorkingImage::CWorkingImage(const ParameterTable& table, const CCommonServices& services, std::u16string_view name,
                             bool is_online)
    : CVirtualMemory(services, name, is_online) {
  DefineStandardHartParameters(*this, nullptr);
  DefineParameters(table, *this, nullptr);
  RunUpdaters(true);
}

}  // namespace dtm
