// Ships and what belongs to them, as several windows show them.
#pragma once

#include "common/blocks/TableList.h"

/// A ship at sea on the widget "image_ship"; it stays if it is there already.
void showShip(View& window, int64_t type);
/// Attack, defence, hull and range of a SHIP_DATA row.
void showShipValues(View& window, const Value& row);

/// On "text_exp_progress" and "load_bar_exp". `needed`: 0 at the highest level.
void showExperience(View& window, int64_t experience, int64_t needed);

/// How many the player owns of what something takes.
void showStock(View& window, std::string_view text, std::string_view bar, int64_t owned, int64_t needed);

/// A skill of the crew or a part of the ship, on the layout "ShipSkillCell".
struct SkillFace {
  std::string icon, caption, about;
};
SkillFace skillFace(const Value& row);  // SHIP_SKILL
SkillFace partFace(const Value& id);    // SHIP_REFIX_SKILL
void fillSkillCell(Row& row, const SkillFace& face);

/// Six places for them, of which some may be empty; a tap tells what stands there.
class SkillPlaces : public TableList<SkillFace> {
 public:
  SkillPlaces(View& window, std::string_view table);
  void show(std::vector<SkillFace> faces);
};
