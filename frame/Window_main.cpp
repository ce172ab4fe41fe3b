#include <QAction>
#include <QApplication>
#include <QBuffer>
#include <QCloseEvent>
#include <QFileInfo>
#include <QLabel>
#include <QListWidget>
#include <QMainWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QPdfWriter>
#include <QProgressBar>
#include <QRegularExpression>
#include <QScreen>
#include <QSocketNotifier>
#include <QSplitter>
#include <QStackedWidget>
#include <QStatusBar>
#include <QTime>
#include <QTimer>

#include "DtmSpecific/ParameterIds.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "frame/EndSignals.h"
#include "frame/FunctionTabs_main.h"
#include "frame/PrintedPage.h"
#include "frame/Programs_main.h"
#include "frame/UserFiles_main.h"
#include "frame/Workplace.h"
#include "gui/EventLoop.h"
#include "gui/Look.h"
#include "gui/PrintedPages.h"
#include "gui/Text.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

// What the DTM asks and tells its frame.
class IFrameWindow {
 public:
  virtual void ShowMessage(std::u16string_view text) = 0;
  virtual void ShowOnline(bool is_online) = 0;
  virtual void EndUpload(bool succeeded) = 0;
  virtual void EndDownload(bool succeeded) = 0;
  virtual void ShowProgress(std::u16string_view title, int percent, bool is_shown) = 0;
  virtual std::u16string Ask(const XmlNode& message) = 0;
  virtual void OpenFunction(std::u16string_view function_call) = 0;
  virtual bool CloseFunction(std::u16string_view invoke_id) = 0;
  virtual void Print(std::u16string_view function_call) = 0;
  // The project keeps the data set until the user saves it to a file. Returns false when the DTM can't give it.
  virtual bool KeepDataSet() = 0;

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
    return Tell([&](auto& window) { window.EndUpload(succeeded == VARIANT_TRUE); });
  }
  HRESULT OnDownloadFinished(BSTR, VARIANT_BOOL succeeded) override {
    return Tell([&](auto& window) { window.EndDownload(succeeded == VARIANT_TRUE); });
  }
  HRESULT OnPrint(BSTR, BSTR function_call) override {
    return Later([call = std::u16string(ViewText(function_call))](auto& window) { window.Print(call); });
  }
  HRESULT SaveRequest(BSTR, VARIANT_BOOL* accepted) override {
    *accepted = VARIANT_FALSE;
    return Tell([&](auto& window) { *accepted = window.KeepDataSet() ? VARIANT_TRUE : VARIANT_FALSE; });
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
  // Tells the window later, so that the DTM goes on meanwhile.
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
  FrameWindow(ComPtr<Frame> frame, const CreateDtm& create_dtm)
      : frame_(std::move(frame)), workplace_(frame_, nullptr, create_dtm) {
    frame_->SetWindow(this);
    SetLook(this);
    const QSize desktop_frame(10, 40);  // around the window, with its title
    resize(QSize(1000, 760).boundedTo(screen()->availableSize() - desktop_frame));

    auto* functions = new QStackedWidget;
    functions->setMinimumSize(480, 360);  // the functions stay readable in any window
    functions->addWidget(functions_ = new FunctionTabs(workplace_));
    auto* advice = new QLabel("The menu \"Device\" opens its functions.");
    advice->setAlignment(Qt::AlignCenter);
    functions->addWidget(advice);
    connect(functions_, &QTabWidget::currentChanged, functions,
            [functions](int tab) { functions->setCurrentIndex(tab < 0); });
    auto* parts = new QSplitter(Qt::Vertical);
    parts->addWidget(functions);
    parts->addWidget(messages_ = new QListWidget);
    parts->setStretchFactor(0, 1);
    parts->setChildrenCollapsible(false);
    parts->setSizes({640, 80});
    setCentralWidget(parts);
    messages_->setFocusPolicy(Qt::StrongFocus);  // a user who scrolls here goes on typing where he was
    messages_->setWordWrap(true);
    messages_->setResizeMode(QListView::Adjust);
    messages_->hide();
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
    delete functions_;  // also the functions that did not want to close
    Apartment::Current()->Withdraw(frame_.Get());
    frame_->SetWindow(nullptr);
  }

 private:
  // The time during which the project closes, and another may open. Its user begins nothing else meanwhile.
  class Closing {
   public:
    explicit Closing(QMenuBar* menus) : menus_(menus) { menus_->setEnabled(false); }
    ~Closing() { menus_->setEnabled(true); }

   private:
    QMenuBar* const menus_;
  };

  void closeEvent(QCloseEvent* event) override {
    event->ignore();
    if (!menuBar()->isEnabled()) return;
    const Closing closing(menuBar());
    event->setAccepted(CloseProject() && (EndDtm() || GoOn()));
    if (!event->isAccepted()) return;
    if (const auto news = TakeNews(); !news.isEmpty()) {
      Ask(QMessageBox::Warning, "Plant", news, QMessageBox::Ok, QMessageBox::Ok);
    }
  }
  // Returns false when the user wants to stay. A DTM that refuses to end does not keep him.
  bool EndDtm() {
    const auto may_end = [this] { return MayEnd("Close the window?", QMessageBox::Close); };
    bool has_ended = false;
    is_leaving_ = true;
    const bool is_answered = Try([&] { has_ended = workplace_.Stop(may_end); });
    is_leaving_ = false;
    return is_answered ? has_ended : may_end();
  }
  // What the DTM tells at its end would go with the window: the user reads it first, and can stay to do what it says.
  bool MayEnd(const QString& question, QMessageBox::StandardButton yes) {
    const auto news = TakeNews();
    return news.isEmpty() || Ask(QMessageBox::Warning, "Plant", news + "\n\n" + question, yes | QMessageBox::Cancel,
                                 QMessageBox::Cancel) == yes;
  }
  QString TakeNews() {
    news_.removeDuplicates();
    return std::exchange(news_, {}).join("\n\n");
  }

  // For use inside `catch (...)`: returns what the user reads of the error.
  static QString GetReason() try { throw; } catch (const ComError& error) {
    return ToQt(error.Description().empty() ? error.Message() : error.Description());
  } catch (...) {
    const auto error = Caught(HERE);
    return ToQt(error.GetErrorText() + u" " + error.GetDetails()).trimmed();
  }
  // Tells the user of an error, and then returns false.
  bool Try(const std::function<void()>& work) try {
    work();
    return true;
  } catch (...) {
    ShowMessage(FromQt(GetReason()));
    return false;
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
    AddAction(project, "&Save data set", [this] { SaveFile(file_); });
    AddAction(project, "Save data set &as...", [this] { SaveFile({}); });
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

  void FillDeviceMenu(QMenu* menu) {
    menu->clear();
    for (const auto& function : functions_->GetFunctions().SelectAll(u"//*[@functionId]")) {
      AddAction(menu, FunctionTabs::GetLabel(function),
                [this, call = MakeFunctionCall(CConversions::ToLong(*function.Attribute(u"functionId"), 10))] {
                  OpenFunction(call);
                });
      menu->actions().back()->setEnabled(CXMLUtilities::GetNodeValue(function, u"./func:Status/@enabled") == u"1");
    }
    menu->addSeparator();
    AddAction(menu, "&Upload from the device", [this] { Upload(); });
    AddAction(menu, "&Print...", [this] {
      if (functions_->EndEntries()) Print(MakeFunctionCall(kOnlineFunction));
    });
    menu->addSeparator();
    AddAction(menu, "&Download to the device...", [this] { Download(); });
  }

  // Reads the tag of the detector; the data set may have another one. This is called every second: a DTM that ends
  // meanwhile is no news.
  void ReadDetectorTag() try {
    if (const auto tag = GetDetectorTag(workplace_.GetDtm())) {
      tag_ = ToQt(*tag);
    } else if (is_online_) {
      RequestDetectorValue(workplace_.GetDtm(), ids::tag);
    }
  } catch (const ComError&) {
  }
  static QString MakeFileName(QString tag, const QString& ending) {
    if (tag.isEmpty()) tag = ToQt(kSystemTag);  // without a name, a file would be hidden
    return tag.replace(QRegularExpression("[^A-Za-z0-9-]"), "_") + "." + ending;
  }
  QString GetDetectorName() const { return QString("the detector %1").arg(tag_).trimmed(); }
  QString GetDataSetName() const { return file_.isEmpty() ? "the new data set" : QFileInfo(file_).fileName(); }
  void UpdateTitle() {
    Try([this] { ReadDetectorTag(); });
    setWindowTitle(QString("Plant: %1[*] and %2").arg(GetDataSetName(), GetDetectorName()));
    setWindowModified(has_changes_);
  }
  bool IsSure(const QString& question) {
    return Ask(QMessageBox::Question, "Plant", question, QMessageBox::Yes | QMessageBox::No, QMessageBox::No) ==
           QMessageBox::Yes;
  }

  void Upload() {
    if (has_own_values_ && !IsSure(QString("Replace the values in %1 with those of %2?\n\n"
                                           "What no detector has got yet is lost then.")
                                       .arg(GetDataSetName(), GetDetectorName()))) {
      return;
    }
    if (functions_->EndEntries()) Transfer(&IDtmOnlineParameter::UploadRequest);
  }
  void EndUpload(bool succeeded) override {
    if (succeeded) {
      CheckOwnValues();
      has_changes_ = true;
    }
    ShowMessage(succeeded ? u"Upload finished" : u"Upload not finished");
  }
  // The DTM asks the user, when it has looked at the detector: it knows what there is to say.
  void Download() {
    if (!SettleEntries()) return;
    is_download_refused_ = false;
    download_question_ = QString("Write %1 to %2?").arg(GetDataSetName(), GetDetectorName());
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const auto question = Variant::Of(FromQt(download_question_));
    Check(workplace_.GetDtm().As<IDTMBaseServices>()->SetItem(Bstr(u"DownloadQuestion").Get(), question, &accepted));
    Transfer(&IDtmOnlineParameter::DownloadRequest);
  }

  void EndDownload(bool succeeded) override {
    const auto* failure = is_download_refused_ ? u"Nothing was written to the detector" : u"Download not finished";
    ShowMessage(succeeded ? u"Download finished" : failure);
    if (!succeeded) return;
    CheckOwnValues();
    Try([this] { StoreNote(); });
  }
  // The detector may have refused some values, and the user may have entered others meanwhile.
  void CheckOwnValues() {
    Try([this] { has_own_values_ = has_own_values_ && DtmSays(u"HasOwnValues"); });
  }

  void Transfer(HRESULT (IDtmOnlineParameter::*request)(BSTR, BSTR, VARIANT_BOOL*)) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const auto told = news_.size();
    Check((*workplace_.GetDtm().As<IDtmOnlineParameter>().*request)(Bstr(u"transfer").Get(), nullptr, &accepted));
    if (accepted != VARIANT_TRUE) Explain(told, u"The DTM can't do this now");
  }
  // Says why nothing happens, unless the DTM has said more than it had told before.
  void Explain(qsizetype told, std::u16string_view text) {
    if (news_.size() == told) ShowMessage(text);
  }

  void OpenFunction(std::u16string_view function_call) override { functions_->Open(function_call); }
  bool CloseFunction(std::u16string_view invoke_id) override { return functions_->Close(invoke_id); }

  // Returns false when the user wants to go on with one of the functions, or with the data set.
  bool CloseProject() {
    news_.clear();
    has_agreed_ = false;
    return (functions_->CloseAll() && KeepChanges()) || GoOn();
  }
  // Opens again what has been closed. Always returns false.
  bool GoOn() {
    Try([this] { functions_->OpenAgain(); });
    return false;
  }

  void ShowMessage(std::u16string_view text) override {
    const auto news = ToQt(text);
    news_ << news;
    // A message that is told again only gets a later time.
    if (auto* last = messages_->item(messages_->count() - 1); last && last->text().endsWith("  " + news)) delete last;
    messages_->addItem(QTime::currentTime().toString("HH:mm:ss  ") + news);
    messages_->scrollToBottom();
    messages_->show();
    statusBar()->clearMessage();  // an earlier success would belie a failure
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
    box.setTextFormat(Qt::PlainText);  // the text may name a tag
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
    const auto text = ToQt(CXMLUtilities::GetNodeValue(question, u".//@fdt:string"));
    const auto pressed = Ask(QMessageBox::NoIcon, ToQt(question.Attribute(u"title").value_or(u"")), text,
                             offered ? offered : QMessageBox::Ok, default_button);
    if (text.startsWith(download_question_)) is_download_refused_ = pressed != QMessageBox::Yes;
    has_agreed_ = pressed == QMessageBox::Yes && HasEntries();
    std::u16string_view result = u"nobutton";
    for (const auto& [button, answer] : kAnswers) {
      if (button == pressed) result = answer;
    }
    return u"<FDT xmlns='x-schema:FDTUserMessageSchema.xml' resultMessage='" + std::u16string(result) + u"'/>";
  }

  void Print(std::u16string_view function_call) override {
    const bool is_of_detector = GetFunctionId(function_call) == kOnlineFunction;
    if (!is_of_detector && !SettleEntries()) return;
    const auto told = news_.size();
    const auto page = PrintPage(workplace_.GetDtm(), function_call);
    if (page.empty()) return Explain(told, u"The DTM has nothing to print");
    const auto suggestion = MakeFileName(is_of_detector ? tag_ : ToQt(GetDataSetTag(workplace_.GetDtm())), "pdf");
    const auto file = files_.AskForNewFile("Print to a file", "PDF", "pdf", suggestion);
    if (file.isEmpty()) return;
    QBuffer content;
    content.open(QIODevice::WriteOnly);
    {
      QPdfWriter pages(&content);
      PrintPages(ToQt(page), pages);
    }
    WriteFile(file, content.data());
  }

  // Whether the user has entered something in the data set's window that is not applied yet.
  bool HasEntries() const { return functions_->IsOpen(kOfflineFunction) && DtmSays(u"HasOfflineChanges"); }
  bool DtmSays(std::u16string_view item) const {
    Variant answer;
    Check(workplace_.GetDtm().As<IDTMBaseServices>()->GetItem(Bstr(item).Get(), &answer));
    return answer.text == u"1";
  }

  // Returns false when the user wants to go on with his entries.
  bool SettleEntries() { return !HasEntries() || functions_->Renew(kOfflineFunction); }

  bool KeepDataSet() override {
    bool is_kept = false;
    Try([&] {
      // The user's entries are being applied. All else is a transfer, or news from the detector, such as its tag.
      const bool has_applied = HasEntries() && DtmSays(u"HasOwnValues");
      if (has_applied) has_own_values_ = has_changes_ = true;
      workplace_.GetInstance().Save();
      is_kept = true;
    });
    return is_kept;
  }

  void WriteFile(const QString& file, const QByteArray& content, const QString& remark = {}) {
    UserFiles::Write(file, content);
    statusBar()->showMessage(QString("\"%1\" was written").arg(QFileInfo(file).fileName()) + remark);
  }

  // Without a name, the user is asked for one.
  bool SaveFile(QString file) {
    if (!SettleEntries()) return false;
    if (!DtmSays(u"HasValues")) {
      ShowMessage(
          u"Nothing was saved: the data set holds no values yet. \"Upload from the device\" brings those of the "
          u"detector, and under \"Offline parameters\" you enter your own.");
      return false;
    }
    if (file.isEmpty()) {
      const auto suggestion = file_.isEmpty() ? MakeFileName(ToQt(GetDataSetTag(workplace_.GetDtm())), "data") : file_;
      file = files_.AskForNewFile("Save the data set", "Data sets", "data", suggestion);
    }
    if (file.isEmpty() || !MayReplace(file)) return false;
    WriteDataSet(file);
    return true;
  }
  void WriteDataSet(const QString& file) {
    const auto stored = workplace_.GetInstance().Save();
    const QByteArray content(reinterpret_cast<const char*>(stored.data()), static_cast<qsizetype>(stored.size()));
    const bool may_differ = !has_own_values_ && DtmSays(u"IsModifiedInDevice");  // else an upload would lose them
    WriteFile(
        file, content,
        may_differ ? ". It may lack the detector's settings. An upload would replace those in the data set." : "");
    file_ = file;
    file_content_ = content;
    has_changes_ = false;
    UpdateTitle();
  }
  // Returns what the data set's file holds by now. Another application may have written the file, or removed it.
  QByteArray ReadPresentFile() const { return QFileInfo(file_).isFile() ? UserFiles::Read(file_) : QByteArray(); }
  // Returns false when the user wants to keep what somebody else has written to the file.
  bool MayReplace(const QString& file) {
    if (file != file_) return true;
    // Somebody else may write the file once more while the question stands open.
    for (auto present = ReadPresentFile(); !present.isEmpty() && present != file_content_;
         present = ReadPresentFile()) {
      if (!IsSure(QString("%1 was changed by somebody else since it was opened or saved here.\n\n"
                          "Replace it? The other changes are lost then.")
                      .arg(GetDataSetName()))) {
        return false;
      }
      file_content_ = present;
    }
    return true;
  }
  // After a download, the data set notes which detector has got it. The note goes to the file without a question, but
  // replaces nobody's work.
  void StoreNote() {
    if (has_changes_ || file_.isEmpty()) return;
    if (ReadPresentFile() == file_content_) return WriteDataSet(file_);
    ShowMessage(FromQt(QString("%1 was changed or removed by somebody else, and is left so: "
                               "it does not tell which detector has got the data set")
                           .arg(GetDataSetName())));
  }

  // Returns false when the user wants to go on with the data set.
  bool KeepChanges() {
    if (!has_changes_) return true;
    const auto question = file_.isEmpty() ? "Save the changed data set to a file?"
                                          : QString("Save the changes to %1?").arg(GetDataSetName());
    const auto answer = has_agreed_
                            ? QMessageBox::Save
                            : Ask(QMessageBox::Question, "Plant", question,
                                  QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, QMessageBox::Save);
    bool is_settled = answer == QMessageBox::Discard;
    if (answer == QMessageBox::Save) Try([&] { is_settled = SaveFile(file_); });
    return is_settled;
  }

  void Load(const QString& name) {
    const auto content = UserFiles::Read(name);
    const auto may_end = [this] { return MayEnd("Open the data set?", QMessageBox::Open); };
    is_leaving_ = true;
    try {
      if (workplace_.Load({content.begin(), content.end()}, may_end)) {
        file_ = name;
        file_content_ = content;
        has_changes_ = false;
        has_own_values_ = true;
      }
    } catch (...) {
      ShowMessage(FromQt(QString("\"%1\" could not be opened: %2").arg(name, GetReason())));
    }
    is_leaving_ = false;
  }
  void LoadFile() {
    const Closing closing(menuBar());
    const auto name = files_.AskForFile("Open a data set", "Data sets", "data");
    if (name.isEmpty() || !CloseProject()) return;
    Try([&] { Load(name); });  // the user may just have saved the old data set there
    GoOn();
  }

  const ComPtr<Frame> frame_;
  Workplace workplace_;
  UserFiles files_{this};
  FunctionTabs* functions_;
  QListWidget* messages_;
  QStringList news_;  // what was told lately, for a user who closes the window
  QProgressBar* progress_;
  QString tag_;  // the detector's tag, as far as the detector has told it
  bool is_online_ = false;
  bool is_lost_ = false;
  bool is_leaving_ = false;      // the frame takes its channel back
  QString file_;                 // the file of the data set, when the user has named one
  QByteArray file_content_;      // the file's content, as it was read or written here last
  bool has_changes_ = false;     // changes of the user that the file does not hold
  bool has_own_values_ = false;  // values of the user that the detector may not have
  bool has_agreed_ = false;      // the user has just wanted to keep what he had typed, and is not asked again
  QString download_question_;    // the question that the DTM asks before a download begins with this text
  bool is_download_refused_ = false;
  QTimer title_timer_;  // is destroyed first: the title uses the other members, whose end serves events
};

// Tells each time that the user presses something, in any window.
class UserWatch : public QObject {
 public:
  explicit UserWatch(std::function<void()> on_press) : on_press_(std::move(on_press)) {
    QCoreApplication::instance()->installEventFilter(this);
  }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress) on_press_();
    return false;
  }

  const std::function<void()> on_press_;
};

}  // namespace

std::unique_ptr<QWidget> MakeFrameWindow(const CreateDtm& create_dtm) {
  return std::make_unique<FrameWindow>(MakeCom<Frame>(), create_dtm);
}

void RunUntilClosed(QWidget& window) {
  constexpr int kClose = 1;
  QSocketNotifier end_signal(AwaitEndSignal(), QSocketNotifier::Read);
  QObject::connect(&end_signal, &QSocketNotifier::activated, [&] {
    end_signal.setEnabled(false);
    QApplication::exit(kClose);
  });
  const auto run = [&] {
    const UserWatch user([&] {
      if (end_signal.isEnabled()) return;
      AwaitEndSignal();
      end_signal.setEnabled(true);
    });
    return QApplication::exec();
  };
  while (run() == kClose && !window.close()) continue;
}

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
  RunUntilClosed(*window);
  return true;
}

}  // namespace dtm
