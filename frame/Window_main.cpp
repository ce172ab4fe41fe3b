#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QFile>
#include <QFileDialog>
#include <QFileInfo>
#include <QLabel>
#include <QListWidget>
#include <QMainWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QPdfWriter>
#include <QProgressBar>
#include <QRegularExpression>
#include <QSaveFile>
#include <QSocketNotifier>
#include <QSplitter>
#include <QStackedWidget>
#include <QStatusBar>
#include <QTabWidget>
#include <QTextDocument>
#include <QTime>
#include <QTimer>
#include <map>

#include "DtmSpecific/ParameterIds.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "frame/EndSignals.h"
#include "frame/PrintedPage.h"
#include "frame/Programs_main.h"
#include "frame/Workplace.h"
#include "gui/EventLoop.h"
#include "gui/Look.h"
#include "gui/PrintedPages.h"
#include "gui/Text.h"
#include "platform/Text.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

XmlDocument Parse(std::u16string_view xml) {
  return GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes);
}

// What the DTM asks and tells its frame.
class IFrameWindow {
 public:
  virtual void ShowMessage(std::u16string_view text) = 0;
  virtual void ShowOnline(bool is_online) = 0;
  virtual void EndTransfer(std::u16string_view name, bool succeeded) = 0;
  virtual void ShowProgress(std::u16string_view title, int percent, bool is_shown) = 0;
  virtual std::u16string Ask(const XmlNode& message) = 0;
  virtual void OpenFunction(std::u16string_view function_call) = 0;
  virtual bool CloseFunction(std::u16string_view invoke_id) = 0;
  virtual void Print(std::u16string_view function_call) = 0;
  // False when the project has no file yet, or it can't be written.
  virtual bool SaveDataSet() = 0;

 protected:
  ~IFrameWindow() = default;
};

class Frame : public FrameApplication {
 public:
  void SetWindow(IFrameWindow* window) { window_ = window; }

  HRESULT OnErrorMessage(BSTR, BSTR message) override {
    return Tell([&](auto& window) { window.ShowMessage(ViewText(message)); });
  }
  HRESULT OnProgress(BSTR, BSTR title, std::int32_t percent, VARIANT_BOOL show) override {
    return Tell([&](auto& window) { window.ShowProgress(ViewText(title), percent, show == VARIANT_TRUE); });
  }
  HRESULT OnOnlineStateChanged(BSTR, VARIANT_BOOL is_online) override {
    return Tell([&](auto& window) { window.ShowOnline(is_online == VARIANT_TRUE); });
  }
  HRESULT OnUploadFinished(BSTR, VARIANT_BOOL succeeded) override {
    return Tell([&](auto& window) { window.EndTransfer(u"Upload", succeeded == VARIANT_TRUE); });
  }
  HRESULT OnDownloadFinished(BSTR, VARIANT_BOOL succeeded) override {
    return Tell([&](auto& window) { window.EndTransfer(u"Download", succeeded == VARIANT_TRUE); });
  }
  HRESULT OnPrint(BSTR, BSTR function_call) override {
    return Later([call = std::u16string(ViewText(function_call))](auto& window) { window.Print(call); });
  }
  HRESULT SaveRequest(BSTR, VARIANT_BOOL* accepted) override {
    *accepted = VARIANT_FALSE;
    return Tell([&](auto& window) { *accepted = window.SaveDataSet() ? VARIANT_TRUE : VARIANT_FALSE; });
  }
  HRESULT OpenActiveXControlRequest(BSTR, BSTR function_call, VARIANT_BOOL* accepted) override {
    *accepted = VARIANT_TRUE;
    return Later([call = std::u16string(ViewText(function_call))](auto& window) { window.OpenFunction(call); });
  }
  HRESULT CloseActiveXControlRequest(BSTR invoke_id, VARIANT_BOOL* accepted) override {
    return Tell(
        [&](auto& window) { *accepted = window.CloseFunction(ViewText(invoke_id)) ? VARIANT_TRUE : VARIANT_FALSE; });
  }
  HRESULT UserDialog(BSTR, BSTR message, BSTR* answer) override {
    return Tell([&](auto& window) { *answer = AllocateText(window.Ask(Parse(ViewText(message)))); });
  }

