/*
 * Opens a popup about one kind of soldiers or traps: its abilities, the lord's bonus on three of
 * them, a number under a caption, and its skills. openSoldierInfo finds the row first and creates
 * the window only if there is one; setSoldier then fills it once, before it is shown. The same
 * function is registered at start as the client's answer to Ask::soldierInfoLayer.
 */
#include <fmt/format.h>

#include "common/AtStart.h"
#include "common/Client.h"
#include "common/blocks/descTips.h"
#include "common/blocks/soldierSkills.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/text.h"
#include "rules/icons.h"
#include "rules/soldierNames.h"
#include "troops/troops.h"

namespace {

/// What a kind of soldiers or traps can do, with what the lord adds to it.
class soldierInfoLayer final : public View {
 public:
  using View::View;
  void setSoldier(const Value& row, int64_t num, const std::string& title);

 private:
  void init() override;
};

/// What the lord's properties add to an ability, "Atk", "Def" or "Hp", of a soldier.
std::string bonusOf(const Value& row, std::string_view ability) {
  // Numbers used in the property keys beside the big types 1 to 4. For "Atk" and big type 2,
  // AtkBigType2Plus and AtkBigType5Plus are added up, and for an id of 1001 AtkBigType6Plus too.
  constexpr int all = 5, elite = 6;
  const int64_t bigType = row["bigType"].toInt(), id = row["id"].toInt();
  if (bigType < 1 || bigType > 4) return "";
  const auto key = [&](int64_t type) { return fmt::format("{}BigType{}Plus", ability, type); };
  const Value& properties = user().propertyValue;
  double sum = properties[key(bigType)].toNumber() + properties[key(all)].toNumber();
  if (id > 1000 && id < 9000) sum += properties[key(elite)].toNumber();
  if (sum <= 0) return "";
  // The unit is read for the type's own key alone and applied to the whole sum, so the added
  // properties have to share it. A sum of 0.15 is shown as +15% if it is a percentage.
  const bool isPercent = cfgStore().row(CfgType::LORD_INFO, key(bigType))["isPercent"].toInt() == 1;
  return isPercent ? fmt::format("+{}%", me::formatNumber(sum * 100)) : "+" + me::formatNumber(sum);
}

void soldierInfoLayer::init() {
  closeOn({"close", "fixLayout"});
  explain(*this, "tipsBtn", "soldierValuesExplained"_text);
}

void soldierInfoLayer::setSoldier(const Value& row, int64_t num, const std::string& title) {
  const bool isTrap = row["bigType"].toInt() == SOLDIER_TRAP;
  setText("title", row["name"].toText());
  widget<Image>("s_icon").setPicture(cfgRowIcon(row));
  setText("s_type", soldierSmallTypeNames(row["smallType"].toInt()));
  setText("s_type_label", isTrap ? "trap"_text : "kindOfSoldier"_text);
  // A trap's 0 becomes a dash, while a soldier's 0 stays a number.
  for (auto [name, column] : {std::pair{"att", "attack"},
                              {"def", "defense"},
                              {"hp", "hp"},
                              {"speed", "speed"},
                              {"weight", "carry"},
                              {"range", "atkRange"}})
    setText(name, isTrap && row[column].toNumber() == 0 ? "-" : row[column].toText());
  for (auto [name, ability] : {std::pair{"att_add", "Atk"}, {"def_add", "Def"}, {"hp_add", "Hp"}})
    setText(name, bonusOf(row, ability));

  setText("Text_17", title.empty() ? "ownedLabel"_text : title);
  setText("s_num", me::formatThousands(num));
  Node& skills = widget("skill_panel");
  showSoldierSkills(skills, row);
  // Has to follow showSoldierSkills, whose children tell whether there are skills. Without them
  // the heading goes and the background shrinks.
  if (!skills.children().empty()) return;
  widget("skills").setVisible(false);
  widget("bg").setSize({820, 392});
}

}  // namespace

bool openSoldierInfo(int64_t soldier, int64_t num, const std::string& title) {
  const Value& row = cfgStore().row(CfgType::CFG_SOLDIER, soldier);
  // False tells the caller that the id is unknown and nothing was opened.
  if (!row) return false;
  auto window = makeView<soldierInfoLayer>();
  window->setSoldier(row, num, title);
  me::showPopup(std::move(window));
  return true;
}

static const AtStart answers([] { client().answer(Ask::soldierInfoLayer, openSoldierInfo); });
