/*
 * Drives a DTM's channel through its COM interfaces and compares what comes back with what its
 * handler, its frame and the log have seen. A test creates a channel with `Add`, which registers
 * one recording handler for both handler roles and one supported protocol. The calls then pass
 * through the channel to `Take`, which notes a line, runs the test's hook and gives the preset
 * answer. The handler outlives the channels that a test replaces, so its lines, its answer and its
 * hook carry over until the test resets them. Refusals mostly show as a false flag or an empty
 * text with S_OK, which is why the helpers check both the HRESULT and the value.
 */
#include "dtm/topology/Channel.h"

#include <gmock/gmock.h>

#include "dtm/topology/Project_test.h"
#include "foundation/documents/XmlOutline_test.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// `Add` registers the protocol in this upper-case spelling. One test passes the same id in lower
// case and expects it to match.
constexpr auto kHart = u"036D1498-387B-11D4-86E1-00E0987270B9";

// Handles all calls of a channel. Notes each call as a line, and runs `meanwhile` during the call.
class Handler : public IChannelCommunicationHandler, public IChannelTopologyHandler {
 public:
  // Grows over all channels of a test. Clear it before a check that should see only later calls.
  std::vector<std::string> lines;
  // Read after `meanwhile` has run, so the hook can still change the answer. Methods without a
  // truth value ignore it.
  bool accepts = true;
  // Without a value, the channel answers by itself. An empty text is a value, and reaches the
  // frame as it is.
  std::optional<std::u16string> parameters;
  // Runs inside the handler's call and may throw or release the channel. It must hold a function,
  // because `Take` calls it without a check.
  std::function<void()> meanwhile = [] {};

  bool ConnectRequest(IFdtCommunicationEvents* events, std::u16string_view id, std::u16string_view protocol,
                      std::u16string_view request) override {
    // The wording of the line shows whether the channel handed on the events object or null.
    return Take(events ? "connect with events" : "connect", id, protocol, request);
  }
  bool DisconnectRequest(std::u16string_view id, std::u16string_view request) override {
    return Take("disconnect", id, request);
  }
  bool TransactionRequest(std::u16string_view id, std::u16string_view request) override {
    return Take("transaction", id, request);
  }
  void Abort(std::u16string_view request) override { Take("abort", request); }
  bool SequenceBegin(std::u16string_view request) override { return Take("begin", request); }
  bool SequenceStart(std::u16string_view request) override { return Take("start", request); }
  bool SequenceEnd(std::u16string_view request) override { return Take("end", request); }
  bool SubTopologyScanRequest(std::u16string_view id) override { return Take("scan", id); }
  bool ChannelScanRequest(std::u16string_view id, std::u16string_view request) override {
    // Differs from the line of the other scan only by the request: "scan 7 <a/>" here, "scan 7"
    // there.
    return Take("scan", id, request);
  }
  bool CancelAction(std::u16string_view id) override { return Take("cancel", id); }

  std::optional<std::u16string> GetChannelParameters(std::u16string_view protocol) override {
    Take("get parameters", protocol);
    return parameters;
  }
  bool SetChannelParameters(std::u16string_view protocol, std::u16string_view) override {
    // Notes the protocol in the caller's spelling. The parameters themselves are left out of the
    // line.
    return Take("set parameters", protocol);
  }
  bool ValidateChild(CDTMProxy& child, bool adds) override {
    return Take(adds ? "may add" : "may remove", child.GetSystemTag());
  }
  void OnChildChanged(CDTMProxy& child, bool is_added) override {
    Take(is_added ? "added" : "removed", child.GetSystemTag());
  }
  void SetChildrenAddresses(const std::vector<XmlNode>& devices) override {
    Take("set addresses");
    // `device` is a copy of the node, but it stands for the same element, so the attribute appears
    // in the document that the channel returns.
    for (auto device : devices) device.SetAttribute(u"address", u"7");
  }

 private:
  // Appends each text after a space: "disconnect" with u"7" and u"<a/>" gives "disconnect 7 <a/>".
  // Without texts, the line stays as it is.
  template <typename... Texts>
  bool Take(std::string line, Texts... texts) {
    ((line += " " + ToUtf8(texts)), ...);
    // The line must be noted before the hook runs. That way a call whose hook throws is still
    // counted, and a hook can tell by the number of lines whether it runs in a nested call.
    lines.push_back(line);
    meanwhile();
    return accepts;
  }
};

