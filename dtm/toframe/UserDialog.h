#pragma once

#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <utility>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/toframe/FrameCalls.h"

namespace dtm {

// Lets the frame show messages to the user. ShowDialog returns when the user has answered. A frame that has no dialogs
// shows a message without a question among its error messages. Copies know of each other's messages.
class CUserDialog : public IUserDialog {
 public:
  explicit CUserDialog(std::shared_ptr<IFrameAccess> frame) : frame_(std::move(frame)) {}

  // Shows a message with only the button OK. Raises kErrorInvalidXml when the message breaks its schema.
  void ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text) const;
  // Never raises. When the question can't be asked or gets no answer, logs the reason and returns kNone.
  MessageAnswer ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text,
                           MessageButtons buttons, MessageButton default_button) override;
  // Without effect while the user has not answered an earlier message with this text.
  void ShowMessage(MessageType type, std::u16string_view title, std::u16string_view text) override;
  bool IsThere() const override;

 private:
  // Returns the frame's answer. When the message could not be shown, logs the reason and returns an empty text.
  std::u16string Send(std::u16string_view message) const;

  struct Open {
    std::mutex mutex;  // guards the texts
    std::set<std::u16string, std::less<>> texts;
  };

  const std::shared_ptr<IFrameAccess> frame_;
  const std::shared_ptr<Open> open_ = std::make_shared<Open>();
};

}  // namespace dtm
