/*
 * Implements a channel of a DTM as one COM object, which the DTM sets up through
 * IChannelConfiguration and the frame uses through the IFdt interfaces. Most entry points pass a
 * lambda to Do or Answer, together with the condition for the call, and the lambda works on the
 * DTM's core. The tag, the protection and the frame application's tag are kept in the data set
 * under keys that contain the channel's id, so the id comes first; documents get the current
 * values when they are handed out. Communication and topology requests go on to the handlers in
 * ChannelSetup, either of which may be missing.
 */
#include "dtm/topology/Channel.h"

#include <algorithm>

#include "dtm/EntryPoints.h"
#include "dtm/documents/DeviceType.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/Logger.h"
#include "foundation/text/Conversions.h"
#include "foundation/text/StringUtilities.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

// The starting point for parameters_, and the answer for a protocol that the channel doesn't
// support. Complete replaces the id. CHANNEL_TAG remains visible as the tag until the data set
// holds one or other parameters are set.
constexpr std::u16string_view kNewParameters =
    u"<FDT xmlns='x-schema:FDTBasicChannelParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
    u"<FDTChannelType><fdt:VersionInformation name=''/></FDTChannelType>"
    u"<FDTBasicChannel fdt:tag='CHANNEL_TAG' fdt:id='CHANNEL_ID'/></FDT>";
constexpr std::u16string_view kNoProtocols =
    u"<FDT xmlns='x-schema:DTMProtocolsSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
    u"<fdt:BusCategories/></FDT>";
constexpr std::u16string_view kFailSafeData =
    u"<?xml version='1.0'?><FDT xmlns='x-schema:FDTFailSafeDataSchema.xml' "
    u"xmlns:fdt='x-schema:FDTDataTypesSchema.xml'/>";
// The star stands for any element below FDT, so the path also fits documents that name the
// channel's element differently.
constexpr std::u16string_view kId = u"/FDT/*/@fdt:id";

XmlDocument Load(std::u16string_view xml) {
  // The prefixes are needed for paths such as kId, which use "fdt:".
  return GetXMLLoader().LoadFromString(xml, Validation::kNone, kFdtPrefixes);
}

// A parameter of the channel that the data set keeps.
struct Property {
  // Becomes part of the key in the data set; after a change, values stored under the old name
  // would no longer be found.
  std::u16string_view name;
  std::u16string_view path;  // of the property in the channel's document
};
constexpr Property kTag{u"tag", u"/FDT/*/@fdt:tag"};
constexpr Property kProtection{u"protectedByChannelAssignment", u"/FDT/*/@protectedByChannelAssignment"};
// Unlike the two above, this attribute is looked for at any depth.
constexpr Property kFrameApplicationTag{u"frameApplicationTag", u"//@frameApplicationTag"};