 private:
  HRESULT Tell(const std::function<void(IFrameWindow&)>& tell) {
    if (!window_) return E_FAIL;
    tell(*window_);
    return S_OK;
  }
  // The DTM goes on meanwhile.
  HRESULT Later(std::function<void(IFrameWindow&)> tell) {
    Apartment::Current()->Post(
        [this, tell = std::move(tell)] {
          try {
            Tell(tell);
          } catch (...) {
            window_->ShowMessage(Caught(HERE).GetErrorText());
          }
        },
        {}, this);
    return S_OK;
  }

  IFrameWindow* window_ = nullptr;
};

class FrameWindow : public QMainWindow, private IFrameWindow {
 public:
  explicit FrameWindow(ComPtr<Frame> frame) : frame_(std::move(frame)), workplace_(frame_) {
    frame_->SetWindow(this);
    SetLook(this);
    resize(1000, 760);

    auto* functions = new QStackedWidget;
    functions->addWidget(controls_ = new QTabWidget);
    auto* advice = new QLabel("The menu \"Device\" opens its functions.");
    advice->setAlignment(Qt::AlignCenter);
    functions->addWidget(advice);
    connect(controls_, &QTabWidget::currentChanged, functions,
            [functions](int tab) { functions->setCurrentIndex(tab < 0); });
    auto* parts = new QSplitter(Qt::Vertical);
    parts->addWidget(functions);
    parts->addWidget(messages_ = new QListWidget);
    parts->setStretchFactor(0, 1);
    parts->setSizes({640, 80});
    setCentralWidget(parts);
    messages_->setFocusPolicy(Qt::StrongFocus);  // who scrolls in it goes on typing where he was
    messages_->setWordWrap(true);
    messages_->setResizeMode(QListView::Adjust);
    messages_->hide();
    controls_->setDocumentMode(true);
    controls_->setTabsClosable(true);
    connect(controls_, &QTabWidget::tabCloseRequested, [this](int tab) { CloseTab(tab); });
    statusBar()->addPermanentWidget(progress_ = new QProgressBar);
    progress_->hide();
    FillMenus();
    workplace_.GetInstance().Save();  // nothing of a new data set is worth a file
    Try([this] { OpenFunction(MakeFunctionCall(kOnlineFunction)); });
    UpdateTitle();
    connect(&title_timer_, &QTimer::timeout, this, [this] { UpdateTitle(); });
    title_timer_.start(std::chrono::seconds(1));
  }
  ~FrameWindow() {
    open_.clear();
    delete controls_;  // with those that did not want to close
    Apartment::Current()->Withdraw(frame_.Get());
    frame_->SetWindow(nullptr);
  }

 private:
  // What the DTM tells as it lets go would go with the window: the user reads it first, and can stay to do what it
  // says.
  void closeEvent(QCloseEvent* event) override {
    int known = messages_->count();
    event->setAccepted(CloseProject());
    if (!event->isAccepted()) return;
    const auto may_end = [&] {
      const auto news = TakeNews(known);
      return news.isEmpty() || Ask(QMessageBox::Warning, "Plant", news + "\n\nClose the window?",
                                   QMessageBox::Close | QMessageBox::Cancel, QMessageBox::Cancel) == QMessageBox::Close;
    };
    is_leaving_ = true;
    Try([&] { event->setAccepted(workplace_.Stop(may_end)); });
    is_leaving_ = false;
    if (!event->isAccepted()) {
      GoOn();
      return;
    }
    if (const auto news = TakeNews(known); !news.isEmpty()) {
      Ask(QMessageBox::Warning, "Plant", news, QMessageBox::Ok, QMessageBox::Ok);
    }
  }
  // The messages that came after the known ones.
  QString TakeNews(int& known) const {
    QStringList news;
    while (known < messages_->count()) news << messages_->item(known++)->data(Qt::UserRole).toString();
    news.removeDuplicates();
    return news.join("\n\n");
  }

  struct Control {
    std::u16string invoke_id;
    std::u16string function_call;
    ComPtr<IDtmActiveXControl> object;
  };

  // Whatever fails is told to the user.
  void Try(const std::function<void()>& work) {
    try {
      work();
    } catch (const ComError& error) {
      ShowMessage(error.Description().empty() ? error.Message() : error.Description());
    } catch (...) {
      const auto error = Caught(HERE);
      ShowMessage(error.GetErrorText() + u" " + error.GetDetails());
    }
  }
  void AddAction(QMenu* menu, const QString& text, std::function<void()> work) {
    connect(menu->addAction(text), &QAction::triggered, [this, work = std::move(work)] { Try(work); });
  }
  void AddSwitch(QMenu* menu, const QString& text, std::function<void(bool)> set) {
    auto* action = menu->addAction(text);
    action->setCheckable(true);
    connect(action, &QAction::toggled, [set = std::move(set)](bool is_on) { set(is_on); });
  }

