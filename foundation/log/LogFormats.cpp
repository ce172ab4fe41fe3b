/*
 * Turns one LogEntry into text as a CSV line, a plain XML element or a log4net event. The three
 * public functions share one signature, so that a logger can hold any of them in one function
 * pointer; the XML forms ignore the separator. Time and UtcOffset supply the time stamps, and
 * Escape is applied to the text fields of the XML forms.
 */
#include "foundation/log/LogFormats.h"

#include <cstdlib>

#include "platform/Format.h"

namespace dtm {

namespace {

// The pattern has to take all seven numbers in this order, from year to millisecond.
std::u16string Time(const CalendarTime& time, std::u16string_view pattern) {
  return FormatText(pattern, time.year, time.month, time.day, time.hour, time.minute, time.second, time.millisecond);
}

std::u16string UtcOffset(const CalendarTime& time) {
  // Division and remainder would both keep a minus sign, so it is taken off first: -90 minutes
  // gives "-01:30".
  const int minutes = std::abs(time.utc_offset_minutes);
  return FormatText(u"%s%02d:%02d", time.utc_offset_minutes < 0 ? u"-" : u"+", minutes / 60, minutes % 60);
}

// In an attribute, a line feed that is not escaped would read back as a blank.
std::u16string Escape(std::u16string_view text, std::u16string_view line_feed = u"\n") {
  std::u16string result;
  // A single pass over the input, so the ampersands that it adds are not escaped again.
  for (const char16_t c : text) {
    switch (c) {
      case u'&':
        result += u"&amp;";
        break;
      case u'<':
        result += u"&lt;";
        break;
      case u'>':
        result += u"&gt;";
        break;
      case u'"':
        result += u"&quot;";
        break;
      case u'\n':
        result += line_feed;
        break;
      default:
        // XML 1.0 forbids most control characters, so they become blanks, a carriage return
        // included; a tab stays.
        result += c < 0x20 && c != u'\t' ? u' ' : c;
    }
  }
  return result;
}

}  // namespace

std::u16string FormatCsv(const LogEntry& entry, std::u16string_view separator) {
  std::u16string line = Time(entry.time, u"%04d-%02d-%02d %02d:%02d:%02d,%03d");
  line += separator;
  line += FormatText(u"[TID=%d]", entry.thread);
  line += separator;
  line += FormatText(u"%d", entry.level);
  for (const std::u16string_view field :
       {std::u16string_view(entry.logger), entry.location, entry.message, entry.details}) {
    line += separator;
    line += u'"';
    line += field;
    line += u'"';
  }
  return line + u'\n';
}

std::u16string FormatXml(const LogEntry& entry, std::u16string_view) {
  const std::pair<std::u16string_view, std::u16string> fields[] = {
      {u"TimeStamp", Time(entry.time, u"%04d-%02d-%02d %02d:%02d:%02d.%03d")},
      {u"Thread", FormatText(u"%d", entry.thread)},
      {u"Level", FormatText(u"%d", entry.level)},
      {u"Logger", Escape(entry.logger)},
      {u"Class", Escape(entry.location)},
      {u"Message", Escape(entry.message)},
      {u"Details", Escape(entry.details)},
  };
  std::u16string text = u"<LogEntry>\n";
  for (const auto& [name, value] : fields) text += FormatText(u"\t<%s>%s</%s>\n", name, value, name);
  return text + u"</LogEntry>\n";
}

std::u16string FormatLog4net(const LogEntry& entry, std::u16string_view) {
  // Used for the values that land in attributes. The message is element content and keeps its line
  // feeds.
  constexpr auto kLineFeed = u"&#10;";
  return FormatText(
      u"<log4net:event logger=\"%s\" timestamp=\"%s\" level=\"%d\" thread=\"%d\">\n"
      u"\t<log4net:message>%s</log4net:message>\n"
      u"\t<log4net:properties>\n"
      u"\t\t<log4net:data name=\"Details\" value=\"%s\"/>\n"
      u"\t</log4net:properties>\n"
      u"\t<log4net:locationInfo class=\"%s\" method=\"\" file=\"\" line=\"\"/>\n"
      u"</log4net:event>\n",
      Escape(entry.logger, kLineFeed), Time(entry.time, u"%04d-%02d-%02dT%02d:%02d:%02d.%03d") + UtcOffset(entry.time),
      entry.level, entry.thread, Escape(entry.message), Escape(entry.details, kLineFeed),
      Escape(entry.location, kLineFeed));
}

}  // namespace dtm
