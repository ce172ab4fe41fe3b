#pragma once

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/toframe/FrameCalls.h"

namespace dtm {

// Lets the frame show messages to the user. A call returns when the user has answered.
class CUserDialog : public IUserDialog {
 public:
  explicit CUserDialog(const IFrameAccess& frame) : frame_(frame) {}

  // Shows a message with only the button OK. Raises error 526 when the message breaks its schema.
  void ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text) const;
  // Never raises. When the question can't be asked or gets no answer, logs the reason and returns kNone.
  MessageAnswer ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text,
                           MessageButtons buttons, MessageButton default_button) override;
  bool IsThere() const override;

 private:
  // Returns the frame's answer. When the message could not be shown, logs the reason and returns an empty text.
  std::u16string Send(std::u16string_view message) const;

  const IFrameAccess& frame_;
};

}  // namespace dtm
