// Reports of battles and scouts, in short. A tap opens the whole report.
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "mail/mails/pages.h"
#include "mail/mails/reports.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "rules/icons.h"

namespace {

// Lists battle and scout reports as short rows, and marks a report as read and opens it when
// tapped. For each row kindOf sorts the report into a kind, whose number, counted from 1, selects
// both the picture file and the caption, so new kinds must keep the three in step. The two sides
// are then filled by the same code, with the player's own on the left. The naming of places and
// the way to a tile also serve the other report windows.
enum Kind { ATTACK = 1, LURE, SEARCH, MARCH, DUEL, DEFENCE, RALLY, RALLY_DEFENCE, SCOUTING, SCOUTED };

Kind kindOf(const mailData& report) {
  // Scout reports are settled first, since their rType only tells who scouted whom and must not
  // reach the battle cases below.
  if (report.type == MAILSPY) return report.rType == 1 ? SCOUTING : SCOUTED;
  constexpr int64_t explored = 41, marched = 42, found = 46;
  switch (report.rType) {
    case 2:
      return DEFENCE;
    case 3:
      return RALLY;
    case 4:
      return RALLY_DEFENCE;
  }
  // Tested before pt, so a report with ft GENERAL and zm 500 is a duel even if its pt is 42, which
  // would otherwise make it a march.
  if (report.ft == GENERAL && report.zm > 0) return DUEL;
  return report.pt == explored ? LURE : report.pt == found ? SEARCH : report.pt == marched ? MARCH : ATTACK;
}

std::string captionOf(Kind kind) {
  // Must stand in the order of Kind. ATTACK, 1, reads index 0 and SCOUTED, 10, reads index 9.
  constexpr TextId captions[] = {"attacking"_text, "exploration"_text, "search"_text,      "march"_text,
                                 "duel"_text,      "defending"_text,   "rallyAttack"_text, "defence"_text,
                                 "scouting"_text,  "scouted"_text};
  return captions[kind - 1];
}

/// A rally's players, a general's rank, or the level.
std::string strengthOf(const mailData& report, bool attacker) {
  const int64_t level = (attacker ? report.attacker : report.defender).level;
  // Only a defender can be a general; the attacking side is always described by players or level.
  const bool general = !attacker && (report.ft == GENERAL || report.ft == GENERAL_RALLY);
  // An rType of 3 or 4 is a rally, where the number of players replaces the level. With ft
  // GENERAL_RALLY the attacker still shows atcNum, while the defender goes on to the general's
  // rank.
  if (report.rType > 2 && !general)
    return formatText("playersReached"_text, attacker ? report.atcNum : report.defNum);
  // A general's level is the key of a config row. If there is no such row, the plain level below
  // is used.
  if (const Value& row = cfgStore().row(CfgType::HERO, level); general && row)
    return formatText("plainValue"_text, textOrTid(row["leveltxt"]));
  return level > 0 ? getLvPrefix() + std::to_string(level) : "";
}

/// What the defender's place has suffered.
std::string damageOf(const mailData& report) {
  const bool general = report.ft == GENERAL || report.ft == GENERAL_RALLY;
  // Rallies tell of damage only for a general or a city, other battles for any ft above 0. So
  // rType 3 with ft LAND stays silent, while rType 1 with ft LAND and zm 1200 reports durability
  // lost.
  const bool told = report.rType > 2 ? general || report.ft == CITY_RALLY : report.ft > 0;
  if (report.type != MAILFIGHT || !told || report.zm <= 0) return "";
  return formatText(general ? "damageIs"_text : "durabilityLost"_text, me::formatThousands(report.zm));
}

/// How the player hears that the place has changed hands.
TextId newOwnerText(const mailData& report) {
  constexpr int64_t any = -1;
  // The first match wins, so a row with any must come after the exact ones of its rType. For rType
  // 1, CITY finds cityTaken, while LAND passes the exact rows and gets landTaken. Rallies have no
  // such row and may find nothing.
  constexpr std::tuple<int64_t, int64_t, TextId> texts[] = {// by rType and ft
                                                            {1, CITY, "cityTaken"_text},
                                                            {1, STRONGHOLD, "strongholdTaken"_text},
                                                            {1, GENERAL, "fortTaken"_text},
                                                            {1, GENERALS_FORT, "fortTaken"_text},
                                                            {1, any, "landTaken"_text},
                                                            {2, CITY, "cityLost"_text},
                                                            {2, STRONGHOLD, "strongholdLost"_text},
                                                            {2, any, "landLost"_text},
                                                            {3, CITY_RALLY, "cityTaken"_text},
                                                            {3, GENERAL_RALLY, "fortTaken"_text},
                                                            {4, CITY_RALLY, "cityLost"_text}};
  // An ft of 0 has to leave here, or the rows with any would match it.
  if (report.tp != 1 || report.ft == 0) return "";
  for (const auto& [rType, ft, text] : texts)
    if (rType == report.rType && (ft == report.ft || ft == any)) return text;
  return "";
}

// The side is the prefix of the widget names, "left" or "right", and is independent of who
// attacked.
void fillSide(View& row, const std::string& side, const mailData& report, bool attacker) {
  const mailBattleReportData& player = attacker ? report.attacker : report.defender;
  const Value& head = attacker ? report.atkHead : report.dfdHead;
  const std::string face = cfgStore().row(CfgType::ROLE_HEAD, head)["icon"].toText();
  row.widget<Image>(side + "_head").setPicture(face.empty() ? "mail_npc_head.png" : face + ".png");
  row.setText(side + "_name", oneLine(player.name));
  row.setText(side + "_level", strengthOf(report, attacker));
  // Damage stands beside the defender only, and the attacker's text is cleared.
  row.setText(side + "_damage", attacker ? "" : damageOf(report));
  auto& culture = row.widget<Image>(side + "_type");
  culture.setVisible(player.country > 0);
  // Countries count from 1. At 0 the picture is hidden and no file name is built.
  if (player.country > 0) culture.setPicture(fmt::format("race_{}_s.png", player.country));
}

void fillReport(View& row, const Mailbox& box, const Mail& mail) {
  const mailData& report = *mail;
  const bool spied = report.type == MAILSPY;
  const Kind kind = kindOf(report);
  row.widget<Image>("Fight_attack").setPicture(fmt::format("mail_fight_type_{}.png", int(kind)));
  row.setText("Fight_attack_text", captionOf(kind));
  row.widget("Image_4").setVisible(report.status == MAIL_UNREAD && isOnMap(box));
  // Exactly one of the two calls gets the attacker. For rType 4 attacked is false, so the
  // defender, the player's side, goes left.
  fillSide(row, "left", report, attacked(report));
  fillSide(row, "right", report, !attacked(report));

  // Scouts carry their success in the content, battles in win.
  const bool won = spied ? report.content["success"].toBool() : report.win == 1;
  // Being scouted is neither won nor lost, so that row shows no result.
  row.widget("result").setVisible(kind != SCOUTED);
  row.widget<Image>("Fight_win_Icon")
      .setPicture(won ? "zhanbao_icon_shengli.png" : "zhanbao_icon_shibai.png");
  row.setText("Fight_win_Icon_txt", !won ? "defeat"_text : spied ? "success"_text : "victory"_text);
  row.widget("Fight_win_Icon_txt").setColor(won ? Color{240, 205, 120} : Color{173, 173, 173});
  const bool unharmed = report.loseArmy != 1;
  // Losses are looked at first: a change of owner is told only when loseArmy is 1. Scout reports
  // leave the line empty.
  TextId outcome = spied ? "" : unharmed ? "noSoldiersLost"_text : newOwnerText(report);
  row.setText("outcome", outcome ? outcome : "");
  // The warning colour is left for a defender who lost soldiers.
  row.widget("outcome").setColor(unharmed || attacked(report) ? Color{159, 220, 116} : Color{255, 144, 128});

  row.setText("Fight_Time", timeAgoText(double(report.time)));
  auto& place = row.widget<Button>("Button_point");
  place.setTitle(placeOf(report, box.type));
  place.titleText().setPins({.edges = Pins::right, .at = {0, 0, 6, 0}});
  if (isOnMap(box))
    row.onClick("Button_point", [box, at = Tile{report.x, report.y}] { goToReport(box, at); });
}

class reportsPage final : public MailPage {
 public:
  using MailPage::MailPage;
  void show(const Mailbox& box) override {
    // Compared before box_ is overwritten. The same box passes no position, so the list stays
    // where it was; another box starts at 0.
    const bool same = box == box_;
    // Must precede setRecords, because the row filler reads box_ and not the argument.
    box_ = box;
    list_.setRecords(box.mails(), same ? std::optional<int>() : 0);
  }

