/*
 * Turns a message into an FDTUserMessage document, has the frame show it and reads the pressed
 * button from the frame's answer. Both forms of ShowDialog go through BuildMessage and Send, and
 * ShowMessage runs the form without a question on another thread. The texts in open_ are shared by
 * all copies and guarded by its mutex.
 */
#include "dtm/toframe/UserDialog.h"

#include "foundation/documents/XMLLoader.h"
#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/Logger.h"
#include "foundation/threads/InvokeAsync.h"

namespace dtm {

namespace {

// Raises kErrorInvalidXml when the message breaks its schema.
std::u16string BuildMessage(MessageType type, std::u16string_view title, std::u16string_view text,
                            MessageButtons buttons, MessageButton default_button) {
  XmlDocument document;
  auto root = document.AddElement(u"FDT", u"x-schema:FDTUserMessageSchema.xml");
  root.SetAttribute(u"xmlns:fdt", u"x-schema:FDTDataTypesSchema.xml");
  auto message = root.AddElement(u"FDTUserMessage");
  message.SetAttribute(u"messageType", MessageTypeToString(type));
  message.SetAttribute(u"messageButtons", MessageButtonsToString(buttons));
  message.SetAttribute(u"messageDefault", MessageButtonToString(default_button));
  message.SetAttribute(u"title", title);
  message.AddElement(u"TextLine").SetAttribute(u"fdt:string", text);
  // Checked only when complete and before it is sent, so a frame never gets a message that breaks
  // the schema.
  GetXMLLoader().Validate(FormatLocation(HERE), document);
  return document.XmlWithDeclaration();
}

}  // namespace

void CUserDialog::ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text) const {
  // Built before the frame is asked for its dialogs, so a bad message raises the same error with
  // any frame.
  const auto message = BuildMessage(type, title, text, MessageButtons::kOk, MessageButton::kOk);
  if (IsThere()) {
    Send(message);
  } else {
    frame_->SignalError(text);
  }
}

MessageAnswer CUserDialog::ShowDialog(MessageType type, std::u16string_view title, std::u16string_view text,
                                      MessageButtons buttons, MessageButton default_button) try {
  const auto answer = GetXMLLoader().LoadFromString(Send(BuildMessage(type, title, text, buttons, default_button)));
  return StringToMessageButton(CXMLUtilities::GetNodeValueChecked(answer, u"//@resultMessage"));
} catch (...) {
  LogCaught(HERE);
  return MessageAnswer::kNone;
}

void CUserDialog::ShowMessage(MessageType type, std::u16string_view title, std::u16string_view text) {
  {
    const std::lock_guard lock(open_->mutex);
    // The set refuses a duplicate, and emplace then gives false in second.
    if (!open_->texts.emplace(text).second) return;
  }
  const auto forget = [open = open_, text = std::u16string(text)](void*) {
    const std::lock_guard lock(open->mutex);
    open->texts.erase(text);
  };
  // The thread gets its own copies, as the views and this object may be gone before it runs. A
  // shared_ptr calls its deleter even for a null pointer, so "end" forgets the text when the task
  // is destroyed, also after an exception.
  InvokeAsync([dialog = *this, type, title = std::u16string(title), text = std::u16string(text),
               end = std::shared_ptr<void>(nullptr, forget)] { dialog.ShowDialog(type, title, text); });
}

bool CUserDialog::IsThere() const {
  const auto container = frame_->GetContainer();
  return container && container.As<IFdtDialog>();
}

std::u16string CUserDialog::Send(std::u16string_view message) const try {
  // A state that forbids the dialog raises here; the handler below logs it and returns the empty
  // text.
  frame_->VerifyCondition(FrameCall::kDialog);
  const auto dialog = frame_->GetContainer().As<IFdtDialog>();
  const Bstr system_tag(frame_->GetSystemTag());
  const Bstr text(message);
  Bstr answer;
  if (dialog && Succeeded(dialog->UserDialog(system_tag.Get(), text.Get(), answer.Out()))) {
    return std::u16string(answer.View());
  }
  GetLogger().Log(kLogWarning, {}, HERE, u"UserDialog failed!");
  return {};
} catch (...) {
  LogCaught(HERE);
  return {};
}

}  // namespace dtm
