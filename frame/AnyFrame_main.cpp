#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <iostream>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

#include "frame/CommunicationChannel.h"
#include "frame/SimulatedDetector.h"
#include "frame/WindowCalls_test.h"
#include "platform/TemporaryFolder.h"
#include "platform/Text.h"
#include "platform/com/Apartment.h"
#include "platform/com/ClassObjects.h"
#include "platform/fdt/SilentObject_test.h"
#include "platform/xml/XmlDocument.h"

// Any frame application. All that it knows of the DTM is FDT, and only its channel knows what a detector is. It loads,
// drives, closes and unloads DTMs at random, on several window threads, sloppily too, and ends at any moment. Nothing
// may crash, each window answers in time, and what was applied is stored, unless the frame did not save it.

namespace dtm {

namespace {

using std::chrono::milliseconds;

constexpr milliseconds kPatience = std::chrono::seconds(5);  // of a user whose window does not answer

// Only one thread may end the process.
[[noreturn]] void EndProcess() {
  static std::atomic_flag is_ending;
  while (is_ending.test_and_set()) std::this_thread::sleep_for(kPatience);
  std::exit(0);
}

[[noreturn]] void Fail(std::string_view what) {
  std::cerr << what << std::endl;
  std::abort();
}

// Lets the process take its time to end, so that whatever still runs meets what is already gone. The last thing that a
// process does is to write its files.
void EndSlowly() {
  static const struct Settings {
    ~Settings() { std::this_thread::sleep_for(milliseconds(10)); }
  } settings;
  const auto write = [](void*, const char*, std::size_t size) {
    std::this_thread::sleep_for(milliseconds(10));
    return static_cast<ssize_t>(size);
  };
  std::fputs("the last settings", fopencookie(nullptr, "w", {nullptr, write, nullptr, nullptr}));
}

// The detector behind all devices. The simulation's data end with the program, so from then on nobody answers.
class Link : public IHartDevice {
 public:
  static Link& Get() {
    static auto& link = *new Link;
    static const struct End {
      ~End() { link.Cut(); }
    } end;
    return link;
  }

  std::optional<HartAnswer> Exchange(std::uint16_t command, std::span<const std::uint8_t> data) override {
    const std::lock_guard lock(mutex_);
    return is_cut_ ? std::nullopt : detector_.Exchange(command, data);
  }

 private:
  void Cut() {
    const std::lock_guard lock(mutex_);
    is_cut_ = true;
  }

  std::mutex mutex_;  // guards the rest
  bool is_cut_ = false;
  SimulatedDetector detector_;
};

class Chance {
 public:
  explicit Chance(std::uint32_t seed) : random_(seed) {}
  std::uint32_t Below(std::uint32_t count) { return static_cast<std::uint32_t>(random_() % count); }
  bool OneIn(std::uint32_t count) { return Below(count) == 0; }

 private:
  std::mt19937 random_;
};

using Services =
    Implementation<IFdtContainer, Implementation<IDtmEvents, Silent<IFdtContainer, IDtmEvents, IFdtDialog>>>;

using ServicesForAnyThread = Implementation<
    IFdtContainer,
    Implementation<IDtmEvents, Implementation<IFdtDialog, BroughtToWindows<IFdtContainer, IDtmEvents, IFdtDialog>>>>;

// A device in the project, with its DTM while that is loaded. The DTM sees this object as its frame. Belongs to a
// window thread. With `windows`, the DTM may instead see an object that brings its calls there.
class Device : public Implementation<IFdtDialog, Services> {
 public:
  Device(std::uint32_t seed, std::u16string tag, WindowCalls* windows = nullptr)
      : chance_(seed), system_tag_(std::move(tag)), windows_(windows) {}

