/*
 * Shows the four flags with their levels, and lets the player start, speed up or finish the
 * technology behind each. For every row a FlagState is worked out afresh from the player's
 * culture, his tech level and any study under way, and the show functions read from that alone
 * what a flag is at. One flag at a time can be unfolded; `unfolded_` holds its number, and both
 * the row's size and its content depend on it. The unfolded part has two forms, one while a study
 * runs and one for starting the next.
 */
#include "common/blocks/RequirementList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/techMgr.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "troops/troops.h"
#include "world/rally/pages.h"

namespace {

/// Each culture has its own technology for a flag: `number` + its id.
struct Flag {
  // The player's countryId is added to it: 22000 and a countryId of 3 give technology 22003. The
  // bare number also tells the flags apart when one is unfolded.
  int64_t number;
  TextId title;
  const char* picture;
};
constexpr Flag flags[] = {{22000, "attackFlag"_text, "rally_flag_attack.png"},
                          {21000, "guardianFlag"_text, "rally_flag_guard.png"},
                          {24000, "stormFlag"_text, "lianmeng_69.png"},
                          {23000, "bulwarkFlag"_text, "lianmeng_70.png"}};

/// What a flag is at, and the level that comes next; at the top, that one.
struct FlagState {
  // At level 4 of 10 the row is that of level 5; at level 10 it stays that of level 10.
  explicit FlagState(const Flag& flag)
      : techid(flag.number + user().countryId),
        level(techMgr::getTechLevel(techid)),
        isTop(level >= techMgr::getMaxTechLevel(techid)),
        row(cfgStore().row(CfgType::TECH_UPDATE,
                           techMgr::getTechId(techid, isTop ? level : level + 1, user().countryId))),
        study(techMgr::getStudiedTech(techid)) {}

  // The order of these fields matters: members are initialised as they are declared, and level,
  // isTop and row each need the ones before them.
  int64_t techid, level;
  bool isTop;
  Value row;
  std::shared_ptr<const techData> study;

  // The table's time is scaled by the player's factor: 600 seconds at 0.9 take 540.
  double seconds() const { return row["time1"].toNumber() * getPropertyFactor("TechTime"); }
  int64_t price() const { return gemsFor(priceOf(row, seconds(), PRICE_TECH_TIME)); }
  // The countdown is in milliseconds, so 90000 left are priced as 90 seconds. Without a study the
  // time is 0.
  int64_t finishingPrice() const {
    const double left = study ? double(study->countdown.left()) / 1000 : 0;
    return gemsFor({.time = left, .index = PRICE_TECH_TIME});
  }
};

// Returns 0 if no tower stands; if there are several, the first one found counts. The study
// commands and the speed-ups are sent for this plot.
int64_t towerPlot() {
  for (const auto& [plot, building] : buildingState().building)
    if (building->getDef()["type"].text() == BUILDING_TYPE_TOWER) return plot;
  return 0;
}

/// The flags that the alliance fights under; the watchtower researches them.
class flagSubcell final : public View {
 public:
  using View::View;

 private:
  static constexpr double rowWidth = 1176, rowHeight = 116, below = 262;  // what the next level takes

  void init() override {
    using enum MsgType;
    // This changes only the state; a flag is seen to fold when its row is next drawn.
    onMessage({CITY_TECH_UPLEVEL, CITY_TECH_FINISH, CITY_BUILDING_FARMERCHANGE}, [this] { unfolded_ = 0; });
    shows([this] { flags_.setRecords({std::begin(flags), std::end(flags)}); });
  }
  void show(Row& row, const Flag& flag);
  static void showProgress(Row& row, const FlagState& state);
  void showNextLevel(Row& row, const FlagState& state);

