// The report of a battle: what it brought, and how each side came out of it.
#include <fmt/format.h>

#include "arena/arena.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/runeIconCell.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "mail/mails/reports.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rune/rune.h"
#include "ship/ship.h"

namespace {

class mailFightInfor final : public View {
 public:
  using View::View;
  void setData(const Mailbox& box, const Mail& report);

 private:
  void init() override { closeOn({"Button_cancel", "fixLayout"}); }
  void showLoot(const mailData& report, int64_t box);
  static void showSide(View& side, const mailBattleReportData& player, bool attacker, const Mailbox& box);
  static void showShip(View& side, const Value& ship, bool rally);
  static void showRunes(View& side, const Value& runes);
  static void showHeroes(View& side, const Value& heroes);
  static void showAttributes(View& side, const Value& info);
};

std::string number(const Value& value) { return me::formatThousands(value.toNumber()); }

// Fills the window from the top down: place and result, loot, then both sides. It expects a fresh
// window, as it removes sections that aren't needed and adds rune and attribute lines without
// taking earlier ones away.
void mailFightInfor::setData(const Mailbox& box, const Mail& mail) {
  const mailData& report = *mail;
  setText("mailfight_time", timeAgoText(double(report.time)));
  const std::string place = placeOf(report, box.type);
  widget<Button>("m_f_i_point").setTitle(place);
  // The box and tile are copied into the handler, which runs long after this call. Off the map the
  // place is shown but leads nowhere.
  if (isOnMap(box)) onClick("m_f_i_point", [box, at = Tile{report.x, report.y}] { goToReport(box, at); });
  const bool won = report.win == 1;
  widget<Image>("result").setPicture(won ? "zhanbao_icon_shengli.png" : "zhanbao_icon_shibai.png");
  setText("result_text", won ? "victory"_text : "defeat"_text);
  const bool game = box.type == MAILPVP || box.type == MAILHEROLEVEL;  // who falls there gets up again
  setText("undamageNode", game                   ? "noDangerInBattle"_text
                          : report.loseArmy != 1 ? "noSoldiersLostInBattle"_text
                                                 : "");
  // Holding the shared mail keeps it alive for the button, even if the player's list is replaced
  // meanwhile.
  onClick("Button_m_f_Infor", [box, mail] { openBattleDetails(box, mail); });
  widget("tips").setVisible(!report.success);
  showLoot(report, box.type);

  // The player's own side stands on the left. A section that neither side has is left out.
  const bool attacks = attacked(report);
  // A section stays in both columns if even one side has it, so the two remain comparable; the
  // side without it gets an empty section. The member pointer lets one test serve ship, runes and
  // heroes.
  const auto either = [&](Value mailBattleReportData::*part) {
    return (report.attacker.*part).size() > 0 || (report.defender.*part).size() > 0;
  };
  for (int column : {1, 2}) {
    View& side = viewOn<View>(widget("side_" + std::to_string(column)));
    // Column 1 is the attacker if the player attacked. If he defended, column 1 gives false ==
    // true, so the defender, and column 2 gives false == false, so the attacker.
    const bool attacker = attacks == (column == 1);
    const mailBattleReportData& player = attacker ? report.attacker : report.defender;
    showSide(side, player, attacker, box);
    side.setText("m_f_p_surplus",
                 attacker && report.ft == GENERAL ? "remainingSoldiers"_text : "unharmed"_text);
    either(&mailBattleReportData::infoship) ? showShip(side, player.infoship, report.rType > 2)
                                            : side.widget("m_f_pancel_warship").remove();
    either(&mailBattleReportData::inforune) ? showRunes(side, player.inforune)
                                            : side.widget("runePanel").remove();
    either(&mailBattleReportData::infohero) ? showHeroes(side, player.infohero)
                                            : side.widget("heroPanel").remove();
    showAttributes(side, player.info);
  }
}

void mailFightInfor::showLoot(const mailData& report, int64_t box) {
  // Decides the sign of the goods: the attacker's and those in a MAILRESIST box are gains, the
  // rest losses. An amount of 0 gets no sign.
  const bool gains = attacked(report) || box == MAILRESIST;
  constexpr const char* labels[] = {"m_f_c_food", "m_f_c_wood_num", "m_f_c_stone", "m_f_c_gold"};
  // The index pairs each amount with its label, so the order of both must agree and there can't be
  // more amounts than the four labels.
  for (size_t i = 0; i < report.plundered.size(); i++)
    setText(labels[i], (report.plundered[i] == 0 ? ""
                        : gains                  ? "+"
                                                 : "-") +
                           me::formatThousands(report.plundered[i]));
  // The row of goods is hidden when all amounts equal those of an empty Stock.
  widget("m_f_centre_bg").setVisible(report.plundered != Stock());
  // Items are separate from the goods above: without them their whole section goes, while the
  // goods may still be shown.
  if (report.itemList.size() == 0) return widget("loot").remove();
  setText("tipsTxt", attacked(report) ? "wonInBattle"_text : "lostInBattle"_text);
  RewardRow(*this, "m_f_prop", {.scale = 0.6}).show(report.itemList);
}

void mailFightInfor::showSide(View& side, const mailBattleReportData& player, bool attacker,
                              const Mailbox& box) {
  const Value& info = player.info;
  // A known country decides the title picture, 3 giving "race_3.png"; otherwise it depends on
  // attacker or defender.
  side.widget<Image>("m_f_p_title")
      .setPicture(player.country > 0 ? fmt::format("race_{}.png", player.country)
                  : attacker         ? "mail_fight_cell4.png"
                                     : "mail_fight_cell3.png");
  side.setText("role", attacker ? "attacker"_text : "defender"_text);
  std::string name = oneLine(player.name);
  // The position is added and made tappable only if the report gives one and the box's places can
  // be reached on the map; a city at 120, 45 adds " (120,45)" to the name.
  if (isOnMap(box) && info.has("x")) {
    const Tile city = me::tileOf(info);
    name += fmt::format(" ({},{})", city.x, city.y);
    side.onClick("m_f_p_name", [box, city] { goToReport(box, city); });
  }
  side.setText("m_f_p_name", name);
  // The colour follows the role, not whose side it is: the attacker is green and the defender red
  // in either column.
  side.widget("m_f_p_name").setColor(attacker ? Color{143, 220, 104} : Color{255, 112, 96});
  for (const auto& [label, key] : {std::pair{"m_f_p_wipe_out_num", "kill"},
                                   {"m_f_p_death_num", "lose"},
                                   {"m_f_p_bruised_num", "disabled"},
                                   {"m_f_p_surplus_num", "alive"}})
    side.setText(label, number(info[key]));
}

void mailFightInfor::showShip(View& side, const Value& ship, bool rally) {
  const Value& row = cfgStore().row(CfgType::SHIP_DATA, ship["id"]);
  side.widget("ship").setVisible(ship.size() > 0);
  // Reached when only the other side has a ship; the values below would have nothing to show.
  if (ship.size() == 0) return side.setText("m_f_w_title", "noWarship"_text);
  side.setText("m_f_w_title", rally ? "fleetOfRally"_text : textOrTid(row["name"]));
  // A rally's fleet isn't one ship, so it gets a fixed picture, and its durability is hidden
  // below.
  side.widget<Image>("m_f_warship").setPicture(warshipPicture(rally ? Value(1) : row["icon"]));
  for (const char* hull : {"LoadingBar_ship", "m_f_warship_durable"}) side.widget(hull).setVisible(!rally);
  side.widget<Bar>("LoadingBar_ship").setFraction(ship["endure"].toNumber(), ship["maxEndure"].toNumber());
  side.setText("m_f_warship_durable", number(ship["endure"]) + "/" + number(ship["maxEndure"]));
  side.setText("m_f_w_wipe_out_num", number(ship["killSolider"]));
  side.setText("m_f_w_death_num", number(ship["killShip"]));
  side.setText("m_f_w_bruised_num", number(ship["costEndure"]));
  side.setText("m_f_w_surplus_num", number(ship["exp"]));
}

void mailFightInfor::showRunes(View& side, const Value& runes) {
  constexpr int slots = 4;
  Node& place = side.widget("runes");
  for (const Value& entry : runes.items()) {
    // The children already made serve as the count, so a fifth entry ends the loop.
    if (place.children().size() == slots) break;
    auto rune = std::make_shared<runeData>(runeData{entry});
    // The entry names the rune's definition by "id", so it is copied to defId for the cell and the
    // window that use it.
    rune->defId = entry["id"].toInt();
    Node& slot = place.make<Node>();
    Node& card = slot.add(engine().layouts.load("zzmaa.csb"));
    // The card is fitted before its box is read, because the slot takes the card's fitted size and
    // is what the player taps.
    me::fitImage(card, 96, 116);
    viewOn<runeIconCell>(card).setData(rune);
    slot.onClick([rune] { showRune(rune); });
    slot.setSize({card.box().width, card.box().height});
    // Centres the card in its slot: in one of 96 by 116 it sits at 48, 58.
    card.setPosition({slot.size().width / 2, slot.size().height / 2});
  }
}

/// Each with a star for each level.
void mailFightInfor::showHeroes(View& side, const Value& heroes) {
  Value cards = Value::list();
  // The row of rewards is reused for heroes, so each becomes an item with a count of 0, whose
  // label is hidden below.
  for (const Value& hero : heroes.items()) cards.push(Value::list({hero["id"], 0}));
  const auto addStars = [&](ItemCell& cell, int64_t) {
    Node& card = cell.node();
    cell.widget("label_num").setVisible(false);
    // The card's tag is its index in the row, which matches the hero's index because one card is
    // pushed for each hero in order.
    const Value& hero = heroes[size_t(card.tag)];
    cell.onClick("Button_bg", [hero] { showHeroCard(hero["id"].toInt(), hero["level"].toInt()); });
    // At most ten stars are drawn, while the hero's card still opens with the full level.
    const int64_t stars = std::min<int64_t>(hero["level"].toInt(), 10);
    // Stars stand 26 apart until that gets too wide: on a card 100 wide, 3 stars are 25 apart and
    // 10 about 9, which puts the last near 88. The added 1 also keeps level 0 from dividing by
    // zero.
    const double step = std::min(26.0, card.size().width / double(stars + 1));
    for (int64_t i = 0; i < stars; i++)
      card.make<Image>("ui_ty_star.png").setPosition({(double(i) + 0.7) * step, 18});
  };
  RewardRow(side, "heroes", {.scale = 0.5, .each = addStars}).show(cards);
}

void mailFightInfor::showAttributes(View& side, const Value& info) {
  // Each line is a copy of the layout's template; it is made visible explicitly, whatever state
  // the template is in.
  const auto addLine = [&](const std::string& name, const std::string& value) {
    auto line = side.cloneOf("m_f_nature");
    line->setVisible(true);
    View& view = viewOn<View>(*line);
    view.setText("m_f_n_type", name);
    view.setText("m_f_n_addNum", value);
    side.widget("natures").add(std::move(line));
  };
  const auto add = [&](const Value& entry, bool guards) {
    const Value& row = cfgStore().row(CfgType::LORD_INFO, entry[0]);
    // An attribute that the table doesn't know is left out, as it would have neither a name nor a
    // unit.
    if (!row) return;
    const std::string name = textOrTid(row["name"]);
    // Shares come as fractions: 0.15 is shown as 15%. The tiny amount added lifts products such as
    // 0.29 * 100, which comes out just below 29, over the whole number before they are formatted.
    const bool percent = row["isPercent"].toInt() == 1;
    addLine(guards ? formatText("shareOfGuards"_text, name) : name,
            percent ? me::formatThousands(entry[1].toNumber() * 100 + 1e-6) + "%" : number(entry[1]));
  };
  // These two are listed only if the report mentions them, even when the number is 0.
  for (const auto& [key, caption] :
       {std::pair{"loseAtkTrap", "trapsLost"_text}, {"revert", "woundedHealedAtOnce"_text}})
    if (info.has(key)) addLine(caption, number(info[key]));
  for (const Value& entry : info["property"].items()) add(entry, false);
  // The guards' attributes come from the same table as the player's, so their caption says whose
  // they are.
  for (const Value& entry : info["gArmyProperty"].items()) add(entry, true);
}

}  // namespace

