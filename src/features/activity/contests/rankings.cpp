#include "activity/contests/rankings.h"

#include "common/blocks/RewardRow.h"
#include "common/request.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"

/// "???" stands for what nobody may know.
static std::string amountOf(const Value& value) {
  return value.number() ? me::formatThousands(value.toNumber()) : value.toText();
}

void askRanks(View& panel, std::string_view button, RankList& ranks, int64_t type,
              Callback<int64_t(const Value& list)> own) {
  const auto take = [&ranks, own](const Value& c) {
    std::vector<RankList::Entry> entries;
    for (const Value& row : c["list"].items()) {
      const Value& item = row["item"];  // id, amount, name, level, alliance
      const std::string level = item[3].toInt() > 0 ? getLvPrefix() + item[3].toText() + " " : "";
      entries.push_back({item[2].toText(), amountOf(item[1]), level + item[4].toText()});
    }
    ranks.show(std::move(entries), own(c["list"]));
  };
  panel.shows(build::WORLD_RANK_LIST(type), take,
              {.fits = where("typeId", type), .button = panel.widget(button), .later = true});
}

int64_t placeOf(int64_t id, const Value& list) {
  for (size_t i = 0; i < list.size(); ++i)
    if (id > 0 && list[i]["item"][0].toInt() == id) return int64_t(i) + 1;
  return 0;
}

void askPrizes(View& panel, std::string_view button, PrizeList& prizes, int64_t type) {
  panel.shows(build::CROSS_SEVER_REWARD(type, Value()),
              [&prizes](const Value& c) { prizes.setRecords(rankPrizes(c["award"])); },
              {.fits = where("type", type), .button = panel.widget(button), .later = true});
}

void showPreview(View& panel, std::string_view where, const Value& itemIds) {
  Value pairs = Value::list();
  for (const Value& id : itemIds.items()) pairs.push(Value::list({id, 1}));
  RewardRow(panel, where,
            {.scale = 0.65, .centred = true, .each = [](ItemCell& cell, int64_t) { cell.showCount(false); }})
      .show(pairs);
}
