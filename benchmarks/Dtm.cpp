#include <algorithm>
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <memory>
#include <unistd.h>
#include <vector>

#include "DtmSpecific/MenuTable.h"
#include "DtmSpecific/ParameterIds.h"
#include "dtm/DTMCoreImpl.h"
#include "foundation/text/Conversions.h"
#include "frame/CommunicationChannel.h"
#include "frame/DtmInstance.h"
#include "frame/InstalledDtm.h"
#include "frame/SimulatedDetector.h"
#include "platform/System.h"
#include "platform/com/Apartment.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

// What the process holds in memory.
double GetMegabytes() {
  std::size_t all = 0;
  std::size_t resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

double CountThreads() {
  return static_cast<double>(std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}));
}

// Creates and releases as many DTMs as a frame holds of one plant.
template <typename Create>
void CreateMany(benchmark::State& state, Create create) {
  const Apartment::Scope apartment;
  const InstalledDtm installation;
  const auto first = create();  // what all DTMs share is there from now on
  for (auto _ : state) {
    const auto megabytes = GetMegabytes();
    const auto threads = CountThreads();
    std::vector<decltype(create())> dtms;
    for (int i = 0; i < state.range(0); ++i) dtms.push_back(create());
    state.PauseTiming();
    state.counters["MB"] = GetMegabytes() - megabytes;
    state.counters["threads"] = CountThreads() - threads;
    state.ResumeTiming();
  }
}

ComPtr<IDtm> CreateDtm() {
  ComPtr<IDtm> dtm;
  Check(InstalledDtm::CreateDtm(dtm));
  return dtm;
}

// Each DTM reads the texts that several DTMs would share.
void CreateOnlyDtm(benchmark::State& state) {
  const Apartment::Scope apartment;
  const InstalledDtm installation;
  for (auto _ : state) CreateDtm();
}
BENCHMARK(CreateOnlyDtm)->Unit(benchmark::kMillisecond)->UseRealTime();

void CreateDtms(benchmark::State& state) { CreateMany(state, CreateDtm); }
BENCHMARK(CreateDtms)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(CreateDtms)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

// A core with all that a DTM has in use: its device model and its worker thread.
std::shared_ptr<CDTMCoreImpl> CreateWholeCore() {
  auto core = CDTMCoreImpl::Create(GetModuleDirectory(&living_objects));
  core->GetStatus().SetDeviceType(
      u"<fdt:DtmDeviceType xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
      u"<fdt:VersionInformation name='HART gas detector'/></fdt:DtmDeviceType>");
  core->StartRequests();
  return core;
}

// A detector of a plant, with the DTM that a frame has connected to it.
class Station {
 public:
  Station() {
    frame_->Set("SaveRequest", {.accepts = false});  // the project has no file: nobody need wait until it is saved
    instance_.SetUp();
    instance_.Connect(channel_.Get());
  }
  ~Station() {
    instance_.Disconnect();
    instance_.End();
  }
  void BeginUpload() {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    Check(dtm_.As<IDtmOnlineParameter>()->UploadRequest(Bstr(u"1").Get(), nullptr, &accepted));
  }
  bool HasUploaded() { return frame_->WaitFor("OnUploadFinished 1 yes"); }

 private:
  SimulatedDetector detector_;
  const ComPtr<CommunicationChannel> channel_ = MakeCom<CommunicationChannel>(detector_);
  const ComPtr<FrameApplication> frame_ = MakeCom<FrameApplication>();
  const ComPtr<IDtm> dtm_ = CreateDtm();
  DtmInstance instance_{dtm_, frame_};
};

