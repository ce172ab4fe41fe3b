/*
 * Keeps either the number of the connection on which the expected device answered, or the time and
 * reason of a failure: recording one wipes the other. BeginRefresh and EndRefresh pair up beside
 * that, and Reset leaves their flags alone.
 */
#include "dtm/state/ConnectedDevice.h"

#include <utility>

namespace dtm {

bool CConnectedDevice::IsExpected() const {
  if (!access_.IsConnected()) return false;
  const auto connection = access_.GetConnectionNumber();
  const std::lock_guard lock(mutex_);
  return expected_ == connection;
}

void CConnectedDevice::SetExpected() {
  const auto connection = access_.GetConnectionNumber();
  const std::lock_guard lock(mutex_);
  expected_ = connection;
  failed_at_.reset();
  reason_.clear();
}

bool CConnectedDevice::SetFailed(std::u16string_view reason) {
  const std::lock_guard lock(mutex_);
  expected_.reset();
  failed_at_ = Clock::Elapsed();
  // The exchange yields the old reason: "a" after "a" gives false, "b" after "a" gives true.
  // SetExpected and Reset empty it, so a text told before then counts as news again.
  return std::exchange(reason_, reason) != reason;
}

bool CConnectedDevice::IsLeftAlone() const {
  const std::lock_guard lock(mutex_);
  return failed_at_ && Clock::Elapsed() - *failed_at_ < interval_;
}

bool CConnectedDevice::HasFailed() const {
  const std::lock_guard lock(mutex_);
  return failed_at_.has_value();
}

void CConnectedDevice::Reset() {
  const std::lock_guard lock(mutex_);
  reason_.clear();
  expected_.reset();
  failed_at_.reset();
}

bool CConnectedDevice::BeginRefresh(bool is_awaited) {
  const std::lock_guard lock(mutex_);
  is_awaited_ = is_awaited_ || is_awaited;
  return !std::exchange(is_refreshing_, true);
}

bool CConnectedDevice::EndRefresh() {
  const std::lock_guard lock(mutex_);
  is_refreshing_ = false;
  return std::exchange(is_awaited_, false);
}

}  // namespace dtm