  QMenu* AddMenu(const QString& title) {
    auto* menu = menuBar()->addMenu(title);
    SetLook(menu);
    return menu;
  }
  void FillMenus() {
    auto* project = AddMenu("&Project");
    AddAction(project, "&Open data set...", [this] { LoadFile(); });
    AddAction(project, "&Save data set...", [this] { SaveFile(); });
    project->addSeparator();
    AddAction(project, "&Quit", [this] { close(); });

    auto* device = AddMenu("&Device");
    connect(device, &QMenu::aboutToShow, [this, device] { Try([&] { FillDeviceMenu(device); }); });

    // The other end of the link, for trying.
    auto* detector = AddMenu("&Simulation");
    AddSwitch(detector, "&Gas at the sensors", [this](bool is_on) { workplace_.GetDetector().SetGasPresent(is_on); });
    AddSwitch(detector, "Detector &unplugged", [this](bool is_on) { workplace_.GetDetector().SetGone(is_on); });
    AddAction(detector, "&Lose the connection", [this] { workplace_.GetChannel().LoseConnection(); });
  }

  static std::u16string GetLabel(const XmlNode& function) {
    return function.Attribute(u"label").value_or(CXMLUtilities::GetAttributeValue(function, u"name"));
  }
  XmlDocument GetFunctions() const {
    const Bstr phase(
        u"<FDT xmlns='x-schema:FDTOperationPhaseSchema.xml'><OperationPhase operationPhase='runtime'/></FDT>");
    Bstr functions;
    Check(workplace_.GetDtm()->GetFunctions(phase.Get(), functions.Out()));
    return Parse(functions.View());
  }

  void FillDeviceMenu(QMenu* menu) {
    menu->clear();
    for (const auto& function : GetFunctions().SelectAll(u"//*[@functionId]")) {
      AddAction(menu, ToQt(GetLabel(function)),
                [this, call = MakeFunctionCall(CConversions::ToLong(*function.Attribute(u"functionId"), 10))] {
                  OpenFunction(call);
                });
      menu->actions().back()->setEnabled(CXMLUtilities::GetNodeValue(function, u"./func:Status/@enabled") == u"1");
    }
    menu->addSeparator();
    AddAction(menu, "&Upload from the device", [this] { Upload(); });
    AddAction(menu, "&Print...", [this] { Print(MakeFunctionCall(kOnlineFunction)); });
    menu->addSeparator();
    AddAction(menu, "&Download to the device...", [this] { Download(); });
  }

  // The data set may have another one. It is asked again and again, so a DTM that ends meanwhile is no news.
  void ReadDetectorTag() {
    constexpr std::int32_t kOnlineValues = 2;
    const auto values = workplace_.GetDtm().As<IParameterAccess>();
    std::int32_t type = 0;
    Bstr description;
    if (Failed(values->GetParameterDescription(kOnlineValues, ids::tag, &type, description.Out()))) return;
    const auto tag = Parse(description.View()).Root();
    VARIANT_BOOL queued = VARIANT_FALSE;
    if (tag.Attribute(u"available") != u"0") {
      tag_ = ToQt(tag.Attribute(u"value").value_or(u""));
    } else if (is_online_) {
      values->ReadParameterFromDevice(kOnlineValues, Bstr(u"Plant").Get(), ids::tag, VARIANT_FALSE, &queued);
    }
  }
  QString GetFileName(const QString& ending) const {
    QString name = tag_.isEmpty() ? "GD-1" : tag_;
    return name.replace(QRegularExpression("[^A-Za-z0-9-]"), "_") + "." + ending;
  }
  QString GetDetectorName() const { return QString("the detector %1").arg(tag_).trimmed(); }
  QString GetDataSetName() const { return file_.isEmpty() ? "the new data set" : QFileInfo(file_).fileName(); }
  void UpdateTitle() {
    Try([this] { ReadDetectorTag(); });
    setWindowTitle(QString("Plant: %1 and %2").arg(GetDataSetName(), GetDetectorName()));
  }
  bool IsSure(const QString& question) {
    return Ask(QMessageBox::Question, "Plant", question, QMessageBox::Yes | QMessageBox::No, QMessageBox::No) ==
           QMessageBox::Yes;
  }

