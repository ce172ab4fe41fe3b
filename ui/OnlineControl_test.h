#pragma once

#include <QDeadlineTimer>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>
#include <algorithm>
#include <dlfcn.h>

#include "frame/Workplace.h"
#include "gui/Window_test.h"
#include "platform/Text.h"
#include "platform/fdt/SatelliteInterfaces.h"
#include "platform/xml/XmlDocument.h"
#include "ui/edit/EditModelBase.h"

namespace dtm {

// A control as a frame application opens it, with the DTM and a simulated detector behind it.
class ControlTest : public WindowTest {
 protected:
  // Another device can stand at the end of the link.
  explicit ControlTest(std::u16string_view prog_id, IHartDevice* device = nullptr,
                       ComPtr<FrameApplication> frame = MakeCom<FrameApplication>(),
                       CreateDtm create_dtm = InstalledDtm::CreateDtm)
      : prog_id_(prog_id), frame_(std::move(frame)), workplace_(frame_, device, std::move(create_dtm)) {
    window_.resize(900, 700);
  }

  // Returns the result of the call, and whether the control accepted the function.
  std::pair<HRESULT, bool> Open(IDtm* dtm) {
    Check(CreateObject(prog_id_, control_));
    widget_ = Place(control_, window_);
    return Init(control_, u"7", dtm);
  }
  static QWidget* Place(const ComPtr<IDtmActiveXControl>& control, QWidget& window) {
    void* place = nullptr;
    Check(control.As<IControlWidget>()->CreateWidget(&window, &place));
    auto* widget = static_cast<QWidget*>(place);
    widget->setGeometry(window.rect());
    widget->show();
    window.show();
    return widget;
  }
  static std::pair<HRESULT, bool> Init(const ComPtr<IDtmActiveXControl>& control, const char16_t* invoke_id,
                                       IDtm* dtm) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const Bstr function(
        u"<FDT xmlns='x-schema:DTMFunctionCallSchema.xml' xmlns:func='x-schema:DTMFunctionsSchema.xml'>"
        u"<FunctionCall func:functionId='3'/></FDT>");
    const HRESULT result = control->Init(Bstr(invoke_id).Get(), function.Get(), dtm, &accepted);
    return {result, accepted == VARIANT_TRUE};
  }
  void Open() {
    ASSERT_EQ(Open(workplace_.GetDtm().Get()), std::pair(S_OK, true));
    Settle();
    LookFirst();
  }
  void Close() {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ(control_->PrepareToRelease(&accepted), S_OK);
    EXPECT_EQ(accepted, VARIANT_TRUE);
    delete widget_;
    control_.Reset();
  }

  // Makes the window of a control without the control itself, for layouts that the DTM does not have.
  template <typename Model>
  std::unique_ptr<CUIController> MakeWindow(UIKind kind) {
    auto window = std::make_unique<CUIController>(&window_, [] {});
    const CDtmAccess dtm(workplace_.GetDtm().Get(), kind, prog_id_, u"7");
    window->SetTexts(dtm.GetTexts());
    const auto model = std::make_shared<Model>(*window, dtm, true);
    window->SetEditModel(model);
    model->BuildUI();
    return window;
  }

  // Whether the control's library has left the process, as it does when nobody uses it any more.
  bool IsUnloaded() const {
    const auto name = "lib" + ToUtf8(prog_id_.substr(0, prog_id_.find(u'.'))) + ".so";
    FreeUnusedLibraries();
    void* library =
        dlopen((workplace_.GetInstallation().Library().parent_path() / name).c_str(), RTLD_NOW | RTLD_NOLOAD);
    if (library) dlclose(library);
    return !library;
  }

