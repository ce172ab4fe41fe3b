#include "DeviceModel/parameters/DateTimeParameter.h"

#include <array>
#include <chrono>
#include <optional>

#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

namespace {

constexpr std::uint32_t kMillisecondsADay = 24 * 60 * 60 * 1000;
constexpr auto kFirstDay = std::chrono::sys_days(std::chrono::year(1984) / 1 / 1);

// Reads a number wherever the pattern has zeros, with at most as many digits as there are zeros. The other characters
// of the pattern must stand in the text as they are. Blanks before a number do not count, nor does any text after the
// end of the pattern. Returns nothing when the text does not match.
std::optional<std::array<int, 7>> Scan(std::u16string_view text, std::u16string_view pattern) {
  std::array<int, 7> numbers = {};
  std::size_t count = 0;
  for (std::size_t i = 0; i < pattern.size();) {
    if (pattern[i] != u'0') {
      if (text.empty() || text.front() != pattern[i++]) return std::nullopt;
      text.remove_prefix(1);
      continue;
    }
    std::size_t width = 0;
    for (; i < pattern.size() && pattern[i] == u'0'; ++i) ++width;
    while (!text.empty() && text.front() == u' ') text.remove_prefix(1);
    std::size_t digits = 0;
    for (; digits < width && digits < text.size() && text[digits] >= u'0' && text[digits] <= u'9'; ++digits) {
      numbers[count] = numbers[count] * 10 + (text[digits] - u'0');
    }
    if (digits == 0) return std::nullopt;
    text.remove_prefix(digits);
    ++count;
  }
  return numbers;
}

std::optional<std::uint32_t> ToMilliseconds(int hour, int minute, int second, int millisecond) {
  if (hour > 23 || minute > 59 || second > 59) return std::nullopt;
  return static_cast<std::uint32_t>(((hour * 60 + minute) * 60 + second) * 1000 + millisecond);
}

std::u16string FormatTime(std::uint32_t milliseconds) {
  return FormatText(u"%02d:%02d:%02d.%03d", milliseconds / 3600000, milliseconds / 60000 % 60, milliseconds / 1000 % 60,
                    milliseconds % 1000);
}

}  // namespace

void CDateParameter::InitializeValue() {
  constexpr std::uint8_t kFirstOf2000[] = {1, 1, 100};
  GetValueWrapper().WriteBytes(kFirstOf2000);
}

std::u16string CDateParameter::Format(std::span<const std::uint8_t> value) const {
  return FormatText(u"%04d-%02d-%02d", 1900 + value[2], value[1], value[0]);
}

std::u16string CDateParameter::Describe(std::span<const std::uint8_t> value) const {
  const bool is_day = (std::chrono::year(1900 + value[2]) / value[1] / value[0]).ok();
  return is_day ? Format(value) : u"- - -";
}

ParameterEntry CDateParameter::ReadEntry(std::u16string_view text) const {
  if (const auto numbers = Scan(text, u"0000-00-00")) {
    const int year = (*numbers)[0], month = (*numbers)[1], day = (*numbers)[2];
    if (year >= 1900 && year <= 2155 && (std::chrono::year(year) / month / day).ok()) {
      return {
          {static_cast<std::uint8_t>(day), static_cast<std::uint8_t>(month), static_cast<std::uint8_t>(year - 1900)},
          {}};
    }
  }
  return {{}, FormatText(Translate(u"DATEPARAMETER_INVALID_DATE_FORMAT"), u"1900-01-01", u"2155-12-31")};
}

std::u16string CTimeParameter::Format(std::span<const std::uint8_t> value) const {
  const auto milliseconds = static_cast<std::uint32_t>(value[0] | value[1] << 8 | value[2] << 16) |
                            static_cast<std::uint32_t>(value[3]) << 24;
  const int days = value[4] | value[5] << 8;
  switch (GetTimeKind()) {
    case TimeKind::kDateAndTime: {
      const std::chrono::year_month_day date(kFirstDay + std::chrono::days(days + milliseconds / kMillisecondsADay));
      return FormatText(u"%04d-%02d-%02d %s", static_cast<int>(date.year()), static_cast<unsigned>(date.month()),
                        static_cast<unsigned>(date.day()), FormatTime(milliseconds % kMillisecondsADay));
    }
    case TimeKind::kTimeOfDay:
      return FormatTime(milliseconds);
    case TimeKind::kDuration:
      return FormatText(u"%dDays-%s", days, FormatTime(milliseconds));
  }
  return {};
}

ParameterEntry CTimeParameter::ReadEntry(std::u16string_view text) const {
  std::optional<std::uint32_t> milliseconds;
  std::int64_t days = 0;
  switch (GetTimeKind()) {
    case TimeKind::kDateAndTime:
      if (const auto n = Scan(text, u"0000-00-00 00:00:00.000")) {
        const auto [year, month, day, hour, minute, second, millisecond] = *n;
        const auto date = std::chrono::year(year) / month / day;
        if (date.ok() && year >= 1984) milliseconds = ToMilliseconds(hour, minute, second, millisecond);
        if (milliseconds) days = (std::chrono::sys_days(date) - kFirstDay).count();
      }
      break;
    case TimeKind::kTimeOfDay:
      if (const auto n = Scan(text, u"00:00:00.000")) milliseconds = ToMilliseconds((*n)[0], (*n)[1], (*n)[2], (*n)[3]);
      break;
    case TimeKind::kDuration:
      if (const auto n = Scan(text, u"00000Days-00:00:00.000")) {
        days = (*n)[0];
        milliseconds = ToMilliseconds((*n)[1], (*n)[2], (*n)[3], (*n)[4]);
      }
      break;
  }
  if (!milliseconds || days > 0xFFFF) return {{}, Translate(u"TIMEPARAMETER_INVALID_TIME_FORMAT")};
  std::vector<std::uint8_t> value;
  for (const int shift : {0, 8, 16, 24}) value.push_back(static_cast<std::uint8_t>(*milliseconds >> shift));
  for (const int shift : {0, 8}) value.push_back(static_cast<std::uint8_t>(days >> shift));
  return {std::move(value), {}};
}

}  // namespace dtm
