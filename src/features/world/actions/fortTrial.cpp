/*
 * Builds the panel of a fort's hero trial out of the ranking held in heroState(): the hero with
 * his hit points, the countdowns and a table of ranks. The panel grows with the table.
 * makeFortTrial() fills it once and hands the finished node to its caller; the callback given to
 * it runs when the rest is over.
 */
#include "common/View.h"
#include "common/blocks/countdown.h"
#include "model/CfgStore.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "world/actions/tilePanels.h"

namespace {

class fortTrial final : public View {
 public:
  using View::View;
  void fill(Callback<void()> onRest);

 private:
  void addRank(const fortHeroRankItem& rank, Color color);
};

void fortTrial::fill(Callback<void()> onRest) {
  // The ranking must be there before the panel is made, since it is read without a check.
  const fortHeroRankData& trial = *heroState().fortheroRankList;
  const Value& hero = cfgStore().row(CfgType::HERO, trial.id);
  setText("exper_hero_name", hero["name"].toText());
  widget<Bar>("LoadingBar_Blood_num").setFraction(double(trial.hp), hero["hp"].toNumber());
  setText("hp_num", me::formatThousands(trial.hp));
  setText("exper_surplus", std::to_string(trial.cnm));
  countDown(widget<Text>("exper_count_time"), trial.tm);
  const bool rests = trial.cd.left() > 0;
  widget("Image_10").setVisible(rests);
  // The callback is handed on only if the trial rests now; otherwise it is dropped and never runs.
  if (rests) countDown(widget<Text>("once_time"), trial.cd, {.onEnd = std::move(onRest)});

  for (const fortHeroRankItem& rank : trial.list) addRank(rank, {0xf4, 0xe9, 0xc8});
  // The player's own row comes last and in another colour, whether or not he is in the list above.
  if (trial.myRank) addRank(*trial.myRank, {0xed, 0xc6, 0x66});
  constexpr double above = 164, row = 28;
  // The height is taken after the rows have been added, as it counts them: with 11 children in the
  // table it is 164 + 11 * 28 = 472.
  node().setSize({node().size().width, above + row * double(widget("Panel_table").children().size())});
}

void fortTrial::addRank(const fortHeroRankItem& rank, Color color) {
  View& row = viewOn<View>(widget("Panel_table").add(cloneOf("exper_rank_cell")));
  row.setText("exper_ranking", std::to_string(rank.rk));
  row.setText("exper_name", rank.nm);
  row.setText("exper_num", me::formatThousands(rank.ht));
  for (const char* text : {"exper_ranking", "exper_name", "exper_num"}) row.widget(text).setColor(color);
}

}  // namespace

std::unique_ptr<Node> makeFortTrial(Callback<void()> onRest) {
  auto trial = makeView<fortTrial>();
  trial->fill(std::move(onRest));
  return trial.release();
}
