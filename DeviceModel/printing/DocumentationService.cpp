#include "DeviceModel/printing/DocumentationService.h"

#include <set>

#include "DeviceModel/printing/DocumentVariables.h"
#include "DeviceModel/transfer/ReadList.h"
#include "DeviceModel/transfer/TransferService.h"
#include "foundation/LanguageSupport.h"
#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/text/Conversions.h"
#include "foundation/threads/CancellableWork.h"

namespace dtm {

namespace {

// Prints the views of a control. Each view gets a list with the name of its navigation entry.
class ViewPrinter {
 public:
  ViewPrinter(const CUpDownLoadEnvironment& environment, const CUIServiceBase& user_interface, UserRoles user,
              std::u16string_view control, std::int32_t image_key)
      : environment_(environment),
        user_interface_(user_interface),
        user_(user),
        control_(control),
        image_key_(image_key),
        image_(environment.parameters.GetImage(image_key)) {}
  ViewPrinter(const ViewPrinter&) = delete;
  ViewPrinter& operator=(const ViewPrinter&) = delete;
  ~ViewPrinter() { ReportProgress(100); }

  // Reads all values before the first one is printed, so that a reading is the same in all lists. Several rounds can be
  // needed: a value that was read can make more parameters visible, and when a unit has changed, the image has
  // forgotten the values in that unit, or all of them with the connection. After an error, the device is not asked for
  // the later views.
  void ReadDevice() try {
    constexpr int kMostRounds = 6;
    for (int round = 0; round < kMostRounds; ++round) {
      if (!ReadRound()) return;
    }
    has_read_all_ = false;
  } catch (...) {
    LogCaught(HERE);
    has_read_all_ = false;
  }
  void PrintTo(CDocumentation& document) { Visit(&document); }
  // Whether the device told all values that it was asked for.
  bool HasReadAll() const { return has_read_all_; }

 private:
  // Returns whether another round is needed.
  bool ReadRound() try {
    is_reading_ = false;
    Visit(nullptr);
    if (is_reading_) Read({units_.begin(), units_.end()});
    return is_reading_;
  } catch (const CBaseException& error) {
    // The channel may have ended the connection, and give another one. The frame can't wait for more than two.
    auto* device = environment_.identification;
    const bool is_lost = error.GetCode() == kErrorNoResponse && !CCancellableWork::GivesUp({});
    const bool may_go_on = is_lost && device && ++lost_connections_ <= 2;
    if (!may_go_on || !device->IsExpectedDeviceTypeConnected()) throw;
    return true;
  }

  void ReportProgress(std::size_t percent) const {
    auto* frame = environment_.interfaces.notification;
    if (!frame) return;
    frame->SignalProgress(Translate(u"DOCUMENTATION_PREPARE_DOCUMENTATION_PROGRESS_TITLE"),
                          static_cast<std::uint16_t>(percent), percent < 100);
  }

  // Prints the values that the views show. Without a document, reads these values from the device.
  void Visit(CDocumentation* document) {
    const auto layout =
        GetXMLLoader().LoadFromString(user_interface_.GetLayoutDescription(user_, control_, image_key_));
    entry_count_ = layout.SelectAll(u"//NavigationArea//Entry").size();
    for (const auto& entry : layout.SelectAll(u"//NavigationArea/Entry")) VisitEntry(entry, document);
  }

  // `entry` is an entry of the navigation, or a tab, which serves as the entry of its own view.
  void VisitEntry(const XmlNode& entry, CDocumentation* document) {
    ReportProgress(std::min<std::size_t>(99, 100 * visited_++ / entry_count_));
    const auto assigned = entry.Attribute(u"assignedApplicationViewId");
    const auto id = assigned ? *assigned : CXMLUtilities::GetAttributeValueChecked(entry, u".", u"viewId");
    const auto layout = GetXMLLoader().LoadFromString(
        user_interface_.GetLayoutDescription(user_, control_, image_key_, CConversions::ToULong(id, 10)));
    if (document) document->PushVariableList(entry.Attribute(u"label").value_or(std::u16string()));
    const auto tabs = layout.SelectAllWith(u"//ApplicationArea/TabbedContainer", u"viewId", id);
    if (!tabs.empty()) {
      for (const auto& tab : tabs.front().SelectAll(u"GenericView")) VisitEntry(tab, document);
    } else {
      const auto views = assigned ? layout.SelectAllWith(u"//ApplicationArea/GenericView", u"viewId", id)
                                  : entry.SelectAllWith(u"//GenericView", u"viewId", id);
      if (views.empty()) throw CBaseException(HERE, kErrorInvalidXPath);
      const auto fields = ListFields(views.front());
      document ? PrintFields(fields, *document) : ReadFields(fields);
      for (const auto& child : entry.SelectAll(u"Entry")) VisitEntry(child, document);
    }
    if (document) document->PopVariableList();
  }

  static std::vector<ParameterId> ListFields(const XmlNode& view) {
    std::vector<ParameterId> ids;
    for (const auto& field : view.Children()) {
      try {
        ids.push_back(CConversions::ToULong(field.Attribute(u"tag").value_or(std::u16string()), 10));
      } catch (const std::exception&) {
        // The tag of a button or a caption is no parameter id.
      }
    }
    return ids;
  }

  void PrintFields(const std::vector<ParameterId>& ids, CDocumentation& document) const {
    const auto image = image_.Lock();
    const bool is_new = IsNew(environment_.device, *image);
    for (const auto id : ids) {
      // What views read again and again would pass for a present value.
      const auto* value = image->FindValue(id);
      if (!has_read_all_ && value && value->Attributes().is_dynamic && !IsFresh(*value)) image->Invalidate(id);
      InsertDocumentVariable(*image, id, environment_.services.logger, document, is_new);
    }
  }

