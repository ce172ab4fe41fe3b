/*
 * Scans a text from left to right and copies it to the result, with each place replaced by its
 * value, which is not scanned again.
 */
#include "DeviceModel/methods/Message.h"

#include "foundation/errors/BaseException.h"

namespace dtm {

std::u16string ExpandMessage(std::u16string_view message, const MessageValues& values) {
  std::u16string result;
  for (;;) {
    const auto percent = message.find(u'%');
    const auto open = message.find(u'{', percent);
    const auto close = message.find(u'}', open);
    if (close == message.npos) return result.append(message);
    // Only the last percent sign before the brace opens a place, and an earlier one is kept as
    // text: "%%{0}" gives "%" and then the value.
    if (message.substr(percent + 1, open - percent - 1).find(u'%') != message.npos) {
      result.append(message.substr(0, percent + 1));
      message.remove_prefix(percent + 1);
      continue;
    }
    const auto name = message.substr(open + 1, close - open - 1);
    const auto value = values.find(name);
    if (value == values.end()) throw CBaseException(HERE, u"Input message is invalid!", std::u16string(name));
    result.append(message.substr(0, percent)).append(value->second);
    message.remove_prefix(close + 1);
  }
}

}  // namespace dtm
