/*
 * Trains soldiers or makes traps in one building, and shows the batch instead while the building
 * works. setBuilding stores the plot, requests the building's data and registers refresh, on which
 * the rest hangs: it shows the idle or the working half, rebuilds the list of kinds and, through
 * choose, offers the selected one to batch_. batch_ calls order with a count. While a batch runs,
 * a timer started by refresh calls showTraining. plot_ is the key to all the shared state read
 * here, so it has to be set first.
 */
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/blocks/gems.h"
#include "common/notices/guideView.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "model/records/soldiers.h"
#include "model/state/buildings.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/soldierNames.h"
#include "troops/BatchOrder.h"
#include "troops/troops.h"

namespace {

/// Soldiers are chosen and trained, at the gate traps; while a batch runs, how far it has come.
class trainLayer final : public View {
 public:
  using View::View;
  void setBuilding(int64_t plot);
  /// A task asks for soldiers of that kind.
  void pointAt(int64_t soldier);

 private:
  /// What the building shows.
  struct Kind {
    // A level of 0 or less means that the kind can be trained already; a positive one locks it.
    int64_t sid = 0, level = 0;  // of the building, that it still has to reach
    const Value& row() const { return cfgStore().row(CfgType::CFG_SOLDIER, sid); }
    bool isTrap() const;
    int64_t owned() const;
  };

  void init() override;
  // False until refresh has found the building, so a window without one doesn't pass for idle.
  bool isIdle() const { return building_ && workOn(plot_).state == BUILD_STATE_NORMAL; }
  bool canBePromoted(const Kind& kind) const;
  void refresh();
  void fill(Row& row, const Kind& kind);
  void tap(const Kind& kind);
  void choose(const Kind& kind);
  int64_t showLimit();
  void order(int64_t count, bool atOnce);

  void showTraining();
  int64_t gemsToFinish() const;
  void finishNow();

