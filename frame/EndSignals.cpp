/*
 * Turns end signals into a readable event descriptor. Ask restores the earlier handlers before it
 * writes, so the next signal takes its former effect.
 */
#include "frame/EndSignals.h"

#include <csignal>
#include <sys/eventfd.h>

namespace dtm {

namespace {

struct EndSignal {
  int signal;
  void (*end)(int) = SIG_DFL;  // the handler before AwaitEndSignal
};
EndSignal signals[] = {{SIGHUP}, {SIGINT}, {SIGTERM}};
int asked = -1;

void Ask(int) {
  for (const auto& [signal, end] : signals) std::signal(signal, end);
  eventfd_write(asked, 1);
}

}  // namespace

int AwaitEndSignal() {
  if (asked < 0) asked = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  eventfd_t count;
  eventfd_read(asked, &count);  // forgets an earlier signal
  for (auto& [signal, end] : signals) {
    const auto old = std::signal(signal, Ask);
    // On a repeated call the old handler may be Ask itself. Storing it would make Ask restore
    // itself, and a second signal could not end the program.
    if (old != Ask) end = old;
    if (end == SIG_IGN) std::signal(signal, SIG_IGN);
  }
  return asked;
}

}  // namespace dtm