class CChannel : public CEntryPoints<IChannelConfiguration, IFdtChannel, IFdtCommunication, IFdtChannelSubTopology,
                                     IFdtChannelSubTopology2, IFdtChannelScan, IFdtFunctionBlockData> {
 public:
  // The weak pointer keeps a channel that somebody still holds from keeping the whole DTM alive.
  CChannel(std::weak_ptr<CDTMCoreImpl> dtm, ChannelSetup setup)
      : dtm_(std::move(dtm)),
        setup_(std::move(setup)),
        parameters_(Load(kNewParameters)),
        protocols_(Load(kNoProtocols)) {}

  HRESULT SetParameterXML(BSTR parameters) override {
    // The keys of the properties contain the id. Without one, the tag would be stored under
    // "ChannelProperty::::tag", which belongs to no channel.
    if (id_.empty()) return ToHRESULT(kErrorNotInitialized);
    VARIANT_BOOL is_protected = VARIANT_FALSE;
    IsChannelProtected(&is_protected);
    if (is_protected) return ToHRESULT(kErrorChannelProtected);
    return Do(
        HERE, {},
        [&](CDTMCoreImpl& dtm) {
          auto document = LoadParameters(parameters, Validation::kNone);
          // Storing comes before the assignment: if it raises, parameters_ still holds the former
          // document.
          KeepProperties(dtm, document);
          parameters_ = std::move(document);
        },
        ToHRESULT(kErrorInvalidXml));
  }

  HRESULT GetParameterXML(BSTR* parameters) override {
    // Answers an early caller with an empty text as well as the error. A null pointer is left to
    // Answer below.
    if (parameters && id_.empty()) {
      *parameters = AllocateText({});
      return ToHRESULT(kErrorNotInitialized);
    }
    return Answer(HERE, {}, parameters, [&](CDTMCoreImpl& dtm) { return Complete(dtm, parameters_); });
  }

  HRESULT IsChannelProtected(VARIANT_BOOL* is_protected) override {
    return Answer(HERE, {}, is_protected, [&](CDTMCoreImpl& dtm) {
      // Only a channel with a process value can be protected; for others the property isn't even
      // read.
      return HasProcessValue() && CConversions::ToBool(GetProperty(dtm, kProtection));
    });
  }

  HRESULT GetChannelModes(std::int32_t* modes) override {
    return Answer(HERE, {}, modes, [&](auto&) { return std::int32_t{setup_.modes}; });
  }

  HRESULT GetChannelId(BSTR* id) override {
    return Answer(HERE, {}, id, [&](auto&) { return id_; });
  }

  // The first id enters the channel into the collection, and the same id again changes nothing. A
  // different one is only logged: after "A", a call with "B" leaves "A" in place and raises no
  // error.
  HRESULT SetChannelId(BSTR id) override {
    return Do(HERE, {}, [&](CDTMCoreImpl& dtm) {
      if (ViewText(id) == id_) return;
      if (id_.empty()) return EnterCollection(dtm, ViewText(id));
      GetLogger().Log(kLogWarning, dtm.GetTag().GetValue(), HERE, u"Channel ID ignored. Already set!", ViewText(id));
    });
  }

  HRESULT GetChannelTag(BSTR* tag) override {
    return Answer(HERE, {}, tag, [&](CDTMCoreImpl& dtm) { return GetProperty(dtm, kTag); });
  }

  HRESULT SetChannelTag(BSTR tag) override {
    return Do(HERE, {}, [&](CDTMCoreImpl& dtm) { SetProperty(dtm, kTag, ViewText(tag)); });
  }

  HRESULT GetSupportedProtocolsXML(BSTR* protocols) override {
    const HRESULT result = Answer(HERE, {}, protocols, [&](auto&) { return WriteProtocols(); });
    // WriteProtocols gives an empty text when no protocol has been added, which counts as an error
    // for this caller. The result is tested first, so the pointer is read only after Answer has
    // succeeded.
    return Succeeded(result) && ViewText(*protocols).empty() ? ToHRESULT(kErrorNotInitialized) : result;
  }

  HRESULT AddSupportedProtocol(BSTR protocol, BSTR name) override {
    return Do(HERE, {}, [&](auto&) {
      auto category = protocols_.Select(u"//fdt:BusCategories").AddElement(u"fdt:BusCategory");
      // This attribute is what IsSupported compares; the name below is only written into the
      // document.
      category.SetAttribute(u"busCategory", ViewText(protocol));
      category.SetAttribute(u"busCategoryName", ViewText(name));
      category.AddElement(u"fdt:CommunicationTypeEntry").SetAttribute(u"communicationType", u"supported");
    });
  }

  HRESULT NotSupported1(BSTR, BSTR, BSTR, BSTR, BSTR) override { return E_NOTIMPL; }
  HRESULT NotSupported2(BSTR, BSTR) override { return E_NOTIMPL; }

  HRESULT GetChannelPath(BSTR* path) override {
    return Answer(HERE, DtmCondition::kFdtChannel, path, [&](CDTMCoreImpl& dtm) {
      const auto system_tag = dtm.GetFrame().GetSystemTag();
      // Adds the separator only where it is missing: "GD-1" and "GD-1/" both give "GD-1/CH1" for
      // the id "CH1".
      return system_tag + (system_tag.ends_with(u'/') ? u"" : u"/") + id_;
    });
  }

  HRESULT GetChannelParameters(BSTR, BSTR protocol, BSTR* parameters) override {
    return Answer(HERE, DtmCondition::kFdtChannel, parameters, [&](CDTMCoreImpl& dtm) {
      if (setup_.topology) {
        // The topology handler comes first. When it has no answer for this protocol, the channel's
        // own document is used.
        if (auto answer = setup_.topology->GetChannelParameters(ViewText(protocol))) return *answer;
      }
      if (IsSupported(ViewText(protocol))) return Complete(dtm, parameters_);
      GetLogger().Log(kLogWarning, dtm.GetTag().GetValue(), HERE,
                      u"Protocol is not supported. Did you forget to call AddSupportedProtocol()?", ViewText(protocol));
      // An unknown protocol still gets an answer: a new basic document with this channel's id and
      // properties, but without the rest of its parameters.
      return Complete(dtm, Load(kNewParameters));
    });
  }

  HRESULT SetChannelParameters(BSTR, BSTR protocol, BSTR parameters, VARIANT_BOOL* accepted) override {
    return Answer(HERE, {}, accepted, [&](CDTMCoreImpl& dtm) {
      try {
        // Checked inside the try block instead of by Answer, so that the user also hears of a
        // refusal caused by the state. The error is then raised again, because the caller needs it
        // too.
        dtm.GetStatus().VerifyCondition(DtmCondition::kFdtChannel);
        TakeParameters(dtm, protocol, parameters);
        return true;
      } catch (...) {
        dtm.GetFrame().SignalError(CBaseException(HERE, kErrorChannelParametersRefused).GetErrorText());
        throw;
      }
    });
  }

  HRESULT ValidateAddChild(BSTR system_tag, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kValidateAddChild, accepted, [&](CDTMCoreImpl& dtm) {
      CDTMProxy child(dtm.GetFrame(), ViewText(system_tag));
      const CDeviceType type(child.GetParameters().GetXML());
      const auto is_required = [&](const XmlNode& protocol) { return type.RequiresProtocol(protocol.Text()); };
      // One protocol in common is enough. If there is none, the answer is an error and not just a
      // no; a channel without protocols therefore refuses each child this way.
      if (std::ranges::none_of(GetProtocols(), is_required)) throw CBaseException(HERE, kErrorProtocolNotSupported);
      // Without a topology handler, no child is accepted, even if the protocols match.
      return setup_.topology && setup_.topology->ValidateChild(child, true);
    });
  }

  HRESULT ValidateRemoveChild(BSTR system_tag, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kValidateRemoveChild, accepted, [&](CDTMCoreImpl& dtm) {
      CDTMProxy child(dtm.GetFrame(), ViewText(system_tag));
      // The protocols play no part in a removal; only the topology handler decides.
      return setup_.topology && setup_.topology->ValidateChild(child, false);
    });
  }

  HRESULT OnAddChild(BSTR system_tag) override {
    return Do(HERE, DtmCondition::kAddChild, [&](CDTMCoreImpl& dtm) {
      CDTMProxy child(dtm.GetFrame(), ViewText(system_tag));
      // The flag tells the handler whether the child came or went: true here, false in
      // OnRemoveChild. Without a handler the call succeeds and does nothing.
      if (setup_.topology) setup_.topology->OnChildChanged(child, true);
    });
  }

  HRESULT OnRemoveChild(BSTR system_tag) override {
    return Do(HERE, DtmCondition::kRemoveChild, [&](CDTMCoreImpl& dtm) {
      CDTMProxy child(dtm.GetFrame(), ViewText(system_tag));
      if (setup_.topology) setup_.topology->OnChildChanged(child, false);
    });
  }

  HRESULT SetChildrenAddresses(BSTR devices, BSTR* addressed_devices) override {
    return Answer(HERE, DtmCondition::kSetChildrenAddresses, addressed_devices, [&](auto&) {
      if (!setup_.topology) throw CBaseException(HERE, kErrorNotInitialized);
      const auto list = GetXMLLoader().LoadFromString(ViewText(devices), Validation::kSchemas, kFdtPrefixes);
      // The handler gets the device nodes of the list itself, so what it writes into them appears
      // in the document returned below. The path accepts the elements both with and without the
      // devList prefix.
      setup_.topology->SetChildrenAddresses(
          list.SelectAll(u"/FDT/DeviceList/Device|/devList:FDT/devList:DeviceList/devList:Device"));
      // Checks the list a second time, now with the handler's changes, so that the frame doesn't
      // get an invalid document.
      GetXMLLoader().Validate(FormatLocation(HERE), list);
      return list.XmlWithDeclaration();
    });
  }

  HRESULT Abort(BSTR request) override {
    return Do(HERE, DtmCondition::kAbort, [&](auto&) { GetCommunication().Abort(ViewText(request)); });
  }

  HRESULT ConnectRequest(IFdtCommunicationEvents* events, BSTR invoke_id, BSTR protocol, BSTR request,
                         VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kConnectRequest, accepted, [&](auto&) {
      // Fetched before the protocol is checked: a channel without a handler reports
      // kErrorNotInitialized, whatever the protocol.
      auto& communication = GetCommunication();
      CheckProtocol(protocol);
      return communication.ConnectRequest(events, ViewText(invoke_id), ViewText(protocol), ViewText(request));
    });
  }

  HRESULT DisconnectRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kDisconnectRequest, accepted,
                  [&](auto&) { return GetCommunication().DisconnectRequest(ViewText(invoke_id), ViewText(request)); });
  }

  HRESULT TransactionRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kTransactionRequest, accepted,
                  [&](auto&) { return GetCommunication().TransactionRequest(ViewText(invoke_id), ViewText(request)); });
  }

  HRESULT GetSupportedProtocols(BSTR* protocols) override {
    // Unlike GetSupportedProtocolsXML, this passes on the empty text of a channel without
    // protocols and doesn't make it an error.
    return Answer(HERE, DtmCondition::kGetSupportedProtocols, protocols, [&](auto&) { return WriteProtocols(); });
  }

  HRESULT SequenceBegin(BSTR request, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kSequenceBegin, accepted,
                  [&](auto&) { return GetCommunication().SequenceBegin(ViewText(request)); });
  }

  HRESULT SequenceStart(BSTR request, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kSequenceStart, accepted,
                  [&](auto&) { return GetCommunication().SequenceStart(ViewText(request)); });
  }

  HRESULT SequenceEnd(BSTR request, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kSequenceEnd, accepted,
                  [&](auto&) { return GetCommunication().SequenceEnd(ViewText(request)); });
  }

  HRESULT ScanRequest(BSTR invoke_id, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kScanRequest, accepted,
                  [&](auto&) { return GetCommunication().SubTopologyScanRequest(ViewText(invoke_id)); });
  }

  HRESULT ScanRequest(BSTR invoke_id, BSTR request, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kChannelScanRequest, accepted,
                  [&](auto&) { return GetCommunication().ChannelScanRequest(ViewText(invoke_id), ViewText(request)); });
  }

  HRESULT CancelAction(BSTR invoke_id, VARIANT_BOOL* accepted) override {
    return Answer(HERE, DtmCondition::kChannelScanCancel, accepted,
                  [&](auto&) { return GetCommunication().CancelAction(ViewText(invoke_id)); });
  }

  HRESULT HasFailSafeData(BSTR, VARIANT_BOOL* has_data) override {
    // The answer is no for any block. GetFailSafeData still returns a document, one with nothing
    // in its root element.
    return Answer(HERE, DtmCondition::kFunctionBlockData, has_data, [](auto&) { return false; });
  }

  HRESULT GetFailSafeData(BSTR, BSTR* data) override {
    return Answer(HERE, DtmCondition::kFunctionBlockData, data, [](auto&) { return kFailSafeData; });
  }

  // Raises kErrorInvalidArgument for the id of another channel.
  void EnterCollection(CDTMCoreImpl& dtm, std::u16string_view id) {
    const auto channels = dtm.GetChannels().As<IChannelDictionary>();
    // The cast picks one of the many interfaces, each of which has its own IUnknown. If the DTM
    // has no such dictionary, the channel takes the id without being entered anywhere.
    if (channels && Failed(channels->Add(Bstr(id).Get(), static_cast<IChannelConfiguration*>(this)))) {
      throw CBaseException(HERE, kErrorInvalidArgument, std::u16string(id));
    }
    // Set only after the collection has accepted it, so a refused channel has no id and can be
    // given another.
    id_ = id;
  }

 protected:
  // A DTM that has ended may still be busy on other threads, but has no channels any more.
  std::shared_ptr<CDTMCoreImpl> GetCore() const override {
    auto dtm = dtm_.lock();
    return dtm && dtm->GetChannels() ? dtm : nullptr;
  }

  void* FindInterface(const Guid& iid) override {
    // Callers find out what a channel can do by asking for its interfaces, so those that don't fit
    // its modes are denied. A channel with only kModuleSlot gives IFdtCommunication but no
    // IFdtChannelScan; one with only kProcessValue gives neither. Interfaces not named here need
    // no mode, and 0 stands for that.
    std::uint8_t needed_modes = 0;  // one of these modes is enough
    if (iid == IFdtCommunication::kIid || iid == IFdtFunctionBlockData::kIid) {
      needed_modes = kCommunicationChannel | kModuleSlot;
    } else if (iid == IFdtChannelSubTopology::kIid || iid == IFdtChannelSubTopology2::kIid ||
               iid == IFdtChannelScan::kIid) {
      needed_modes = kCommunicationChannel;
    }
    return needed_modes == 0 || (setup_.modes & needed_modes) ? CEntryPoints::FindInterface(iid) : nullptr;
  }

 private:
  bool HasProcessValue() const { return setup_.modes & kProcessValue; }

  std::u16string GetKey(const Property& property) const {
    // The tag of the channel "CH1" has the key "ChannelProperty::CH1::tag".
    return u"ChannelProperty::" + id_ + u"::" + std::u16string(property.name);
  }

  // Returns the property from the data set. As long as the data set lacks it, the channel's own document gives it.
  std::u16string GetProperty(CDTMCoreImpl& dtm, const Property& property) const {
    const auto stored = dtm.GetPersistenceManager().GetItem(GetKey(property)).text;
    // A stored empty text counts as a value and hides the one in the document.
    return stored ? *stored : CXMLUtilities::GetNodeValue(parameters_, property.path);
  }

  void SetProperty(CDTMCoreImpl& dtm, const Property& property, std::u16string_view value) const {
    dtm.GetPersistenceManager().SetItem(GetKey(property), Variant::Of(std::u16string(value)));
  }

  // Raises an error for a document whose properties can't be kept.
  XmlDocument LoadParameters(BSTR parameters, Validation validation) const {
    auto document = GetXMLLoader().LoadFromString(ViewText(parameters), validation, kFdtPrefixes);
    const auto tag = CXMLUtilities::GetNodeValue(document, kTag.path);
    if (tag.find(u'/') != tag.npos) throw CBaseException(HERE, kErrorInvalidTag, tag);  // '/' separates names in paths
    // Called only for the error it raises on text that is no truth value; the result isn't used.
    // This way a bad document is refused before KeepProperties has written any of its properties.
    if (HasProcessValue()) CConversions::ToBool(CXMLUtilities::GetNodeValue(document, kProtection.path));
    return document;
  }

  void KeepProperties(CDTMCoreImpl& dtm, const XmlDocument& parameters) const {
    const auto read = [&](const Property& property) { return CXMLUtilities::GetNodeValue(parameters, property.path); };
    SetProperty(dtm, kTag, read(kTag));
    if (!HasProcessValue()) return;
    // Converting there and back stores each spelling of a truth value in the one form that
    // ToString writes.
    SetProperty(dtm, kProtection, CConversions::ToString(CConversions::ToBool(read(kProtection))));
    // A document without this tag leaves the stored one alone, whereas the channel's tag above is
    // stored even when it is empty.
    if (const auto tag = read(kFrameApplicationTag); !tag.empty()) SetProperty(dtm, kFrameApplicationTag, tag);
  }

  // Returns the document with the channel's id and properties filled in.
  std::u16string Complete(CDTMCoreImpl& dtm, const XmlDocument& parameters) const {
    const auto set = [&](std::u16string_view path, std::u16string_view value) {
      // Changes the nodes of the given document, so parameters_ itself is updated too. Attributes
      // that the document lacks are skipped, not added: a new document comes out without
      // protectedByChannelAssignment.
      if (auto node = parameters.Select(path)) node.SetText(value);
    };
    set(kId, id_);
    for (const auto& property : {kTag, kProtection, kFrameApplicationTag}) {
      set(property.path, GetProperty(dtm, property));
    }
    return parameters.XmlWithDeclaration();
  }

  // Also changes a protected channel: this is how a frame lifts the protection.
  void TakeParameters(CDTMCoreImpl& dtm, BSTR protocol, BSTR parameters) {
    // Held until the end of the method, so that the checks, the changes and their publication
    // happen under one lock.
    const CDataSetLock lock(dtm.GetPersistenceManager());
    if (!lock) throw CBaseException(HERE, kErrorCannotLockDataSet);
    // The frame's document is checked against the schemas, while SetParameterXML takes the DTM's
    // own document without that check.
    const auto document = LoadParameters(parameters, Validation::kSchemas);
    // Refuses the parameters of another channel, which would otherwise overwrite this channel's
    // properties.
    if (CXMLUtilities::GetNodeValue(document, kId) != id_) {
      throw CBaseException(HERE, kErrorInvalidXml, std::u16string(ViewText(parameters)));
    }
    CheckProtocol(protocol);
    // The handler can still refuse here, as nothing has been written to the data set yet. Without
    // a handler, the checks above are enough.
    if (setup_.topology && !setup_.topology->SetChannelParameters(ViewText(protocol), ViewText(parameters))) {
      throw CBaseException(HERE, kErrorChannelParametersRefused, id_);
    }
    // Only the properties are taken from the document. parameters_ stays as the DTM has set it,
    // and Complete fills the new values in.
    KeepProperties(dtm, document);
    dtm.PublishChanges();
  }

  // Selects the attributes and not their elements, so the text of each node is the protocol
  // itself.
  std::vector<XmlNode> GetProtocols() const { return protocols_.SelectAll(u"//@busCategory"); }
  // Empty while the channel supports no protocol.
  std::u16string WriteProtocols() const {
    return GetProtocols().empty() ? std::u16string() : protocols_.XmlWithDeclaration();
  }
  bool IsSupported(std::u16string_view protocol) const {
    return std::ranges::any_of(GetProtocols(), [protocol](const XmlNode& supported) {
      // Upper and lower case make no difference: a protocol added as "ab" is also found as "AB".
      return CStringUtilities::EqualsIgnoreCase(supported.Text(), protocol);
    });
  }
  void CheckProtocol(BSTR protocol) const {
    if (IsSupported(ViewText(protocol))) return;
    throw CBaseException(HERE, kErrorProtocolNotSupported, std::u16string(ViewText(protocol)));
  }

  IChannelCommunicationHandler& GetCommunication() const {
    if (!setup_.communication) throw CBaseException(HERE, kErrorNotInitialized);
    return *setup_.communication;
  }

  const std::weak_ptr<CDTMCoreImpl> dtm_;
  const ChannelSetup setup_;
  std::u16string id_;  // empty until the channel is in the collection of channels
  // Serves as the form that Complete fills in and as the source of properties that the data set
  // lacks.
  XmlDocument parameters_;
  XmlDocument protocols_;
};

}  // namespace

ComPtr<IChannelConfiguration> AddChannel(CDTMCoreImpl& dtm, ChannelSetup setup) {
  // Copied first, because the setup is moved into the channel on the next line.
  const auto id = setup.id;
  // The DTM must already be owned by a shared_ptr; otherwise the weak pointer is empty and the
  // channel never finds its core.
  const auto channel = MakeCom<CChannel>(dtm.weak_from_this(), std::move(setup));
  // A channel without an id is returned all the same and enters the collection with the first
  // SetChannelId. An id that the collection refuses raises, and the new channel is released.
  if (!id.empty()) channel->EnterCollection(dtm, id);
  return ComPtr<IChannelConfiguration>(channel.Get());
}

}  // namespace dtm
