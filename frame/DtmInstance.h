#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/ControlContract.h"
#include "frame/FrameApplication.h"
#include "platform/fdt/FdtCommunication.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

using DataSet = std::vector<std::uint8_t>;

// Loads an FDT document without validation. Queries can use the prefixes of FDT's schemas.
XmlDocument Parse(std::u16string_view xml);

// The document with which a frame names a function of its DTM.
std::u16string MakeFunctionCall(std::int32_t function_id);
std::int32_t GetFunctionId(std::u16string_view function_call);

// The DTM's description of an online value of the detector, with the attributes "label", "value", "available" and more.
XmlDocument DescribeDetectorValue(const ComPtr<IDtm>& dtm, std::uint32_t parameter);
// Lets the DTM ask the detector for this value. Returns before the answer comes.
void RequestDetectorValue(const ComPtr<IDtm>& dtm, std::uint32_t parameter);
// The tag of the detector. Returns nothing before the detector has told it.
std::optional<std::u16string> GetDetectorTag(const ComPtr<IDtm>& dtm);
// The tag in the data set, which may differ from the detector's. The DTM's own tag follows both.
std::u16string GetDataSetTag(const ComPtr<IDtm>& dtm);

// The project's name for the detector and its DTM.
inline constexpr std::u16string_view kSystemTag = u"GD-1";

// Leads a DTM through its life, as a frame application does. Raises a ComError when the DTM refuses a step.
class DtmInstance {
 public:
  DtmInstance(ComPtr<IDtm> dtm, ComPtr<FrameApplication> frame) : dtm_(std::move(dtm)), frame_(std::move(frame)) {}

  // SetUp starts a new DTM with the first device type that it offers. Load starts a DTM with a stored data set. After
  // either, the DTM knows its user.
  void SetUp();
  void Load(const DataSet& stored);
  void Connect(IFdtCommunication* channel);
  // Returns the data set. Unless `is_kept` is false, the DTM counts it as saved.
  DataSet Save(bool is_kept = true);
  // Disconnect takes the channel from the DTM. End prepares the DTM for its release. Both wait until the DTM has told
  // that it is ready.
  void Disconnect();
  void End();

  // The document with which the DTM tells its tag, its address and more.
  std::u16string GetParameters();
  // Changes the tag and the address in that document, and gives the document to the DTM. Returns false when the DTM
  // refuses.
  bool SetParameters(std::u16string_view tag, std::u16string_view address);

 private:
  void Introduce();
  void Configure();
  void Prepare(HRESULT (IDtm::*prepare)(VARIANT_BOOL*), std::string_view event);

  const ComPtr<IDtm> dtm_;
  const ComPtr<FrameApplication> frame_;
};

}  // namespace dtm