// The fixture for all tests here. It takes the DTM, the frame, the child and the log from
// `Project` and adds the channel's handler.
class Channel : public Project {
 protected:
  // Replaces the earlier channel.
  template <typename Interface = IChannelConfiguration>
  ComPtr<Interface> Add(std::uint8_t modes, bool is_handled = true) {
    // Without handling, both handlers are missing, and the channel has to refuse by itself.
    const auto handler = is_handled ? handler_ : nullptr;
    // Each channel made here has the same id, and `AddChannel` raises an error for an id that is
    // in use. So the earlier channel has to leave the collection first.
    Core().GetChannels().As<IChannelDictionary>()->Clear();
    // The apostrophe in the id checks that the id survives in XML and in look-ups, where it could
    // end a quoted text. One handler object fills both roles.
    const auto channel = AddChannel(Core(), {u"A'1", modes, handler, handler});
    channel->AddSupportedProtocol(Bstr(kHart).Get(), Bstr(u"HART").Get());
    // The modes must offer the interface asked for: the sub-topology interfaces, for example, need
    // kCommunicationChannel.
    return channel.As<Interface>();
  }

  // The fixture's own reference keeps the handler alive when a channel goes away in the middle of
  // a handler's call.
  const std::shared_ptr<Handler> handler_ = std::make_shared<Handler>();
};

// Puts the attributes unchanged into one element, with the prefix `fdt` already bound. A value
// with an apostrophe, such as the channel's id, therefore needs double quotes.
std::u16string WriteParameters(std::u16string_view attributes) {
  return std::u16string(
             u"<FDT xmlns='x-schema:FDTBasicChannelParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>"
             u"<Any ")
      .append(attributes)
      .append(u"/></FDT>");
}

// The result of a call as a text. The call returns a text or a truth value.
template <typename Call>
std::string TextOf(Call call) {
  Bstr text(u"old");
  EXPECT_EQ(call(text.Out()), S_OK);
  return ToUtf8(text.View());
}
template <typename Call>
bool IsAccepted(Call call) {
  // 1 is neither VARIANT_TRUE (-1) nor VARIANT_FALSE (0). A call that returns S_OK without writing
  // the flag fails the check below.
  VARIANT_BOOL accepted = 1;
  EXPECT_EQ(call(&accepted), S_OK);
  EXPECT_TRUE(accepted == VARIANT_TRUE || accepted == VARIANT_FALSE);
  return accepted == VARIANT_TRUE;
}

std::string GetParameters(IChannelConfiguration& channel) {
  return TextOf([&](BSTR* text) { return channel.GetParameterXML(text); });
}
std::string GetTag(IChannelConfiguration& channel) {
  return TextOf([&](BSTR* text) { return channel.GetChannelTag(text); });
}
bool IsProtected(IChannelConfiguration& channel) {
  return IsAccepted([&](VARIANT_BOOL* flag) { return channel.IsChannelProtected(flag); });
}

// An empty `use` leaves out the entry: the result is a bus category that does not say how the
// protocol is used.
std::u16string Category(std::u16string_view protocol, std::u16string_view use) {
  const auto entry = u"<fdt:CommunicationTypeEntry communicationType='" + std::u16string(use) + u"'/>";
  return u"<fdt:BusCategory busCategory='" + std::u16string(protocol) + u"'>" + (use.empty() ? u"" : entry) +
         u"</fdt:BusCategory>";
}
const auto kHartCategory = Category(kHart, u"required");

// Returns an interface of the channel without holding a reference to it.
template <typename Interface>
Interface& At(const ComPtr<IChannelConfiguration>& channel) {
  // The temporary pointer lets go at the return, so the reference is good only while someone else
  // holds the channel. This lets a handler drop the last outside reference while a call through it
  // is running.
  return *channel.As<Interface>();
}