  bool IsFresh(const CPrimitiveParameter& value) const { return value.IsUpToDate() && read_.contains(value.GetId()); }

  // Leaves out what an earlier view has read.
  void ReadFields(const std::vector<ParameterId>& ids) {
    std::vector<ParameterId> wanted;
    {
      const auto image = image_.Lock();
      for (const auto id : ids) {
        const auto* value = image->FindValue(id);
        if (value && value->Attributes().unit_parameter != kNoParameter) {
          wanted.push_back(value->Attributes().unit_parameter);
        }
      }
      units_.insert(wanted.begin(), wanted.end());
      wanted.insert(wanted.end(), ids.begin(), ids.end());
      std::erase_if(wanted, [&](ParameterId id) {
        const auto* value = image->FindValue(id);
        return !value || IsFresh(*value) || refused_.contains(id);
      });
    }
    Read(wanted);
  }

  void Read(const std::vector<ParameterId>& ids) {
    const auto reads = ListReads(environment_.device.selector, environment_.assembler, *image_.Lock(), ids);
    for (const auto& read : reads) {
      const auto shown = FindShown(read, *image_.Lock());
      if (!shown) continue;
      is_reading_ = true;
      const auto result = environment_.communication.UploadParameter(*shown, image_);
      EndOn(result, kDeviceBusy, u"TRANSFER_DEVICE_BUSY");
      for (const auto& value : result.brought) read_.insert(value.parameter);
      if (result.IsDone()) continue;
      refused_.insert(read.listed.begin(), read.listed.end());
      has_read_all_ = has_read_all_ && result.end == CParameterResult::End::kNotPossible;
    }
  }

  const CUpDownLoadEnvironment& environment_;
  const CUIServiceBase& user_interface_;
  const UserRoles user_;
  const std::u16string_view control_;
  const std::int32_t image_key_;
  const SharedImage image_;
  bool is_reading_ = false;  // this round has asked the device for something
  bool has_read_all_ = true;
  int lost_connections_ = 0;
  std::set<ParameterId> read_;
  std::set<ParameterId> refused_;
  std::set<ParameterId> units_;  // the units of all shown values
  std::size_t entry_count_ = 0;
  std::size_t visited_ = 0;
};

}  // namespace

CDMDocumentation* CDocumentationService::AddDocumentation(std::int32_t function_id, std::u16string_view title,
                                                          std::u16string_view general_title) {
  const auto [printout, is_new] = printouts_.try_emplace(function_id, Printout{{title, general_title}});
  return is_new ? &printout->second.sections : nullptr;
}

bool CDocumentationService::AddUIDocumentation(std::int32_t function_id, std::u16string_view title,
                                               std::u16string_view control, std::int32_t image_key) {
  return printouts_.try_emplace(function_id, Printout{{title, {}}, std::u16string(control), image_key}).second;
}

std::u16string CDocumentationService::GetDocumentation(const PrintRequest& request) const try {
  if (auto text = FindText(request.function_id)) {
    if (!GetXMLLoader().IsValid(u"CDocumentationService::GetDocumentation", *text, Validation::kSchemas)) {
      environment_.services.logger.Log(kLogError, u"Failed to validate user documentation XML");
    }
    return *std::move(text);
  }
  const auto printout = printouts_.find(request.function_id);
  return printout == printouts_.end() ? std::u16string() : Print(printout->second, request);
} catch (...) {
  LogCaught(HERE);
  environment_.interfaces.SignalError(Translate(u"DOCUMENTATION_SERVICE_CONSTRUCTING_ERROR"));
  return {};
}

std::optional<std::u16string> CDocumentationService::FindText(std::int32_t function_id) const {
  const std::lock_guard lock(mutex_);
  const auto text = texts_.find(function_id);
  return text == texts_.end() ? std::nullopt : std::optional(text->second);
}

std::u16string CDocumentationService::Print(const Printout& printout, const PrintRequest& request) const {
  const auto& [sections, control, image_key] = printout;
  const auto& version = request.version;
  const auto title = sections.GetTitle().empty() ? version.name + u" " + version.version : sections.GetTitle();
  if (!control.empty()) {
    ViewPrinter printer(environment_, user_interface_, request.user, control, image_key);
    if (request.reads_device && image_key == kOnlineImage) printer.ReadDevice();
    CDocumentation document(title, version, request.get_tag());
    printer.PrintTo(document);
    const bool is_awaited = !CCancellableWork::GivesUp({});
    if (!printer.HasReadAll() && is_awaited) environment_.interfaces.SignalError(Translate(u"ERROR_UPLOAD_PRINT"));
    return document.GetXML();
  }

  // A single section needs no list of its own.
  const auto& all = sections.GetSections();
  const bool is_single = all.size() == 1;
  CDocumentation document(title, version,
                          is_single && !all.front().title.empty() ? all.front().title : request.get_tag());
  const auto image = environment_.parameters.GetVirtualMemory(image_key);
  const bool is_new = IsNew(environment_.device, *image);
  for (const auto& section : all) {
    const bool is_general = section.id == CDMDocumentation::kGeneralSection && section.title.empty();
    if (!is_single) document.PushVariableList(is_general ? u"General" : section.title);
    for (const auto id : section.entries) {
      InsertDocumentVariable(*image, id, environment_.services.logger, document, is_new);
    }
    document.PopVariableList();
  }
  return document.GetXML();
}

}  // namespace dtm
