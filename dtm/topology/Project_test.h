#pragma once

#include <gtest/gtest.h>
#include <string>

#include "dtm/DTMCoreImpl.h"
#include "foundation/errors/LogCapture.h"
#include "frame/FrameApplication.h"
#include "platform/System.h"
#include "platform/TestFolder.h"
#include "platform/com/ClassRegistry.h"
#include "platform/fdt/SilentObject.h"

namespace dtm {

// The parameters of a DTM for tests: its protocols are `fdt:BusCategory` elements.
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

// A DTM in a project of its frame, ready to communicate. Its neighbour has the system tag "V-1".
class Project : public testing::Test {
 protected:
  Project() {
    ClassRegistry::SetFile(folder_.Path() / "classes.txt");
    frame_->AddDtm(u"V-1", child_.Get());
    StartDtm();
  }

  void StartDtm() {
    dtm_ = CDTMCoreImpl::Create(GetModuleDirectory(&living_objects));
    dtm_->GetFrame().Connect(u"GD-1", frame_.Get());
    for (const auto state : {DtmState::kNewCreated, DtmState::kNewEnabled, DtmState::kRunning, DtmState::kConfigured,
                             DtmState::kCommunicationSet}) {
      dtm_->GetStatus().SetState(state);
    }
    frame_->TakeLines();
  }

  const Apartment::Scope apartment_;
  const TestFolder folder_;
  LogCapture log_;
  const ComPtr<FrameApplication> frame_ = MakeCom<FrameApplication>();
  const ComPtr<Child> child_ = MakeCom<Child>();
  std::shared_ptr<CDTMCoreImpl> dtm_;
};

}  // namespace dtm
