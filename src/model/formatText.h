// Values put into texts. The caller names the kind of places that the text has. What is put in is never
// looked at again, so nobody's name can bring places of its own.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "protocol/Value.h"

/// "$1" or "$(1)": the first value. A place without a value stays as it is.
std::string fillNumbered(std::string_view text, const std::vector<Value>& values);
template <class... Values>
std::string formatText(std::string_view text, const Values&... values) {
  return fillNumbered(text, {Value(values)...});
}

/// "%s", "%d" or "%i": the next value, or "none" when there are no more; "%%" is a percent sign.
std::string fillPercentS(std::string_view text, const std::vector<Value>& values);
template <class... Values>
std::string formatPercent(std::string_view text, const Values&... values) {
  return fillPercentS(text, {Value(values)...});
}

/// "{1}": the first value. A place without a value stays as it is.
std::string fillBraces(std::string_view text, const std::vector<Value>& values);

/// For texts that the server names: their places are of any of these kinds.
std::string fillPlaces(std::string_view text, const std::vector<Value>& values);

namespace me {
/// Any other mark, such as "#": the next value.
std::string fillMarks(std::string_view text, std::string_view mark, const std::vector<Value>& values);
}  // namespace me

// ---- texts as the server and the tables have them, with ids in them

/// An id with its values ("tid91023@tid90608@12"), which may be ids too. Without a text of that id it stays
/// as it is.
std::string formatTidText(std::string_view text);      // places as in formatText
std::string formatTidPercentS(std::string_view text);  // as in fillPlaces
/// The same with id and values as a list.
std::string formatTidListPercentS(const Value& list);
/// Replaces every id in the text; one with values has places as in fillBraces and ends with "~".
std::string resolveTidText(std::string_view text);
/// The list with that done to every text in it.
Value resolveTidList(const Value& list);
/// The text of an id, or the value as it stands.
std::string textOrTid(const Value& value);
/// 0: as it stands; 1 and 2: formatTidPercentS; 3: formatTidListPercentS; 4: resolveTidText.
std::string resolveTextByMode(const Value& text, int64_t mode);
/// Between two words: nothing in Chinese.
std::string_view wordSpace();

/// A text of somebody else for a place with one line: its line breaks become blanks.
std::string oneLine(std::string text);

// ---- texts cut to a width, where a character counts 1, and 2 outside ASCII

int textWidth(std::string_view text);

struct SplitText {
  std::string head, rest;
};
SplitText splitAtWidth(std::string_view text, int width);
/// With "..." in place of what is cut off.
std::string cutTextWidth(std::string_view text, int width = 10);
