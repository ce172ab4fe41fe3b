/*
 * Puts questions to the DTM and shows the answers in the window. A question runs on the DTM's
 * thread and collects texts there; the function that it returns works on the controller, on the
 * window's thread. Until is_open_ is set, both halves run directly in the caller, so building the
 * window waits for them. Later answers may find the model gone or replaced, and are then dropped.
 */
#include "ui/edit/EditModelBase.h"

#include <algorithm>
#include <vector>

#include "foundation/text/Conversions.h"
#include "platform/System.h"
#include "platform/com/Apartment.h"

namespace dtm {

namespace {

constexpr std::uint32_t kEmptyView = 0;  // is part of every layout

}  // namespace

// The try block spans the whole function, so a tag that the conversion refuses gives an empty
// result instead of an error.
std::optional<std::uint32_t> ToParameterId(std::u16string_view tag) try {
  return CConversions::ToULong(tag, 10);
} catch (const std::exception&) {
  return {};
}

void CEditModelBase::AskDtm(Question question, bool interrupts) {
  if (!is_open_) return question(dtm_)();
  // The work may outlast this call. It shares ownership of the window's apartment, but holds the
  // model only weakly, so a slow DTM does not keep a closed model alive.
  const auto ask = [=, this, window = Apartment::Current()->shared_from_this(), model = weak_from_this(),
                    question = std::move(question)](const CDtmAccess& dtm) {
    const auto answer = question(dtm);
    if (window.get() == Apartment::Current()) return answer();
    window->Post([=, this] {
      const auto alive = model.lock();
      if (!alive || !controller_.HasEditModel(*this)) return;
      // AfterEvents may run its work later still, and the model may go in between, so both checks
      // are repeated there.
      interrupts ? controller_.Handle(answer) : controller_.AfterEvents([=, this] {
        if (model.lock() && controller_.HasEditModel(*this)) answer();
      });
    });
  };
  dtm_.Post(ask);
}

void CEditModelBase::ReloadView(std::uint32_t view_id) {
  AskDtm([this, view_id](const CDtmAccess& dtm) {
    return [this, view_id, layout = dtm.GetViewLayout(view_id)] {
      controller_.SetLayout(XmlDocument::FromText(layout));
      const auto* shown = controller_.GetCurrentView();
      // The user may have gone to another view while the DTM prepared the layout.
      if (shown && controller_.GetCurrentViewId() == view_id) OnViewShown(shown->GetId());
    };
  });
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
    // The new level is stored before anything else asks for it: IsObserver, just below and in
    // IsEditingAllowed, reads user_level_.
    if (std::exchange(user_level_, level) != level) controller_.RefreshEditState();
    const bool may_get_lock = !has_data_set_lock_ && !IsObserver();
    controller_.GetStatusArea().SetLastingText(may_get_lock ? texts.GetTextByKey(u"ONLINEUI_DEVICE_LOCKED") : u"");
  }
}

void CEditModelBase::TellLater(std::u16string_view title, std::u16string_view text) const {
  // The texts are copied because the message is shown after the caller has returned.
  dtm_.PostLater([title = std::u16string(title), text = std::u16string(text)](const CDtmAccess& dtm) {
    dtm.ShowMessage(title, text);
  });
}

void CEditModelBase::ShowDevice() {
  AskDtm([this](const CDtmAccess& dtm) {
    constexpr const char16_t* kItems[] = {u"CompanyLogoPath", u"DeviceImagePath", u"DeviceCategory", u"Manufacturer",
                                          u"CompanyHomePageURL"};
    std::vector<std::u16string> items;
    for (const auto* item : kItems) items.push_back(dtm.GetItem(item));
    return [this, items, state = dtm.GetState()] {
      auto& area = controller_.GetIdentificationArea();
      // The indexes follow the order of kItems.
      area.SetLogo(ToPath(items[0]));
      area.SetDevicePicture(ToPath(items[1]));
      area.SetDescription(items[2]);
      area.SetManufacturer(items[3]);
      area.SetHomePage(items[4]);
      const auto news = XmlDocument::FromText(state);
      controller_.ShowNews(news.Root());
      OnState(news.Root());
    };
  });
}

void CEditModelBase::Rebuild() {
  AskDtm([this](const CDtmAccess& dtm) {
    return [this, layout = dtm.GetLayout()] {
      controller_.SetLayout(XmlDocument::FromText(layout));
      const auto current = controller_.GetCurrentViewId();
      // When the tree no longer has the current view, only the empty view is kept and the first
      // one is shown.
      if (!controller_.GetNavigationArea().SelectView(current)) {
        controller_.RemoveOtherViews(kEmptyView);
        return controller_.ShowFirstView();
      }
      controller_.RemoveOtherViews(current);
      ReloadView();
    };
  });
}

// Trimming goes down to kKept, not just below the limit, so it is seldom needed. With a limit of
// 20, the twentieth view leaves the 5 used last, and 15 others can come before the next trimming.
// The current view was just put in front, so it is not among those removed.
void CEditModelBase::LimitViews(std::size_t limit) {
  constexpr std::size_t kKept = 5;
  const auto current = controller_.GetCurrentViewId();
  std::erase(recent_views_, current);
  recent_views_.push_front(current);
  if (recent_views_.size() < limit) return;
  for (; recent_views_.size() > kKept; recent_views_.pop_back()) controller_.RemoveView(recent_views_.back());
}

}  // namespace dtm
