/*
 * Offers the fallen soldiers for revival against gems, within a daily allowance. The server's
 * answer gives the allowance and the rows of army_, the list lets the player change the chosen
 * numbers, and refreshSummary then works out the price that revive asks about. Answers may come
 * again while the window is open, so setData carries the choice over to the new rows.
 */
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/army/expedCell.h"
#include "common/blocks/descTips.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/formulas.h"
#include "troops/troops.h"

namespace {

/// The dead come back for gems, so many a day.
class fuhuoView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void setData(const Value& content);
  void refreshSummary();
  void selectAll();
  void revive();

  // What is left of today's allowance, and the price of the present choice.
  int64_t spareReliveNums_ = 0, gems_ = 0;
  // Declared before soldiers_, whose options name it, since members are constructed in the order
  // of declaration.
  ArmyChoice army_;
  SoldierList soldiers_{*this,
                        "border",
                        {.choice = army_,
                         .limit = [this] { return spareReliveNums_; },
                         .changed = [this] { refreshSummary(); },
                         .overLimit = [] { showTip("cantReviveMoreToday"_text); }},
                        "nobodyHasFallen"_text};
};

void fuhuoView::init() {
  closeOn({"close"});
  explain(*this, "Button_Cell_Tips", "rulesOfRevival"_text);
  onClick("Button_All", [this] { selectAll(); });
  onClick("Button_Fast", [this] { revive(); });
  shows(build::CITY_P_RELIVE_SOLDIER_VIEW(), [this](const Value& soldiers) {
    // With nobody dead, a window that is not running yet closes with a tip; one that is running
    // takes the empty answer like any other.
    if (soldiers["total"].toInt() > 0 || node().running()) return setData(soldiers);
    showTip("nobodyToBringBack"_text);
    close();
  });
}

void fuhuoView::setData(const Value& content) {
  const int64_t allowed = content["treatNumAdd"].toInt();
  // With 500 allowed and 620 already revived this gives 0 and not -120, so the test for zero in
  // selectAll still holds.
  spareReliveNums_ = std::max<int64_t>(allowed - content["relive"].toInt(), 0);
  setText("totalNum", me::formatThousands(content["total"].toNumber()));
  setText("todayNums",
          fmt::format("{}/{}", me::formatThousands(spareReliveNums_), me::formatThousands(allowed)));
  // Empties the rows for the loop below and keeps the old ones to look up by defId. A kind that is
  // no longer listed loses its choice.
  const auto before = std::exchange(army_.rows, {});
  for (const Value& entry : content["list"].items())
    army_.rows.push_back({{entry["defId"].toInt(), entry["num"].toInt()}});
  for (ArmyChoice::Row& row : army_.rows)  // whom the player has chosen stays chosen
    if (const auto same = std::ranges::find(before, row.defId, &ArmyChoice::Row::defId); same != before.end())
      army_.choose(row, same->chosen, spareReliveNums_);
  soldiers_.show(before.empty());
  refreshSummary();
}

void fuhuoView::refreshSummary() {
  const double discount = user().propertyValue["FuHuoDiscount"].toNumber();
  double full = 0;
  for (const ArmyChoice::Row& row : army_.rows) full += gemsToRevive(row.getDef(), double(row.chosen));
  // The discount divides: at 0.2, a full price of 1200 becomes 1200 / 1.2 = 1000, not 960.
  gems_ = wholeGems(full / (1 + discount));
  // In floating point 0.29 * 100 falls just short of 29; the small addend keeps floor from making
  // it 28.
  const double percent = std::floor(discount * 100 + 1e-9);
  const bool cheaper = double(gems_) != full && percent > 0;
  setText("rateTxt",
          cheaper ? formatText("fullPriceAndBonus"_text, me::formatThousands(full), int64_t(percent)) : "");
  setText("Text_Diamond", me::formatThousands(gems_));
  const int64_t chosen = army_.total();
  setText("selectNums",
          chosen > 0 ? formatText("chosenAre"_text, me::formatThousands(chosen)) : "nobodyIsChosen"_text);
}

/// As many as may come back today, or nobody.
void fuhuoView::selectAll() {
  if (spareReliveNums_ == 0) return showTip("cantReviveMoreToday"_text);
  int64_t dead = 0;
  for (const ArmyChoice::Row& row : army_.rows) dead += row.num;
  // The button toggles. With 300 places left and 450 dead, a total of 300 counts as everybody and
  // is cleared; any other total is cleared and filled up again.
  const bool all = army_.total() == std::min(spareReliveNums_, dead);
  army_.clear();
  if (!all)
    for (ArmyChoice::Row& row : army_.rows) army_.choose(row, row.num, spareReliveNums_);
  soldiers_.show(false);
  refreshSummary();
}

void fuhuoView::revive() {
  if (army_.total() == 0) return showTip("chooseWhoComesBackFirst"_text, "ff0000");
  // Reads army_ when it runs, after the player has agreed. The window closes on the server's
  // answer, not on sending.
  auto send = own([this] {
    request(build::CITY_P_RELIVE_SOLDIER(army_.toValue(), 1), own([this](const Value&) { close(); }));
  });
  // Too few gems lead to the exchange question instead, which is handed the same send.
  if (user().diamond < gems_) return confirmExchangeGems(gems_, send);
  confirmThen(formatText("askPayGemsToRevive"_text, me::formatThousands(gems_)), send);
}

}  // namespace

void openRevival() { winMgr::openOnce<fuhuoView>(); }
