#pragma once

#include "DeviceModel/parameters/Parameters.h"

namespace dtm {

// The parameters that an outside control watches. Safe to use from any thread.
class CObserveService {
 public:
  // Without a `ui_manager`, nobody is told of changes.
  CObserveService(const CParameters& parameters, IUIManager* ui_manager)
      : parameters_(parameters), ui_manager_(ui_manager) {}

  // Tell all controls when the list of observed parameters changes.
  void AddObservedParameter(ParameterId id);
  void RemoveObservedParameter(ParameterId id);
  // A document with the observed parameters that the device has, in the order in which they were added. Empty after an
  // error.
  std::u16string GetObserveUIParams() const;

 private:
  void Announce() const;

  const CParameters& parameters_;
  IUIManager* const ui_manager_;
  mutable std::mutex mutex_;  // guards observed_
  std::vector<ParameterId> observed_;
};

}  // namespace dtm
