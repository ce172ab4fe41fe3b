#pragma once

#include "platform/com/Com.h"
#include "platform/com/Waits.h"

namespace dtm {

// What the tests of apartments and class objects call across threads and libraries.
class ICounter : public IUnknown {
 public:
  static constexpr Guid kIid{0x5B1C5E0A, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};
  static constexpr Guid kClassId{0x5B1C5E0B, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};
  static constexpr Guid kBrokenClassId{0x5B1C5E10, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};  // can't be created
  static constexpr Guid kCategory{0x5B1C5E11, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};

  // Adds the number and gives the sum. With a partner, the partner adds the number as well, and `sum` is the partner's.
  virtual HRESULT Add(std::int32_t number, ICounter* partner, std::int32_t* sum) = 0;
  virtual HRESULT CreateAnother(ICounter** counter) = 0;
  // Starts a thread in the library that waits for the event.
  virtual HRESULT StartThread(std::shared_ptr<Event> stop) = 0;
  // Posts a message from the library to the calling thread. The message increases `served`.
  virtual HRESULT Post(int* served) = 0;
  // Releases the last reference to this counter, sets `left`, and returns a moment later.
  virtual HRESULT Leave(ComPtr<ICounter>& last, Event& left) = 0;

 protected:
  ~ICounter() = default;
};

}  // namespace dtm
