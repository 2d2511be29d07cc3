/*
 * Splits delimited texts and writes numbers, durations and moments for display, without keeping
 * any state. The formatters build on each other: numbers get their separators from
 * formatThousands(), long countdowns fall back to formatTimeLeft(), and dates and clock times
 * share local(). Clock functions take seconds while date functions take milliseconds and convert
 * them. parsePairs() splits twice, at commas and then at colons.
 */
#include "model/text.h"

#include <fmt/format.h>

#include <cmath>
#include <ctime>

#include "engine/core/Engine.h"
#include "engine/core/utf8.h"

namespace {

// Hours are the total and not the rest after the days: 97509 seconds are 1 day and 27 hours, 5
// minutes, 9 seconds. formatTimeLeft() shows the 27, formatActTimeLeft() reduces it to 03 beside
// the day. Negative durations count as 0.
struct Duration {
  int64_t days, hours, minutes, seconds;

  explicit Duration(double given) {
    const int64_t all = std::max<int64_t>(0, Value(given).toInt());
    days = all / 86400, hours = all / 3600, minutes = all / 60 % 60, seconds = all % 60;
  }
};

std::tm local(double seconds) {
  const std::time_t moment = Value(seconds).toInt();
  std::tm parts{};
  localtime_r(&moment, &parts);
  return parts;
}

}  // namespace

namespace me {

std::vector<std::string_view> splitStr(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  while (!text.empty()) {
    size_t end = text.find(separator);
    parts.push_back(text.substr(0, end));
    if (end == text.npos) break;
    text.remove_prefix(end + 1);
    // A separator at the very end stands before an empty last part, which the loop would otherwise
    // miss: "a," gives "a" and "".
    if (text.empty()) parts.emplace_back();
  }
  return parts;
}

std::string formatThousands(double number, std::string_view separator) {
  std::string text = Value(std::floor(number)).toText();
  size_t first = text.starts_with('-') ? 1 : 0;
  if (text.find_first_not_of("0123456789", first) != text.npos) return text;  // 1e+30
  // Works from the right so that earlier insertions don't shift later ones: "1234567" becomes
  // "1234,567", then "1,234,567". Starting at `first` keeps a separator from following the minus
  // sign.
  for (size_t at = text.size(); at > first + 3;) text.insert(at -= 3, separator);
  return text;
}

double parseThousands(std::string_view text) {
  std::string digits(text);
  std::erase(digits, ',');
  return Value(std::move(digits)).toNumber();
}

// Negative numbers reach none of the thresholds and are written in full.
std::string formatShortNumber(double number) {
  if (number >= 1e9) return fmt::format("{:.1f}b", number / 1e9);
  if (number >= 1e6) return fmt::format("{:.1f}m", number / 1e6);
  if (number >= 1e4) return fmt::format("{:.1f}k", number / 1e3);
  return formatThousands(number);
}

std::string formatNumber(double number) {
  // Negated so that NaN is caught too. Below this limit the hundredths stay under 1e15, where a
  // double still holds every whole number.
  if (!(std::abs(number) < 1e13)) return formatThousands(number);
  // The sign is set aside because formatThousands() rounds down, which would turn -1.25 into -2.
  // For 1234.5 there are 123450 hundredths: "1,234" and a rest of 50, written as ".5".
  const double hundredths = std::round(std::abs(number) * 100);
  std::string text = formatThousands(std::trunc(hundredths / 100));
  if (const double rest = std::fmod(hundredths, 100); rest > 0)
    text += std::fmod(rest, 10) ? fmt::format(".{:02}", rest) : fmt::format(".{}", rest / 10);
  // What rounds to zero loses its sign: -0.001 gives "0".
  return number < 0 && hundredths > 0 ? "-" + text : text;
}

std::string formatTimeLeft(double seconds) {
  const Duration left(seconds);
  return fmt::format("{}:{:02}:{:02}", left.hours, left.minutes, left.seconds);
}

std::string formatActTimeLeft(double seconds) {
  const Duration left(seconds);
  if (!left.days) return formatTimeLeft(seconds);
  return fmt::format("{}{} {:02}:{:02}:{:02}", left.days, "daysShort"_text, left.hours % 24, left.minutes,
                     left.seconds);
}

std::string formatClockTime(double seconds) {
  const std::tm at = local(seconds);
  return fmt::format("{:02}:{:02}:{:02}", at.tm_hour, at.tm_min, at.tm_sec);
}

std::string formatScheduleTime(double seconds) { return formatClockTime(seconds).substr(0, 5); }

std::string formatDate(double ms) {
  const std::tm at = local(ms / 1000);
  return fmt::format("{}/{:02}/{:02}", at.tm_year + 1900, at.tm_mon + 1, at.tm_mday);
}

std::string formatDateTime(double ms) { return formatDate(ms) + " " + formatScheduleTime(ms / 1000); }

std::string degreeName(int64_t degree) {
  constexpr TextId names[] = {"leader"_text, "viceLeader"_text, "officer"_text, "member"_text};
  return degree >= 1 && degree <= 4 ? names[degree - 1] : "";
}

std::string cleanInputText(std::string_view typed) {
  std::string clean;
  size_t end = 0;  // behind the last character that is no blank
  for (size_t at = 0; at < typed.size();) {
    const size_t from = at;
    const char32_t c = nextCharacter(typed, at);
    const bool blank = c == ' ' || c == '\n' || c == 0x3000;
    // Blanks are dropped only at the start; later ones are kept for now, as another character may
    // follow. Tabs count as control characters and go everywhere.
    if ((c < ' ' && c != '\n') || (c >= 0x7F && c < 0xA0) || c == 0xFFFD || (blank && clean.empty()))
      continue;
    clean += typed.substr(from, at - from);
    if (!blank) end = clean.size();
  }
  // Cuts the blanks at the end: "  a b \n" has become "a b \n" with `end` at 3, which leaves "a
  // b".
  clean.resize(end);
  return clean;
}

}  // namespace me

// An entry without a colon becomes a list of one item, and an empty entry between two commas an
// empty list.
Value parsePairs(std::string_view text) {
  Value pairs = Value::list();
  for (std::string_view part : me::splitStr(text, ',')) {
    Value pair = Value::list();
    for (std::string_view item : me::splitStr(part, ':')) pair.push(item);
    pairs.push(pair);
  }
  return pairs;
}
