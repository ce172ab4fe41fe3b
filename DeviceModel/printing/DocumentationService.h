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

// A frame's request for the printout of a function.
struct PrintRequest {
  std::int32_t function_id;
  UserRoles user;              // decides what is printed, just as on the screen
  VersionInformation version;  // of the device type
  // Returns the device's tag. Called after the device was read, as the device may have told another tag.
  std::function<std::u16string()> get_tag = [] { return std::u16string(); };
  bool reads_device = false;  // reads the values of online views before they are printed
};

// Makes the documents that the frame prints for functions of the DTM. Safe to use from any thread, but AddDocumentation
// and AddUIDocumentation must be called before the first document is made.
class CDocumentationService {
 public:
  // `user_interface`, and all that `environment` refers to, must outlive the service.
  CDocumentationService(const CUpDownLoadEnvironment& environment, const CUIServiceBase& user_interface)
      : environment_(environment), user_interface_(user_interface) {}

  // Gives a function a printout of chosen parameters of the offline image. The caller enters the parameters into the
  // returned object. Null when the function already has a printout. A printout without a title is headed with the
  // device type.
  CDMDocumentation* AddDocumentation(std::int32_t function_id, std::u16string_view title,
                                     std::u16string_view general_title);
  // Gives a function a printout of what all views of a control show. Returns false when the function already has a
  // printout.
  bool AddUIDocumentation(std::int32_t function_id, std::u16string_view title, std::u16string_view control,
                          std::int32_t image_key);
  // Gives a function a finished document, which takes the place of its printout. Returns false when the function
  // already has a finished document.
  bool RegisterFunctionDocumentation(std::int32_t function_id, std::u16string_view document) {
    const std::lock_guard lock(mutex_);
    return texts_.emplace(function_id, document).second;
  }
  bool UnregisterFunctionDocumentation(std::int32_t function_id) {
    const std::lock_guard lock(mutex_);
    return texts_.erase(function_id) > 0;
  }

  // Returns the document for the frame. Empty for a function without a printout, and when the document can't be made.
  // Never raises: the user is told of a failure. The user is also told, once, when values could not be read. Of these,
  // what views read again and again, such as readings and setpoints, is printed as invalid, all else as the image has
  // it.
  std::u16string GetDocumentation(const PrintRequest& request) const;

 private:
  struct Printout {
    CDMDocumentation sections;
    std::u16string control = {};  // the control whose views are printed; empty for chosen parameters
    std::int32_t image_key = kOfflineImage;
  };
  std::optional<std::u16string> FindText(std::int32_t function_id) const;
  std::u16string Print(const Printout& printout, const PrintRequest& request) const;

  const CUpDownLoadEnvironment environment_;
  const CUIServiceBase& user_interface_;
  std::map<std::int32_t, Printout> printouts_;  // by function id
  mutable std::mutex mutex_;                    // guards texts_
  std::map<std::int32_t, std::u16string> texts_;
};

}  // namespace dtm