  // Does what a user or the frame does next.
  void Act() {
    constexpr void (Device::*kActions[])() = {&Device::ApplyTag,
                                              &Device::ApplyDescriptor,
                                              &Device::ApplyDescriptor,
                                              &Device::Connect,
                                              &Device::Disconnect,
                                              &Device::Transfer,
                                              &Device::Look,
                                              &Device::Save,
                                              &Device::Close,
                                              &Device::Drop};
    ++depth_;
    if (dtm_) {
      (this->*kActions[chance_.Below(std::size(kActions))])();
    } else {
      Open();
    }
    --depth_;
  }

  void Open() {
    ComPtr<IDtm> dtm;
    if (Failed(CreateObject(u"Velmor_Zemla.DTMCore", nullptr, IDtm::kIid, reinterpret_cast<void**>(dtm.Out())))) {
      Fail("The DTM can't be created: " + ToUtf8(TakeErrorInfo().description));
    }
    dtm_ = dtm;
    is_tidy_ = chance_.OneIn(2);
    neglects_ = follows_device_ = false;
    const bool is_new = data_set_.empty();
    const auto persistence = dtm.As<IPersistStreamInit>();
    if (Failed(is_new ? persistence->InitNew() : persistence->Load(CreateMemoryStream(data_set_).Get()))) {
      Fail("The data set can't be loaded");
    }
    ComPtr<IFdtContainer> frame(this);
    if (windows_ && chance_.OneIn(2)) frame = MakeCom<ServicesForAnyThread>(*windows_, ComPtr<IFdtContainer>(this));
    Ask(&IDtm::Environment, Bstr(system_tag_).Get(), frame.Get());
    if (is_new) {
      Bstr information;
      dtm.As<IDtmInformation>()->GetInformation(information.Out());
      const auto type = XmlDocument::FromText(information.View()).Select(u"//fdt:DtmDeviceType").Xml();
      Ask(&IDtm::InitNew, Bstr(type).Get());
    }
    Ask(&IDtm::Config, Bstr(u"<FDT xmlns='x-schema:FDTUserInformationSchema.xml'>"
                            u"<FDTUserInformation userLevel='maintenance'/></FDT>")
                           .Get());
    if (dtm_ != dtm) return;  // somebody closed it meanwhile
    tag_.Load(ReadTag());
    descriptor_.Load(ReadDescriptor());
  }

  // Closes the DTM in the order that FDT wants.
  void Close() {
    const auto dtm = dtm_;
    Disconnect();
    if (dtm_ == dtm && Prepare(&IDtm::PrepareToRelease, prepared_)) {
      const bool makes_up = chance_.OneIn(2);  // for what it has neglected
      if (dtm_ == dtm && makes_up && dtm.As<IPersistStreamInit>()->IsDirty() == S_OK) Save();
      if (dtm_ == dtm && (makes_up || !neglects_) && open_events_ == 0) {
        tag_.CheckStored();
        descriptor_.CheckStored();
      }
    }
    if (dtm_ == dtm) dtm_.Reset();
    if (chance_.OneIn(2)) FreeUnusedLibraries();
  }

  HRESULT LockDataSet(BSTR, VARIANT_BOOL* locked) override {
    Wander();
    *locked = Neglect(10) ? VARIANT_FALSE : VARIANT_TRUE;
    return S_OK;
  }
  HRESULT UnlockDataSet(BSTR, VARIANT_BOOL* unlocked) override {
    *unlocked = VARIANT_TRUE;
    return Wander();
  }
  HRESULT SaveRequest(BSTR, VARIANT_BOOL* accepted) override {
    Wander();
    *accepted = Neglect(5) ? VARIANT_FALSE : VARIANT_TRUE;
    if (*accepted == VARIANT_FALSE || Neglect(5)) return S_OK;
    if (chance_.OneIn(3)) {
      Apartment::Current()->Post([self = ComPtr(this)] { self->Save(); }, milliseconds(chance_.Below(20)));
    } else {
      Save();
    }
    return S_OK;
  }
  HRESULT OnPreparedToRelease(BSTR) override { return Tell(prepared_); }
  HRESULT OnPreparedToReleaseCommunication(BSTR) override { return Tell(disconnected_); }
  HRESULT OnErrorMessage(BSTR, BSTR) override {
    ++errors_;
    return Wander();
  }
  HRESULT OnFunctionChanged(BSTR) override { return Wander(); }
  HRESULT OnOnlineStateChanged(BSTR, VARIANT_BOOL) override { return Wander(); }
  HRESULT OnParameterChanged(BSTR, BSTR) override { return Wander(); }
  HRESULT OnProgress(BSTR, BSTR, std::int32_t, VARIANT_BOOL) override { return Wander(); }
  HRESULT UserDialog(BSTR, BSTR, BSTR*) override { return Wander(); }

