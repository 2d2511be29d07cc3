/*
 * Shows what the places of a contest win, in a window whose tabs lead to contests that belong
 * together. openContestPrizes() hands the type to show(), which finds the set of pages with it,
 * labels the buttons and asks for the page. ask() sends the question and turns the answer into
 * prizes according to its shape. Both work on pages_, so show() has to set it before ask() reads
 * it.
 */
#include "activity/activity.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "model/formatText.h"
#include "protocol/build.h"

namespace {

using T = PrizeType;

struct PrizePage {
  int64_t type;
  TextId title;
};
/// Those that belong together.
const std::vector<PrizePage> pagesTogether[] = {
    {{T::STAGE, "prizesOfStage"_text}, {T::CONTEST, "prizesOfContest"_text}},
    {{T::NEWYEAR_STAGE, "prizesOfStage"_text}, {T::NEWYEAR, "prizesOfContest"_text}},
    {{T::MEDAL_STAGE, "prizesOfStage"_text}, {T::MEDAL, "prizesOfContest"_text}},
    {{T::WAVES, "waves"_text}, {T::RESIST_INVASION, "ranking"_text}},
    {{T::UPPER_MINES, "upperMines"_text},
     {T::MIDDLE_MINES, "middleMines"_text},
     {T::LOWER_MINES, "lowerMines"_text}},
};
// The index of a button is the index of its page in the set, and there must be as many buttons as
// the longest set has pages.
constexpr const char* pageButtons[] = {"Button_stage", "Button_total", "Button_third"};

/// Bands by their last place, {"1": [...], "10": [...]}, as the contest in stages has them; a list if there
/// is one for each of the first places.
Value bandsOf(const Value& award) {
  std::vector<std::pair<int64_t, Value>> byPlace;
  // A key that gives no number falls back to its position, counted from 1.
  for (const auto& [place, items] : award.fields())
    byPlace.emplace_back(Value(place).toInt(int64_t(byPlace.size()) + 1), items);
  // Sorted by number, because each band below starts where the one before it ended; as text, "10"
  // would come before "2".
  std::ranges::stable_sort(byPlace, {}, &std::pair<int64_t, Value>::first);
  Value bands = Value::list();
  int64_t last = 0;
  for (const auto& [place, items] : byPlace) {
    // The keys 1, 10 and 50 become the bands 1 to 1, 2 to 10 and 11 to 50. The first has none
    // before it, so it begins and ends at its own place.
    bands.push(Value::table({{"bg", last ? last + 1 : place}, {"ed", place}, {"rw", items}}));
    last = place;
  }
  return bands;
}

std::vector<Prize> wavePrizes(const Value& award) {
  std::vector<Prize> prizes;
  for (const Value& step : award.items())
    prizes.push_back({formatText("wave"_text, step["wave"]), step["rw"]});
  return prizes;
}

/// What the places of a contest win.
class timeLimitRewardSubcell final : public View {
 public:
  using View::View;
  void show(int64_t type, bool hasMore);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void ask(int tab);

  // Points into the fixed table above, so it stays valid. A type that is in no set leaves it at
  // the first set, with the first page chosen.
  const std::vector<PrizePage>* pages_ = pagesTogether;
  PrizeList prizes_{*this, "Panel_table", "Panel_cell"};
  TabBar tabs_{*this, {std::begin(pageButtons), std::end(pageButtons)}, [this](int tab) { ask(tab); }};
};

void timeLimitRewardSubcell::show(int64_t type, bool hasMore) {
  int first = 0;
  for (const auto& pages : pagesTogether)
    if (const auto page = std::ranges::find(pages, type, &PrizePage::type); page != pages.end()) {
      pages_ = &pages;
      first = int(page - pages.begin());
    }
  for (size_t i = 0; i < std::size(pageButtons); ++i) {
    // The size is tested first, which keeps the title below from reading past the end of a set
    // with two pages.
    const bool isShown = i < pages_->size() && (i == 0 || hasMore);
    widget(pageButtons[i]).setVisible(isShown);
    if (isShown) widget<Button>(pageButtons[i]).setTitle((*pages_)[i].title);
  }
  tabs_.select(first);
  ask(first);
}

void timeLimitRewardSubcell::ask(int tab) {
  const int64_t type = (*pages_)[size_t(tab)].type;
  const bool isWaves = type == T::WAVES;
  const Inquiry question =
      isWaves ? build::ACTIVITY_RESISTINVASION_REWARDS(type) : build::ACTIVITY_LIMIT_REWARDS(type);
  const auto take = [this, tab, isWaves](const Value& c) {
    // The answer may arrive after the player has moved to another tab; its prizes would then stand
    // under the wrong title.
    if (tab != tabs_.selected()) return;
    const Value& award = c["award"];
    // A table is keyed by last place and a list of lists has one entry for each place; both need
    // bandsOf(). Other lists go to rankPrizes() as they are.
    const bool isByPlace = award.kind() == Value::Kind::table || award[0].kind() == Value::Kind::list;
    prizes_.setRecords(isWaves ? wavePrizes(award) : rankPrizes(isByPlace ? bandsOf(award) : award), 0);
  };
  // An answer belongs to this question if its type is the one asked for; where it has no type, its
  // id is compared instead.
  shows(question, take,
        {.fits = ownerless([type](const Value& c) { return c["type"].toInt(c["id"].toInt()) == type; })});
}

}  // namespace

void openContestPrizes(int64_t type, bool hasMore) {
  winMgr::openOnce<timeLimitRewardSubcell>(
      [=](timeLimitRewardSubcell& window) { window.show(type, hasMore); });
}
