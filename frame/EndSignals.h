#pragma once

namespace dtm {

// From now on Ctrl+C and the like, also the end of the terminal, only ask the program to end: the event descriptor that
// this gives can be read then. Who does it twice ends the program at once.
int AwaitEndSignal();

}  // namespace dtm
