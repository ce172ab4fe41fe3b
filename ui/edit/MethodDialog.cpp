#include "ui/edit/MethodDialog.h"

#include <QPushButton>
#include <QScrollArea>
#include <algorithm>

#include "foundation/text/Conversions.h"
#include "platform/com/Apartment.h"

namespace dtm {

namespace {

constexpr std::uint32_t kPage = 999999;  // the view that shows all pages; no other view has this id
constexpr std::u16string_view kCancel = u"cancel";
constexpr Clock::milliseconds kPatience = std::chrono::seconds(20);
// The buttons stand below the texts of most pages. When a page is longer, they stand lower, but still in their columns.
constexpr int kButtonTop = 160;
constexpr int kOkLeft = 22;
constexpr int kCancelLeft = 224;

// Each button stands at the same place on every page, and never where another button has just been.
void PlaceButtons(const CApplicationView& page, LayoutExtent& extent) {
  for (const auto& control : page.GetControls()) {
    const auto& tag = control->GetSettings().tag;
    if (tag != kCancel && tag != u"ok") continue;
    auto* button = control->GetWidget();
    button->move(tag == kCancel ? kCancelLeft : kOkLeft, std::max(button->y(), kButtonTop));
    extent.width = std::max(extent.width, button->x() + button->width());
    extent.height = std::max(extent.height, button->y() + button->height());
  }
}

}  // namespace

CMethodDialog::~CMethodDialog() { Apartment::Current()->Withdraw(this); }

void CMethodDialog::Start(std::u16string_view method) {
  if (!dtm_.RunMethod(method)) return;
  // The first page comes only when the DTM has done the earlier requests.
  ShowWaitingPage(u"DTMCOREIMPL_EDITACTION_RUN");
  interrupted_ = nullptr;  // not back to the method's button, where one more key would start the method again
}

void CMethodDialog::ShowWaitingPage(std::u16string_view text) {
  const auto& texts = window_.GetTexts();
  XmlDocument page;
  auto view = page.AddElement(u"ApplicationArea").AddElement(u"GenericView");
  view.SetAttribute(u"layoutManager", u"SingleColumnLayout");
  view.AddElement(u"FdtCaptionControl").SetAttribute(u"label", texts.GetTextByKey(text));
  auto cancel = view.AddElement(u"FdtButtonControl");
  cancel.SetAttribute(u"tag", kCancel);
  cancel.SetAttribute(u"label", texts.GetTextByKey(u"METHOD_LABEL_CANCEL"));
  ShowPage(page);
}

void CMethodDialog::ExpectPage() {
  const auto tell = [this] {
    if (is_cancelled_) return;
    if (window_.IsHandlingEvent()) return ExpectPage();
    window_.Handle([this] { ShowWaitingPage(u"METHOD_NO_ANSWER"); });
  };
  Apartment::Current()->Post(tell, kPatience, this);
}

void CMethodDialog::ShowPage(XmlDocument page) {
  page.Select(u"//ApplicationArea/GenericView").SetAttribute(u"viewId", CConversions::ToString(kPage));
  if (!page_) interrupted_ = window_.GetFocus().GetPlace();
  page_ = std::move(page);
  Apartment::Current()->Withdraw(this);  // the user has not seen this page when he has seen the earlier one
  is_seen_ = is_answered_ = false;
  const auto* earlier = window_.FindView(kPage);
  window_.SetLayout(*page_);
  auto* view = window_.FindView(kPage);
  view->Update(*page_);
  view->PlaceWith([view](auto& extent) { PlaceButtons(*view, extent); });
  window_.ShowInFront(kPage, IsMessage() ? view->GetWidget()->findChild<QPushButton*>() : nullptr);
  // A user who presses "OK" twice, as some do, has read only one page. So the next page takes no press for a moment,
  // and no button has the focus.
  if (view != earlier) first_look_.Begin();
  RefreshButtons();
  const auto see = [this] {
    is_seen_ = true;
    is_cancelled_ = false;
    RefreshButtons();
  };
  Apartment::Current()->Post(see, CFirstLook::GetDuration(), this);
  const auto first_button = page_->Select(u"//@clicked").Text();
  if (first_button == kCancel) ExpectPage();  // this page counts the seconds, and the next page comes by itself
  if (view != earlier) window_.GetFocus().LeadTo(view->GetWidget());
}

void CMethodDialog::Close() {
  if (!page_) return;
  Apartment::Current()->Withdraw(this);
  page_.reset();
  is_cancelled_ = false;
  window_.RemoveView(kPage);
  window_.ShowInFront(0);
  window_.RefreshEditState();
  if (!interrupted_ && window_.GetCurrentView()) interrupted_ = window_.GetCurrentView()->GetWidget();
  if (interrupted_) window_.GetFocus().LeadTo(interrupted_);
}

bool CMethodDialog::IsOnPage(const Entry& entry) const { return entry.view_id == kPage; }

void CMethodDialog::SetValue(const Entry& entry) {
  if (!page_) return;
  for (auto value : page_->SelectAllWith(u"//Value", u"tag", entry.tag)) value.SetAttribute(u"value", entry.value);
}

void CMethodDialog::Press(std::u16string_view button) {
  const bool is_cancel = button == kCancel;
  if (!page_ || (is_cancel ? is_cancelled_ : is_answered_)) return;
  auto* view = window_.FindView(kPage);
  const auto is_meant = [&](const auto& control) { return control->GetSettings().tag == button; };
  if (std::ranges::none_of(view->GetControls(), is_meant)) return;  // it stands in the view behind the page
  if (!is_cancel) {
    view->EndEntry();
    if (view->Has(DisplayState::kInvalid)) return;
    ExpectPage();
  }
  is_answered_ = true;
  is_cancelled_ |= is_cancel;
  if (auto clicked = page_->Select(u"//@clicked")) {
    clicked.SetText(button);
    dtm_.AnswerMethod(page_->Xml());
  } else {
    dtm_.CancelMethod();  // no page has come yet
  }
  window_.GetFocus().LeadTo(view->GetWidget());  // else the focus would go on to "cancel"
  RefreshButtons();
}

bool CMethodDialog::IsMessage() const {
  return page_->SelectAll(u"//FdtButtonControl").size() == 1 && page_->Select(u"//@clicked").Text() == u"ok";
}

void CMethodDialog::RefreshButtons() {
  const auto* view = window_.FindView(kPage);
  if (!view) return;
  const bool can_cancel = !is_cancelled_ && first_look_.IsOver();
  const bool can_go_on = is_seen_ && !view->Has(DisplayState::kInvalid);
  for (const auto& control : view->GetControls()) {
    const auto& tag = control->GetSettings().tag;
    control->GetWidget()->setEnabled(tag == kCancel ? can_cancel : !is_answered_ && (can_go_on || tag != u"ok"));
  }
}

}  // namespace dtm
