#include <fmt/format.h>

#include <algorithm>

#include "common/blocks/TableList.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "items/items.h"
#include "lord/lord.h"
#include "lord/windows.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/honour.h"
#include "rules/icons.h"

namespace {

/// What pays for them, and where its stock stands.
constexpr std::pair<std::string_view, int64_t> medals[] = {{"num1", 959}, {"num2", 960}, {"num3", 961}};

/// Technologies that are bought with honour, rank by rank.
class hornorLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void fillRank(Row& row, const HonourRank& rank);
  void fillTech(Node& cell, const HonourTech& tech);
  void choose(int64_t tech);

  int64_t chosen_ = 0;  // `techid`
  TableList<HonourRank> ranks_{*this,
                               "leftlist",
                               "hornorItem",
                               [this](Row& row, const HonourRank& rank) { fillRank(row, rank); },
                               {.empty = "noHonourTechOpen"_text}};
  TableList<Value> levels_{
      *this, "rightlist", "Image_NeedItem", [](Row& row, const Value& level) {
        const Value price = parsePairs(level["baseNeedItemTxt"].toText())[0];
        const Value& gain = level["successtxt"];
        row.setText("level", formatText("levelShort"_text, level["level"]));
        row.setText("num", price[1].toText());
        row.widget<Image>("cicon").setPicture(price ? itemIcon(price[0].toInt()) : "");
        row.setText("per", "+" + (gain.number() ? me::formatThousands(*gain.number()) : gain.toText()));
        row.widget("cellBg").setVisible(row.index % 2 == 1);
      }};
};

void hornorLayer::init() {
  closeOn({"close"});
  explain(*this, "Button_Tips", "rulesOfHonour"_text);
  for (const auto& [place, item] : medals) {
    widgetBelow<Image>(widget(place), "icon").setPicture(itemIcon(item));
    widgetBelow(widget(place), "Button_Add").onClick([item] { openWaysToGet(item); });
  }
  onClick("Button_Level", [this] { openHonourLevelUp(chosen_); });
  onClick("Button_Reset",
          [] { honourRefund().empty() ? showTip("nothingToResetYet"_text) : openHonourReset(); });
  onMessage(MsgType::MSG_CITY_HONOUR_TECH_RESET, [] { showTip("honourReset"_text); });
  shows(build::MSG_CITY_HONOUR_TECH());
  shows([this] { refresh(); });
}

void hornorLayer::refresh() {
  const Value& known = techState().hornor_tech;
  setText("Text_Hornor", formatText("honourIs"_text, me::formatThousands(known["totalHonour"].toNumber())));
  for (const auto& [place, item] : medals)
    widgetBelow<Text>(widget(place), "Text_Num").setText(me::formatThousands(getItemCount(item)));
  ranks_.setRecords(honourRanks());
  const auto& ranks = ranks_.records();
  if (!chosen_ && !ranks.empty() && !ranks[0].techs.empty()) chosen_ = ranks[0].techs[0].id();
  choose(chosen_);
}

void hornorLayer::choose(int64_t id) {
  chosen_ = id;
  ranks_.reload();
  const HonourTech tech = findHonourTech(id);
  setText("Text_Title_Name", tech.row["name"].toText());
  std::vector<Value> levels;
  for (const Value& row : cfgStore()[CfgType::HORNOR_TECH].items())
    if (row["techid"].toInt() == id) levels.push_back(row);
  std::ranges::sort(levels, {}, [](const Value& row) { return row["level"].toInt(); });
  levels_.setRecords(std::move(levels), 0);
  me::setBtnEnabled(widget("Button_Level"), tech.canRise());
}

void hornorLayer::fillRank(Row& row, const HonourRank& rank) {
  row.setText("Text_NeedNum",
              row.index == 0 ? "" : formatText("opensAtHonour"_text, me::formatThousands(rank.need)));
  row.widget("hornorItembg").setVisible(row.index % 2 == 1);
  const auto cells = row.widget("techs").children().size();
  for (size_t i = 0; i < cells; i++) {
    Node& cell = row.widget("item_bg" + std::to_string(i + 1));
    cell.setVisible(i < rank.techs.size());
    if (cell.visible()) fillTech(cell, rank.techs[i]);
  }
}

void hornorLayer::fillTech(Node& cell, const HonourTech& tech) {
  auto& icon = widgetBelow<Image>(cell, "icon");
  icon.setPicture(techIcon(tech.row["icon"]));
  icon.setGrey(!tech.isOpen);
  auto& level = widgetBelow<Text>(cell, "Text_Item_num");
  level.setText(fmt::format("{}/{}", tech.lv, tech.maxLv));
  level.setColor(tech.isOpen ? Color{214, 204, 173} : Color{127, 127, 127});
  widgetBelow(cell, "lock").setVisible(!tech.isOpen);
  widgetBelow(cell, "item_select").setVisible(tech.id() == chosen_);
  cell.onClick(own([this, id = tech.id()] {
    if (id != chosen_) choose(id);
  }));
}

}  // namespace

void openHonourTechs() { winMgr::openOnce<hornorLayer>(); }
