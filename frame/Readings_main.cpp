/*
 * Prints a table of the detector's values about once a second, until an end signal comes or the
 * duration is over. ShowReadings drives the rounds; WriteTable goes through the rows and has Ask
 * request and describe each value through the DTM. Because a requested value may arrive later, a
 * question mark from Ask makes ShowReadings build the table again after a short Pause.
 */
#include <cstdio>
#include <sys/eventfd.h>
#include <unistd.h>

#include "DtmSpecific/ParameterIds.h"
#include "foundation/text/Conversions.h"
#include "frame/EndSignals.h"
#include "frame/Programs_main.h"
#include "frame/Workplace.h"
#include "platform/Format.h"
#include "platform/Text.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

namespace {

struct Row {
  const char* title;
  std::vector<ParameterId> parameters;
};

// A row without parameters is a heading. WriteTable pads titles to 14 and values to 26 characters,
// with a space before each value, so the columns begin at 15 and 42, counted from 0, and the
// sensor heading has to match.
const Row kRows[] = {{"Tag", {ids::tag}},
                     {"Serial number", {ids::device_id}},
                     {"Faults", {ids::VAR_systemStatusCrit}},
                     {"Relays", {ids::VAR_relayStatus}},
                     {"\n               Sensor 1                   Sensor 2", {}},  // above the columns
                     {"Reading", {ids::VAR_sensorValue_1, ids::VAR_sensorValue_2}},
                     {"Status", {ids::VAR_sensorStatus_1, ids::VAR_sensorStatus_2}},
                     {"Gas", {ids::VAR_sensorType_1, ids::VAR_sensorType_2}},
                     {"Warning at", {ids::VAR_warnSetpoint_1, ids::VAR_warnSetpoint_2}},
                     {"Alarm at", {ids::VAR_alarmSetpoint_1, ids::VAR_alarmSetpoint_2}}};

// Returns the text that the user reads: for a choice its caption, for flags those that are set.
std::u16string GetText(const XmlNode& data) {
  const auto value = data.Attribute(u"value").value_or(u"");
  for (const auto& choice : data.SelectAllWith(u".//Choice", u"tag", value)) return *choice.Attribute(u"caption");
  const auto flags = data.SelectAll(u".//BitEnumerator");
  if (flags.empty()) return value + u" " + data.Attribute(u"unit").value_or(u"");
  std::u16string text;
  for (const auto& flag : flags) {
    // Flag values are bit masks: the value 5 shows the labels of the flags 1 and 4, but not that
    // of 2.
    const auto bit = CConversions::ToULong(*flag.Attribute(u"value"), 10);
    if (bit & CConversions::ToULong(value, 10)) text += (text.empty() ? u"" : u", ") + *flag.Attribute(u"label");
  }
  return text.empty() ? u"none" : text;
}

// Returns the value that the DTM knows, while it reads the next one. A doubtful value is marked, and a remark says why.
std::string Ask(const ComPtr<IDtm>& dtm, ParameterId id, std::string& remarks) {
  RequestDetectorValue(dtm, id);
  const auto element = DescribeDetectorValue(dtm, id).Root();
  if (element.Attribute(u"available") == u"0") return "?";
  const auto text = ToUtf8(GetText(element));
  const auto reason = element.Attribute(u"semanticError");
  if (!reason) return text;
  remarks += "! " + ToUtf8(*element.Attribute(u"label") + u": " + *reason) + "\n";
  return text + " !";
}

std::string WriteTable(const ComPtr<IDtm>& dtm) {
  std::string table, remarks;
  for (const auto& [title, parameters] : kRows) {
    table += ToUtf8(FormatText(u"%-14s", FromUtf8(title)));
    for (const auto id : parameters) table += ToUtf8(FormatText(u" %-26s", FromUtf8(Ask(dtm, id, remarks))));
    table += "\n";
  }
  return table + remarks;
}

void Pause(Clock::milliseconds time) {
  // Nobody sets this event, so the wait lasts the full time and serves messages meanwhile, which a
  // plain sleep would not do.
  Event never(Event::Reset::kManual);
  Wait::For(never, time, Pump::kMessages);
}

}  // namespace

void ShowReadings(std::optional<Clock::milliseconds> duration) {
  const Apartment::Scope apartment;
  const auto frame = MakeCom<FrameApplication>();
  Workplace workplace(frame);
  const bool is_terminal = isatty(STDOUT_FILENO);
  std::printf("%sThere is no screen for a window. This is what the detector measures, until Ctrl+C:\n\n",
              is_terminal ? "\033[H\033[J" : "");
  const int end_signal = AwaitEndSignal();
  eventfd_t count;
  const auto begin = Clock::Elapsed();
  // The descriptor must not block: the read fails as long as no signal has come, and that failure
  // keeps the loop going. The duration is looked at only between rounds, so a round that has begun
  // is finished.
  while (eventfd_read(end_signal, &count) != 0 && (!duration || Clock::Elapsed() - begin < *duration)) {
    auto table = WriteTable(workplace.GetDtm());
    // A detector that is there answers soon.
    for (int i = 0; i < 10 && table.find('?') != table.npos; ++i) {
      Pause(std::chrono::milliseconds(100));
      table = WriteTable(workplace.GetDtm());
    }
    // Goes back to the third line and clears from there, so the heading stays; a pipe or file gets
    // the tables one after another.
    std::printf("%s%s", is_terminal ? "\033[3H\033[J" : "", table.c_str());
    for (const auto& line : frame->TakeLines()) {
      if (line.starts_with("OnErrorMessage") || line.starts_with("UserDialog")) std::printf("%s\n", line.c_str());
    }
    std::printf("\n");
    std::fflush(stdout);
    Pause(std::chrono::seconds(1));
  }
}

}  // namespace dtm