  QTreeWidget* GetTree() const { return widget_->findChild<QTreeWidget*>(); }
  void ShowView(const char* name) {
    const auto entries = GetTree()->findItems(name, Qt::MatchExactly | Qt::MatchRecursive);
    GetTree()->setCurrentItem(entries.at(0));
  }
  // Whether the user may go to another view.
  bool IsFree() const { return GetTree()->isEnabled(); }
  // Whether a label of the control has this text.
  bool Shows(const char* text) const {
    const auto labels = widget_->findChildren<QLabel*>();
    return std::ranges::any_of(labels, [&](const auto* label) { return label->text() == text; });
  }
  // Returns the widgets of a kind in the view on the screen, from top to bottom.
  template <typename Widget>
  QList<Widget*> FindInView() const {
    return widget_->findChild<QStackedWidget*>()->currentWidget()->findChildren<Widget*>();
  }
  // Returns the displays of the view. Other labels are not named for a screen reader.
  QList<QLabel*> FindReadings() const {
    auto labels = FindInView<QLabel>();
    labels.removeIf([](const auto* label) { return label->accessibleName().isEmpty(); });
    return labels;
  }
  // Returns the field for the tag of the device.
  QLineEdit* FindTag() const {
    const auto labels = FindInView<QLabel>();
    return (*std::ranges::find(labels, "Tag", &QLabel::text))->parentWidget()->findChild<QLineEdit*>();
  }
  // Waits until the frame hears a message with this part.
  bool WaitUntilTold(const char* part) {
    return WaitUntil([&] {
      const auto lines = frame_->TakeLines();
      return std::ranges::any_of(lines, [&](const auto& line) { return line.find(part) != line.npos; });
    });
  }
  // Whether the device has taken the last entry of the first warning setpoint, which shows at once.
  bool IsLimitWritten() const {
    constexpr std::int32_t kOnline = 2;
    constexpr std::uint32_t kWarningSetpoint = 51;
    std::int32_t type = 0;
    Bstr data;
    workplace_.GetDtm().As<IParameterAccess>()->GetParameterDescription(kOnline, kWarningSetpoint, &type, data.Out());
    return XmlDocument::FromText(data.View()).Root().Attribute(u"modified") == u"0";
  }
  // Returns what the first display of the view shows; 0 when that is no number.
  double GetReading() const {
    const auto readings = FindReadings();
    return readings.isEmpty() ? 0 : readings[0]->text().toDouble();
  }
  // Whether the line below the views of a window tells of an alarm.
  static bool ShowsAlarm(const QWidget& window) {
    const auto* views = window.findChild<QStackedWidget*>();
    const auto labels = window.findChildren<QLabel*>();
    return std::ranges::any_of(labels, [&](const auto* label) {
      return !views->isAncestorOf(label) && label->isVisible() && label->text().startsWith("The detector reports");
    });
  }
  // Serves events. When none comes, returns after a moment.
  static void WaitALittle() {
    QTimer wake_up;
    wake_up.start(1);
    QApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }
  template <typename Condition>
  static bool WaitUntil(Condition condition) {
    const QDeadlineTimer limit(60000);
    while (!condition()) {
      if (limit.hasExpired()) return false;
      WaitALittle();
    }
    return true;
  }

  const std::u16string_view prog_id_;
  const FastClock clock_;  // readings are asked for every few seconds
  const ComPtr<FrameApplication> frame_;
  Workplace workplace_;
  ComPtr<IDtmActiveXControl> control_;
  QWidget window_;
  QWidget* widget_ = nullptr;
};

class OnlineControl : public ControlTest {
 protected:
  explicit OnlineControl(IHartDevice* device = nullptr) : ControlTest(u"Velmor_Zemla_DTM_OnlineUI.UICtrl", device) {}

  // Returns all texts of the page or view, from top to bottom.
  std::string Read() const {
    std::string texts;
    for (const auto* label : FindInView<QLabel>()) texts += label->text().toStdString() + "\n";
    return texts;
  }
  QPushButton* FindButton(const char* text) const {
    for (auto* button : FindInView<QPushButton>()) {
      if (button->text() == text) return button;
    }
    return nullptr;
  }
  bool WaitFor(const char* text) const {
    return WaitUntil([&] { return Read().find(text) != std::string::npos; });
  }
  // Waits until the button can be pressed.
  void Press(const char* text) const {
    ASSERT_TRUE(WaitUntil([&] { return FindButton(text) && FindButton(text)->isEnabled(); })) << text << "\n" << Read();
    LookFirst();
    QTest::mouseClick(FindButton(text), Qt::LeftButton);
  }
  void Start(const char* view, const char* method) {
    ASSERT_TRUE(WaitUntil([&] { return IsFree(); }));
    ShowView(view);
    Press(method);
  }
};

}  // namespace dtm
