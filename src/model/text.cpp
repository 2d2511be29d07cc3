#include "model/text.h"

#include <cmath>

namespace me {

std::vector<std::string_view> splitStr(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  while (!text.empty()) {
    size_t end = text.find(separator);
    parts.push_back(text.substr(0, end));
    if (end == text.npos) break;
    text.remove_prefix(end + 1);
    if (text.empty()) parts.emplace_back();
  }
  return parts;
}

std::string formatThousands(double number, std::string_view separator) {
  std::string text = Value(std::trunc(number)).toText();
  size_t first = text.starts_with('-') ? 1 : 0;
  if (text.find_first_not_of("0123456789", first) != text.npos) return text;  // 1e+30
  for (size_t at = text.size(); at > first + 3;) text.insert(at -= 3, separator);
  return text;
}

}  // namespace me

Value parsePairs(std::string_view text) {
  Value pairs = Value::list();
  for (std::string_view part : me::splitStr(text, ',')) {
    Value pair = Value::list();
    for (std::string_view item : me::splitStr(part, ':')) pair.push(item);
    pairs.push(pair);
  }
  return pairs;
}
