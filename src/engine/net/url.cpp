/*
 * Percent-encodes text byte by byte and turns it back, so a UTF-8 character of two bytes becomes
 * two %XX groups.
 */
#include "engine/net/url.h"

#include <charconv>

static std::string encode(std::string_view value, std::string_view alsoPlain) {
  constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-.";
  constexpr std::string_view kDigits = "0123456789ABCDEF";
  std::string text;
  for (unsigned char byte : value) {
    if (kPlain.find(char(byte)) != kPlain.npos || alsoPlain.find(char(byte)) != alsoPlain.npos)
      text += char(byte);
    else
      text.append({'%', kDigits[byte >> 4], kDigits[byte & 15]});
  }
  return text;
}

std::string urlEncode(std::string_view value) { return encode(value, ""); }
// A "%" is encoded too, so the path must not be encoded already: "%20" would become "%2520".
std::string urlEncodePath(std::string_view path) { return encode(path, "/_~!$&'()*+,;=:@"); }

std::string urlDecode(std::string_view text) {
  std::string value;
  for (size_t i = 0; i < text.size(); ++i) {
    const char* digits = text.data() + i + 1;
    unsigned char byte = 0;
    // Both digits must be read: "%2B" gives a "+", while "%2G" stops after one and stays as it is.
    if (text[i] == '%' && i + 2 < text.size() &&
        std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
      value += char(byte);
      i += 2;
    } else {
      value += text[i] == '+' ? ' ' : text[i];
    }
  }
  return value;
}
