#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "HART/BusInformation.h"
#include "dtm/documents/DeviceType.h"
#include "platform/fdt/DtmInterfaces.h"

namespace dtm {

// What the DTM tells a frame about its instance of the device.
struct DtmParameters {
  FdtVersion version;
  std::u16string tag;
  DataSetState data_set_state;
  bool is_stored;  // the frame has stored all changes
  bool is_modified_in_device;
  const CDeviceType& device_type;
  const CBusInformation& bus_information;
  IFdtChannelCollection* channels = nullptr;
};

// The document with which frames and DTMs exchange the parameters of a device's instance.
class CDTMParameterDocument {
 public:
  // Writes the document of this DTM. Raises kErrorNotInitialized without a device type, and kErrorInvalidXml when the
  // protocols of a channel break their schema.
  explicit CDTMParameterDocument(const DtmParameters& parameters);
  // Reads the document of a frame or another DTM. Raises kErrorInvalidXml for a text that is no XML.
  explicit CDTMParameterDocument(std::u16string_view xml);

  // Returns nothing when the document has no tag.
  std::optional<std::u16string> GetTag() const;
  // A document without a state gives kDefault, a document without the mark "modified in device" gives false.
  DataSetState GetDataSetState() const;
  bool IsModifiedInDevice() const;
  bool HasExportedVariables() const;
  // SetTag and SetDataSetState have no effect when the document has no tag or no state.
  void SetTag(std::u16string_view tag);
  void SetDataSetState(DataSetState state);
  void SetModifiedInDevice(bool is_modified);
  // Takes the document's bus information into `information`. Returns false when the document has no bus information of
  // this kind.
  bool GetBusInformation(CBusInformation& information) const { return information.Parse(document_.Xml()); }
  // Raises kErrorInvalidXPath for a document without a device.
  void SetBusInformation(const CBusInformation& information);

  // For parts that others add and read, such as exported variables.
  XmlDocument& GetDocument() { return document_; }
  const XmlDocument& GetDocument() const { return document_; }
  std::u16string GetXML() const { return document_.XmlWithDeclaration(); }

 private:
  XmlDocument document_;
};

}  // namespace dtm