 private:
  // A text that users apply. Empty when it is not known for sure.
  struct Value {
    void Load(const std::u16string& loaded) {
      if (stored && *stored != loaded) Fail(ToUtf8(*stored) + " was stored, and " + ToUtf8(loaded) + " loaded");
      applied = stored = loaded;
    }
    void CheckStored() const {
      if (applied && applied != stored) Fail(ToUtf8(*applied) + " was applied, but not stored");
    }

    std::optional<std::u16string> applied;
    std::optional<std::u16string> stored;
  };

  // A sloppy frame does less than it is asked for.
  bool Neglect(std::uint32_t one_in) {
    const bool neglects = !is_tidy_ && chance_.OneIn(one_in);
    neglects_ = neglects_ || neglects;
    return neglects;
  }
  // A frame may do anything inside an event, and even end.
  HRESULT Wander() {
    ++open_events_;
    if (chance_.OneIn(500)) EndProcess();
    if (chance_.OneIn(50)) Apartment::PumpMessages();
    if (depth_ < 3 && chance_.OneIn(50)) Act();
    --open_events_;
    return S_OK;
  }
  HRESULT Tell(int& count) {
    ++count;
    told_.Set();
    return Wander();
  }

  template <typename... Parameters, typename... Arguments>
  bool Ask(HRESULT (IDtm::*operation)(Parameters...), Arguments... arguments) {
    const auto dtm = dtm_;
    VARIANT_BOOL accepted = VARIANT_FALSE;
    return dtm && Succeeded((dtm.Get()->*operation)(arguments..., &accepted)) && accepted == VARIANT_TRUE;
  }

  // Waits for the event that tells the end of a step. Inside another event that is sloppy: the DTM may wait for the end
  // of that other event.
  bool Prepare(HRESULT (IDtm::*step)(VARIANT_BOOL*), const int& events) {
    const int before = events;
    const auto dtm = dtm_;
    if (!Ask(step)) return false;
    const auto end = Clock::Elapsed() + (open_events_ > 0 ? milliseconds(100) : std::chrono::minutes(1));
    while (events == before && dtm_ == dtm && Clock::Elapsed() < end) {
      Wait::For(told_, milliseconds(50), Pump::kMessages);
    }
    if (events == before && dtm_ == dtm && open_events_ == 0) Fail("An event never came");
    return events != before;
  }

  XmlDocument ReadParameters() const {
    Bstr parameters;
    dtm_.As<IDtmParameter>()->GetParameters(nullptr, parameters.Out());
    return parameters.View().empty() ? XmlDocument() : XmlDocument::FromText(parameters.View());
  }
  std::u16string ReadTag() const { return ReadParameters().Select(u"//@fdt:tag").Text(); }
  std::u16string ReadDescriptor() const {
    std::int32_t type = 0;
    Bstr data;
    dtm_.As<IParameterAccess>()->GetParameterDescription(kOffline, kDescriptor, &type, data.Out());
    return data.View().empty() ? std::u16string()
                               : XmlDocument::FromText(data.View()).Select(u"/ControlData/@value").Text();
  }

