#include <map>
#include <set>

#include "DtmSpecific/DetectorDescription.h"
#include "dtm/Dtm_test.h"
#include "frame/DetectorTruth.h"

// A day in a plant: engineers, their frame, a bad line and a detector do anything at any time.

namespace dtm {

namespace {

using Bytes = std::string;

constexpr std::int32_t kOffline = 1;
constexpr std::int32_t kOnline = 2;
constexpr std::int32_t kApply = 2;
constexpr std::int32_t kDiscard = 3;

// An engineer in front of a control. He answers most pages of a method.
class Engineer : public Unknown<IDtmActiveXControl, IUpdateUI> {
 public:
  HRESULT Init(BSTR, BSTR, IDtm*, VARIANT_BOOL*) override { return S_OK; }
  HRESULT PrepareToRelease(VARIANT_BOOL* accepted) override {
    *accepted = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    const auto notification = static_cast<NotificationCode>(code);
    ++counts[notification];
    if (notification == NotificationCode::kMethodPage && on_page) on_page(value.text.value_or(u""));
    return S_OK;
  }

  std::map<NotificationCode, int> counts;
  std::function<void(std::u16string_view page)> on_page;
};

class LongDay : public DtmTest {
 protected:
  std::uint32_t Below(std::size_t limit) { return random_.Below(static_cast<std::uint32_t>(limit)); }
  bool OneIn(std::uint32_t count) { return Below(count) == 0; }

  // Whether the DTM accepts what it is asked.
  template <typename Operation, typename... Arguments>
  bool Ask(Operation operation, Arguments... arguments) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    std::invoke(operation, *dtm_, arguments..., &accepted);
    return accepted == VARIANT_TRUE;
  }

  void OpenControls() {
    for (const auto& [name, id, control] : {std::tuple(u"Online", u"1", online_), {u"Offline", u"2", offline_}}) {
      Ask(&IDTMBaseServices::RegisterActiveXControl, Bstr(name).Get(), Bstr(id).Get(), control.Get(), VARIANT_FALSE);
    }
  }
  // The frame closes the project, perhaps in a hurry, and opens it again.
  void Reopen() {
    const auto saved = DtmInstance(dtm_, frame_).Save();
    const auto watched = Watch();
    // It is refused while the user has something to read.
    if (!OneIn(3) && Ask(&IDtm::PrepareToReleaseCommunication)) {
      EXPECT_TRUE(frame_->WaitFor("OnPreparedToReleaseCommunication GD-1"));
      EXPECT_TRUE(Ask(&IDtm::ReleaseCommunication));
      DtmInstance(dtm_, frame_).End();
    }
    dtm_.Reset();
    WaitForEndOf(watched);
    frame_->TakeLines();

    dtm_ = MakeCom<TestDtm>();
    const DataSet part(saved.begin(), saved.begin() + Below(saved.size()));
    EXPECT_NE(dtm_->Load(CreateMemoryStream(part).Get()), S_OK);
    DtmInstance next(dtm_, frame_);
    next.Load(saved);
    EXPECT_EQ(next.Save(), saved);
    next.Connect(line_.Get());
    OpenControls();
  }

  // Any setting, and any text for it.
  void Type(std::int32_t ui_type) {
    const auto id = settings_[Below(settings_.size())];
    const auto& parameter = held_->GetPrimitiveParameter(id);
    const auto text = Entry(parameter, random_);
    if (const auto entry = parameter.ReadEntry(text); !entry.problem)
      asked_[id].emplace(entry.value.begin(), entry.value.end());
    Bstr refusal;
    dtm_->SetParameterValue(ui_type, id, Bstr(text).Get(), refusal.Out());
    if (ui_type == kOnline && refusal.View().empty()) {
      Ask(&IParameterAccess::WriteParameterToDevice, kOnline, Bstr(u"Online").Get(), id, VARIANT_FALSE);
    }
  }

  // Brings the detector back and looks at it: it holds only what it held at first, and what somebody has typed.
  void LookAtDetector() {
    link_.detector.SetGone(false);
    link_.detector.SetBusy(0);
    held_ = &truth_.Read();
    for (const auto id : settings_) {
      const auto& parameter = held_->GetPrimitiveParameter(id);
      const auto value = parameter.GetRawValue();
      const Bytes bytes(value.begin(), value.end());
      const auto& first = first_.try_emplace(id, bytes).first->second;
      EXPECT_TRUE(kMoving.contains(id) || bytes == first || asked_[id].contains(bytes))
          << ToUtf8(parameter.GetName()) << " is " << ToUtf8(parameter.GetEngineeringValue());
    }
  }

  BadLink link_;
  const ComPtr<CommunicationChannel> line_ = MakeCom<CommunicationChannel>(link_);
  const ComPtr<Engineer> online_ = MakeCom<Engineer>();
  const ComPtr<Engineer> offline_ = MakeCom<Engineer>();
  const std::span<const ParameterId> settings_ = GetDetectorDescription().download;
  std::map<ParameterId, Bytes> first_;
  std::map<ParameterId, std::set<Bytes>> asked_;
  const CVirtualMemory* held_ = nullptr;

