/*
 * Drives a DTM through the COM interfaces that a frame application calls, and trades FDT's XML
 * documents with it. An instance begins with SetUp or Load, may then Connect and Disconnect
 * several times, and finishes with End. A failed HRESULT raises an error through Check, and a
 * refused life step raises one through Demand. Disconnect and End also depend on the shared
 * FrameApplication, which notes the DTM's events as lines that Prepare can wait for. The free
 * functions read parameter descriptions through IParameterAccess and need just the DTM itself.
 */
#include "frame/DtmInstance.h"

#include "DtmSpecific/ParameterIds.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/text/Conversions.h"
#include "platform/Text.h"
#include "platform/com/ComError.h"
#include "platform/com/Stream.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

// Passed to IParameterAccess to choose the source of a value: 1 reads the data set, 2 the
// detector.
constexpr std::int32_t kOfflineValues = 1;
constexpr std::int32_t kOnlineValues = 2;

// Raises a ComError when the call fails, and also when it succeeds but the DTM does not accept. Its user reads the
// reason.
template <typename Call>
void Demand(std::u16string_view reason, Call call) {
  VARIANT_BOOL accepted = VARIANT_FALSE;
  Check(call(&accepted));
  if (accepted != VARIANT_TRUE) throw ComError(E_FAIL, {.description = std::u16string(reason)});
}

// The call also reports a type, which is dropped here because the XML carries what the callers
// need.
XmlDocument Describe(const ComPtr<IDtm>& dtm, std::int32_t values, std::uint32_t parameter) {
  std::int32_t type = 0;
  Bstr description;
  Check(dtm.As<IParameterAccess>()->GetParameterDescription(values, parameter, &type, description.Out()));
  return Parse(description.View());
}

}  // namespace

XmlDocument Parse(std::u16string_view xml) {
  return GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes);
}

// Both namespaces are declared because the attribute is a qualified one. For 7 the document holds
// func:functionId='7', which GetFunctionId turns back into 7.
std::u16string MakeFunctionCall(std::int32_t function_id) {
  return u"<FDT xmlns='x-schema:DTMFunctionCallSchema.xml' xmlns:func='x-schema:DTMFunctionsSchema.xml'>"
         u"<FDTFunctionCall func:functionId='" +
         CConversions::ToString(function_id) + u"'/></FDT>";
}

// Finds the attribute at any depth. The query can say "func" because Parse registers FDT's
// prefixes, whatever prefix the document itself uses.
std::int32_t GetFunctionId(std::u16string_view function_call) {
  return CConversions::ToLong(Parse(function_call).Select(u"//@func:functionId").Text(), 10);
}

XmlDocument DescribeDetectorValue(const ComPtr<IDtm>& dtm, std::uint32_t parameter) {
  return Describe(dtm, kOnlineValues, parameter);
}

void RequestDetectorValue(const ComPtr<IDtm>& dtm, std::uint32_t parameter) {
  VARIANT_BOOL queued = VARIANT_FALSE;
  Check(dtm.As<IParameterAccess>()->ReadParameterFromDevice(kOnlineValues, Bstr(u"Plant").Get(), parameter,
                                                            VARIANT_FALSE, &queued));
}

std::optional<std::u16string> GetDetectorTag(const ComPtr<IDtm>& dtm) {
  const auto tag = DescribeDetectorValue(dtm, ids::tag).Root();
  // An absent "available" attribute counts as available. So nothing is returned just for an
  // explicit "0", while an available tag without a value becomes an empty string.
  if (tag.Attribute(u"available") == u"0") return std::nullopt;
  return tag.Attribute(u"value").value_or(u"");
}

std::u16string GetDataSetTag(const ComPtr<IDtm>& dtm) {
  return Describe(dtm, kOfflineValues, ids::tag).Root().Attribute(u"value").value_or(u"");
}

// The order matters: the DTM gets an empty data set, meets its frame, and is then asked which
// device types it offers. One of these goes back to it as XML before the user is set.
void DtmInstance::SetUp() {
  Check(dtm_.As<IPersistStreamInit>()->InitNew());
  Introduce();
  Bstr information;
  Check(dtm_.As<IDtmInformation>()->GetInformation(information.Out()));
  const Bstr device_type(Parse(information.View()).Select(u"//fdt:DtmDeviceType").Xml());
  Demand(u"The DTM does not take its device type",
         [&](auto* accepted) { return dtm_->InitNew(device_type.Get(), accepted); });
  Configure();
}

