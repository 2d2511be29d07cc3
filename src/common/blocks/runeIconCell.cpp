/*
 * Draws the record of a rune onto the widgets of a card. setData keeps the record and sets the
 * optional parts to visible or hidden each time, so a cell can be filled again with another rune;
 * setDrawn builds on it. Showing a card is not without effect: the last step passes the rune's id
 * to seeRune.
 */
#include "common/blocks/runeIconCell.h"

#include <fmt/format.h>

#include "common/blocks/letterScale.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/records/runes.h"
#include "model/state/runes.h"
#include "rules/icons.h"

void runeIconCell::setData(std::shared_ptr<const runeData> rune) {
  data_ = std::move(rune);
  const Value& row = data_->getDef();
  auto show = [this](std::string_view name, const std::string& picture) {
    widget<Image>(name).setPicture(picture);
  };
  const std::string level = row["level"].toText("1");
  show("icon", relicCardIcon(row["icon"]));
  show("box", fmt::format("levelbox{}.png", level));
  show("lvBox", fmt::format("levelbox{}_c1.png", level));
  show("typeBox", fmt::format("levelbox{}_c2.png", level));
  show("typeIco", fmt::format("rune_type_{}.png", row["type"].toText()));
  setText("nameTxt", row["name"].toText());
  const Value& strength = cfgStore().row(CfgType::RUNE_STRENGTH, data_->glv);
  Node& levelBox = widget("lvBox");
  levelBox.setVisible(bool(strength));
  setText("lvTxt", strength["level"].toText());
  // Scaled before the parent arranges its children, so that the arrangement can reckon with the
  // new size.
  levelBox.setScale(letterScale(*levelBox.parent(), 2));
  levelBox.parent()->arrange();
  widget("lock").setVisible(data_->lock.toBool());

  const bool awakened = data_->runeSkillId > 0;
  const Value& skill = cfgStore().row(CfgType::RUNE_SKILL, data_->runeSkillId);
  widget("skillPanel").setVisible(awakened);
  if (awakened) {
    show("skillPanel", fmt::format("runeAwakenbox{}.png", skill["rank"].toText()));
    show("skillIco", fmt::format("juexing_{}.png", skill["icon"].toText()));
    show("skillLv", fmt::format("runeAwaken{}.png", skill["level"].toText()));
  }

  Node& stars = widget("starNode");
  stars.removeChildren();
  constexpr int64_t most = 20;  // more would reach beyond any card
  // An awakened rune with five stars and a skill of level 2 gets two of "star1" and three of
  // "star".
  for (int64_t star = 1; star <= std::min(data_->star, most); star++)
    stars.add(cloneOf(awakened && star <= skill["level"].toInt() ? "star1" : "star"));
  // Read before seeRune is called, so that this cell still shows the mark.
  widget("newIcon").setVisible(data_->isnew);
  seeRune(data_->id);
}

void runeIconCell::setDrawn(std::shared_ptr<const runeData> rune) {
  setData(std::move(rune));
  // Goes by the text that setData has just written, so it cannot run before it.
  if (widget<Text>("lvTxt").text() == "1") widget("lvBox").setVisible(false);
}
