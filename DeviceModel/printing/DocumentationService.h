#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <optional>

#include "DeviceModel/printing/DocumentSections.h"
#include "DeviceModel/transfer/TransferService.h"
#include "DeviceModel/views/UIServiceBase.h"
#include "foundation/documents/VersionInformation.h"

namespace dtm {

// The frame wants the printout of a function.
struct PrintRequest {
  std::int32_t function_id;
  UserRoles user;              // sees no more on paper than on the screen
  VersionInformation version;  // of the device type
  // Gives the device's tag: the reading may bring another one.
  std::function<std::u16string()> get_tag = [] { return std::u16string(); };
  bool reads_device = false;  // what online views show is read before
};

// Makes the documents that the frame prints for functions of the DTM, for any thread. Its printouts are told before the
// first one is made; whole documents may come later.
class CDocumentationService {
 public:
  // The user interface outlives the service, as does what the environment names.
  CDocumentationService(const CUpDownLoadEnvironment& environment, const CUIServiceBase& user_interface)
      : environment_(environment), user_interface_(user_interface) {}

  // Prints parameters of the offline image, which are chosen in what this gives. Null when the function has a printout
  // already. One without a title is headed with the device type.
  CDMDocumentation* AddDocumentation(std::int32_t function_id, std::u16string_view title,
                                     std::u16string_view general_title);
  // Prints what all views of a control show. False when the function has a printout already.
  bool AddUIDocumentation(std::int32_t function_id, std::u16string_view title, std::u16string_view control,
                          std::int32_t image_key);
  // A whole document takes the place of the function's printout. False when there is one already.
  bool RegisterFunctionDocumentation(std::int32_t function_id, std::u16string_view document) {
    const std::lock_guard lock(mutex_);
    return texts_.emplace(function_id, document).second;
  }
  bool UnregisterFunctionDocumentation(std::int32_t function_id) {
    const std::lock_guard lock(mutex_);
    return texts_.erase(function_id) > 0;
  }

  // Empty for a function without a printout, and when none can be made. Never raises: the user learns of a failure,
  // once also of values that could not be read. These stand in the document as the image has them.
  std::u16string GetDocumentation(const PrintRequest& request) const;

 private:
  struct Printout {
    CDMDocumentation sections;
    std::u16string control = {};  // when its views are printed
    std::int32_t image_key = kOfflineImage;
  };
  std::optional<std::u16string> FindText(std::int32_t function_id) const;
  std::u16string Print(const Printout& printout, const PrintRequest& request) const;

  const CUpDownLoadEnvironment environment_;
  const CUIServiceBase& user_interface_;
  std::map<std::int32_t, Printout> printouts_;  // by function
  mutable std::mutex mutex_;                    // guards the next one
  std::map<std::int32_t, std::u16string> texts_;
};

}  // namespace dtm
