// Emoji in chat and mail: sent between marks that the server lets pass, and drawn as segments of their own.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace emojiText {

struct Character {
  std::string_view text;
  size_t next;  // where the following one begins
};
/// The character at a byte of the text, by its first byte; nothing past the end.
std::optional<Character> readUtf8Char(std::string_view text, size_t position);

/// Puts every run of emoji between "{EST}" and "{EET}", for text on its way to the server.
std::string wrapEmoji(std::string_view text);
/// Takes the marks away again.
std::string stripEmojiMarks(std::string_view text);
/// Turns marked runs in markup into segments drawn with the emoji font; the text goes on in its own look.
std::string emojiToRichText(std::string_view markup);
/// The same for road signs, "{1}" to "{36}".
std::string roadIconsToRichText(std::string_view markup);
/// Leaves out those characters; ASCII always stays.
std::string stripFilteredChars(std::string_view text, const std::set<char32_t>& filtered = {});

}  // namespace emojiText