void openBattleReport(const Mailbox& box, const Mail& report) {
  // Duels of ships have a report window of their own and need no request from here.
  if (box.type == MAILSHIPPVP) return openDuelReport(report->uid);
  constexpr int64_t summary = 1;
  request(build::ROLE_MAIL_BATTTLE_REPORT(report->uid, summary, box.type > MAILINFORTION ? box.type : 0),
          ownerless([box, report](const Value&) {
            winMgr::openOnce<mailFightInfor>(
                [&](mailFightInfor& window) { window.setData(box, box.latest(report)); });
          }),
          {.fits = ownerless([uid = report->uid](const Value& c) {
             // The details are requested under the same uid with index 2, so the uid alone
             // wouldn't tell the two answers apart.
             return c["uid"].toInt() == uid && c["index"].toInt() == summary;
           }),
           .server = box.server()});
}

/// The player's own side stands on the left, or the attacker's if he has only watched.
void openArenaReport(const Value& fight) {
  constexpr int64_t summary = 1;
  request(build::PVP_WAR_REPORT_DETAIL(fight["id"], summary), ownerless([fight](const Value& c) {
            // False also for a player who took part on neither side, which shows the fight from
            // the attacker's view.
            const bool defends = fight["defender"].toInt() == user().uid;
            // Rebuilds a fight as the content of a mail, so that the same window can show it. The
            // fight's "win" names the winning side, 1 or 2, while a report wants 1 for the
            // player's victory: a defender with win 2 gets 1, with win 1 he gets 0.
            const Value battle = Value::table({{"rType", defends ? 2 : 1},
                                               {"win", fight["win"].toInt() == (defends ? 2 : 1) ? 1 : 0},
                                               {"attacker", fight["attackerName"]},
                                               {"defender", fight["defenderName"]},
                                               {"atkCountry", c["atkCountry"]},
                                               {"defCountry", c["defCountry"]}});
            // The fight's time is in milliseconds and a mail's in seconds, hence the division.
            const auto report = std::make_shared<mailData>(Value::table(
                {{"uid", c["uid"]}, {"time", fight["time"].toInt() / 1000}, {"content", battle}}));
            // Adds both sides' results from the answer to the bare mail; it has to happen before
            // setData() reads them.
            report->takeBattle(c);
            winMgr::openOnce<mailFightInfor>(
                [&](mailFightInfor& window) { window.setData({.type = MAILPVP}, report); });
          }),
          {.fits = ownerless([id = fight["id"]](const Value& c) {
             return c["id"] == id && c["index"].toInt() == summary;
           })});
}
