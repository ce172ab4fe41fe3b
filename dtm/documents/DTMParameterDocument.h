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
  bool is_stored;  // the frame has all changes
  bool is_modified_in_device;
  const CDeviceType& device_type;
  const CBusInformation& bus_information;
  IFdtChannelCollection* channels = nullptr;
};

// The parameters of a device's instance, as frames and DTMs give them to each other.
class CDTMParameterDocument {
 public:
  // The DTM's own. Raises error 528 without a device type, and 526 for a channel's protocols that break their schema.
  explicit CDTMParameterDocument(const DtmParameters& parameters);
  // One from a frame or another DTM. Raises error 526 for what is no XML.
  explicit CDTMParameterDocument(std::u16string_view xml);

  // None when the document does not tell it.
  std::optional<std::u16string> GetTag() const;
  // What the document does not tell is the usual case.
  DataSetState GetDataSetState() const;
  bool IsModifiedInDevice() const;
  bool HasExportedVariables() const;
  // The first two are without effect when the document does not tell it.
  void SetTag(std::u16string_view tag);
  void SetDataSetState(DataSetState state);
  void SetModifiedInDevice(bool is_modified);
  // Hands the bus information to the object, which takes what is of its kind. False when there is none.
  bool GetBusInformation(CBusInformation& information) const { return information.Parse(document_.Xml()); }
  // Raises error 558 for a document without a device.
  void SetBusInformation(const CBusInformation& information);

  // For what others add, such as exported variables.
  XmlDocument& GetDocument() { return document_; }
  const XmlDocument& GetDocument() const { return document_; }
  std::u16string GetXML() const { return document_.XmlWithDeclaration(); }

 private:
  XmlDocument document_;
};

}  // namespace dtm
