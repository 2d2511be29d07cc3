/*
 * Opens the lord's page and keeps its parts up to date. init wires the buttons, builds the three
 * tab views on their nodes and sends two requests; refresh draws the player's figures and reloads
 * the table. The content of MSG_STATISTICS goes two ways: into counts_, from which the table rows
 * are computed, and to the hero plan tab, which takes the plan in force from it. The class stays
 * private to the file, and openLord and openLordPage are the ways in.
 */
#include <fmt/format.h>

#include "common/blocks/RedPoint.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "lord/lord.h"
#include "lord/page/tabs.h"
#include "lord/windows.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/properties.h"
#include "model/state/looks.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/icons.h"
#include "rules/statistics.h"
#include "world/world.h"

namespace {

/// The lord's page: who he is, what he is worth, and what he has put on.
class overlordView final : public View {
 public:
  using View::View;
  void switchTab(int tab) { worn_.select(tab); }

 private:
  void init() override;
  void refresh();
  void refreshStamina();
  void fillStatistic(Row& row, const Statistic& statistic);

  TabBar about_{*this,
                {"btn_summary", "btn_detail"},
                [this](int tab) { widget("worn").setVisible(tab == 0); },  // details take the whole height
                {.pages = {"node_summary", "node_detail"}}};
  TabBar worn_{*this,
               {"btn_equip", "btn_hero", "btn_shenqi"},
               [](int) {},
               {.pages = {"node_equip", "node_hero", "node_shenqi"}}};
  // A record with a group number is a heading and gets a different kind of row. fillStatistic has
  // to make the same distinction, because it fills other widgets in each of the two.
  TableList<Statistic> statistics_{
      *this,
      "panel_table",
      "img_item",
      [this](Row& row, const Statistic& statistic) { fillStatistic(row, statistic); },
      {.kind = [](const Statistic& one) -> std::string { return one.group ? "group_title" : "img_item"; }}};
  Value counts_;  // the content of MSG_STATISTICS
};

void overlordView::init() {
  closeOn({"close"});
  onClick("btn_rename", [this] { widget("panel_change").setVisible(true); });
  onClick("panel_change", [this] { widget("panel_change").setVisible(false); });
  for (const auto& [button, open] : {std::pair{"btn_changeName", &openRename},
                                     {"btn_changeHeader", &openAvatarChoice},
                                     {"btn_changeImage", &openPortraitChoice}})
    onClick(button, [this, open] {
      widget("panel_change").setVisible(false);
      open();
    });
  onClick("Button_addStrength", openStaminaItems);
  onClick("Button_setting", openSettings);
  onClick("Button_land", [] { openLands(); });
  onClick("Button_Look", openTitles);
  explain(*this, "Button_Cell_Tips", "landExplained"_text);
  onClick("noticeBtn", [] { checkNotice(true); });
  onClick("achievementBtn", openAchievements);
  RedPoint(*this, "achievementBtn", [] { return !rankState().Achievenment_Redpoint.empty(); });

  // Makes the callback by which a tab reports its badge. The number is the tab's place in worn_, 0
  // for equipment and 1 for heroes; the artifact tab reports none.
  const auto badge = [this](int tab) { return own([this, tab](bool on) { worn_.setBadge(tab, on); }); };
  viewOn<equipTab>(widget("node_equip"), badge(0));
  // take keeps this reference, so the tab view has to be built before the request below.
  auto& plans = viewOn<heroPlanTab>(widget("node_hero"), badge(1));
  viewOn<artifactTab>(widget("node_shenqi"));
  about_.select(0);
  worn_.select(0);
  statistics_.setRecords(allStatistics());
  const auto take = [this, &plans](const Value& c) {
    counts_ = c;
    plans.setStatistics(c);
  };
  shows(build::MSG_STATISTICS(), take, {.later = true});
  shows(build::MSG_SHENQI_LIST(), {}, {.later = true});
  shows([this] { refresh(); });
}

void overlordView::refresh() {
  const PlayerData& u = user();
  const double exp = double(u.exp), next = double(getNextLevelExp(u.lv));
  setText("text_user_name", fmt::format("{}{} {}", getLvPrefix(), u.lv, u.name));
  widget<Bar>("probar_exp").setFraction(exp, next);
  setText("text_pro_exp", me::formatThousands(exp) + "/" + me::formatThousands(next));
  setText("text_fap", me::formatThousands(u.grade));
  setText("text_times", eraName(getEra()));
  // The picture's number is one above the era's: era 2 takes icon_mapopt_9_3.png.
  widget<Image>("img_time").setPicture(fmt::format("icon_mapopt_9_{}.png", getEra() + 1));
  const bool isAway = journey().isAway();
  // While the player is away the limit is Maxlansize, otherwise the property LandNumAdd.
  setText("Text_CoquerNum",
          fmt::format("{}/{}", u.lansize, isAway ? u.Maxlansize : u.propertyValue["LandNumAdd"].toInt()));
  for (const auto& [label, output] :
       {std::pair{"Text_FoodPer", u.foodPer}, {"Text_StonePer", u.stonePer}, {"Text_WoodPer", u.woodPer}})
    setText(label, formatText("perHour"_text, me::formatThousands(output)));
  // 0 means that there is no title; the table is not asked then.
  const int64_t title = looksState().title.toInt();
  setText("text_user_title",
          title ? cfgStore().row(CfgType::ROLE_TITLE, title)["name"].toText() : "none"_text);
  for (const auto& [picture, kind, id] :
       {std::tuple{"img_lord_image", CfgType::ROLE_IMAGE, looksState().image},
        {"img_header", CfgType::ROLE_HEAD, looksState().head}})
    widget<Image>(picture).setPicture(cfgRowIcon(cfgStore().row(kind, id)));
  refreshStamina();
  statistics_.reload();
}

void overlordView::refreshStamina() {
  const double now = double(user().currentPower), most = double(getMaxPower());
  widget<Bar>("probar_vit").setFraction(now, most);
  setText("Text_strengthNum", me::formatThousands(now) + "/" + me::formatThousands(most));
  auto& wait = widget<Text>("recoverTime");
  // refresh can come here again and again. A countdown still running from the last time would
  // write over the text below, which stays when nothing is recovering.
  stopCountdown(wait);
  wait.setText("--:--");
  if (user().recover.left() > 0)
    countDown(wait, user().recover, {.text = [](double seconds) {
                // 125.9 seconds are cut to 125 and read 02:05.
                const auto left = int64_t(seconds);
                return fmt::format("{:02}:{:02}", left / 60 % 60, left % 60);
              }});
}

void overlordView::fillStatistic(Row& row, const Statistic& statistic) {
  constexpr TextId groups[] = {"city"_text, "army"_text, "attack"_text, "defence"_text, "deeds"_text};
  if (statistic.group) {
    // Groups count from 1: group 1 gives "city" and group 5 "deeds". A number outside that range,
    // even a negative one since it wraps to a huge size_t, fails the check below and leaves the
    // title empty.
    const auto group = size_t(statistic.group - 1);
    return row.setText("Text_title", group < std::size(groups) ? groups[group] : "");
  }
  const Value& def = statistic.row;
  const auto [own, bonus] = statisticOf(def["key"].text(), counts_);
  // Even numbers get the background, which stripes the table.
  row.widget("panel_bg").setVisible(statistic.number % 2 == 0);
  row.setText("Text_itemName", def["name"].toText());
  row.setText("Text_itemNum", propertyText(def, own));
  row.setText("Text_itemNum_server", bonus > 0 ? "+ " + propertyText(def, bonus) : "");
}

}  // namespace

void openLord() { winMgr::openOnce<overlordView>(); }
// Pages count from 1 and tabs from 0, so page 2 opens the heroes. Nothing here checks the range;
// the caller must pass 1 to 3.
void openLordPage(int64_t page) {
  winMgr::openOnce<overlordView>([page](overlordView& window) { window.switchTab(int(page - 1)); });
}