 private:
  void open(const Mail& report) {
    // Marked before the reload, so that the redrawn row no longer shows as unread.
    box_.markRead(*report);
    list_.reload();
    report->type == MAILSPY ? openSpyReport(box_, report) : openBattleReport(box_, report);
  }

  Mailbox box_{.type = 0};
  TableList<Mail> list_{
      *this,
      "fightTable",
      "mailReportCell",
      [this](Row& row, const Mail& mail) { fillReport(row, box_, mail); },
      {.tap = [this](Row&, const Mail& mail) { open(mail); }, .empty = "noReportsYetOfArmies"_text}};
};

}  // namespace

std::string placeOf(const mailData& report, int64_t box) {
  constexpr int64_t slots = 5;
  switch (box) {
    case MAILHEROLEVEL:
      return formatText("stageNumber"_text, report.x);
    case MAZEBOSS:
      return formatText("mazeStage"_text, report.x);
    case MAILDIGORE:
      // Here y holds two numbers, the group's part and the slot in it, five slots to a part. A y
      // of 7 gives 7 / 5 + 1 = 2 and 7 % 5 + 1 = 3.
      return formatText("mineOfGroup"_text, textOrTid(cfgStore().row(CfgType::ORE_GROUP, report.x)["name"]),
                        report.y / slots + 1, report.y % slots + 1);
    case MAILSHIPPVP:
      return "";
    case MAILPVP:
      return "arena"_text;
  }
  constexpr int64_t land = 1;
  std::string name = oneLine(textOrTid(report.name));
  if (name == "nil") name = "";  // a place without one
  // Only land carries its level in the name, and only when llv is above 0.
  if (report.ft == land && report.llv > 0) name += " " + getLvPrefix() + std::to_string(report.llv);
  // The space goes with the name: a place called Hill at 12, 34 reads "Hill (12,34)", one without
  // a name "(12,34)".
  return fmt::format("{}{}({},{})", name, name.empty() ? "" : " ", report.x, report.y);
}

void goToReport(const Mailbox& box, Tile tile) {
  constexpr int64_t firstChapters = 2;
  // The server is checked first, so on the wrong one the player hears of that and not of the
  // chapter.
  if (!box.isHere()) return showTip("placeOnOtherServer"_text);
  // The map opens from chapter id 3 on; ids up to 2 get the tip.
  if (taskState().taskCaphterDataTitle["id"].toInt() > firstChapters) return jumpToWorldPos(tile);
  showTip("opensLaterInGame"_text);
}

MailPage& showReports(Node& page) { return viewOn<reportsPage>(page); }
