/*
 * Opens a window with a contest's prizes under two tabs, one for each of its two numbers. show
 * finds the contest and the tab, ask requests the prizes of that tab, and the answer fills the
 * list. Waves, tables by last place and ready bands are told apart there, as the server sends all
 * three.
 */
#include "activity/activity.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "protocol/build.h"

namespace {

constexpr int64_t ofWaves = 55;  // of an invasion; a message of its own tells them

/// Lists of prizes that belong together, by the server's numbers.
struct Contest {
  // What the first and the second tab ask for. Either number finds the contest, and the second one
  // also opens its tab.
  int64_t first, second;
  std::string_view firstTitle = "tid91359", secondTitle = "tid91360";
};
constexpr Contest contests[] = {
    {1, 2},  // in stages
    {3, 4},  // at the new year
    {5, 6},  // for medals
    {ofWaves, 12, "tid44040", "tid91263"},
};

/// Bands by their last place, {"1": [...], "10": [...]}, as the contest in stages has them.
Value bandsOf(const Value& award) {
  std::vector<std::pair<int64_t, Value>> byPlace;
  for (const auto& [place, items] : award.fields()) byPlace.emplace_back(Value(place).toInt(), items);
  // Sorted as numbers, since as text "10" would stand before "2", and each band below is built
  // from the one before it.
  std::ranges::stable_sort(byPlace, {}, &std::pair<int64_t, Value>::first);
  Value bands = Value::list();
  int64_t last = 0;
  for (const auto& [place, items] : byPlace) {
    // A band begins right after the last one: the places 1, 10 and 50 give 1 to 1, 2 to 10 and 11
    // to 50. The first has none before it and so covers its own place alone.
    bands.push(Value::table({{"bg", last ? last + 1 : place}, {"ed", place}, {"rw", items}}));
    last = place;
  }
  return bands;
}

std::vector<Prize> wavePrizes(const Value& award) {
  std::vector<Prize> prizes;
  for (const Value& step : award.items())
    prizes.push_back({formatText("tid91387", step["wave"]), step["rw"]});
  return prizes;
}

/// What a contest brings: for a stage and for all of it.
class timeLimitRewardSubcell final : public View {
 public:
  using View::View;
  void show(int64_t type, bool hasSecond);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void ask(int tab);

  const Contest* contest_ = contests;
  PrizeList prizes_{*this, "Panel_table", "Panel_cell"};
  TabBar tabs_{*this, {"Button_stage", "Button_total"}, [this](int tab) { ask(tab); }};
};

void timeLimitRewardSubcell::show(int64_t type, bool hasSecond) {
  const auto* known = std::ranges::find_if(
      contests, [type](const Contest& contest) { return contest.first == type || contest.second == type; });
  // A number that no contest has leaves contest_ as it was, which in a new window is the first of
  // the list.
  if (known != std::end(contests)) contest_ = known;
  widget<Button>("Button_stage").setTitle(engine().texts.get(std::string(contest_->firstTitle)));
  widget<Button>("Button_total").setTitle(engine().texts.get(std::string(contest_->secondTitle)));
  widget("Button_total").setVisible(hasSecond);
  // The comparison serves as the tab's index: 1 for the contest's second number, otherwise 0.
  tabs_.select(type == contest_->second);
  ask(tabs_.selected());
}

void timeLimitRewardSubcell::ask(int tab) {
  const int64_t type = tab == 0 ? contest_->first : contest_->second;
  const bool isWaves = type == ofWaves;
  const Message order =
      isWaves ? build::ACTIVITY_RESISTINVASION_REWARDS(type) : build::ACTIVITY_LIMIT_REWARDS(type);
  // An answer is taken only if its type, or its id where it has no type, is the number asked for.
  // Otherwise one for the other tab could fill this list.
  request(order, own([this, isWaves](const Value& c) {
            const Value& award = c["award"];
            prizes_.setRecords(isWaves
                                   ? wavePrizes(award)
                                   : rankPrizes(award.kind() == Value::Kind::table ? bandsOf(award) : award),
                               0);
          }),
          {.fits = [type](const Value& c) { return c["type"].toInt(c["id"].toInt()) == type; },
           .button = widget(tab == 0 ? "Button_stage" : "Button_total")});
}

}  // namespace

void openContestPrizes(int64_t type, bool hasSecond) {
  winMgr::openOnce<timeLimitRewardSubcell>(
      [=](timeLimitRewardSubcell& window) { window.show(type, hasSecond); });
}
