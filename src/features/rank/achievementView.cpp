/*
 * Lists the player's achievements of one category with progress, rewards and a claim button.
 * init() sends the request, and refresh() builds the list from rankState(), also when another tab
 * is chosen. fill() then draws a record, joining its status and progress with the name, icon and
 * awards from the config.
 */
#include <fmt/format.h>

#include "common/blocks/ClaimButton.h"
#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/records/ranks.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "rules/icons.h"

namespace {

/// What the player has achieved, by category, and what that brings.
class achievementView final : public View {
 public:
  using View::View;

 private:
  // These are the status values in the records, 0 to 2. refresh() relies on claimed being the
  // lowest and claimable the highest, both for its range check and for its order.
  enum Status : int64_t { claimed, underWay, claimable };
  void init() override;
  void refresh();
  static void fill(Row& row, const Value& achievement);

  TabBar categories_{*this, {"bs_type1", "bs_type2", "bs_type3", "bs_type4"}, [this](int) { refresh(); }};
  TableList<Value> achievements_{
      *this, "Panel_table", "achievement", fill, {.empty = "noAchievementsYet"_text}};
};

void achievementView::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_score", [] { openRankings(RankType::ACHIEVEMENT); });
  // If this calls refresh() before any data is there, only the badges are set.
  categories_.select(0);
  shows(build::MSG_ACHIEVENMENT_INIT());
  shows([this] { refresh(); });
}

/// Those to be claimed come first, those claimed last.
void achievementView::refresh() {
  // Tabs count from 0, categories from 1.
  for (int category = 0; category < 4; ++category)
    categories_.setBadge(category, rankState().Achievenment_Redpoint.contains(category + 1));
  if (!rankState().AchievementData) return;
  const achievementData& all = *rankState().AchievementData;
  setText("Text_finish", fmt::format("{}/{}", all.com, all.total));
  std::vector<Value> shown;
  // A record without a status reads as -1 and is left out, as is one with a status outside the
  // enum.
  for (const Value& one : all.list.items())
    if (const int64_t status = one["status"].toInt(-1); status >= claimed && status <= claimable)
      if (cfgStore().row(CfgType::ACHIEVEMENT, one["id"])["type"].toInt() == categories_.selected() + 1)
        shown.push_back(one);
  // Sorts by the negated status, then by id: 5 and 2 claimable, 8 under way and 3 claimed come out
  // as 2, 5, 8, 3.
  std::ranges::sort(shown, {},
                    [](const Value& one) { return std::pair(-one["status"].toInt(), one["id"].toInt()); });
  achievements_.setRecords(std::move(shown));
}

void achievementView::fill(Row& row, const Value& achievement) {
  const Value& def = cfgStore().row(CfgType::ACHIEVEMENT, achievement["id"]);
  const int64_t status = achievement["status"].toInt();
  row.widget<Image>("icon").setPicture(achievementIcon(def["icon"]));
  row.widget("icon").setGrey(status == claimed);
  row.setText("Text_title", def["name"].toText());
  row.setText("Text_describe", def["descr"].toText());
  row.widget("progress").setVisible(status != claimed);
  HaveNeedBar(row, {.text = "Text_progress", .bar = "bar"})
      .show(achievement["value"].toInt(), achievement["gole"].toInt());
  RewardRow(row, "Node_rewards", {.scale = 0.55}).show(parsePairs(def["awards"].toText()));
  ClaimButton(row).show(status == claimed     ? ClaimState::claimed
                        : status == claimable ? ClaimState::ready
                                              : ClaimState::locked,
                        build::MSG_ACHIEVENMENT_GET(achievement["id"]));
}

}  // namespace

void openAchievements() { winMgr::openOnce<achievementView>(); }
