/*
 * Fills the parts that several ship windows have in common: the ship, its values, bars of progress
 * and places for skills. A window needs only widgets of the names used here. Skills and refit
 * parts both become a SkillFace, so one cell and one list serve for either.
 */
#include "ship/cells.h"

#include <fmt/format.h>

#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/descTips.h"
#include "common/me.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "rules/icons.h"

void showShip(View& window, int64_t type) {
  Node& sea = window.widget("image_ship");
  // The widget's tag remembers the type on show. Without this test a refresh of the window would
  // start the animation from the beginning.
  if (sea.tag == type) return;
  sea.tag = type;
  sea.removeChildren();
  auto& ship = sea.make<AnimNode>(fmt::format("anim_zhanjian_0{}", type));
  ship.setPins({});
  me::fitImage(ship, sea.size().width, sea.size().height);
  ship.play("animation1");
}

void showShipValues(View& window, const Value& row) {
  for (const auto& [text, column] : {std::pair{"text_att_val", "atk"},
                                     {"text_def_val", "def"},
                                     {"text_cap_val", "hp"},
                                     {"text_speed_val", "atkRange"}})
    window.setText(text, me::formatThousands(row[column].toNumber()));
}

void showExperience(View& window, int64_t experience, int64_t needed) {
  // Goes first, as the lines below replace what it wrote: with 120 and 0 the text would otherwise
  // stay "120/0".
  showStock(window, "text_exp_progress", "load_bar_exp", experience, needed);
  if (needed > 0) return;
  window.setText("text_exp_progress", "highestLevelReached"_text);
  window.widget<Bar>("load_bar_exp").setPercent(100);
}

void showStock(View& window, std::string_view text, std::string_view bar, int64_t owned, int64_t needed) {
  HaveNeedBar(window, {.text = text, .bar = bar}).show(owned, needed);
  // Set after show, so that this wording is the one that stays.
  window.setText(text, me::formatThousands(owned) + "/" + me::formatThousands(needed));
}

SkillFace skillFace(const Value& row) {
  return {itemIcon(row["icon"].toInt()), formatText("levelShort"_text, row["lv"]),
          fmt::format("{}: {}", row["name"].toText(), row["desc"].toText())};
}

SkillFace partFace(const Value& id) {
  const Value& row = cfgStore().row(CfgType::SHIP_REFIX_SKILL, id);
  return {refitSkillIcon(id), row["name"].toText(), row["desc"].toText()};
}

void fillSkillCell(Row& row, const SkillFace& face) {
  // A face without an icon is an empty place. Visibility is set both ways, so a cell that was
  // empty can be filled later.
  const bool isEmpty = face.icon.empty();
  for (const char* part : {"skillicon", "skillLvTxt"}) row.widget(part).setVisible(!isEmpty);
  if (isEmpty) return;
  row.widget<Image>("skillicon").setPicture(face.icon);
  row.setText("skillLvTxt", face.caption);
}

SkillPlaces::SkillPlaces(View& window, std::string_view table)
    : TableList(window, table, "ShipSkillCell", fillSkillCell, {.tap = [](Row& row, const SkillFace& face) {
                  if (!face.icon.empty()) showDescTips(row.node(), face.about);
                }}) {}

void SkillPlaces::show(std::vector<SkillFace> faces) {
  constexpr size_t places = 6;
  // Fills up with empty faces or cuts off: two skills leave four empty places, and of eight the
  // first six are shown.
  faces.resize(places);
  setRecords(std::move(faces));
}
