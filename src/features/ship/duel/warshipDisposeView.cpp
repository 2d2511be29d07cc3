/*
 * Lets the player leaf through his ships and choose who attacks and who defends. show stores the
 * list from the server in ships_ and the place in at_; step moves that place, and refresh draws
 * the window from these two. The buttons for attack and defence change nothing here themselves:
 * their requests name the ship list as the answer to wait for.
 */
#include <algorithm>

#include "common/request.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "ship/cells.h"
#include "ship/windows.h"

namespace {

/// The player's ships one after the other: which of them attacks, and which defends his place.
class warshipDisposeView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void show(const Value& ships);
  void refresh();
  void step(int by);
  // Also asked by show before any list has come; the type it finds then counts as false there.
  const Value& shown() const { return ships_[at_]; }

  Value ships_;
  size_t at_ = 0;
  SkillPlaces skills_{*this, "list_character"}, parts_{*this, "list_refit"};
};

void warshipDisposeView::init() {
  closeOn({"close", "fixLayout"});
  onClick("btn_prev", [this] { step(-1); });
  onClick("btn_next", [this] { step(1); });
  for (const char* name : {"Button_Skill", "btn_upgrade"})
    onClick(name, [this] { openWarships(shown()["type"].toInt()); });
  onClick("Button_Factory", [this] {
    // Must come before openRefit, so that the ship is already chosen when that window opens.
    selectShip(shown()["type"].toInt());
    openRefit();
  });
  const Waiting forShips{.answer = MsgType::MSG_SHIP_REFIT_GET_SHIP};
  onClick("Button_set_att",
          [this, forShips] { request(build::MSG_SHIP_REFIT_SET_ATT(shown()["defid"]), {}, forShips); });
  onClick("Button_set_def",
          [this, forShips] { request(build::MSG_SHIP_REFIT_SET_DEF(shown()["defid"]), {}, forShips); });
  shows(build::MSG_SHIP_REFIT_GET_SHIP(), [this](const Value& c) { show(c["list"]); });
}

/// The ship that the player looks at stays; first it is the one that duels.
void warshipDisposeView::show(const Value& ships) {
  // Taken before ships_ is replaced. The ship is found again by type and not by place: if type 3
  // is on show and now stands third in the list, at_ becomes 2.
  const Value type = shown()["type"];
  const auto list = ships.items();
  const auto same = std::ranges::find_if(list, [&](const Value& ship) {
    return type ? ship["type"] == type : ship["inOffense"].toBool() || ship["inDefense"].toBool();
  });
  // The first ship if none fits, and 0 for an empty list too.
  at_ = same == list.end() ? 0 : size_t(same - list.begin());
  ships_ = ships;
  refresh();
}

void warshipDisposeView::step(int by) {
  // With no ships the remainder below would divide by zero.
  if (ships_.size() == 0) return;
  // The size is added first because the numbers are unsigned: from 0 one step back among four
  // ships gives 0 + 4 - 1 = 3, and from 3 one step on gives 8 % 4 = 0.
  at_ = (at_ + ships_.size() + size_t(by)) % ships_.size();
  refresh();
}

void warshipDisposeView::refresh() {
  widget("ship").setVisible(ships_.size() > 0);
  // What follows needs a ship, and the widget that would show it is hidden already.
  if (ships_.size() == 0) return;
  const Value& ship = shown();
  const Value& row = cfgStore().row(CfgType::SHIP_DATA, ship["defid"]);
  const bool attacks = ship["inOffense"].toBool(), defends = ship["inDefense"].toBool();
  setText("title", row["name"].toText());
  showShip(*this, ship["type"].toInt());
  setText("text_shipLv", getLvPrefix() + row["lv"].toText());
  showExperience(*this, ship["exp"].toInt(), ship["maxExp"].toInt());
  // Two separate flags, as one ship may do both. For each duty either the mark or the button to
  // take it is visible.
  widget("Image_show_att").setVisible(attacks);
  widget("Button_set_att").setVisible(!attacks);
  widget("Image_show_def").setVisible(defends);
  widget("Button_set_def").setVisible(!defends);
  std::vector<SkillFace> skills, parts;
  for (const Value& skill : ship["skills"].items())
    skills.push_back(skillFace(cfgStore().row(CfgType::SHIP_SKILL, skill["defId"])));
  for (const Value& part : ship["comboSkills"].items()) parts.push_back(partFace(part["defId"]));
  // Shown even when the lists are empty, which clears the places of the ship before.
  skills_.show(std::move(skills));
  parts_.show(std::move(parts));
}

}  // namespace

void openDuelists() { winMgr::openOnce<warshipDisposeView>(); }