 private:
  Truth truth_{link_.detector};
  Random random_{1};
};

}  // namespace

TEST_F(LongDay, EndsWithADetectorThatHoldsWhatWasAskedFor) {
  constexpr auto kDay = std::chrono::hours(1);
  constexpr std::uint32_t kNoFaults = 1U << 30;
  const auto another = MakeCom<TestDtm>();  // keeps the texts that all DTMs share
  const LogCapture log(0);
  const auto methods = GetDetectorDescription().methods;
  const auto values = GetDetectorDescription().upload;
  int started = 0;
  std::uint32_t last_id = 0;
  const auto next_id = [&] { return Bstr(FromUtf8(std::to_string(++last_id))); };
  const std::function<void()> actions[] = {
      [&] { Type(kOnline); },
      [&] { Type(kOnline); },
      [&] {
        Type(kOffline);
        Ask(&IParameterAccess::ManageEditSession, kOffline, OneIn(3) ? kDiscard : kApply, nullptr);
      },
      [&] {
        Ask(&IParameterAccess::ReadParameterFromDevice, kOnline, Bstr(u"Online").Get(), values[Below(values.size())],
            VARIANT_FALSE);
      },
      [&] { Ask(&IDtmOnlineParameter::UploadRequest, next_id().Get(), nullptr); },
      [&] { Ask(&IDtmOnlineParameter::DownloadRequest, next_id().Get(), nullptr); },
      [&] { Ask(&IDtmOnlineParameter::CancelAction, Bstr(FromUtf8(std::to_string(last_id))).Get()); },
      [&] {
        const Bstr method(methods[Below(methods.size())].name);
        started += Ask(&IMethodInteraction::RunMethod, Bstr(u"Online").Get(), method.Get());
      },
      [&] { Ask(&IMethodInteraction::CancelMethod, Bstr(u"Online").Get()); },
      [&] {
        dtm_->GetDocumentation(Bstr(MakeFunctionCall(OneIn(2) ? kOfflineFunction : kOnlineFunction)).Get(),
                               Bstr().Out());
      },
      [&] { Ask(&IDtm::SetLanguage, OneIn(2) ? 1033 : 9); },
      [&] { line_->LoseConnection(); },
      [&] { line_->SetAnswers(static_cast<CommunicationChannel::Answers>(Below(3))); },
      [&] { link_.detector.SetBusy(static_cast<int>(Below(30))); },
      [&] { link_.detector.SetGone(OneIn(4)); },
      [&] { link_.detector.SetGasPresent(OneIn(2)); },
      [&] { link_.detector.SetWriteProtected(OneIn(4)); },
      [&] {
        if (OneIn(10)) Reopen();
      },
  };

  LookAtDetector();
  BringIntoService(line_);
  OpenControls();
  online_->on_page = [&](std::u16string_view page) {
    if (!OneIn(8)) Ask(&IMethodInteraction::SetMethodResponse, Bstr(page).Get());
  };
  link_.rarity = 300;
  Clock::SetSpeed(200);
  const auto begin = Clock::Elapsed();
  Event never(Event::Reset::kManual);
  for (int step = 1; Clock::Elapsed() - begin < kDay && !HasFailure(); ++step) {
    actions[Below(std::size(actions))]();
    Wait::For(never, Clock::milliseconds(Below(5000)), Pump::kMessages);
    if (step % 20 != 0) continue;
    LookAtDetector();
    line_->SetAnswers(CommunicationChannel::Answers::kLater);
    frame_->TakeLines();
  }

  // The night is quiet.
  link_.rarity = kNoFaults;
  line_->SetAnswers(CommunicationChannel::Answers::kLater);
  link_.detector.SetWriteProtected(false);
  LookAtDetector();
  Reopen();
  EXPECT_TRUE(Ask(&IDtmOnlineParameter::UploadRequest, Bstr(u"last").Get(), nullptr));
  EXPECT_TRUE(frame_->WaitFor("OnUploadFinished last yes"));
  LookAtDetector();
  const auto stored = dtm_->GetCore()->GetDeviceModel().GetParameters().GetVirtualMemory(kOfflineImage);
  int changed = 0;
  for (const auto& [id, first] : first_) {
    if (kMoving.contains(id)) continue;
    const auto& held = held_->GetPrimitiveParameter(id);
    EXPECT_EQ(ToUtf8(stored->GetPrimitiveParameter(id).GetEngineeringValue()), ToUtf8(held.GetEngineeringValue()))
        << ToUtf8(held.GetName());
    const auto value = held.GetRawValue();
    changed += first != Bytes(value.begin(), value.end());
  }
  EXPECT_GT(changed, 0);
  for (const auto& control : {online_, offline_}) {
    auto& counts = control->counts;
    EXPECT_EQ(counts[NotificationCode::kEditActionRunning], counts[NotificationCode::kEditActionEnded]);
  }
  EXPECT_EQ(online_->counts[NotificationCode::kMethodEnded], started);
  EXPECT_GT(started, 0);
  Clock::SetSpeed(1);
}

}  // namespace dtm
