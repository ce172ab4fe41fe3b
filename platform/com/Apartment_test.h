#pragma once

#include "platform/com/Apartment.h"

namespace dtm {

// Another thread that is an apartment and serves until the test ends.
class TestApartment {
 public:
  TestApartment() { Wait::For(ready_, Clock::kForever); }
  ~TestApartment() { stop_.Set(); }

  Apartment* operator->() const { return apartment_.get(); }
  const std::shared_ptr<Apartment>& Get() const { return apartment_; }

 private:
  std::shared_ptr<Apartment> apartment_;
  Event ready_{Event::Reset::kManual};
  Event stop_{Event::Reset::kManual};
  Thread thread_{[this] {
    const Apartment::Scope scope;
    apartment_ = Apartment::Current()->shared_from_this();
    ready_.Set();
    Wait::For(stop_, Clock::kForever, Pump::kMessages);
  }};
};

}  // namespace dtm