  // `apply` returns whether the DTM took the new text.
  void Apply(Value& value, const std::function<bool(const std::u16string&)>& apply) {
    const auto text = u"PUMP " + FromUtf8(std::to_string(100 + chance_.Below(900)));
    const auto dtm = dtm_;
    const auto change = ++changes_;
    value.applied.reset();
    if (!apply(text) || change != changes_ || dtm_ != dtm || follows_device_) return;
    value.applied = text;
    if (dtm.As<IPersistStreamInit>()->IsDirty() == S_FALSE) value.stored = text;
  }
  void ApplyTag() {
    Apply(tag_, [this](const std::u16string& text) {
      const auto access = dtm_.As<IDtmParameter>();
      const auto document = ReadParameters();
      auto tag = document.Select(u"//@fdt:tag");
      if (!tag) return false;
      tag.SetText(text);
      VARIANT_BOOL accepted = VARIANT_FALSE;
      access->SetParameters(nullptr, Bstr(document.Xml()).Get(), &accepted);
      return accepted == VARIANT_TRUE;
    });
  }
  // Applies a descriptor, as a user does it in the DTM's own window.
  void ApplyDescriptor() {
    Apply(descriptor_, [this](const std::u16string& text) {
      const auto access = dtm_.As<IParameterAccess>();
      const auto errors = errors_;
      Bstr refusal;
      VARIANT_BOOL accepted = VARIANT_FALSE;
      const HRESULT set = access->SetParameterValue(kOffline, kDescriptor, Bstr(text).Get(), refusal.Out());
      if (Failed(set) || !refusal.View().empty()) return false;
      return Succeeded(access->ManageEditSession(kOffline, kApplyEdits, nullptr, &accepted)) && errors == errors_;
    });
  }

  // From now on, the data set may follow the detector.
  void Connect() {
    follows_device_ = true;
    tag_ = descriptor_ = {};
    channel_ = MakeCom<CommunicationChannel>(Link::Get());
    channel_->SetAnswers(static_cast<CommunicationChannel::Answers>(chance_.OneIn(20) ? chance_.Below(3) : 1));
    Ask(&IDtm::SetCommunication, static_cast<IFdtCommunication*>(channel_.Get()));
  }
  void Disconnect() {
    if (!channel_) return;
    Prepare(&IDtm::PrepareToReleaseCommunication, disconnected_);
    if (Ask(&IDtm::ReleaseCommunication)) channel_.Reset();
  }
  void Transfer() {
    if (chance_.OneIn(10) && channel_) channel_->LoseConnection();
    constexpr HRESULT (IDtmOnlineParameter::*kTransfers[])(BSTR, BSTR, VARIANT_BOOL*) = {
        &IDtmOnlineParameter::UploadRequest, &IDtmOnlineParameter::DownloadRequest};
    const auto access = dtm_.As<IDtmOnlineParameter>();
    VARIANT_BOOL accepted = VARIANT_FALSE;
    (access.Get()->*kTransfers[chance_.Below(2)])(Bstr(u"1").Get(), nullptr, &accepted);
    if (chance_.OneIn(3)) access->CancelAction(Bstr(u"1").Get(), &accepted);
  }

