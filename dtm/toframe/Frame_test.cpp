#include "dtm/toframe/Frame.h"

#include <gmock/gmock.h>

#include "foundation/errors/LogCapture.h"
#include "frame/FrameApplication.h"
#include "platform/fdt/SilentObject.h"

namespace dtm {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class Frame : public testing::Test {
 protected:
  Frame() {
    application_->Set("GetXMLSchemaPath", {S_OK, true, u".\\schemas"});
    frame_->Connect(u"GD-1", application_.Get());
    application_->TakeLines();
  }

  const Apartment::Scope apartment_;
  LogCapture log_;
  const ComPtr<FrameApplication> application_ = MakeCom<FrameApplication>();
  const std::shared_ptr<CFrame> frame_ = std::make_shared<CFrame>(std::make_shared<CStringObject>());
};

}  // namespace

TEST_F(Frame, HearsEachEventOfTheDtmWithItsArguments) {
  frame_->SignalParameterChanged();
  frame_->SingalApplicationClosed(u"7");
  frame_->SignalFunctionChanged();
  frame_->SignalOnlineStateChanged(false);
  frame_->SignalStateTransition(u"<a/>");
  frame_->SignalError(u"No device");
  frame_->SignalProgress(u"Reading", 10, true);
  frame_->SignalUploadFinished(u"8", true);
  frame_->SignalDownloadFinished(u"9", false);
  frame_->SignalPreparedToReleaseCommunication();
  frame_->SignalPrint(u"<b/>");
  frame_->CloseActiveXRequest(u"7");
  EXPECT_THAT(
      application_->TakeLines(),
      ElementsAre("OnParameterChanged GD-1 ", "OnApplicationClosed 7", "OnFunctionChanged GD-1",
                  "OnOnlineStateChanged GD-1 no", "OnStateChanged GD-1 <a/>", "OnErrorMessage GD-1 No device",
                  "OnProgress GD-1 Reading 10 yes", "OnUploadFinished 8 yes", "OnDownloadFinished 9 no",
                  "OnPreparedToReleaseCommunication GD-1", "OnPrint GD-1 <b/>", "CloseActiveXControlRequest 7"));
  EXPECT_THAT(log_.Take(), IsEmpty());
}

TEST_F(Frame, TellsWhereItsSchemasAre) { EXPECT_EQ(frame_->GetSchemaPath(), "schemas"); }

TEST_F(Frame, IsToldFromTwoThreads) {
  Thread worker([this] {
    const Apartment::Scope apartment;
    frame_->SignalError(u"from the worker");
  });
  frame_->SignalError(u"from the frame's thread");
  EXPECT_TRUE(application_->WaitFor("OnErrorMessage GD-1 from the worker"));
  EXPECT_THAT(application_->TakeLines(), UnorderedElementsAre("OnErrorMessage GD-1 from the worker",
                                                              "OnErrorMessage GD-1 from the frame's thread"));
}

TEST_F(Frame, OnlyAClearYesLocksTheDataSet) {
  EXPECT_TRUE(frame_->LockDataSet());
  EXPECT_TRUE(frame_->UnlockDataSet());
  EXPECT_THAT(log_.Take(), IsEmpty());
  for (const HRESULT result : {S_OK, E_FAIL}) {
    for (const auto* operation : {"LockDataSet", "UnlockDataSet", "SaveRequest"}) {
      application_->Set(operation, {result, Failed(result)});
    }
    EXPECT_FALSE(frame_->LockDataSet());
    EXPECT_FALSE(frame_->UnlockDataSet());
    frame_->SignalSaveRequest();
    EXPECT_THAT(log_.Take(),
                ElementsAre("2 Cannot lock DTM dataset", "2 UnlockDataSet failed!",
                            Failed(result) ? "1 SaveRequest failed!|-2147467259" : "1 SaveRequest was not accepted!"));
  }
}

TEST_F(Frame, MayFailAndMayLackItsServices) {
  application_->Set("OnErrorMessage", {E_FAIL});
  frame_->SignalError(u"");
  EXPECT_THAT(log_.Take(), ElementsAre("1 OnErrorMessage failed!|-2147467259"));

  for (const auto& poor : {MakeSilent<IFdtContainer>(), ComPtr<IFdtContainer>()}) {
    frame_->Connect(u"GD-1", poor.Get());
    frame_->SignalError(u"");
    frame_->CloseActiveXRequest(u"1");
    EXPECT_THAT(log_.Take(), IsEmpty());
  }
}

TEST_F(Frame, GetsABorrowedDtmBackFromWhoBorrowedItLast) {
  EXPECT_FALSE(frame_->BorrowDtm(u"GD-2"));
  EXPECT_THAT(log_.Take(), ElementsAre("2 SystemTag not found!"));
  application_->AddDtm(u"GD-2", MakeSilent<IDtm>().Get());
  auto dtm = frame_->BorrowDtm(u"GD-2");
  ASSERT_TRUE(dtm);
  auto other = dtm;
  dtm.reset();
  EXPECT_THAT(application_->TakeLines(), ElementsAre("GetDtmForSystemTag GD-2", "GetDtmForSystemTag GD-2"));
  other.reset();
  EXPECT_THAT(application_->TakeLines(), ElementsAre("ReleaseDtmForSystemTag GD-2"));
}

}  // namespace dtm
