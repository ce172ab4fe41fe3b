#include <atomic>
#include <charconv>
#include <chrono>
#include <cstdlib>
#include <iostream>
#include <optional>
#include <random>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

#include "frame/CommunicationChannel.h"
#include "frame/SimulatedDetector.h"
#include "platform/TestFolder.h"
#include "platform/Text.h"
#include "platform/com/Apartment.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/ClassRegistry.h"
#include "platform/fdt/SilentObject.h"
#include "platform/xml/XmlDocument.h"

// Any frame application: all it knows of the DTM is FDT. It loads, drives, closes and unloads DTMs at random, on several
// window threads, and its process ends at any moment. Nothing may crash, no window may freeze, and what was applied must
// be stored.

namespace dtm {

namespace {

using std::chrono::milliseconds;

constexpr milliseconds kPatience = std::chrono::seconds(5);  // of a user with a window that does not react

[[noreturn]] void Fail(std::string_view what) {
  std::cerr << what << std::endl;
  std::abort();
}

// Lets the process take its time to end, so that everything that still runs meets what is already gone: the last thing
// that a process does is to write its files.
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

class Chance {
 public:
  explicit Chance(std::uint32_t seed) : random_(seed) {}
  std::uint32_t Below(std::uint32_t count) { return static_cast<std::uint32_t>(random_() % count); }
  bool OneIn(std::uint32_t count) { return Below(count) == 0; }