// Makes all calls that a handler answers, and returns their results: "1" for each yes.
std::string CallAll(IChannelConfiguration& channel) {
  // Holds the channel until the function returns, whatever the handler releases meanwhile. The
  // channel needs kCommunicationChannel, the mode that offers the scan and sub-topology interfaces
  // used below.
  const ComPtr<IUnknown> object(&channel);
  const auto communication = object.As<IFdtCommunication>();
  const auto scan = object.As<IFdtChannelScan>();
  const auto children = object.As<IFdtChannelSubTopology>();
  const Bstr id(u"7");
  const Bstr hart(kHart);
  const Bstr request(u"<a/>");
  const Bstr child(u"V-1");
  const auto events = MakeSilent<IFdtCommunicationEvents>();
  // The order here is the order of the digits in the result: the first digit is ConnectRequest,
  // the eleventh ValidateRemoveChild.
  const std::function<HRESULT(VARIANT_BOOL*)> calls[] = {
      [&](auto* flag) {
        return communication->ConnectRequest(events.Get(), id.Get(), hart.Get(), request.Get(), flag);
      },
      [&](auto* flag) { return communication->DisconnectRequest(id.Get(), request.Get(), flag); },
      [&](auto* flag) { return communication->TransactionRequest(id.Get(), request.Get(), flag); },
      [&](auto* flag) { return communication->SequenceBegin(request.Get(), flag); },
      [&](auto* flag) { return communication->SequenceStart(request.Get(), flag); },
      [&](auto* flag) { return communication->SequenceEnd(request.Get(), flag); },
      [&](auto* flag) { return scan->ScanRequest(id.Get(), request.Get(), flag); },
      [&](auto* flag) { return scan->CancelAction(id.Get(), flag); },
      [&](auto* flag) { return children->ScanRequest(id.Get(), flag); },
      [&](auto* flag) { return children->ValidateAddChild(child.Get(), flag); },
      [&](auto* flag) { return children->ValidateRemoveChild(child.Get(), flag); },
  };
  std::string answers;
  // `IsAccepted` also expects S_OK, so a refused call must report its refusal through the flag and
  // not through the HRESULT.
  for (const auto& call : calls) answers += IsAccepted(call) ? '1' : '0';
  // These three calls have no flag and add no digit. They must return S_OK even if the handler
  // throws, is missing or is no longer asked.
  EXPECT_EQ(communication->Abort(request.Get()), S_OK);
  EXPECT_EQ(children->OnAddChild(child.Get()), S_OK);
  EXPECT_EQ(children->OnRemoveChild(child.Get()), S_OK);
  return answers;
}

}  // namespace

TEST_F(Channel, OffersTheInterfacesOfItsModes) {
  // One digit for each interface, in the order of the list below. For kModuleSlot, "1110001" means
  // configuration, channel, communication and function block data, but no sub-topology and no
  // scan. Combined modes offer what either of them offers.
  const std::pair<std::uint8_t, const char*> cases[] = {{kCommunicationChannel, "1111111"},
                                                        {kModuleSlot, "1110001"},
                                                        {kProcessValue, "1100000"},
                                                        {kModuleSlot | kProcessValue, "1110001"},
                                                        {0, "1100000"}};
  for (const auto& [modes, offered] : cases) {
    const auto channel = Add(modes);
    std::string found;
    for (const auto& iid :
         {IChannelConfiguration::kIid, IFdtChannel::kIid, IFdtCommunication::kIid, IFdtChannelSubTopology::kIid,
          IFdtChannelSubTopology2::kIid, IFdtChannelScan::kIid, IFdtFunctionBlockData::kIid}) {
      ComPtr<IUnknown> part;
      found += Succeeded(channel->QueryInterface(iid, reinterpret_cast<void**>(part.Out()))) ? '1' : '0';
    }
    // Printed as an int, since a std::uint8_t would appear as a character.
    EXPECT_EQ(found, offered) << int{modes};
  }
}