  int64_t unfolded_ = 0;  // the number of a flag
  TableList<Flag> flags_{*this,
                         "ScrollView_item",
                         "flag",
                         [this](Row& row, const Flag& flag) { show(row, flag); },
                         {.tap =
                              [this](Row& row, const Flag& flag) {
                                // A tap on the open flag folds it, and a tap on another opens that
                                // one instead. No flag has the number 0, so 0 can mean that none
                                // is open.
                                unfolded_ = unfolded_ == flag.number ? 0 : flag.number;
                                // Read before the reload, so that nothing depends on `row` once
                                // the rows are built again.
                                const int index = row.index;
                                flags_.reload();
                                if (unfolded_) flags_.table().scrollToRow(index, 0.2);
                              },
                          .size = [this](const Flag& flag) -> Size {
                            // Must agree with the size that show() gives the open row: 116 + 262 =
                            // 378 high. A folded row answers with an empty size.
                            return flag.number == unfolded_ ? Size{rowWidth, rowHeight + below} : Size{};
                          }}};
};

void flagSubcell::show(Row& row, const Flag& flag) {
  const FlagState state(flag);
  const bool open = flag.number == unfolded_;
  row.widget<Image>("img_flag_icon").setPicture(flag.picture);
  row.setText("Image_2_txt", flag.title);
  row.setText("Text_title", getLvPrefix() + std::to_string(state.level));
  row.setText("now", "curEffectWord"_text);
  row.setText("then", "nextEffectWord"_text);
  // Below the top the row belongs to the next level, so its "beforetxt" tells what holds now and
  // its "successtxt" what will. At the top the row is that of the present level, and "successtxt"
  // is what holds already.
  row.setText("Text_curLv_num", state.row[state.isTop ? "successtxt" : "beforetxt"].toText());
  row.setText("Text_nextLv_num", state.row["successtxt"].toText());
  row.widget("next").setVisible(!state.isTop);
  row.setText("Text_desc", state.row["desc"].toText());
  row.widget("Text_desc").setVisible(!state.study);
  row.widget("Panel_process").setVisible(bool(state.study));
  if (state.study) showProgress(row, state);
  row.widget("Image_arrow").setRotation(open ? 90 : 0);
  row.widget("unfolded").setVisible(open);
  if (!open) return;
  row.node().setSize({rowWidth, rowHeight + below});
  showNextLevel(row, state);
}

void flagSubcell::showProgress(Row& row, const FlagState& state) {
  countDown(
      row.widget<Text>("Text_precent"), state.study->countdown,
      {.text = [](double seconds) { return formatText("researchingIs"_text, me::formatTimeLeft(seconds)); },
       .bar = row.widget<Bar>("LoadingBar_time"),
       .wholeSeconds = state.row["time1"].toNumber()});
}

void flagSubcell::showNextLevel(Row& row, const FlagState& state) {
  auto& normal = row.widget<Button>("optBtn_lvup");
  auto& atOnce = row.widget<Button>("optBtn_lvup_imm");
  const int64_t plot = towerPlot();
  const auto showPrice = [&row](int64_t gems) { row.setText("diamondNum", me::formatThousands(gems)); };
  normal.setTitle(formatText(state.study ? "speedUp"_text : "upgrade"_text));
  // While a study runs, the same two buttons speed it up or finish it for gems. The return at the
  // end keeps the handlers that start a study from replacing these.
  if (state.study) {
    showPrice(state.finishingPrice());
    countDown(row.widget<Text>("ntime"), state.study->countdown,
              {.text = row.own([showPrice, state](double left) {
                showPrice(state.finishingPrice());
                return me::formatTimeLeft(left);
              })});
    row.onClick("optBtn_lvup", [plot] {
      if (getSpeedUpItems(BUILD_STATE_STUDY).empty()) return showTip("noSuchSpeedUps"_text);
      openSpeedUp(plot);
    });
    row.onClick("optBtn_lvup_imm", [plot, state] {
      // Worked out again at the tap, as time has passed since the row was drawn.
      spendGems(state.finishingPrice(), ownerless([plot] { sendCommand(build::CITY_QUICK_GEM(plot)); }));
    });
    return;
  }
  showPrice(state.isTop ? 0 : state.price());
  row.setText("ntime", me::formatTimeLeft(state.isTop ? 0 : state.seconds()));
  // At the top both lists are still shown, but with nothing in them, so that no needs of a lower
  // level stay behind in the row.
  const bool isPossible = RequirementList(row, "nlist_left")
                              .show(state.isTop ? std::vector<Requirement>() : neededForStudy(state.row));
  const bool isPaid =
      RequirementList(row, "nlist_right")
          .show(state.isTop ? std::vector<Requirement>() : neededResources(state.row, {2, state.row["id"]}));
  // The normal way needs the requirements and the resources. For the other button missing
  // resources are no bar, since its price in gems is made from the row's costs and time.
  me::setBtnEnabled(normal, !state.isTop && isPossible && isPaid);
  me::setBtnEnabled(atOnce, !state.isTop && isPossible);
  // `quick` is 0 for a study that takes its time and 1 for one paid with gems. The level sent is
  // that of the row, the one to be reached.
  const auto study = [plot, state](int quick) {
    sendCommand(build::CITY_TECH_UPLEVEL(state.techid, state.row["level"], plot, quick));
  };
  row.onClick("optBtn_lvup", [study] { study(0); });
  row.onClick("optBtn_lvup_imm",
              [study, state] { spendGems(state.price(), ownerless([study] { study(1); })); });
}

}  // namespace

void showFlags(Node& page) { viewOn<flagSubcell>(page); }