 private:
  std::mt19937 random_;
};

using Services = Silent<IFdtContainer, IDtmEvents, IFdtDialog, IFdtActiveX>;

// A device in the project, with its DTM while that is loaded. Belongs to a window thread.
class Device : public Implementation<
                   IFdtActiveX, Implementation<IFdtDialog, Implementation<IDtmEvents, Implementation<IFdtContainer, Services>>>> {
 public:
  explicit Device(std::uint32_t seed, std::u16string tag) : chance_(seed), system_tag_(std::move(tag)) {}

  // What a user or the frame does next.
  void Act() {
    if (!dtm_) return Open();
    constexpr void (Device::*kActions[])() = {&Device::Apply,   &Device::ApplyInControl, &Device::Connect,
                                              &Device::Disconnect, &Device::Look,        &Device::Save,
                                              &Device::Close,   &Device::Drop,           &Device::Transfer};
    (this->*kActions[chance_.Below(std::size(kActions))])();
  }

  void Open() {
    ComPtr<IDtm> dtm;
    if (Failed(CreateObject(u"Velmor_Zemla.DTMCore", nullptr, IDtm::kIid, reinterpret_cast<void**>(dtm.Out())))) {
      Fail("The DTM can't be created: " + ToUtf8(TakeErrorInfo().description));
    }
    dtm_ = dtm;
    const auto persistence = dtm.As<IPersistStreamInit>();
    const bool is_new = !stored_;
    const HRESULT loaded = is_new ? persistence->InitNew() : persistence->Load(CreateMemoryStream(*stored_).Get());
    if (Failed(loaded)) Fail("The data set can't be loaded");
    Ask(&IDtm::Environment, Bstr(system_tag_).Get(), static_cast<IFdtContainer*>(this));
    if (is_new) {
      Bstr information;
      dtm.As<IDtmInformation>()->GetInformation(information.Out());
      const auto type = XmlDocument::FromText(information.View()).Select(u"//fdt:DtmDeviceType").Xml();
      Ask(&IDtm::InitNew, Bstr(type).Get());
    }
    Ask(&IDtm::Config, Bstr(u"<FDT xmlns='x-schema:FDTUserInformationSchema.xml'>"
                            u"<FDTUserInformation userLevel='maintenance'/></FDT>").Get());
  }

  // As FDT wants it.
  void Close() {
    Disconnect();
    prepared_.Clear();
    if (Ask(&IDtm::PrepareToRelease)) Await(prepared_, "OnPreparedToRelease");
    dtm_.Reset();
    if (chance_.OneIn(2)) FreeUnusedLibraries();
  }

  HRESULT LockDataSet(BSTR, VARIANT_BOOL* locked) override {
    *locked = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT UnlockDataSet(BSTR, VARIANT_BOOL* unlocked) override {
    *unlocked = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT OnPreparedToRelease(BSTR) override {
    prepared_.Set();
    return S_OK;
  }

 private:
  template <typename... Parameters, typename... Arguments>
  bool Ask(HRESULT (IDtm::*operation)(Parameters...), Arguments... arguments) {
    const auto dtm = dtm_;
    VARIANT_BOOL accepted = VARIANT_FALSE;
    return dtm && Succeeded((dtm.Get()->*operation)(arguments..., &accepted)) && accepted == VARIANT_TRUE;
  }
  static void Await(Event& event, const char* name) {
    if (!Wait::For(event, std::chrono::seconds(60), Pump::kMessages)) Fail(std::string(name) + " never came");
  }

  void Apply() {}
  void ApplyInControl() {}
  void Connect() {}
  void Disconnect() {}
  void Look() {}
  void Save() {}
  void Drop() {}
  void Transfer() {}

  Chance chance_;
  const std::u16string system_tag_;
  ComPtr<IDtm> dtm_;
  std::optional<std::vector<std::uint8_t>> stored_;
  Event prepared_{Event::Reset::kManual};
};

// A user who opens a device, closes it and leaves.
void EndTidily(std::uint32_t seed) {
  const Apartment::Scope apartment;
  const auto device = MakeCom<Device>(seed, u"GD-1");
  device->Open();
  device->Close();
  FreeUnusedLibraries();
}

// Threads that still start DTMs when the process ends.
void EndWhileStarting(std::uint32_t seed) {
  for (std::uint32_t i = 0; i < 4; ++i) {
    std::thread([seed, i] {
      const Apartment::Scope apartment;
      for (;;) MakeCom<Device>(seed + i, u"GD-1")->Open();
    }).detach();
  }
  std::this_thread::sleep_for(milliseconds(Chance(seed).Below(60)));
}

void EndWhileReading(std::uint32_t seed) {
  for (std::uint32_t i = 0; i < 4; ++i) {
    std::thread([] {
      for (;;) XmlDocument::FromText(u"<a xmlns:b='c'><b:d e='f'/></a>").Select(u"//b:d").Xml();
    }).detach();
  }
  std::this_thread::sleep_for(milliseconds(Chance(seed).Below(5)));
}

constexpr struct {
  std::string_view name;
  void (*run)(std::uint32_t seed);
} kWays[] = {{"reading", EndWhileReading},{"tidy", EndTidily}, {"starting", EndWhileStarting}};

// Runs processes that go the same way, each with a seed of its own, and tells how many failed.
int RunProcesses(const char* way, int count, int first) {
  const TestFolder folder;
  setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
  const auto libraries = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  for (const auto* library : {"libVelmor_Zemla.so", "libChannelDictionary.so", "libCommunicationEvents_library.so"}) {
    if (Failed(RegisterLibrary(libraries / library))) Fail(ToUtf8(TakeErrorInfo().description));
  }
  int failed = 0;
  std::vector<std::pair<pid_t, int>> running;
  for (int seed = first; seed < first + count || !running.empty();) {
    if (seed < first + count && running.size() < 4) {
      const pid_t process = fork();
      if (process == 0) {
        execl("/proc/self/exe", "any_frame", way, std::to_string(seed).c_str(), nullptr);
        _exit(127);
      }
      running.emplace_back(process, seed++);
      continue;
    }
    int status = 0;
    const pid_t ended = wait(&status);
    const auto process = std::ranges::find(running, ended, &std::pair<pid_t, int>::first);
    if (status != 0) {
      ++failed;
      std::cerr << way << ' ' << process->second << ": "
                << (WIFSIGNALED(status) ? "signal " + std::to_string(WTERMSIG(status))
                                        : "result " + std::to_string(WEXITSTATUS(status)))
                << std::endl;
    }
    running.erase(process);
  }
  std::cout << failed << " of " << count << " failed" << std::endl;
  return failed > 0;
}

int Run(const std::vector<std::string>& arguments) {
  for (const auto& way : kWays) {
    if (arguments.size() < 2 || arguments[0] != way.name) continue;
    const int number = std::stoi(arguments[1]);
    if (arguments.size() > 2) return RunProcesses(arguments[0].c_str(), std::stoi(arguments[2]), number);
    EndSlowly();
    way.run(static_cast<std::uint32_t>(number));
    return 0;
  }
  std::cerr << "any_frame <way> <seed> [<number of processes>]\n";
  return 2;
}

}  // namespace

}  // namespace dtm

int main(int count, char** arguments) { return dtm::Run({arguments + 1, arguments + count}); }
