#pragma once

#include <memory>
#include <utility>

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/toframe/FrameCalls.h"

namespace dtm {

// Lets the frame show messages to the user. ShowDialog returns when the user has answered.
class CUserDialog : public IUserDialog {
 public:
  explicit CUserDialog(std::shared_ptr<const IFrameAccess> frame) : frame_(std::move(frame)) {}

  // Shows a message with only the button OK. Raises kErrorInvalidXml when the message breaks its schema.
  void ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text) const;
  // Never raises. When the question can't be asked or gets no answer, logs the reason and returns kNone.
  MessageAnswer ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text,
                           MessageButtons buttons, MessageButton default_button) override;
  void ShowMessage(MessageType type, std::u16string_view title, std::u16string_view text) override;
  bool IsThere() const override;

 private:
  // Returns the frame's answer. When the message could not be shown, logs the reason and returns an empty text.
  std::u16string Send(std::u16string_view message) const;

  const std::shared_ptr<const IFrameAccess> frame_;
};

}  // namespace dtm
