/*
 * Runs the identity check as a request of a live DTM, first with the expected device and then with
 * another, and compares the dialog, the recorded device and the connection.
 */
#include "dtm/requests/IdentityCheck.h"

#include "dtm/Dtm_test.h"

namespace dtm {

using testing::Contains;
using testing::HasSubstr;

TEST_F(DtmTest, TellsTheUserWhichDeviceIsConnected) {
  BringIntoService();
  const auto check = [this] {
    // Drops earlier lines, so that the dialog found afterwards belongs to this check.
    frame_->TakeLines();
    bool is_expected = false;
    Event done(Event::Reset::kManual);
    Push([&](CDTMCoreImpl& core) {
      is_expected = CheckIdentity(core, Confirmation::kShow);
      done.Set();
    });
    // The request writes to locals of this lambda, so it must have finished before they go.
    // Messages are pumped meanwhile.
    Wait::For(done, Clock::kForever, Pump::kMessages);
    return is_expected;
  };
  EXPECT_TRUE(check());
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("is of the expected type")));
  EXPECT_EQ(dtm_->GetCore()->GetConnectedDevice(), ConnectedDevice::kExpected);
  EXPECT_TRUE(dtm_->GetCore()->GetHartAccess().IsConnected());

  detector_.SetIdentity(1, 2, 3);
  EXPECT_FALSE(check());
  EXPECT_THAT(frame_->TakeLines(), Contains(HasSubstr("messageStop")));
  EXPECT_EQ(dtm_->GetCore()->GetConnectedDevice(), ConnectedDevice::kOther);
  EXPECT_FALSE(dtm_->GetCore()->GetHartAccess().IsConnected()) << "nobody works with another device";
}

}  // namespace dtm