  void Look() {
    const auto dtm = dtm_;
    Bstr text;
    const Bstr function(
        u"<FDT xmlns='x-schema:DTMFunctionCallSchema.xml' xmlns:func='x-schema:DTMFunctionsSchema.xml'>"
        u"<FDTFunctionCall func:functionId='2'/></FDT>");
    const Bstr phase(
        u"<FDT xmlns='x-schema:FDTOperationPhaseSchema.xml'><OperationPhase operationPhase='runtime'/></FDT>");
    Ask(&IDtm::SetLanguage, chance_.OneIn(2) ? 9 : 1033);
    dtm->GetFunctions(phase.Get(), text.Out());
    dtm.As<IDtmDocumentation>()->GetDocumentation(function.Get(), text.Out());
    ComPtr<IFdtChannelCollection> channels;
    dtm.As<IDtmChannel>()->GetChannels(channels.Out());
  }
  void Save() {
    const auto persistence = dtm_.As<IPersistStreamInit>();
    const auto stream = CreateMemoryStream();
    const auto tag = tag_.applied, descriptor = descriptor_.applied;  // as they are before the events of this call
    const auto number = ++saves_;
    if (!persistence || Failed(persistence->Save(stream.Get(), true))) return;
    if (number < last_stored_) return;  // what a later call has brought is stored already
    last_stored_ = number;
    std::uint64_t size = 0;
    std::uint32_t read = 0;
    stream->Seek(0, SeekOrigin::kEnd, &size);
    stream->Seek(0, SeekOrigin::kStart, nullptr);
    data_set_.resize(size);
    ReadFully(*stream, data_set_.data(), static_cast<std::uint32_t>(size), &read);
    tag_.stored = tag;
    descriptor_.stored = descriptor;
  }
  // Lets go of the DTM without a word.
  void Drop() {
    if (chance_.OneIn(3)) dtm_.Reset();
  }

  static constexpr std::int32_t kOffline = 1, kApplyEdits = 2;
  static constexpr std::uint32_t kDescriptor = 526;

  Chance chance_;
  const std::u16string system_tag_;
  WindowCalls* const windows_;
  int depth_ = 0;
  int open_events_ = 0;
  int errors_ = 0;
  int changes_ = 0;
  int saves_ = 0;
  int last_stored_ = 0;
  ComPtr<IDtm> dtm_;
  ComPtr<CommunicationChannel> channel_;
  std::vector<std::uint8_t> data_set_;
  Value tag_;
  Value descriptor_;
  bool is_tidy_ = false;
  bool neglects_ = false;
  bool follows_device_ = false;
  int prepared_ = 0;
  int disconnected_ = 0;
  Event told_{Event::Reset::kAutomatic};
};

// A thread with windows, in which a user works with his devices until the process ends.
class Window {
 public:
  explicit Window(std::uint32_t seed) : chance_(seed) {}

  void Work(milliseconds duration) {
    const Apartment::Scope apartment;
    apartment_ = Apartment::Current()->shared_from_this();
    is_open_ = true;
    auto& calls = *new WindowCalls;  // threads may still bring calls when the process ends
    apartment_->SetHost(&calls);
    const ComPtr<Device> devices[] = {MakeCom<Device>(chance_.Below(1 << 30), u"GD-1", &calls),
                                      MakeCom<Device>(chance_.Below(1 << 30), u"GD-2", &calls)};
    Event never(Event::Reset::kManual);
    for (const auto end = Clock::Elapsed() + duration; Clock::Elapsed() < end;) {
      devices[chance_.Below(2)]->Act();
      Wait::For(never, milliseconds(chance_.Below(3)), Pump::kMessages);
    }
    if (chance_.OneIn(2)) EndProcess();
    is_open_ = false;
  }

  // Checks that the window can always repaint.
  void Watch() {
    if (!is_open_) return;
    const auto answer = std::make_shared<Event>(Event::Reset::kManual);
    if (!apartment_->Post([answer] { answer->Set(); })) return;
    // Many short waits: while the computer has no time for this process, only one of them goes on.
    constexpr milliseconds kStep(50);
    for (milliseconds waited(0); !Wait::For(*answer, kStep); waited += kStep) {
      if (!is_open_) return;
      if (waited >= kPatience) Fail("A window does not answer");
    }
  }

