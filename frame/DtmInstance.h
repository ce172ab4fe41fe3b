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

// A document of FDT.
XmlDocument Parse(std::u16string_view xml);

// The document with which a frame names a function of its DTM.
std::u16string MakeFunctionCall(std::int32_t function_id);
std::int32_t GetFunctionId(std::u16string_view function_call);

// What the DTM tells of a value of the detector: "label", "value", whether it is "available", and more.
XmlDocument DescribeDetectorValue(const ComPtr<IDtm>& dtm, std::uint32_t parameter);
// Lets it ask the detector for that value, which comes later.
void RequestDetectorValue(const ComPtr<IDtm>& dtm, std::uint32_t parameter);
// Which the data set may not have. None before the detector has told it.
std::optional<std::u16string> GetDetectorTag(const ComPtr<IDtm>& dtm);

// A DTM as a frame application leads it through its life. The frame knows it as GD-1. A step that the DTM refuses
// raises a ComError.
class DtmInstance {
 public:
  DtmInstance(ComPtr<IDtm> dtm, ComPtr<FrameApplication> frame) : dtm_(std::move(dtm)), frame_(std::move(frame)) {}

  // Both end with a DTM that knows its user: a new one, of the first device type that it tells, or a stored one.
  void SetUp();
  void Load(const DataSet& stored);
  void Connect(IFdtCommunication* channel);
  // The DTM takes its data set for saved unless told otherwise.
  DataSet Save(bool is_kept = true);
  // Both return when the DTM has told that it is ready: to live without its channel, and to go.
  void Disconnect();
  void End();

  // The document with which the DTM tells its tag, its address and more.
  std::u16string GetParameters();
  // Changes both in that document and gives it back; false when the DTM refuses.
  bool SetParameters(std::u16string_view tag, std::u16string_view address);

 private:
  void Introduce();
  void Configure();
  void Prepare(HRESULT (IDtm::*prepare)(VARIANT_BOOL*), std::string_view event);

  const ComPtr<IDtm> dtm_;
  const ComPtr<FrameApplication> frame_;
};

}  // namespace dtm