// The stored data set takes the place of the empty one and of the device type, so neither InitNew
// is called here.
void DtmInstance::Load(const DataSet& stored) {
  Check(dtm_.As<IPersistStreamInit>()->Load(CreateMemoryStream(stored).Get()));
  Introduce();
  Configure();
}

void DtmInstance::Introduce() {
  Demand(u"The DTM does not work with this frame application",
         [&](auto* accepted) { return dtm_->Environment(Bstr(kSystemTag).Get(), frame_.Get(), accepted); });
}

void DtmInstance::Configure() {
  const Bstr user(
      u"<FDT xmlns='x-schema:FDTUserInformationSchema.xml'><FDTUserInformation userLevel='maintenance'/></FDT>");
  Demand(u"The DTM does not take its user", [&](auto* accepted) { return dtm_->Config(user.Get(), accepted); });
}

void DtmInstance::Connect(IFdtCommunication* channel) {
  Demand(u"The DTM does not take the channel to the detector",
         [&](auto* accepted) { return dtm_->SetCommunication(channel, accepted); });
}

// The stream grows as the DTM writes, so its size is known just afterwards. Seeking to the end
// yields the size, and seeking back to the start is needed because reading would otherwise begin
// behind the last byte.
DataSet DtmInstance::Save(bool is_kept) {
  const auto stream = CreateMemoryStream();
  Check(dtm_.As<IPersistStreamInit>()->Save(stream.Get(), is_kept));
  std::uint64_t size = 0;
  Check(stream->Seek(0, SeekOrigin::kEnd, &size));
  Check(stream->Seek(0, SeekOrigin::kStart, nullptr));
  DataSet bytes(size);
  std::uint32_t read = 0;
  Check(ReadFully(*stream, bytes.data(), static_cast<std::uint32_t>(size), &read));
  return bytes;
}

// The DTM must first report that it has finished with the channel. Asking for the release earlier
// could meet work that still uses it.
void DtmInstance::Disconnect() {
  Prepare(&IDtm::PrepareToReleaseCommunication, "OnPreparedToReleaseCommunication");
  Demand(u"The DTM keeps the channel to the detector",
         [&](auto* accepted) { return dtm_->ReleaseCommunication(accepted); });
}

void DtmInstance::End() { Prepare(&IDtm::PrepareToRelease, "OnPreparedToRelease"); }

// The line has the form in which FrameApplication notes an event, such as "OnPreparedToRelease
// GD-1". It is forgotten before the request because WaitFor leaves lines in place: on a second
// Disconnect, the line of the first would end the wait at once. Forgetting it after the request
// could erase an event that the DTM sends during the call.
void DtmInstance::Prepare(HRESULT (IDtm::*prepare)(VARIANT_BOOL*), std::string_view event) {
  const auto line = std::string(event) + " " + ToUtf8(kSystemTag);
  frame_->Forget(line);
  Demand(u"The DTM does not end its work", [&](auto* accepted) { return (*dtm_.Get().*prepare)(accepted); });
  frame_->WaitFor(line);
}

std::u16string DtmInstance::GetParameters() {
  Bstr parameters;
  Check(dtm_.As<IDtmParameter>()->GetParameters(nullptr, parameters.Out()));
  return std::u16string(parameters.View());
}

// Edits the DTM's current document rather than building a new one, so that everything except the
// tag and the address goes back as it came. A refusal is returned as false, but a failed call
// still raises an error.
bool DtmInstance::SetParameters(std::u16string_view tag, std::u16string_view address) {
  const auto document = Parse(GetParameters());
  document.Select(u"//dtmPara:DtmDevice").SetAttribute(u"fdt:tag", tag);
  document.Select(u"//dtmPara:SlaveAddress").SetAttribute(u"slaveAddress", address);
  VARIANT_BOOL accepted = VARIANT_FALSE;
  Check(dtm_.As<IDtmParameter>()->SetParameters(nullptr, Bstr(document.Xml()).Get(), &accepted));
  return accepted == VARIANT_TRUE;
}

}  // namespace dtm
