#pragma once

#include <QScrollArea>
#include <QTest>
#include <functional>
#include <memory>

#include "gui/Look.h"
#include "gui/Window_test.h"
#include "platform/Text.h"
#include "ui/base/Focus.h"
#include "ui/views/ApplicationView.h"

namespace dtm {

// A view in a window of its own. What the user sets is noted in `sent`.
class ViewTest : public WindowTest, public IUIController {
  struct Window : QWidget {
    Window() { resize(640, 480); }
  };
  Window window_;
  QWidget* const control_ = new QWidget(&window_);

 protected:
  ViewTest() {
    SetLook(&window_);
    control_->resize(window_.size());
  }

  // Opens a view with these controls, which are elements of a layout. Without other attributes, they stand below each
  // other.
  void Open(const std::string& controls, const std::string& attributes = "layoutManager='SingleColumnLayout'") {
    const auto layout =
        XmlDocument::FromText(FromUtf8("<ApplicationArea enableIconTooltip='1'><GenericView viewId='7' " + attributes +
                                       ">" + controls + "</GenericView></ApplicationArea>"));
    view = std::make_unique<CApplicationView>(layout.Select(u"//GenericView"), control_, *this);
    view->GetWidget()->setGeometry(window_.rect());
    view->GetWidget()->show();
    window_.show();
    window_.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&window_, 60000));
  }

  // Updates the view with ControlData elements, as the DTM sends them.
  void Update(const std::string& data) {
    const auto document = XmlDocument::FromText(FromUtf8("<ViewData>" + data + "</ViewData>"));
    for (auto element : document.SelectAll(u"//ControlData")) element.SetAttribute(u"device", FromUtf8(device));
    view->Update(document);
    Settle();
  }

  // The widget of this kind at the position, counted in the order in which the widgets were made.
  template <typename Widget>
  Widget* Find(int position = 0) {
    return view->GetWidget()->widget()->findChildren<Widget*>().at(position);
  }

  // Returns an entry that came to nothing, while the user does not know that.
  std::shared_ptr<Entry> FindLost() const { return entries_.FindLost(); }

  std::unique_ptr<CApplicationView> view;
  std::vector<std::string> sent;       // "tag: value", with the control's doubts
  std::vector<std::string> confirmed;  // "tag: value unit"
  std::string refusal;                 // the reason that refuses the next values
  std::function<void()> while_sending = [] {};
  std::string device = "A";  // which tells the next values
  bool is_editing_allowed = true;
  bool may_ever_edit = true;

 private:
  CEntries& GetEntries() override { return entries_; }
  void Send(Entry& entry) override {
    const auto meant_for = ToUtf8(entry.device);
    sent.push_back(ToUtf8(entry.tag + u": " + entry.value) + (entry.reason.empty() ? "" : " (invalid)") +
                   (meant_for == device ? "" : " (for " + meant_for + ")"));
    while_sending();
    if (entry.reason.empty()) entry.reason = FromUtf8(refusal);
    entry.state = entry.reason.empty() ? Entry::State::kSent : Entry::State::kRefused;
  }
  void Confirm(const Entry& entry) override {
    confirmed.push_back(ToUtf8(entry.tag + u": " + entry.value + u" " + entry.unit));
  }
  void DoAction(const UIAction& action) override {
    sent.push_back(std::to_string(action.id) + ": " + ToUtf8(action.text));
  }
  bool ShowView(std::uint32_t) override { return true; }
  QWidget* MakeDialog(std::uint32_t number, QWidget* parent) override {
    if (number == 0) return nullptr;
    auto* dialog = new QWidget(parent);
    dialog->resize(static_cast<int>(number), 50);
    return dialog;
  }
  ControlPointer MakeControl(IControlView&, const XmlNode&) override { return {}; }
  std::u16string Validate(const XmlNode&, std::u16string_view) const override { return {}; }
  void ShowHelp() override {}
  bool IsEditingAllowed() const override { return is_editing_allowed; }
  bool MayEverEdit() const override { return may_ever_edit; }
  const CTextProvider& GetTexts() const override { return texts_; }
  void OnViewStateChanged() override {}

  CEntries entries_;
  const CTextProvider texts_;
  const CFocus focus_{control_, [this](const QWidget* place) {
                        if (view) view->OnFocusMoved(place);
                      }};
};

}  // namespace dtm
