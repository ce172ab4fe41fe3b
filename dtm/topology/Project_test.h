#pragma once

#include "dtm/Dtm_test.h"
#include "platform/fdt/SilentObject_test.h"

namespace dtm {

// The parameter document of a DTM for tests. `protocols` are `fdt:BusCategory` elements.
inline std::u16string WriteChild(std::u16string_view protocols) {
  return std::u16string(
             u"<FDT xmlns='x-schema:DTMParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
             u"<fdt:DtmDeviceType><fdt:VersionInformation name='Valve'/><fdt:BusCategories>")
      .append(protocols)
      .append(
          u"</fdt:BusCategories></fdt:DtmDeviceType><DtmDevice fdt:tag='V 1'><BusInformation>"
          u"<SlaveAddress slaveAddress='3'/></BusInformation></DtmDevice></FDT>");
}

// Another DTM of the project, which has parameters and nothing else.
class ChildBase : public Silent<IDtm, IDtmParameter> {
 public:
  HRESULT GetParameters(BSTR path, BSTR* document) override {
    EXPECT_EQ(ViewText(path), u"FDT");
    *document = AllocateText(parameters);
    return S_OK;
  }
  HRESULT SetParameters(BSTR path, BSTR document, VARIANT_BOOL* accepted) override {
    EXPECT_EQ(ViewText(path), u"FDT");
    if (keeps) parameters = ViewText(document);
    *accepted = accepts;
    return S_OK;
  }

  std::u16string parameters;
  VARIANT_BOOL accepts = VARIANT_TRUE;
  bool keeps = true;
};
using Child = Implementation<IDtm, ChildBase>;

// A DTM in a project of its frame, ready to communicate. Another DTM of the project has the system tag "V-1".
class Project : public DtmTest {
 protected:
  Project() {
    frame_->AddDtm(u"V-1", child_.Get());
    SetUpDtm();
  }

  void SetUpDtm() {
    DtmInstance(dtm_, frame_).SetUp();
    Core().GetStatus().SetState(DtmState::kCommunicationSet);
    frame_->TakeLines();
    log_.Take();
  }

  const ComPtr<Child> child_ = MakeCom<Child>();
};

}  // namespace dtm
