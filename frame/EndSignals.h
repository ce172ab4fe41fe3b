#pragma once

namespace dtm {

// From now on, Ctrl+C, a request to terminate and the end of the terminal only ask the program to end. Returns an event
// descriptor that can be read as soon as this has happened. A second signal ends the program at once.
int AwaitEndSignal();

}  // namespace dtm