  void Upload() {
    if (has_prepared_values_ &&
        !IsSure(QString("There are values in %1 that no detector has got yet. Replace them with those of %2?")
                    .arg(GetDataSetName(), GetDetectorName()))) {
      return;
    }
    Transfer(&IDtmOnlineParameter::UploadRequest);
  }
  void EndTransfer(std::u16string_view name, bool succeeded) override {
    if (succeeded) has_prepared_values_ = false;
    ShowMessage(std::u16string(name) + (succeeded ? u" finished" : u" failed"));
  }
  void Download() {
    if (IsSure(QString("Write %1 to %2?").arg(GetDataSetName(), GetDetectorName()))) {
      Transfer(&IDtmOnlineParameter::DownloadRequest);
    }
  }

  void Transfer(HRESULT (IDtmOnlineParameter::*request)(BSTR, BSTR, VARIANT_BOOL*)) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Check((*workplace_.GetDtm().As<IDtmOnlineParameter>().*request)(Bstr(u"transfer").Get(), nullptr, &accepted));
    if (accepted != VARIANT_TRUE) ShowMessage(u"The DTM can't do this now");
  }

  void OpenFunction(std::u16string_view function_call) override { OpenFunction(function_call, controls_->count()); }
  void OpenFunction(std::u16string_view function_call, int tab) {
    Bstr prog_id;
    const auto information = workplace_.GetDtm().As<IDtmActiveXInformation>();
    Check(information->GetActiveXProgId(Bstr(function_call).Get(), prog_id.Out()));
    Control control{ToUtf16(++last_invoke_id_), std::u16string(function_call), {}};
    if (Failed(CreateObject(prog_id.View(), control.object))) {
      return ShowMessage(u"This function's control is not installed: " + std::u16string(prog_id.View()));
    }
    void* widget = nullptr;
    Check(control.object.As<IControlWidget>()->CreateWidget(controls_, &widget));
    auto* page = static_cast<QWidget*>(widget);
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const HRESULT result = control.object->Init(Bstr(control.invoke_id).Get(), Bstr(function_call).Get(),
                                                workplace_.GetDtm().Get(), &accepted);
    if (Failed(result) || accepted != VARIANT_TRUE) {
      delete page;
      return ShowMessage(u"The DTM does not open this function");
    }
    open_.emplace(page, std::move(control));
    const auto id = Parse(function_call).Select(u"//@func:functionId").Text();
    const auto function = GetFunctions().SelectAllWith(u"//*[@functionId]", u"functionId", id).at(0);
    controls_->setCurrentIndex(controls_->insertTab(tab, page, ToQt(GetLabel(function))));
  }

  bool CloseTab(int tab) {
    auto* page = controls_->widget(tab);
    const auto control = open_.at(page).object;
    VARIANT_BOOL accepted = VARIANT_FALSE;
    // One that fails, without its DTM for example, would never agree.
    if (Succeeded(control->PrepareToRelease(&accepted)) && accepted != VARIANT_TRUE) return false;
    open_.erase(page);
    delete page;
    return true;
  }

  // False when the user wants to go on with one of them, or with the data set.
  bool CloseProject() {
    closed_.current = controls_->currentIndex();
    while (controls_->count() > 0) {
      auto call = open_.at(controls_->widget(0)).function_call;
      if (!CloseTab(0)) return GoOn();
      closed_.calls.push_back(std::move(call));
    }
    return KeepChanges() || GoOn();
  }
  // Opens again what has been closed. Always false.
  bool GoOn() {
    const auto closed = std::exchange(closed_, {});
    int tab = 0;
    for (const auto& call : closed.calls) {
      Try([&] { OpenFunction(call, tab++); });
    }
    controls_->setCurrentIndex(closed.current);
    return false;
  }

  bool CloseFunction(std::u16string_view invoke_id) override {
    for (const auto& [page, control] : open_) {
      if (control.invoke_id == invoke_id) return CloseTab(controls_->indexOf(page));
    }
    return false;
  }

  void ShowMessage(std::u16string_view text) override {
    auto* item = new QListWidgetItem(QTime::currentTime().toString("HH:mm:ss  ") + ToQt(text), messages_);
    item->setData(Qt::UserRole, ToQt(text));
    messages_->scrollToBottom();
    messages_->show();
  }

  void ShowOnline(bool is_online) override {
    if (is_online && is_lost_) ShowMessage(u"The detector answers again");
    is_lost_ = !is_online && (is_lost_ || (is_online_ && !is_leaving_));
    is_online_ = is_online;
    if (!is_online) tag_.clear();
  }

  void ShowProgress(std::u16string_view title, int percent, bool is_shown) override {
    progress_->setVisible(is_shown);
    progress_->setValue(percent);
    statusBar()->showMessage(is_shown ? ToQt(title) : QString());
  }

  QMessageBox::StandardButton Ask(QMessageBox::Icon icon, const QString& title, const QString& text,
                                  QMessageBox::StandardButtons buttons, QMessageBox::StandardButton default_button) {
    QMessageBox box(icon, title, text, buttons, this);
    SetLook(&box);
    box.setTextFormat(Qt::PlainText);  // it may name a tag
    box.setDefaultButton(default_button);
    return static_cast<QMessageBox::StandardButton>(box.exec());
  }
  std::u16string Ask(const XmlNode& message) override {
    constexpr std::pair<QMessageBox::StandardButton, std::u16string_view> kAnswers[] = {
        {QMessageBox::Abort, u"buttonAbort"},   {QMessageBox::Retry, u"buttonRetry"},
        {QMessageBox::Ignore, u"buttonIgnore"}, {QMessageBox::Ok, u"buttonOk"},
        {QMessageBox::Cancel, u"buttonCancel"}, {QMessageBox::Yes, u"buttonYes"},
        {QMessageBox::No, u"buttonNo"}};
    const auto question = message.Select(u"//*[@messageType]");
    // "buttonsYesNoCancel" names the buttons.
    const auto buttons = question.Attribute(u"messageButtons").value_or(u"");
    QMessageBox::StandardButtons offered;
    auto default_button = QMessageBox::NoButton;
    for (const auto& [button, answer] : kAnswers) {
      if (buttons.find(answer.substr(6)) != std::u16string::npos) offered |= button;
      if (question.Attribute(u"messageDefault") == answer) default_button = button;
    }
    const auto pressed = Ask(QMessageBox::NoIcon, ToQt(question.Attribute(u"title").value_or(u"")),
                             ToQt(CXMLUtilities::GetNodeValue(question, u".//@fdt:string")),
                             offered ? offered : QMessageBox::Ok, default_button);
    std::u16string_view result = u"nobutton";
    for (const auto& [button, answer] : kAnswers) {
      if (button == pressed) result = answer;
    }
    return u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='" + std::u16string(result) + u"'/>";
  }

  void Print(std::u16string_view function_call) override {
    const auto page = PrintPage(workplace_.GetDtm(), function_call);
    if (page.empty()) return ShowMessage(u"The DTM has nothing to print");
    QFileDialog dialog(this, "Print to a file", {}, "PDF (*.pdf)");
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix("pdf");
    dialog.selectFile(GetFileName("pdf"));
    if (!dialog.exec()) return;
    QTextDocument text;
    text.setHtml(ToQt(page));
    const auto file = dialog.selectedFiles().front();
    const bool is_written = Write(file, [&](QIODevice& target) {
      QPdfWriter pages(&target);
      PrintPages(text, pages);
    });
    if (is_written) statusBar()->showMessage(QString("\"%1\" was written").arg(file));
  }

  // What can't be written is told to the user, and leaves the old file as it was.
  bool Write(const QString& name, const std::function<void(QIODevice&)>& write) {
    QSaveFile file(name);
    if (file.open(QIODevice::WriteOnly)) {
      write(file);
      if (file.commit()) return true;
    }
    ShowMessage(FromQt(QString("\"%1\" could not be written: %2").arg(name, file.errorString())));
    return false;
  }

  // "default" for a new one, which knows at most the detector's tag.
  std::u16string GetDataSetState() {
    return CXMLUtilities::GetAttributeValue(Parse(workplace_.GetInstance().GetParameters()).Root(),
                                            u"fdt:dataSetState");
  }

  bool SaveDataSet() override {
    const auto state = GetDataSetState();
    has_changes_ |= state != u"default";
    has_prepared_values_ |= state == u"validModified";
    if (file_.isEmpty()) return false;
    bool is_written = false;
    Try([&] {
      const auto stored = workplace_.GetInstance().Save(false);
      is_written = Write(file_, [&](QIODevice& target) {
        target.write(reinterpret_cast<const char*>(stored.data()), static_cast<qint64>(stored.size()));
      });
      if (!is_written) return;
      workplace_.GetInstance().Save();
      has_changes_ = false;
    });
    return is_written;
  }

  bool SaveFile() {
    QFileDialog dialog(this, "Save the data set", {}, "Data sets (*.data);;All files (*)");
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix("data");
    dialog.selectFile(file_.isEmpty() ? GetFileName("data") : file_);
    if (!dialog.exec()) return false;
    file_ = dialog.selectedFiles().front();
    return SaveDataSet();
  }

  // False when the user wants to go on with the data set.
  bool KeepChanges() {
    if (!has_changes_) return true;
    const auto answer = Ask(QMessageBox::Question, "Plant", "Save the changed data set to a file?",
                            QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, QMessageBox::Save);
    return answer == QMessageBox::Save ? SaveFile() : answer == QMessageBox::Discard;
  }

  void LoadFile() {
    const auto name = QFileDialog::getOpenFileName(this, "Open a data set");
    if (name.isEmpty()) return;
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly)) {
      return ShowMessage(FromQt(QString("\"%1\" could not be read: %2").arg(name, file.errorString())));
    }
    const auto stored = file.readAll();
    if (!CloseProject()) return;
    is_leaving_ = true;
    try {
      workplace_.Load({stored.begin(), stored.end()});
      file_ = name;
      has_changes_ = false;
      has_prepared_values_ = GetDataSetState() == u"validModified";
    } catch (const ComError&) {
      ShowMessage(FromQt(QString("\"%1\" is no data set that the DTM can load").arg(name)));
    }
    is_leaving_ = false;
    GoOn();
  }

  static std::u16string ToUtf16(int number) { return FromUtf8(std::to_string(number)); }

  const ComPtr<Frame> frame_;
  Workplace workplace_;
  QTabWidget* controls_;
  QListWidget* messages_;
  QProgressBar* progress_;
  std::map<QWidget*, Control> open_;
  struct {
    std::vector<std::u16string> calls;
    int current = 0;  // which of all tabs the user saw
  } closed_;          // functions that give way to an end or another data set
  int last_invoke_id_ = 0;
  QString tag_;  // of the detector, as far as it has told
  bool is_online_ = false;
  bool is_lost_ = false;
  bool is_leaving_ = false;   // the frame takes its channel back
  QString file_;              // of the data set, when the user has told one
  bool has_changes_ = false;  // that the DTM wanted to be saved, and no file holds
  bool has_prepared_values_ = false;
  QTimer title_timer_;  // the first to end: the title uses the others, and the end serves events
};

}  // namespace

