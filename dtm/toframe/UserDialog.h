#pragma once

#include "DeviceModel/BaseLibraryInterfaces.h"
#include "dtm/toframe/FrameCalls.h"

namespace dtm {

// Lets the frame show messages to the user. A call returns when the user has answered.
class CUserDialog : public IUserDialog {
 public:
  explicit CUserDialog(const IFrameAccess& frame) : frame_(frame) {}

  // With the button OK alone. Raises error 526 when the message breaks its schema.
  void ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text) const;
  // Raises nothing: a question that can't be asked, or has no answer, is logged and gives kNone.
  MessageAnswer ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text,
                           MessageButtons buttons, MessageButton default_button) override;
  bool IsThere() const override;

 private:
  // Gives the frame's answer, which is empty when the message could not be shown; the log tells why.
  std::u16string Send(std::u16string_view message) const;

  const IFrameAccess& frame_;
};

}  // namespace dtm