  // soldier_ is the kind last offered to batch_ and the one that order sends. The selection in the
  // list can differ from it while the building works, as tap then only marks the row.
  int64_t plot_ = 0, soldier_ = 0;
  // Set only while the building works, which lets refresh recognize that a batch was running
  // before.
  Timer progress_;
  std::shared_ptr<const buildingData> building_;
  TableList<Kind> kinds_{*this,
                         "border",
                         "trainItem",
                         [this](Row& row, const Kind& kind) { fill(row, kind); },
                         {.tap = [this](Row&, const Kind& kind) { tap(kind); },
                          .key = [](const Kind& kind) { return Value(kind.sid); }}};
  BatchOrder batch_{*this, own([this](int64_t count, bool atOnce) { order(count, atOnce); })};
};

// ---------------------------------------------------------------- the kinds

bool trainLayer::Kind::isTrap() const { return row()["bigType"].toInt() == SOLDIER_TRAP; }

// A kind missing from the state counts as 0 owned.
int64_t trainLayer::Kind::owned() const {
  const auto soldiers = soldierState().soldierData[sid];
  return soldiers ? soldiers->num : 0;
}

void trainLayer::init() {
  closeOn({"close"});
  onClick("Button_speedup", [this] { finishNow(); });
  onClick("btn_speed", [this] { openSpeedUp(plot_); });
}

void trainLayer::setBuilding(int64_t plot) {
  plot_ = plot;
  // Only an answer whose "bindex" is this plot is accepted, so one about another building isn't
  // mistaken for it.
  shows(build::CITY_P_SOLDIER_VIEW(plot), {}, {.fits = where("bindex", plot)});
  shows([this] { refresh(); });
}

void trainLayer::refresh() {
  // A timer from an earlier run and an idle building together mean that the batch ended in
  // between. On the first run there is no timer, so an idle building stays open for a new order.
  if (progress_ && isIdle()) return close();  // the batch is done
  building_ = buildingState().building[plot_];
  if (!building_) return;
  const Value& row = building_->getDef();
  const std::string type = row["type"].toText();
  setText("title", row["name"].toText());
  setText("Text_FarmerNum", fmt::format("{}/{}", building_->worker, row["inmaxfarmer"].toInt()));
  if (type == BUILDING_TYPE_DOOR || type == BUILDING_TYPE_SIEGE) {
    widget<Button>("btn_imme").setTitle("makeAtOnce"_text);
    widget<Button>("btn_train").setTitle("makeIt"_text);
  }
  // Without an item that can speed up the present work, the button has nothing to offer.
  me::setBtnEnabled(widget("btn_speed"), !getSpeedUpItems(workOn(plot_).state).empty());
  widget("Node_normal").setVisible(isIdle());
  widget("Node_training").setVisible(!isIdle());
  // The old timer is stopped before it is replaced, so that no more than one calls showTraining.
  // An idle building leaves an empty Timer, on which the check at the top depends.
  engine().timers.stop(progress_);
  progress_ = isIdle() ? Timer() : every(0, [this](double, bool) { showTraining(); });

  std::vector<Kind> kinds;
  const Value shown = parsePairs(row["show"].toText());
  for (const Value& pair : shown.items()) kinds.push_back({pair[0].toInt(), pair[1].toInt()});
  kinds_.setRecords(kinds);
  if (kinds.empty()) return;
  // Only while nothing is selected; later refreshes keep what the player has chosen.
  if (kinds_.selected() < 0) {  // the best that can be trained, with those before it in view
    // The first locked kind marks the border, which needs the unlocked ones to stand in front.
    // With levels 0, 0, 0, 0, 0, 7, 9 it is at 5, so the kind at 4 is chosen and the list starts
    // at 1. If none is locked, the last kind is chosen; if the first one is, the index stays at 0.
    const auto best = std::ranges::find_if(kinds, [](const Kind& kind) { return kind.level > 0; });
    const int chosen = std::max(int(best - kinds.begin()) - 1, 0);
    kinds_.select(kinds[size_t(chosen)].sid);
    kinds_.reload(std::max(chosen - 3, 0));
  }
  // Offered again on every refresh that gets here, so that price and limits follow the state.
  choose(kinds_.selection());
}

/// To a higher kind that can be trained already; of traps, to one of the same family.
bool trainLayer::canBePromoted(const Kind& kind) const {
  // Higher means a larger id. Any unlocked soldier above will do, but a trap also needs the same
  // smallType.
  return kind.owned() > 0 && std::ranges::any_of(kinds_.records(), [&](const Kind& other) {
           return other.sid > kind.sid && other.level <= 0 &&
                  (!kind.isTrap() || other.row()["smallType"].toInt() == kind.row()["smallType"].toInt());
         });
}

void trainLayer::fill(Row& row, const Kind& kind) {
  const Value& soldier = kind.row();
  const bool locked = kind.level > 0;
  row.widget<Image>("box").setPicture(locked ? "ui_xl_box_02.png" : "ui_xl_box_01.png");
  row.widget("choose").setVisible(row.selected);
  row.setText("item_name", soldier["name"].toText());
  row.setText("item_num", me::formatThousands(kind.owned()));
  auto& icon = row.widget<Image>("item_icon");
  icon.setPicture(cfgRowIcon(soldier));
  icon.setGrey(locked);
  row.widget("lock_bg").setVisible(locked);
  row.setText("lock", formatText("nameAndLevel"_text, building_->getDef()["name"].toText(), kind.level));
  // The kind is copied because refresh replaces the records; the number owned is looked up at the
  // click.
  row.onClick("btn_desc", [kind] { openSoldierInfo(kind.sid, kind.owned()); });
  Node& promote = row.onClick("Button_Up", [this, kind] { openPromotion(plot_, kind.sid); });
  promote.setVisible(!locked && canBePromoted(kind));
}

// A locked kind doesn't react. Tapping the kind already on offer doesn't offer it again.
void trainLayer::tap(const Kind& kind) {
  if (kind.level > 0) return;
  kinds_.select(kind.sid);
  if (isIdle() && kind.sid != soldier_) choose(kind);
}

void trainLayer::pointAt(int64_t soldier) {
  const std::vector<Kind>& kinds = kinds_.records();
  const auto wanted = std::ranges::find(kinds, soldier, &Kind::sid);
  // The kind may not be listed, for instance before refresh has filled the list.
  if (wanted == kinds.end()) return;
  tap(*wanted);  // others don't count for the task
  constexpr double scrolling = 0.3;
  kinds_.table().scrollToRow(int(wanted - kinds.begin()), scrolling);
  // Waits as long as the scrolling takes, so the hint comes when the list is at rest.
  after(scrolling, [this] { hintAt(widget("btn_train")); });
}

// ---------------------------------------------------------------- a new batch

/// How many more the building takes.
int64_t trainLayer::showLimit() {
  // Soldiers are limited by the two numbers the server keeps for the plot. For traps, all the
  // listed kinds are added up against totalNum: 1200 and 300 owned of 2000 leave 500. The list
  // therefore has to be filled before this is called. The difference isn't clamped and can be 0 or
  // less.
  const auto view = soldierState().produceSoldierLockData[plot_];
  const std::string type = building_->getDef()["type"].toText();
  const bool makesTraps = type == BUILDING_TYPE_DOOR;
  int64_t there = view ? view->curWonder : 0, most = view ? view->wonderMax : 0;
  if (makesTraps) {
    there = 0;
    for (const Kind& kind : kinds_.records()) there += kind.owned();
    most = view ? view->totalNum : 0;
  }
  setText("Text_trapNum", formatText(makesTraps                     ? "trapsOfMost"_text
                                     : type == BUILDING_TYPE_WONDER ? "soldiersOfHeroes"_text
                                                                    : "trainedHere"_text,
                                     me::formatThousands(there), me::formatThousands(most)));
  return most - there;
}

void trainLayer::choose(const Kind& kind) {
  soldier_ = kind.sid;
  const int64_t room = showLimit();
  const auto view = soldierState().produceSoldierLockData[plot_];
  // The state holds the time as a million times what priceOf is given: 45000000 becomes 45.
  // Without an entry for the kind, 0 is passed.
  const auto time = view ? view->list[kind.sid] : nullptr;
  batch_.offer(kind.sid, priceOf(kind.row(), time ? double(time->num) / 1e6 : 0),
               {.most = view ? view->tnum : 0, .room = room});
}

/// The building closes the window as it begins.
void trainLayer::order(int64_t count, bool atOnce) {
  // Built from soldier_, not from the selection in the list, so what is sent is what batch_ has
  // priced.
  const Message order = build::CITY_P_SOLDIER(soldier_, count, plot_, int(atOnce));
  if (!atOnce) return request(order, {}, {.button = widget("btn_train")});
  // What is done at once has no answer of its own.
  spendGems(batch_.gems(), own([order] { sendCommand(order); }));
}

// ---------------------------------------------------------------- the batch that runs

void trainLayer::showTraining() {
  const auto batch = soldierState().produceSoldierData[plot_];
  // The batch can vanish from the state or run empty between two ticks; either ends the window.
  if (!batch || batch->num <= 0) return close();
  showLimit();
  const bool isPromotion = batch->stype == 1;
  const double left = double(batch->countdown.left()), whole = std::max(1.0, double(batch->time));
  // `time` is for one soldier and `left` for the whole batch, so the time of those still waiting
  // is taken off. With 5 soldiers of 10000 each and 43000 left, the current one has 3000 to go and
  // the bar stands at 70. A promotion is a single job, so its whole time left counts.
  const double one = isPromotion ? left : left - whole * double(batch->num - 1);
  // `whole` is at least 1, which prevents a division by zero, and the clamp keeps the bar within
  // range when `left` and `time` don't match.
  const double percent = std::clamp(std::floor(100 - one * 100 / whole), 0.0, 100.0);
  const Value& soldier = batch->getDef();
  const bool isTrap = soldier["bigType"].toInt() == SOLDIER_TRAP;
  setText("Text_soilderName",
          fmt::format("{} x{}", soldier["name"].toText(), me::formatThousands(batch->num)));
  // Rounded up, so that the last fraction of a second still shows as 1.
  setText("Text_totalTime", formatText("timeRemainingIs"_text, me::formatTimeLeft(std::ceil(left / 1000))));
  setText("Text_singleTime", formatText(isTrap        ? "nextTrapIs"_text
                                        : isPromotion ? "promotionIs"_text
                                                      : "nextSoldierIs"_text,
                                        int64_t(percent)));
  widget<Bar>("LoadingBar_time").setPercent(percent);
  setText("Text_speedDiamond", me::formatThousands(gemsToFinish()));
}

int64_t trainLayer::gemsToFinish() const {
  const auto batch = soldierState().produceSoldierData[plot_];
  return batch ? gemsFor({.time = double(batch->countdown.left()) / 1000, .index = PRICE_JOB_TIME}) : 0;
}

void trainLayer::finishNow() {
  // Pays for the rest of the whole batch, at the price of the moment of the click. The window
  // closes once the command is sent, without an answer to wait for.
  spendGems(gemsToFinish(), own([this] {
              sendCommand(build::CITY_QUICK_GEM(plot_));
              close();
            }));
}

}  // namespace

// ---------------------------------------------------------------- doors

void openTraining(int64_t plot, int64_t soldier) {
  winMgr::openOnce<trainLayer>([=](trainLayer& window) {
    window.setBuilding(plot);
    // Put off instead of called at once, since pointAt does nothing while the kind isn't listed. A
    // soldier of 0 means that no kind is asked for.
    if (soldier) window.after(0, [&window, soldier] { window.pointAt(soldier); });
  });
}