TEST_F(Channel, StandsInTheCollectionAndInTheParameterDocument) {
  const auto channel = Add(kModuleSlot | kProcessValue);
  channel->AddSupportedProtocol(Bstr(u"036D1499-387B-11D4-86E1-00E0987270B9").Get(), Bstr(u"Profibus").Get());
  // This channel has the default mode but no protocol. Its reference in the document below carries
  // no channel information.
  AddChannel(Core(), {.id = u"2"});
  ComPtr<IUnknown> found;
  EXPECT_EQ(Core().GetChannels()->GetItem(Variant::Of(u"A'1"), found.Out()), S_OK);
  EXPECT_EQ(found.As<IChannelConfiguration>(), channel);
  EXPECT_EQ(TextOf([&](BSTR* path) { return found.As<IFdtChannel>()->GetChannelPath(path); }), "GD-1/A'1");

  const auto document = XmlDocument::FromText(DtmInstance(dtm_, frame_).GetParameters());
  EXPECT_EQ(Outline(document.Select(u"//fdt:ChannelReferences").Xml()), Outline(uR"(
    <fdt:ChannelReferences xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>
      <fdt:ChannelReference idref="A'1">
        <fdt:ChannelInformation>
          <fdt:BusCategories>
            <fdt:BusCategory busCategory='036D1498-387B-11D4-86E1-00E0987270B9'/>
            <fdt:BusCategory busCategory='036D1499-387B-11D4-86E1-00E0987270B9'/>
          </fdt:BusCategories>
          <fdt:ChannelModes>
            <fdt:ChannelMode channelMode='moduleSlot'/><fdt:ChannelMode channelMode='processValue'/>
          </fdt:ChannelModes>
        </fdt:ChannelInformation>
      </fdt:ChannelReference>
      <fdt:ChannelReference idref='2'/>
    </fdt:ChannelReferences>)"));
}

TEST_F(Channel, TellsWhatItSupports) {
  const auto channel = AddChannel(Core(), {.id = u"2"});
  const auto communication = channel.As<IFdtCommunication>();
  const auto get_protocols = [&] {
    return TextOf([&](BSTR* text) { return communication->GetSupportedProtocols(text); });
  };
  Bstr text;
  // Without a protocol the two queries differ: this one fails, while GetSupportedProtocols
  // succeeds with an empty text.
  EXPECT_EQ(channel->GetSupportedProtocolsXML(text.Out()), static_cast<HRESULT>(0x80040210));
  EXPECT_EQ(get_protocols(), "");
  channel->AddSupportedProtocol(Bstr(kHart).Get(), Bstr(u"HART").Get());
  EXPECT_EQ(Outline(FromUtf8(get_protocols())), Outline(uR"(
    <FDT xmlns='x-schema:DTMProtocolsSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>
      <fdt:BusCategories>
        <fdt:BusCategory busCategory='036D1498-387B-11D4-86E1-00E0987270B9' busCategoryName='HART'>
          <fdt:CommunicationTypeEntry communicationType='supported'/>
        </fdt:BusCategory>
      </fdt:BusCategories>
    </FDT>)"));

  const auto data = channel.As<IFdtFunctionBlockData>();
  // The channel has no fail-safe data of its own: it says no, and still returns a valid document
  // with an empty root.
  EXPECT_FALSE(IsAccepted([&](auto* flag) { return data->HasFailSafeData(nullptr, flag); }));
  EXPECT_EQ(Outline(FromUtf8(TextOf([&](BSTR* document) { return data->GetFailSafeData(nullptr, document); }))),
            Outline(u"<FDT xmlns='x-schema:FDTFailSafeDataSchema.xml'/>"));

  // Setting the id that the channel already has is accepted silently. A different id also returns
  // S_OK, but is only logged, and the old id stays.
  EXPECT_EQ(channel->SetChannelId(Bstr(u"2").Get()), S_OK);
  EXPECT_THAT(log_.Take(), IsEmpty());
  EXPECT_EQ(channel->SetChannelId(Bstr(u"3").Get()), S_OK);
  EXPECT_THAT(log_.Take(), ElementsAre("2 Channel ID ignored. Already set!|3"));
  EXPECT_EQ(TextOf([&](BSTR* id) { return channel->GetChannelId(id); }), "2");
}

TEST_F(Channel, HasAnIdOfItsOwnOrNoneYet) {
  Add(kCommunicationChannel);
  // `Add` has just taken this id, so a second channel with it raises an error.
  EXPECT_THROW(AddChannel(Core(), {.id = u"A'1"}), CBaseException);
  const auto channel = AddChannel(Core(), {});
  const Bstr parameters(WriteParameters(u"fdt:tag='New'"));
  Bstr text;
  // Parameters can be neither read nor written until the channel has an id.
  EXPECT_EQ(channel->GetParameterXML(text.Out()), static_cast<HRESULT>(0x80040210));
  EXPECT_EQ(channel->SetParameterXML(parameters.Get()), static_cast<HRESULT>(0x80040210));
  // The id belongs to the other channel. The call returns S_OK, yet the id stays empty and can
  // still be set.
  EXPECT_EQ(channel->SetChannelId(Bstr(u"A'1").Get()), S_OK);
  EXPECT_EQ(TextOf([&](BSTR* id) { return channel->GetChannelId(id); }), "");
  EXPECT_EQ(channel->SetChannelId(Bstr(u"B").Get()), S_OK);
  ComPtr<IUnknown> found;
  // Setting the id is also what makes the channel findable under it in the collection.
  EXPECT_EQ(Core().GetChannels()->GetItem(Variant::Of(u"B"), found.Out()), S_OK);
  EXPECT_EQ(channel->SetParameterXML(parameters.Get()), S_OK);
  EXPECT_EQ(GetTag(*channel), "New");
}

TEST_F(Channel, KeepsItsPropertiesInTheDataSet) {
  auto channel = Add(kProcessValue);
  EXPECT_EQ(GetTag(*channel), "CHANNEL_TAG");
  EXPECT_FALSE(IsProtected(*channel));
  // The channel fills in the empty id with its own and writes the flag 'true' back as '1', as the
  // expected text below shows.
  const auto parameters =
      WriteParameters(u"fdt:id='' fdt:tag='Level' protectedByChannelAssignment='true' frameApplicationTag='F'");
  EXPECT_EQ(channel->SetParameterXML(Bstr(parameters).Get()), S_OK);
  EXPECT_TRUE(IsProtected(*channel));
  const auto complete = Outline(
      WriteParameters(u"fdt:id=\"A'1\" fdt:tag='Level' protectedByChannelAssignment='1' frameApplicationTag='F'"));
  EXPECT_EQ(Outline(FromUtf8(GetParameters(*channel))), complete);

  Core().PublishChanges();
  const auto saved = DtmInstance(dtm_, frame_).Save();
  // The channel must pick up its saved properties in both orders: added after the data set is
  // loaded, and already present when it is loaded.
  for (const bool is_loaded_first : {true, false}) {
    dtm_ = MakeCom<TestDtm>();
    if (!is_loaded_first) channel = Add(kProcessValue);
    DtmInstance(dtm_, frame_).Load(saved);
    if (is_loaded_first) channel = Add(kProcessValue);
    EXPECT_EQ(GetTag(*channel), "Level");
    EXPECT_TRUE(IsProtected(*channel));
    // Once protected, the channel refuses changes by this call, even with the very parameters it
    // already has.
    EXPECT_EQ(channel->SetParameterXML(Bstr(parameters).Get()), static_cast<HRESULT>(0x80040241));
  }
  // The data set still holds the protection under this id, but a channel without kProcessValue
  // does not report it.
  EXPECT_FALSE(IsProtected(*Add(kModuleSlot)));
}

TEST_F(Channel, RefusesParametersThatItCanNotKeep) {
  const auto channel = Add(kProcessValue);
  const auto old = GetParameters(*channel);
  // Broken XML, no text, a tag with a slash, and a flag that is no truth value. The last one has a
  // good tag, which must not be kept either: the channel takes all of the parameters or nothing.
  for (const auto& parameters : {std::u16string(u"<FDT"), std::u16string(), WriteParameters(u"fdt:tag='a/b'"),
                                 WriteParameters(u"fdt:tag='New' protectedByChannelAssignment='yes'")}) {
    EXPECT_EQ(channel->SetParameterXML(Bstr(parameters).Get()), static_cast<HRESULT>(0x8004020E));
    EXPECT_EQ(GetParameters(*channel), old);
  }
}

TEST_F(Channel, TakesParametersFromItsFrame) {
  const auto channel = Add(kProcessValue);
  const auto set = [&](const std::u16string& parameters, std::u16string_view protocol = kHart) {
    return IsAccepted([&](VARIANT_BOOL* accepted) {
      return channel.As<IFdtChannel>()->SetChannelParameters(nullptr, Bstr(protocol).Get(), Bstr(parameters).Get(),
                                                             accepted);
    });
  };
  // The frame answers the save request by really saving the DTM, while the channel's call is still
  // running.
  frame_->Set("SaveRequest",
              {.meanwhile = [this] { Core().GetPersistenceManager().SaveToStream(CreateMemoryStream(), true); }});
  // The protocol is in lower case here. The channel accepts it, and the handler receives it in
  // this spelling.
  EXPECT_TRUE(set(WriteParameters(u"fdt:id=\"A'1\" fdt:tag='Level' protectedByChannelAssignment='1'"),
                  u"036d1498-387b-11d4-86e1-00e0987270b9"));
  EXPECT_TRUE(IsProtected(*channel));
  // The data set is locked before the change and unlocked last. The save and the notice of the
  // change happen in between.
  EXPECT_THAT(frame_->TakeLines(),
              ElementsAre("LockDataSet GD-1", "SaveRequest GD-1", "OnParameterChanged GD-1 ", "UnlockDataSet GD-1"));
  const auto good = WriteParameters(u"fdt:id=\"A'1\" fdt:tag='Flow'");
  // The text has no protection flag, which counts as unprotected. Unlike SetParameterXML, this way
  // is open while the channel is protected.
  EXPECT_TRUE(set(good)) << "this lifts the protection";
  EXPECT_FALSE(IsProtected(*channel));
  EXPECT_THAT(handler_->lines, ElementsAre("set parameters 036d1498-387b-11d4-86e1-00e0987270b9",
                                           "set parameters 036D1498-387B-11D4-86E1-00E0987270B9"));

  handler_->lines.clear();
  frame_->TakeLines();
  // A refusal must free the lock again, tell the frame, and leave the tag at "Flow". No save is
  // requested.
  const auto expect_refused = [&](const std::u16string& parameters, std::u16string_view protocol = kHart) {
    EXPECT_FALSE(set(parameters, protocol));
    EXPECT_EQ(GetTag(*channel), "Flow");
    EXPECT_THAT(frame_->TakeLines(), ElementsAre("LockDataSet GD-1", "UnlockDataSet GD-1",
                                                 "OnErrorMessage GD-1 The channel's parameters were not accepted"));
  };
  // These four are refused before the handler is asked: broken XML, the id of another channel, a
  // bad flag, and good parameters for an unsupported protocol.
  expect_refused(u"<FDT");
  expect_refused(WriteParameters(u"fdt:id='Other' fdt:tag='New'"));
  expect_refused(WriteParameters(u"fdt:id=\"A'1\" fdt:tag='New' protectedByChannelAssignment='yes'"));
  expect_refused(good, u"Other");
  EXPECT_THAT(handler_->lines, IsEmpty());
  handler_->accepts = false;
  expect_refused(WriteParameters(u"fdt:id=\"A'1\" fdt:tag='New'"));
  // An exception that is not a CBaseException counts as a no, just like a plain refusal.
  handler_->meanwhile = [] { throw std::runtime_error("no memory"); };
  expect_refused(WriteParameters(u"fdt:id=\"A'1\" fdt:tag='New'"));

  // Without the lock the handler is not asked. The two lines come from the two refusals above.
  frame_->Set("LockDataSet", {.accepts = false});
  EXPECT_FALSE(set(good));
  EXPECT_EQ(handler_->lines.size(), 2u);
}

TEST_F(Channel, GivesItsFrameTheParametersOfAProtocol) {
  const auto get = [&](IChannelConfiguration& channel, std::u16string_view protocol) {
    return TextOf([&](BSTR* text) {
      return ComPtr(&channel).As<IFdtChannel>()->GetChannelParameters(nullptr, Bstr(protocol).Get(), text);
    });
  };
  auto channel = Add(kCommunicationChannel);
  channel->SetParameterXML(Bstr(WriteParameters(u"fdt:id='' fdt:tag='Level' more='1'")).Get());
  // Whatever text the handler returns reaches the frame unchanged, including the empty one.
  for (const auto* answer : {u"<own/>", u""}) {
    handler_->parameters = answer;
    EXPECT_EQ(get(*channel, kHart), ToUtf8(answer));
  }
  handler_->parameters.reset();
  EXPECT_EQ(get(*channel, kHart), GetParameters(*channel));
  // For a supported protocol the frame gets the stored document, with attributes that the channel
  // does not know.
  EXPECT_THAT(GetParameters(*channel), HasSubstr("more=\"1\""));
  EXPECT_THAT(log_.Take(), IsEmpty());
  // For an unsupported protocol the channel builds a basic document from its tag and id, without
  // the extra attribute, and logs a hint.
  EXPECT_EQ(Outline(FromUtf8(get(*channel, u"Other"))), Outline(uR"(
    <FDT xmlns='x-schema:FDTBasicChannelParameterSchema.xml' xmlns:fdt='x-schema:FDTDataTypesSchema.xml'>
      <FDTChannelType><fdt:VersionInformation name=''/></FDTChannelType>
      <FDTBasicChannel fdt:tag='Level' fdt:id="A'1"/>
    </FDT>)"));
  EXPECT_THAT(log_.Take(), ElementsAre(HasSubstr("Did you forget to call AddSupportedProtocol()?|Other")));
}

TEST_F(Channel, PassesCallsToItsHandlers) {
  // The channel checks the child's protocols itself, so without this ValidateAddChild would be
  // refused and the tenth digit would be 0.
  child_->parameters = WriteChild(kHartCategory);
  EXPECT_EQ(CallAll(*Add(kCommunicationChannel)), "11111111111");
  EXPECT_THAT(handler_->lines,
              ElementsAre("connect with events 7 036D1498-387B-11D4-86E1-00E0987270B9 <a/>", "disconnect 7 <a/>",
                          "transaction 7 <a/>", "begin <a/>", "start <a/>", "end <a/>", "scan 7 <a/>", "cancel 7",
                          "scan 7", "may add V-1", "may remove V-1", "abort <a/>", "added V-1", "removed V-1"));
  EXPECT_THAT(log_.Take(), IsEmpty());
  // A no from the handler is an ordinary answer and is not logged.
  handler_->accepts = false;
  EXPECT_EQ(CallAll(*Add(kCommunicationChannel)), "00000000000");
  EXPECT_THAT(log_.Take(), IsEmpty());

  handler_->accepts = true;
  handler_->meanwhile = [] { throw CBaseException(HERE, kErrorTimeOut); };
  EXPECT_EQ(CallAll(*Add(kCommunicationChannel)), "00000000000");
  // Eleven calls with a flag and three without make 14, so each error is logged exactly once.
  EXPECT_EQ(log_.Take().size(), 14u);
  EXPECT_EQ(CallAll(*Add(kCommunicationChannel, false)), "00000000000");

  handler_->lines.clear();
  Core().GetStatus().SetState(DtmState::kConfigured);
  Core().GetStatus().SetState(DtmState::kDestroyed);
  // The handler is in place, but a channel of a destroyed DTM must not ask it. `Take` notes a line
  // before it throws, so the empty list proves that no call arrived.
  EXPECT_EQ(CallAll(*Add(kCommunicationChannel)), "00000000000");
  EXPECT_THAT(handler_->lines, IsEmpty());
}

TEST_F(Channel, AcceptsAChildThatRequiresOneOfItsProtocols) {
  const auto channel = Add<IFdtChannelSubTopology>(kCommunicationChannel);
  // The handler would say yes throughout, so each refusal is the channel's own. A protocol without
  // an entry counts as required, one that is merely supported does not, and one match among
  // several is enough. The "<" makes the child's document unreadable.
  const std::pair<std::u16string, bool> cases[] = {
      {kHartCategory, true},
      {Category(kHart, u""), true},
      {Category(kHart, u"supported"), false},
      {Category(u"036D1499-387B-11D4-86E1-00E0987270B9", u"required"), false},
      {Category(u"036D1499-387B-11D4-86E1-00E0987270B9", u"required") + kHartCategory, true},
      {u"", false},
      {u"<", false},
  };
  for (const auto& [protocols, accepted] : cases) {
    child_->parameters = WriteChild(protocols);
    EXPECT_EQ(IsAccepted([&](auto* flag) { return channel->ValidateAddChild(Bstr(u"V-1").Get(), flag); }), accepted)
        << ToUtf8(protocols);
  }
  EXPECT_FALSE(IsAccepted([&](auto* flag) { return channel->ValidateAddChild(Bstr(u"V-9").Get(), flag); }));
}

TEST_F(Channel, LetsItsHandlerSetTheAddressesInTheFramesList) {
  const auto channel = Add<IFdtChannelSubTopology2>(kCommunicationChannel);
  const auto set = [&](std::u16string_view devices) {
    return TextOf([&](BSTR* text) { return channel->SetChildrenAddresses(Bstr(devices).Get(), text); });
  };
  const auto addressed = Outline(
      u"<FDT xmlns='x-schema:DTMDeviceListSchema.xml'><DeviceList><Device a='1' address='7'/>"
      u"<Device a='2' address='7'/></DeviceList></FDT>");
  EXPECT_EQ(Outline(FromUtf8(set(u"<FDT xmlns='x-schema:DTMDeviceListSchema.xml'><DeviceList><Device a='1'/>"
                                 u"<Device a='2'/></DeviceList></FDT>"))),
            addressed);
  // The devices are found by namespace and not by prefix. The case below shows that a list without
  // a namespace works too.
  EXPECT_EQ(Outline(FromUtf8(set(u"<d:FDT xmlns:d='x-schema:DTMDeviceListSchema.xml'><d:DeviceList>"
                                 u"<d:Device a='1'/><d:Device a='2'/></d:DeviceList></d:FDT>"))),
            addressed);
  EXPECT_EQ(Outline(FromUtf8(set(u"<FDT><DeviceList><Device/></DeviceList></FDT>"))),
            Outline(u"<FDT><DeviceList><Device address='7'/></DeviceList></FDT>"));
  // An unreadable list gives an empty text, still with S_OK.
  EXPECT_EQ(set(u"<FDT"), "");
}

TEST_F(Channel, HandlersMayCallBackAndLetGoOfEverything) {
  const Bstr id(u"V-1");
  const Bstr hart(kHart);
  // The id must be the channel's own, or SetChannelParameters would refuse before it reaches the
  // handler.
  const Bstr parameters(WriteParameters(u"fdt:id=\"A'1\" fdt:tag='New'"));
  // The list holds no devices, but the handler has to be called all the same, since its hook
  // releases the channel.
  const Bstr devices(u"<FDT/>");
  Bstr text;
  VARIANT_BOOL accepted = VARIANT_FALSE;
  // Each entry reaches the handler once by a different path. They go through `At`, so that no
  // pointer in the test keeps the channel alive during the call.
  const std::function<HRESULT(const ComPtr<IChannelConfiguration>&)> calls[] = {
      [&](auto& channel) {
        return At<IFdtChannel>(channel).SetChannelParameters(nullptr, hart.Get(), parameters.Get(), &accepted);
      },
      [&](auto& channel) { return At<IFdtChannel>(channel).GetChannelParameters(nullptr, hart.Get(), text.Out()); },
      [&](auto& channel) { return At<IFdtChannelSubTopology>(channel).ValidateAddChild(id.Get(), &accepted); },
      [&](auto& channel) { return At<IFdtChannelSubTopology>(channel).OnRemoveChild(id.Get()); },
      [&](auto& channel) {
        return At<IFdtChannelSubTopology2>(channel).SetChildrenAddresses(devices.Get(), text.Out());
      },
      [&](auto& channel) {
        return At<IFdtCommunication>(channel).TransactionRequest(id.Get(), parameters.Get(), &accepted);
      },
  };
  child_->parameters = WriteChild(kHartCategory);
  // The fixture's DTM has to go before the count is taken. Otherwise the number to return to would
  // include its objects.
  dtm_.Reset();
  const auto objects = living_objects.load();
  for (const auto& call : calls) {
    dtm_ = MakeCom<TestDtm>();
    SetUpDtm();
    const auto watched = Watch();
    auto channel = Add(kCommunicationChannel);
    // The hook relies on an empty list: the outer call makes the first line, and further lines
    // mean nested calls.
    handler_->lines.clear();
    handler_->meanwhile = [&] {
      if (handler_->lines.size() > 1) return;  // CallAll calls the handler again
      EXPECT_EQ(CallAll(*channel), "11111111111");
      // From here on the running call must keep alive whatever it still needs, since the test has
      // let go of both the DTM and the channel.
      dtm_.Reset();
      channel.Reset();
    };
    EXPECT_EQ(call(channel), S_OK);
    // Shows that the hook really ran, and so that the call reached the handler.
    EXPECT_FALSE(channel);
    WaitForEndOf(watched);
    // The count must return to its value from before the DTM was made, so nothing may leak. A
    // failure prints the index of the call.
    EXPECT_EQ(living_objects, objects) << &call - calls;
  }
}

TEST_F(Channel, AnswersNothingAfterTheEndOfItsDtm) {
  const auto channel = Add(kCommunicationChannel | kProcessValue);
  // Keeps the core alive beyond the DTM. The channel must go by the end of the DTM, even though
  // the core still exists.
  const auto busy = dtm_->GetCore();
  dtm_.Reset();
  EXPECT_EQ(CallAll(*channel), "00000000000");
  EXPECT_THAT(handler_->lines, IsEmpty());
  // The getters still return S_OK, which `TextOf` checks, but with empty texts. Only setting
  // parameters fails with an error code.
  EXPECT_EQ(GetParameters(*channel) + GetTag(*channel), "");
  EXPECT_FALSE(IsProtected(*channel));
  EXPECT_EQ(channel->SetParameterXML(Bstr(WriteParameters(u"")).Get()), static_cast<HRESULT>(0x8004020E));
}

}  // namespace dtm