std::unique_ptr<QWidget> MakeFrameWindow() { return std::make_unique<FrameWindow>(MakeCom<Frame>()); }

bool ShowWindow(std::optional<Clock::milliseconds> duration) {
  // Qt ends a process that finds no screen, unless it may go on without one. What it says meanwhile helps no user.
  const auto wanted = qgetenv("QT_QPA_PLATFORM");
  qputenv("QT_QPA_PLATFORM", (wanted.isEmpty() ? "xcb;wayland" : wanted) + ";offscreen");
  const auto tell = qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
  int count = 1;
  char name[] = "frame";
  char* arguments[] = {name, nullptr};
  const Apartment::Scope apartment;
  const QApplication application(count, arguments);
  qInstallMessageHandler(tell);
  if (QApplication::platformName() == "offscreen" && wanted != "offscreen") return false;

  const CEventLoop loop;
  const auto window = MakeFrameWindow();
  window->show();
  const auto end = [&window] {
    if (const auto* folder = std::getenv("PICTURES")) window->grab().save(QString(folder) + "/frame.png");
    QApplication::exit();  // nobody may be there to answer questions
  };
  if (duration) Apartment::Current()->Post(end, *duration);
  // A signal is the user who wants to close the window. He may be asked, and stay.
  constexpr int kClose = 1;
  for (bool goes_on = true; goes_on;) {
    QSocketNotifier end_signal(AwaitEndSignal(), QSocketNotifier::Read);
    QObject::connect(&end_signal, &QSocketNotifier::activated, [&] {
      end_signal.setEnabled(false);
      QApplication::exit(kClose);
    });
    goes_on = QApplication::exec() == kClose && !window->close();
  }
  return true;
}

}  // namespace dtm
