#include <optional>

#include "dtm/Dtm_test.h"
#include "platform/com/Apartment_test.h"

// Plant tools show what a DTM tells them in dialogs, and their user may be away.

namespace dtm {

namespace {

constexpr Clock::milliseconds kAway = std::chrono::minutes(1);

// A frame that shows each call in a dialog, which its user closes after a minute. Progress stays until the DTM ends it.
class ModalFrame : public FrameApplication {
 public:
  ModalFrame() {
    for (const auto* call : {"LockDataSet", "SaveRequest", "UnlockDataSet", "OnErrorMessage", "OnFunctionChanged",
                             "OnOnlineStateChanged", "OnParameterChanged", "OnUploadFinished", "UserDialog"}) {
      Set(call, {.meanwhile = [this] { Wait::For(never_, kAway, Pump::kMessages); }});
    }
  }
  HRESULT OnProgress(BSTR system_tag, BSTR title, std::int32_t percent, VARIANT_BOOL show) override {
    const HRESULT result = FrameApplication::OnProgress(system_tag, title, percent, show);
    if (show != VARIANT_TRUE) {
      is_over_.Set();
    } else {
      is_over_.Clear();
      Wait::For(is_over_, Clock::kForever, Pump::kMessages);
    }
    return result;
  }

 private:
  Event never_{Event::Reset::kManual};
  Event is_over_{Event::Reset::kManual};
};

// A window that shows an alarm. It does so while the frame shows its dialogs.
class AlarmWindow : public Listener {
 public:
  HRESULT UpdateUI(std::int32_t code, const Variant& value) override {
    if (value.text && value.text->find(u" alarm=\"") != value.text->npos) shown_at = Clock::Elapsed();
    return Listener::UpdateUI(code, value);
  }
  Clock::milliseconds shown_at{};
};

// The DTM lives on the thread of the frame's windows, or on another.
class SlowFrame : public DtmTest, public testing::WithParamInterface<bool> {
 protected:
  SlowFrame() {
    dtm_.Reset();
    Clock::SetSpeed(20);
    const auto create = [this] {
      const auto dtm = MakeCom<TestDtm>();
      watched_ = dtm->GetCore()->GetFrame().weak_from_this();
      lent_ = GlobalInterface<IDtm>(dtm.Get());
      return S_OK;
    };
    GetParam() ? other_->Call(create) : create();
    instance_.emplace(lent_.Get(), modal_frame_);
    instance_->SetUp();
    instance_->Connect(channel_.Get());
  }
  ~SlowFrame() override {
    instance_.reset();
    lent_ = {};
    WaitForEndOf(watched_);
    Clock::SetSpeed(1);
  }

  template <typename Interface, typename... Parameters, typename... Arguments>
  void Ask(HRESULT (Interface::*operation)(Parameters...), Arguments... arguments) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    EXPECT_EQ((lent_.Get().As<Interface>().Get()->*operation)(arguments..., &accepted), S_OK);
    EXPECT_EQ(accepted, VARIANT_TRUE);
  }
  // Lets gas come and go, and returns the longest time until the window showed that.
  Clock::milliseconds TimeAlarms() {
    Clock::milliseconds longest{};
    for (const bool has_gas : {true, false}) {
      window_->lines.clear();
      const auto begin = Clock::Elapsed();
      detector_.SetGasPresent(has_gas);
      window_->WaitFor(has_gas ? "1 <DTMInfo alarm=\"The detector" : "1 <DTMInfo alarm=\"\"/>");
      longest = std::max(longest, window_->shown_at - begin);
    }
    return longest;
  }

  TestApartment other_;
  const ComPtr<FrameApplication> modal_frame_ = MakeCom<ModalFrame>();
  const ComPtr<AlarmWindow> window_ = MakeCom<AlarmWindow>();
  GlobalInterface<IDtm> lent_;
  std::weak_ptr<CFrame> watched_;
  std::optional<DtmInstance> instance_;
};

}  // namespace

TEST_P(SlowFrame, HidesNoAlarmAndLosesNoMessage) {
  const Bstr id(u"1");
  Ask(&IDTMBaseServices::RegisterActiveXControl, Bstr(u"Online").Get(), id.Get(), window_.Get(), VARIANT_FALSE);
  Ask(&IDtmOnlineParameter::UploadRequest, id.Get(), nullptr);
  for (int i = 0; i < 4; ++i) EXPECT_LE(TimeAlarms(), std::chrono::seconds(5));
  EXPECT_TRUE(modal_frame_->WaitFor("OnUploadFinished 1 yes"));

  for (const auto& sensor : {std::array<std::uint8_t, 2>{0, 4}, {1, 4}}) detector_.Exchange(192, sensor);
  Ask(&IDTMBaseServices::UnregisterActiveXControl, id.Get(), VARIANT_FALSE);
  instance_->Disconnect();
  instance_->End();
  std::string lines;
  for (const auto& line : modal_frame_->TakeLines()) lines += line + "\n";
  for (const std::string text :
       {"Sensor 1 may not", "Sensor 2 may not", "OnUploadFinished 1", "OnPreparedToRelease GD-1"}) {
    const auto at = lines.find(text);
    EXPECT_TRUE(at != lines.npos && lines.find(text, at + 1) == lines.npos) << text << "\n" << lines;
  }
  EXPECT_TRUE(lines.ends_with("OnPreparedToRelease GD-1\n")) << lines;
}

INSTANTIATE_TEST_SUITE_P(, SlowFrame, testing::Bool(), [](const auto& test) {
  return test.param ? "WithADtmOnAnotherThread" : "WithADtmOnItsThread";
});

}  // namespace dtm