 private:
  Chance chance_;
  std::shared_ptr<Apartment> apartment_;
  std::atomic<bool> is_open_ = false;
};

void WorkAtRandom(std::uint32_t seed) {
  Chance chance(seed);
  auto& windows = *new std::vector<std::unique_ptr<Window>>;
  for (int i = 0; i < 3; ++i) windows.push_back(std::make_unique<Window>(chance.Below(1 << 30)));
  for (const auto& window : windows) {
    std::thread([&window] {
      for (;; std::this_thread::sleep_for(milliseconds(50))) window->Watch();
    }).detach();
  }
  for (int i = 1; i < 3; ++i) std::thread([&windows, i] { windows[i]->Work(std::chrono::hours(1)); }).detach();
  windows[0]->Work(milliseconds(chance.Below(1000)));
  EndProcess();
}

// A user who opens a device, closes it and leaves.
void EndTidily(std::uint32_t seed) {
  const Apartment::Scope apartment;
  const auto device = MakeCom<Device>(seed, u"GD-1");
  device->Open();
  device->Close();
  FreeUnusedLibraries();
}

// Ends the process while threads still start DTMs.
void EndWhileStarting(std::uint32_t seed) {
  for (std::uint32_t i = 0; i < 4; ++i) {
    std::thread([seed, i] {
      const Apartment::Scope apartment;
      for (;;) MakeCom<Device>(seed + i, u"GD-1")->Open();
    }).detach();
  }
  std::this_thread::sleep_for(milliseconds(Chance(seed).Below(60)));
}

// Ends the process while threads still read documents.
void EndWhileReading(std::uint32_t seed) {
  for (int i = 0; i < 4; ++i) {
    std::thread([] {
      for (;;) XmlDocument::FromText(u"<a xmlns:b='c'><b:d e='f'/></a>").Select(u"//b:d").Xml();
    }).detach();
  }
  std::this_thread::sleep_for(milliseconds(Chance(seed).Below(5)));
}

constexpr struct {
  std::string_view name;
  void (*run)(std::uint32_t seed);
} kWays[] = {
    {"random", WorkAtRandom}, {"tidy", EndTidily}, {"starting", EndWhileStarting}, {"reading", EndWhileReading}};

// Runs processes that go the same way, each with a seed of its own, and tells which failed.
int RunProcesses(const std::string& way, int first, int count) {
  const TemporaryFolder folder;
  setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
  const auto libraries = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  for (const auto* library : {"libVelmor_Zemla.so", "libChannelDictionary.so", "libCommunicationEvents_library.so"}) {
    if (Failed(RegisterLibrary(libraries / library))) Fail(ToUtf8(TakeErrorInfo().description));
  }
  constexpr std::size_t kAtOnce = 4;
  int failed = 0;
  std::map<pid_t, int> running;
  for (int next = first; next < first + count || !running.empty();) {
    if (next < first + count && running.size() < kAtOnce) {
      const auto seed = std::to_string(next);
      const pid_t process = fork();
      if (process == 0) {
        execl("/proc/self/exe", "any_frame", way.c_str(), seed.c_str(), nullptr);
        _exit(127);
      }
      running.emplace(process, next++);
      continue;
    }
    int status = 0;
    const auto ended = running.extract(wait(&status));
    if (status == 0) continue;
    ++failed;
    std::cerr << way << ' ' << ended.mapped() << " ended with "
              << (WIFSIGNALED(status) ? "signal " + std::to_string(WTERMSIG(status))
                                      : std::to_string(WEXITSTATUS(status)))
              << std::endl;
  }
  std::cout << failed << " of " << count << " failed" << std::endl;
  return failed > 0;
}

int Run(const std::vector<std::string>& arguments) {
  for (const auto& way : kWays) {
    if (arguments.size() < 2 || arguments[0] != way.name) continue;
    const int seed = std::stoi(arguments[1]);
    if (arguments.size() > 2) return RunProcesses(arguments[0], seed, std::stoi(arguments[2]));
    EndSlowly();
    Link::Get();  // while all that the link is made of is there
    way.run(static_cast<std::uint32_t>(seed));
    return 0;
  }
  std::cerr << "any_frame random|tidy|starting|reading <seed> [<number of processes>]\n";
  return 2;
}

}  // namespace

}  // namespace dtm

int main(int count, char** arguments) { return dtm::Run({arguments + 1, arguments + count}); }
