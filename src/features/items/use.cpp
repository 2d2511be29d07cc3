/*
 * Turns the use of an item into the message that fits its `useType`. useItem hands choices to
 * openChoice and buffs to useCityBuff; the rest end in sendUse, after a question about the number
 * where the stack allows more than one. useCityBuff either sends its order at once or puts a
 * confirmation before it.
 */
#include "items/use.h"

#include "common/request.h"
#include "model/formatText.h"
#include "model/records/looks.h"
#include "model/state/looks.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"

void sendUse(const OwnItem& item, int64_t count) {
  // This message names the kind of item and the ship type selected right now, while the general
  // one names the stack by its uid.
  if (item->getDef()["useType"].toInt() == USE_SHIP_EXP)
    sendCommand(build::MSG_SHIP_EXP_BUY(runeState().curSelectShipType, item->defId, count));
  else
    sendCommand(build::ROLE_BACKPACK_USE(item->uid, count));
}

void useItem(const OwnItem& item, Owned<void(int64_t)> used) {
  const int64_t useType = item->getDef()["useType"].toInt();
  if (useType == USE_CHOICE || useType == USE_CULTURE_CHOICE) return openChoice(item, std::move(used));
  if (useType == USE_BUFF) return useCityBuff(item->defId);
  const auto use = ownerless([item, used](int64_t count) {
    used(count);
    sendUse(item, count);
  });
  // A single item, or a kind that goes one by one, skips the question and uses 1.
  if (item->count > 1 && useType != USE_ONE_BY_ONE)
    askHowMany(item, use);
  else
    use(1);
}

Value packContents(const Value& row, int64_t count) {
  Value contents = Value::list();
  const Value pairs = parsePairs(row["useEffect"].toText());
  // A pair is an item id and the number in one pack: the pair 200 and 3 with a `count` of 4 gives
  // `defId` 200 and `itemNum` 12.
  for (const Value& pair : pairs.items())
    contents.push(Value::table({{"defId", pair[0]}, {"itemNum", pair[1].toInt() * count}}));
  return contents;
}

static bool isBuffRunning(const Value& row) {
  // The group or the buff in it may be missing; both count as not running, as does a buff whose
  // time is up.
  const auto group = looksState().Role_Buff[row["stype"].toText()];
  const auto buff = group ? (*group)[row["type"].toInt()] : nullptr;
  return buff && buff->countDown.left() > 0;
}

void useCityBuff(int64_t itemId, double price) {
  const Message order = build::USE_CITY_BUFF_ITEM(itemId);
  // For a buff item `useEffect` is the key of its row in CITY_BUFF.
  const Value& effect = cfgStore().row(CfgType::ETC, itemId)["useEffect"];
  if (isBuffRunning(cfgStore().row(CfgType::CITY_BUFF, effect)))
    confirmThenSend("buffAlreadyAtWork"_text, order);
  else if (price > 0)
    confirmThenSend(formatText("askBuyAndUseForGems"_text, me::formatThousands(price)), order);
  else
    request(order);
}
