#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "DeviceModel/parameters/VirtualMemory.h"
#include "DeviceModel/views/UILayoutDescription.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

// The options to choose from, which stand in one text with ";" between them.
std::vector<std::u16string_view> SplitOptions(std::u16string_view options);

// What a running method shows in a control: a caption, one thing to read, choose or enter, and buttons. The control
// sends the page back with the button and the value of the user in the place of the prepared ones.
class CMethodPage {
 public:
  // The user's answer repeats the number, which is not 0, and so tells which page is answered.
  CMethodPage(std::u16string_view title, std::uint32_t number);

  // With a line height, the text's field grows with its lines.
  void AddText(std::u16string_view text, std::int32_t width, std::int32_t line_height);
  void AddChoice(std::u16string_view text, std::u16string_view options);
  void AddEntry(std::u16string_view text, const CVirtualMemory& image, const CPrimitiveParameter& parameter);
  // The window may close on this page: nothing follows.
  void SetLast() { page_.SetAttribute(u"isLast", u"1"); }
  // For a page that may go without an answer.
  void AddNoValue() { response_.AddElement(u"Value"); }
  // The first button is the default.
  void AddOk(std::uint32_t id) { AddButton(id, u"ok", u"METHOD_LABEL_OK"); }
  void AddCancel(std::uint32_t id) { AddButton(id, u"cancel", u"METHOD_LABEL_CANCEL"); }

  std::uint32_t GetNumber() const { return number_; }
  std::u16string Xml() const { return document_.Xml(); }

 private:
  void AddButton(std::uint32_t id, std::u16string_view tag, std::u16string_view label);
  void PrepareValue(std::u16string_view tag, std::u16string_view value);

  const std::uint32_t number_;
  XmlDocument document_;
  XmlNode page_;
  CUILayoutDescription layout_;
  XmlNode data_;
  XmlNode response_;
};

// What the user did with a page.
struct MethodAnswer {
  // Raises kErrorInvalidXml for a text that is no XML.
  explicit MethodAnswer(std::u16string_view page);

  std::uint32_t page = 0;  // its number; 0 from a control that does not repeat it
  std::u16string clicked;
  std::u16string value;
};

}  // namespace dtm
