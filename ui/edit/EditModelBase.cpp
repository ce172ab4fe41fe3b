#include "ui/edit/EditModelBase.h"

#include <algorithm>

#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "platform/System.h"
#include "platform/com/Apartment.h"

namespace dtm {

namespace {

constexpr std::uint32_t kEmptyView = 0;  // is part of every layout

}  // namespace

std::optional<std::uint32_t> ToParameterId(std::u16string_view tag) try {
  return CConversions::ToULong(tag, 10);
} catch (const std::exception&) {
  return {};
}

void CEditModelBase::OnViewMissing(std::uint32_t view_id) {
  controller_.SetLayout(XmlDocument::FromText(dtm_.GetViewLayout(view_id)));
}

void CEditModelBase::ShowState(const XmlNode& info) {
  const auto read = [&info](std::u16string_view name) { return info.Attribute(name).value_or(u""); };
  const auto& texts = controller_.GetTexts();
  if (const auto name = read(u"name"); !name.empty()) {
    controller_.GetIdentificationArea().SetDeviceName(texts.Translate(name));
  }
  if (const auto state = read(u"dataSetState"); !state.empty()) {
    controller_.GetStatusArea().SetDataSetState(StringToDataSetState(state));
  }
  if (const auto communicating = read(u"isCommunicating"); !communicating.empty()) {
    controller_.GetStatusArea().SetCommunicating(communicating == u"1");
  }
  if (const auto enabled = read(u"isPrivateDialogEnabled"); !enabled.empty()) {
    controller_.GetIdentificationArea().EnableLinks(enabled == u"1");
    controller_.GetActionArea().ShowHelpButton(enabled == u"1");
  }
  if (const auto level = read(u"userLevel"); !level.empty()) {
    controller_.GetStatusArea().SetUserLevel(level);
    if (std::exchange(user_level_, level) != level) controller_.RefreshEditState();
  }
}

void CEditModelBase::TellLater(std::u16string_view title, std::u16string_view text) const {
  Apartment::Current()->Post([dtm = dtm_, title = std::u16string(title), text = std::u16string(text)] {
    try {
      dtm.ShowMessage(title, text);
    } catch (...) {
      LogCaught(HERE);
    }
  });
}

void CEditModelBase::ShowDevice() {
  auto& area = controller_.GetIdentificationArea();
  area.SetLogo(ToPath(dtm_.GetItem(u"CompanyLogoPath")));
  area.SetDevicePicture(ToPath(dtm_.GetItem(u"DeviceImagePath")));
  area.SetDescription(dtm_.GetItem(u"DeviceCategory"));
  area.SetManufacturer(dtm_.GetItem(u"Manufacturer"));
  area.SetHomePage(dtm_.GetItem(u"CompanyHomePageURL"));
}

void CEditModelBase::ShowParameter(std::uint32_t id) {
  auto* view = controller_.GetCurrentView();
  if (view) view->Update(XmlDocument::FromText(dtm_.GetParameter(id)));
}

void CEditModelBase::Rebuild() {
  ShowTree();
  const auto current = controller_.GetCurrentViewId();
  if (!controller_.GetNavigationArea().SelectView(current)) {
    controller_.RemoveOtherViews(kEmptyView);
    return controller_.ShowFirstView();
  }
  controller_.RemoveOtherViews(current);
  ReloadView();
}

void CEditModelBase::ReloadView() {
  OnViewMissing(controller_.GetCurrentViewId());
  if (const auto* shown = controller_.GetCurrentView()) OnViewShown(shown->GetId());
}

void CEditModelBase::LimitViews(std::size_t limit) {
  constexpr std::size_t kKept = 5;
  const auto current = controller_.GetCurrentViewId();
  std::erase(recent_views_, current);
  recent_views_.push_front(current);
  if (recent_views_.size() < limit) return;
  for (; recent_views_.size() > kKept; recent_views_.pop_back()) controller_.RemoveView(recent_views_.back());
}

}  // namespace dtm
