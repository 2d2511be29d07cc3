/*
 * Lists the forts that the alliance holds and adds up the bonuses they bring. refresh() goes
 * through the world map's forts once and gathers three things from it: the rows, the total of held
 * points and a sum for each bonus key. Each row is then drawn by fill() from the fort's config,
 * while the bonus table formats the sums itself. The window opens only while the player is not
 * away.
 */
#include <fmt/format.h>

#include "alliance/windows.h"
#include "common/blocks/TableList.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/records/forts.h"
#include "model/state/forts.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// The forts that the alliance holds, and what they bring together.
class allianceFortView final : public View {
 public:
  using View::View;

 private:
  using Fort = std::shared_ptr<const fortData>;
  struct Bonus {
    std::string text;
    double value = 0;
  };
  void init() override;
  void refresh();
  static void fill(Row& row, const Fort& fort);

  TableList<Fort> forts_{
      *this, "m_m_Node_tab", "allianceFortCell", fill, {.empty = "allianceHoldsNoForts"_text}};
  TableList<Bonus> bonuses_{*this, "Panel_property", "totalCell", [](Row& row, const Bonus& bonus) {
                              // Shares of 1 are told from amounts by their size.
                              const bool isShare = bonus.value < 5;
                              // 0.07 is shown as "+7%" and 5 as "+5". The 14 digits hide the
                              // rounding error of the product, which would otherwise be
                              // 7.000000000000001.
                              row.setText("totalDescribe", bonus.text);
                              row.setText("numsTxt", isShare ? fmt::format("+{:.14g}%", bonus.value * 100)
                                                             : "+" + me::formatThousands(bonus.value));
                            }};
};

void allianceFortView::init() {
  closeOn({"Button_cancel"});
  explain(*this, "btn_hold_num_tip", "valueOfFortsExplained"_text);
  onEvent(News::closeAlliance, [this] { close(); });
  shows(build::FAMILY_FORT_LIST());
  shows([this] { refresh(); });
}

void allianceFortView::refresh() {
  std::vector<Fort> forts;
  std::map<std::string, Bonus> bonuses;
  int64_t held = 0;
  for (const auto& [id, fort] : worldMapData().fortDatas) {
    // Only forts with an `occ` of 1 count, for the list as well as for both sums.
    if (fort->occ != 1) continue;
    forts.push_back(fort);
    // An unknown value adds nothing to the total, though its row shows "?".
    held += fort->occValue.value_or(0);
    // The config text holds pairs of a bonus key and a number.
    const Value pairs = parsePairs(fort->getDef()["ext"].toText());
    for (const Value& pair : pairs.items()) {
      const std::string key = pair[0].toText();
      const auto known = worldMapData().fortDesc.find(key);
      // A key without a description has no text to show, so it is skipped.
      if (known == worldMapData().fortDesc.end()) continue;
      std::string text = known->second.text;
      // The table puts its own plus before the number: "Attack:+" becomes "Attack".
      if (text.ends_with(":+")) text.resize(text.size() - 2);
      // The first fort with a key makes the entry, later ones only add to it: 0.05 from each of
      // two forts gives 0.1, shown as "+10%".
      Bonus& bonus = bonuses.try_emplace(key, Bonus{text}).first->second;
      bonus.value += pair[1].toNumber();
    }
  }
  std::vector<Bonus> listed;
  // The map is sorted by key, so the order of the bonuses does not depend on that of the forts.
  for (const auto& [key, bonus] : bonuses)
    if (bonus.value > 0) listed.push_back(bonus);
  setText("totalHoldNum", fmt::format("{}/{}", held, fortState().fort_data["maxValue"].toInt()));
  forts_.setRecords(std::move(forts));
  bonuses_.setRecords(std::move(listed));
}

void allianceFortView::fill(Row& row, const Fort& fort) {
  const Value& def = fort->getDef();
  row.widget<Image>("fortIcon").setPicture("waicheng_yaosai_shijie_" + def["icon"].toText() + ".png");
  const std::string name = def["name"].toText();  // may end with the place
  // Without a bracket rfind gives npos, and substr then keeps the whole name.
  row.setText("fortName", name.substr(0, name.rfind('(')));
  row.setText("fortCoordinate", fmt::format("({},{})", fort->getFortPoint().x, fort->getFortPoint().y));
  row.setText("text_value", fort->occValue ? std::to_string(*fort->occValue) : "?");
  row.setText("fortRing", def["huan"].toText());

  // "Bonus:Attack +5%|kind:Defence:+5%": the first part after the colon, and what the second one says.
  const std::string desc = def["desc"].toText();
  const size_t colon = desc.find(':');
  std::string text;
  if (colon != desc.npos) {
    const std::string_view all = std::string_view(desc).substr(colon + 1);
    const auto parts = me::splitStr(all, '|');
    if (!parts.empty()) text = parts[0];
    // In the example parts[1] is "kind:Defence:+5%". Its first word is skipped and the next two
    // are joined without a space, so the row reads "Attack +5%, Defence+5%". The limit of 3 drops
    // further words, and a shorter part ends the loop early.
    if (parts.size() > 1) {
      const auto words = me::splitStr(parts[1], ':');
      text += ", ";
      for (size_t i = 1; i < std::min<size_t>(words.size(), 3); i++) text += words[i];
    }
  }
  row.setText("fortDescribe", text);
}

}  // namespace

void openAllianceForts() {
  if (journey().isAway()) return showTip("noFortsFromCrossServer"_text);
  winMgr::openOnce<allianceFortView>();
}
