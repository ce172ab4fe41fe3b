#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "dtm/documents/DTMParameterDocument.h"
#include "dtm/toframe/Frame.h"

namespace dtm {

// Another DTM of the project, for one piece of work on one thread. The frame hands it out when it is first needed, and
// gets it back with the end of this object.
class CDTMProxy {
 public:
  CDTMProxy(CFrame& frame, std::u16string_view system_tag) : frame_(frame), system_tag_(system_tag) {}
  CDTMProxy(const CDTMProxy&) = delete;
  CDTMProxy& operator=(const CDTMProxy&) = delete;

  const std::u16string& GetSystemTag() const { return system_tag_; }

  // All that follow raise error 539 when the frame does not know the DTM.
  ComPtr<IDtm> LoadDTM();  // for what the others do not reach
  // These also raise error 540 for a DTM that shares no parameters. Raises error 526 for what is no document.
  CDTMParameterDocument GetParameters();
  // Raises error 541 when the DTM refuses the document.
  void SetParameters(const CDTMParameterDocument& parameters);
  // Changes the DTM's place on its bus, and nothing else. Raises error 541 also when the DTM does not show the new one
  // afterwards.
  void SetBusInformation(const CBusInformation& information);

 private:
  ComPtr<IDtmParameter> GetParameterAccess();

  CFrame& frame_;
  const std::u16string system_tag_;
  std::shared_ptr<IDtm> dtm_;
};

}  // namespace dtm
