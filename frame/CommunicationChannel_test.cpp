/*
 * Checks that a channel without a connection turns down transactions and disconnects: the calls
 * return S_OK, and only `accepted` tells of the refusal.
 */
#include "frame/CommunicationChannel.h"

#include <gtest/gtest.h>

#include "frame/SimulatedDetector.h"

namespace dtm {

TEST(CommunicationChannel, RefusesRequestsWithoutAConnection) {
  SimulatedDetector detector;
  const auto channel = MakeCom<CommunicationChannel>(detector);
  const Bstr id(u"1");
  const Bstr request(u"<FDT><DataExchangeRequest commandNumber=\"0\"/></FDT>");
  VARIANT_BOOL accepted = VARIANT_TRUE;
  EXPECT_EQ(channel->TransactionRequest(id.Get(), request.Get(), &accepted), S_OK);
  EXPECT_FALSE(accepted);
  // Set back to true, or the first call's result would satisfy the second check.
  accepted = VARIANT_TRUE;
  EXPECT_EQ(channel->DisconnectRequest(id.Get(), request.Get(), &accepted), S_OK);
  EXPECT_FALSE(accepted);
}

}  // namespace dtm