// All detectors of a plant in one frame, which uploads from each. Their links take no time.
void RunPlant(benchmark::State& state) {
  const Apartment::Scope apartment;
  const InstalledDtm installation;
  Check(RegisterLibrary(GetModuleDirectory(&living_objects) / "libCommunicationEvents_library.so"));
  const auto megabytes = GetMegabytes();
  const auto begin = Clock::Elapsed();
  const auto tell = [&](const std::string& what) {
    state.counters[what + "_s"] = std::chrono::duration<double>(Clock::Elapsed() - begin).count();
    state.counters[what + "_MB"] = GetMegabytes() - megabytes;
  };
  std::vector<std::unique_ptr<Station>> stations;
  for (auto _ : state) {
    for (int i = 0; i < state.range(0); ++i) stations.push_back(std::make_unique<Station>());
    tell("started");
    for (const auto& station : stations) station->BeginUpload();
    if (!std::ranges::all_of(stations, &Station::HasUploaded)) state.SkipWithError("An upload failed");
    tell("uploaded");
  }
}
BENCHMARK(RunPlant)->Arg(1000)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

// What a frame does for each instance when it opens a project, and when it stores one.
void LoadDtm(benchmark::State& state) {
  const Apartment::Scope apartment;
  const InstalledDtm installation;
  const auto frame = MakeCom<FrameApplication>();
  const auto first = CreateDtm();
  DtmInstance instance(first, frame);
  instance.SetUp();
  const auto stored = instance.Save();
  for (auto _ : state) {
    state.PauseTiming();
    auto dtm = CreateDtm();
    const auto stream = CreateMemoryStream(stored);
    state.ResumeTiming();
    Check(dtm.As<IPersistStreamInit>()->Load(stream.Get()));
    state.PauseTiming();
    dtm.Reset();
    state.ResumeTiming();
  }
  state.counters["bytes"] = static_cast<double>(stored.size());
}
BENCHMARK(LoadDtm)->Unit(benchmark::kMillisecond)->UseRealTime();

void SaveDtm(benchmark::State& state) {
  const Apartment::Scope apartment;
  const InstalledDtm installation;
  DtmInstance instance(CreateDtm(), MakeCom<FrameApplication>());
  instance.SetUp();
  for (auto _ : state) instance.Save();
}
BENCHMARK(SaveDtm)->Unit(benchmark::kMillisecond)->UseRealTime();

// Puts together what the frame saves.
void PublishDataSet(benchmark::State& state) {
  const auto core = CreateWholeCore();
  for (auto _ : state) core->GetPersistenceManager().PublishNew();
}
BENCHMARK(PublishDataSet)->Unit(benchmark::kMillisecond)->UseRealTime();

// A control that waits for one value.
class Reader : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  explicit Reader(ParameterId parameter) : notification_(Variant::Of(CConversions::ToString(parameter))) {}

  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL*) override { return S_OK; }
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    if (code == static_cast<std::int32_t>(NotificationCode::kValueRead) && value == notification_) told.Set();
    return S_OK;
  }

  Event told{Event::Reset::kAutomatic};

 private:
  const Variant notification_;
};

// From a control's request for a value to the notification that it is there. The link takes no time.
void ReadForControl(benchmark::State& state) {
  constexpr std::int32_t kOnline = 2;
  const Apartment::Scope apartment;
  const InstalledDtm installation;
  Check(RegisterLibrary(GetModuleDirectory(&living_objects) / "libCommunicationEvents_library.so"));
  SimulatedDetector detector;
  const auto dtm = CreateDtm();
  DtmInstance instance(dtm, MakeCom<FrameApplication>());
  instance.SetUp();
  instance.Connect(MakeCom<CommunicationChannel>(detector).Get());

  const Bstr name(kOnlineControl);
  const auto control = MakeCom<Reader>(ids::VAR_sensorValue_1);
  VARIANT_BOOL accepted;
  Check(dtm.As<IDTMBaseServices>()->RegisterActiveXControl(name.Get(), Bstr(u"1").Get(), control.Get(), VARIANT_FALSE,
                                                           &accepted));
  const auto parameters = dtm.As<IParameterAccess>();
  const auto read = [&] {
    do {
      Check(parameters->ReadParameterFromDevice(kOnline, name.Get(), ids::VAR_sensorValue_1, VARIANT_FALSE, &accepted));
      Wait::For(control->told, Clock::kForever, Pump::kMessages);
    } while (!accepted);  // not connected yet
  };
  read();
  for (auto _ : state) read();
}
BENCHMARK(ReadForControl)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

}  // namespace dtm
