/*
 * Fills five places with what the lord wears and lights the tab's badge when an empty one could be
 * filled from bookPkg. Each filling reads itemState() afresh and keeps nothing in between, while a
 * change message by itself only shows a tip.
 */
#include <algorithm>

#include "common/notices/feedback.h"
#include "lord/page/tabs.h"
#include "model/records/items.h"
#include "model/state/items.h"
#include "protocol/Message.h"
#include "tables/goods.h"

namespace {

// The order counts: the first entry goes to position 1, the fifth to position 5.
constexpr int64_t useTypes[] = {USE_RING, USE_BREASTPLATE, USE_HELMET, USE_CROWN,
                                USE_BOOTS};  // of the places, from the left

bool canBeWorn(const itemData& book) {
  return std::ranges::count(useTypes, book.getDef()["useType"].toInt()) > 0;
}

}  // namespace

void equipTab::init() {
  onMessage(MsgType::ROLE_BOOK_ITEM_CHANGE, [](const Value& c) {
    constexpr int64_t putOn = 53, worn = 2;
    const itemData book{c["iteminfo"]};
    if (c["processValue"].toInt() == putOn && book.locValue == worn && canBeWorn(book))
      showTip("putOnDone"_text);
  });
  shows([this] { fillEquipTab(); });
}

void equipTab::fillEquipTab() {
  std::set<int64_t> taken;
  for (const auto& [uid, book] : itemState().bookEquip)
    if (canBeWorn(*book)) taken.insert(uid);
  bool canFillAny = false;
  for (int64_t position = 1; const int64_t useType : useTypes) {
    const auto fits = [useType](const auto& book) {
      return book.second->getDef()["useType"].toInt() == useType;
    };
    const auto worn = std::ranges::find_if(itemState().bookEquip, fits);
    // A place that is occupied never counts as fillable, even when bookPkg holds another item of
    // its type.
    const bool isEmpty = worn == itemState().bookEquip.end(),
               canFill = isEmpty && std::ranges::any_of(itemState().bookPkg, fits);
    places_.show({.useType = useType,
                  .position = position++,
                  .worn = isEmpty ? nullptr : worn->second,
                  .taken = taken},
                 canFill);
    canFillAny |= canFill;
  }
  badge_(canFillAny);
}
