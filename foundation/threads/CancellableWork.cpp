/*
 * Keeps a thread's cancellable works as a stack, which GivesUp walks from the innermost outwards.
 */
#include "foundation/threads/CancellableWork.h"

#include <utility>

namespace dtm {

namespace {

constexpr Clock::milliseconds kPatience = std::chrono::seconds(5);

thread_local CCancellableWork* present = nullptr;

}  // namespace

CCancellableWork::CCancellableWork(std::function<bool()> is_cancelled)
    : is_cancelled_(std::move(is_cancelled)), outer_(std::exchange(present, this)) {}

CCancellableWork::~CCancellableWork() { present = outer_; }

bool CCancellableWork::GivesUp(Clock::milliseconds silence) {
  for (auto* work = present; work; work = work->outer_) {
    // A short silence never asks the callback, but a mark once set answers true even for a silence
    // of zero.
    if (silence >= kPatience && work->is_cancelled_()) work->has_given_up_ = true;
    if (work->has_given_up_) return true;
  }
  return false;
}

}  // namespace dtm
