#include "kingdom/court/court.h"

#include <fmt/format.h>

#include "engine/ui/Text.h"
#include "model/PlayerData.h"
#include "model/records/kingdom.h"
#include "model/text.h"

Stock stockOf(const Value& c) {
  return {c["food"].toInt(), c["wood"].toInt(), c["stone"].toInt(), c["gold"].toInt()};
}

Stock treasuryStock() {
  const auto& treasury = user().kingdon_foundationData;
  return treasury ? stockOf(*treasury) : Stock();
}

void showStock(View& view, std::string_view name, const Stock& amounts, std::string_view sign) {
  Node& stock = view.widget(name);
  constexpr const char* texts[] = {"Text_food", "Text_wood", "Text_stone", "Text_gold"};
  for (size_t i = 0; i < amounts.size(); i++)
    view.widgetBelow<Text>(stock, texts[i])
        .setText(std::string(sign) + me::formatThousands(double(amounts[i])));
}

std::string officeName(const Value& id) {
  return cfgStore().row(CfgType::KINGDOM_OFFICER, id)["name"].toText();
}

std::vector<int64_t> idsOf(const Value& list) {
  const std::string text = list.toText();
  std::vector<int64_t> ids;
  for (std::string_view id : me::splitStr(text, ',')) ids.push_back(Value(id).toInt());
  return ids;
}

std::string policyIcon(const Value& policy) { return fmt::format("guoce_tb_{}.png", policy["icon"].toInt()); }
