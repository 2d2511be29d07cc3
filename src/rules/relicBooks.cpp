/*
 * Answers what the player has of a book and what raising it costs, from two item maps, the bag and
 * the worn books, and from table cells that pack lists into text. It keeps no state, so an answer
 * is true only for the moment of the call. raisingPrice hands its pairs to canPay, which adds up
 * stacks from both maps for each pair.
 */
#include "rules/relicBooks.h"

#include <algorithm>

#include "model/state/items.h"
#include "model/text.h"

int64_t countBooks(int64_t defId) {
  int64_t sum = 0;
  for (const auto* books : {&itemState().bookPkg, &itemState().bookEquip})
    for (const auto& [uid, book] : *books)
      if (book->defId == defId) sum += book->count;
  return sum;
}

Book ownedBook(int64_t defId) {
  for (const auto* books : {&itemState().bookPkg, &itemState().bookEquip})
    for (const auto& [uid, book] : *books)
      if (book->defId == defId) return book;
  return nullptr;
}

Book wornBook(int64_t useType) {
  for (const auto& [uid, book] : itemState().bookEquip)
    if (book->getDef()["useType"].toInt() == useType) return book;
  return nullptr;
}

int64_t qualityOf(const Book& book) { return book ? book->getDef()["quality"].toInt() : 0; }

std::optional<std::string> bookText(int64_t defId, int64_t level) {
  const std::string texts = cfgStore().row(CfgType::ETC, defId)["describe"].toText();
  const auto levels = me::splitStr(texts, '|');
  // A negative level is read as 0. With "a|b", level 1 gives "b" and level 2 gives nothing.
  const auto at = size_t(std::max<int64_t>(level, 0));
  if (at >= levels.size()) return {};
  return std::string(levels[at]);
}

// "1|431:2,451:1;2|431:4,451:1"
Value raisingPrice(const Value& row, int64_t level) {
  const std::string levels = row["upNeed"].toText();
  for (const std::string_view entry : me::splitStr(levels, ';')) {
    const auto parts = me::splitStr(entry, '|');
    // For the text above, level 2 passes over the first entry and gives the pairs 431:4 and 451:1.
    if (parts.size() == 2 && Value(parts[0]).toInt() == level) return parsePairs(parts[1]);
  }
  // canPay says yes to an empty list, so a caller that must tell "no such level" from "can be
  // paid" has to look at the list itself.
  return Value::list();
}

bool canPay(const Value& price) {
  return std::ranges::all_of(
      price.items(), [](const Value& part) { return countBooks(part[0].toInt()) >= part[1].toInt(); });
}

bool isToolQualityMet(int64_t tool) {
  const Value& needed = cfgStore().row(CfgType::ETC, tool);
  // Any worn book of the same `useType` will do, whatever its id; one that lies in the bag does
  // not count.
  const Book worn = wornBook(needed["useType"].toInt());
  return worn && qualityOf(worn) >= needed["quality"].toInt();
}
