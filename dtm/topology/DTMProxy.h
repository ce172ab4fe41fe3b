#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "dtm/documents/DTMParameterDocument.h"
#include "dtm/toframe/Frame.h"

namespace dtm {

// Another DTM of the project, for one piece of work on one thread. The frame hands out the DTM when it is first needed,
// and gets it back when the proxy ends.
class CDTMProxy {
 public:
  CDTMProxy(CFrame& frame, std::u16string_view system_tag) : frame_(frame), system_tag_(system_tag) {}
  CDTMProxy(const CDTMProxy&) = delete;
  CDTMProxy& operator=(const CDTMProxy&) = delete;

  const std::u16string& GetSystemTag() const { return system_tag_; }

  // This operation and the following ones raise kErrorDtmNotFound when the frame does not know the DTM.
  ComPtr<IDtm> LoadDTM();  // for work that the other operations do not cover
  // This operation and the following ones also raise kErrorInterfaceNotSupported for a DTM that shares no parameters.
  // GetParameters raises kErrorInvalidXml when the DTM gives no valid document.
  CDTMParameterDocument GetParameters();
  // Raises kErrorParameterDocumentRefused when the DTM refuses the document.
  void SetParameters(const CDTMParameterDocument& parameters);
  // Changes the DTM's place on its bus, and nothing else. Raises kErrorParameterDocumentRefused when the DTM refuses
  // the document, and when it does not show the new place afterwards.
  void SetBusInformation(const CBusInformation& information);

 private:
  ComPtr<IDtmParameter> GetParameterAccess();

  CFrame& frame_;
  const std::u16string system_tag_;
  std::shared_ptr<IDtm> dtm_;
};

}  // namespace dtm
