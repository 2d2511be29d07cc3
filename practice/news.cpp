/*
 * Sends a lord's news as a notice number with its words, and writes places ("3:7") and amounts
 * ("3@" and JSON) as such words.
 */
#include "practice/news.h"

#include <fmt/format.h>

void tellNews(const Lord& lord, Notice what, std::initializer_list<Value> words) {
  lord.tell(MsgType::ROLE_NOTICE, {{"id", int64_t(what)}, {"txt", Value::list(words)}});
}

std::string wordFor(Tile place) { return fmt::format("{}:{}", place.x, place.y); }

std::string wordFor(const Amounts& amounts, Wares kind) {
  return fmt::format("{}@{}", int64_t(kind), toJson(listOf(amounts)));
}
