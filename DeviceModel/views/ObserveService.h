#pragma once

#include "DeviceModel/parameters/Parameters.h"

namespace dtm {

// The parameters that an outside control watches. Safe to use from any thread.
class CObserveService {
 public:
  // Without a manager, nobody is told of changes.
  CObserveService(const CParameters& parameters, IUIManager* ui_manager)
      : parameters_(parameters), ui_manager_(ui_manager) {}

  // Every change of the list is told to all controls.
  void AddObservedParameter(ParameterId id);
  void RemoveObservedParameter(ParameterId id);
  // The observed parameters that the device has, as a document, in the order in which they were added. Empty after an
  // error.
  std::u16string GetObserveUIParams() const;

 private:
  void Announce() const;

  const CParameters& parameters_;
  IUIManager* const ui_manager_;
  mutable std::mutex mutex_;  // guards the rest
  std::vector<ParameterId> observed_;
};

}  // namespace dtm
