// Reports of battles and scouts, in short. A tap opens the whole report.
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/icons.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "common/text/formatText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "mail/mails/pages.h"
#include "mail/mails/reports.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"

namespace {

// The numbers count, from ATTACK as 1 to SCOUTED as 10: they are part of the picture's file name,
// and captionOf takes them as an index. A new kind needs a picture and a caption at the same
// place.
enum Kind { ATTACK = 1, LURE, SEARCH, MARCH, DUEL, DEFENCE, RALLY, RALLY_DEFENCE, SCOUTING, SCOUTED };

Kind kindOf(const mailData& report) {
  // Scout reports are told apart by rType alone: 1 means that the player's side scouted, anything
  // else that it was scouted.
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
  // Reached when rType is not 2, 3 or 4, so `pt` matters only here. An rType of 1 with a `pt` of
  // 42 is a MARCH; a `pt` that is none of the three is a plain ATTACK.
  return report.pt == explored ? LURE : report.pt == found ? SEARCH : report.pt == marched ? MARCH : ATTACK;
}

std::string captionOf(Kind kind) {
  constexpr const char* captions[] = {"tid91188", "tid90083", "tid90082", "tid90091", "tid91189",
                                      "tid91190", "tid90079", "tid90950", "tid90078", "tid91191"};
  // The kinds start at 1 and the array at 0: RALLY is 7 and takes captions[6], "tid90079".
  return engine().texts.get(captions[kind - 1]);
}

// Fills one half of the row, whose widgets all start with `side`. With `players` above 0 the
// number of players takes the place of the level; with neither above 0 the text is empty.
void fillSide(View& row, const std::string& side, const mailBattleReportData& player, const Value& head,
              int64_t players) {
  const std::string face = cfgStore().row(CfgType::ROLE_HEAD, head)["icon"].toText();
  // A head without an icon in the table gets the picture for computer players.
  row.widget<Image>(side + "_head").setPicture(face.empty() ? "mail_npc_head.png" : face + ".png");
  row.setText(side + "_name", oneLine(player.name));
  row.setText(side + "_level", players > 0        ? formatText("tid26010", players)
                               : player.level > 0 ? getLvPrefix() + std::to_string(player.level)
                                                  : "");
  auto& culture = row.widget<Image>(side + "_type");
  culture.setVisible(player.country > 0);
  // Guarded because there is no culture to name a picture after when the country is 0.
  if (player.country > 0) culture.setPicture(fmt::format("race_{}_s.png", player.country));
}

void fillReport(View& row, const Mailbox& box, const Mail& mail) {
  const mailData& report = *mail;
  // `left` tells whether the attacker stands on the left. `rally` covers the rTypes 3 and 4, and
  // only then are the numbers of players passed on; otherwise fillSide gets 0 and shows the level.
  const bool spied = report.type == MAILSPY, left = spied ? report.rType == 1 : attacked(report),
             rally = report.rType > 2;
  const Kind kind = kindOf(report);
  row.widget<Image>("Fight_attack").setPicture(fmt::format("mail_fight_type_{}.png", int(kind)));
  row.setText("Fight_attack_text", captionOf(kind));
  row.widget("Image_4").setVisible(report.status == 0);
  // The two calls choose opposite sides, so each half of the row is filled exactly once.
  fillSide(row, left ? "left" : "right", report.attacker, report.atkHead, rally ? report.atcNum : 0);
  fillSide(row, left ? "right" : "left", report.defender, report.dfdHead, rally ? report.defNum : 0);

  // Scout reports keep their outcome in the content, battles in `win`.
  const bool won = spied ? report.content["success"].toBool() : report.win == 1;
  // Whoever was scouted has neither won nor lost. The icon and the text below are still set but
  // stay hidden with it.
  row.widget("result").setVisible(kind != SCOUTED);
  row.widget<Image>("Fight_win_Icon")
      .setPicture(won ? "zhanbao_icon_shengli.png" : "zhanbao_icon_shibai.png");
  row.setText("Fight_win_Icon_txt", engine().texts.get(!won ? "tid93764" : spied ? "tid93950" : "tid93813"));
  row.widget("Fight_win_Icon_txt").setColor(won ? Color{240, 205, 120} : Color{173, 173, 173});
  // Shown for battles in which loseArmy is 0, never for scouting.
  row.widget("belong_not_lost").setVisible(!spied && report.loseArmy == 0);

  row.setText("Fight_Time", timeAgoText(double(report.time)));
  auto& place = row.widget<Button>("Button_point");
  place.setTitle(placeOf(report, box.type));
  // Every row shows its place, but only boxes whose places are on the map get a handler. It copies
  // the box and the tile, since the tap comes after this call has returned.
  if (isOnMap(box))
    row.onClick("Button_point", [box, at = Tile{report.x, report.y}] { goToReport(box, at); });
}

class reportsPage final : public MailPage {
 public:
  using MailPage::MailPage;
  void show(const Mailbox& box) override {
    // Has to be compared before box_ is replaced, or it would always be true. For the same box
    // setRecords gets no index, for another one it gets 0.
    const bool same = box.type == box_.type && box.cross == box_.cross;
    box_ = box;
    list_.setRecords(box.mails(), same ? std::optional<int>() : 0);
  }

 private:
  void open(const Mail& report) {
    // Marked before the reload, so that the row is filled again from the report as it now stands.
    box_.markRead(*report);
    list_.reload();
    report->type == MAILSPY ? openSpyReport(box_, report) : openBattleReport(box_, report);
  }

  // Declared before list_, whose callbacks read it, as members are set up in this order. The type
  // stays 0 until the first show().
  Mailbox box_{.type = 0};
  TableList<Mail> list_{*this,
                        "fightTable",
                        "mailReportCell",
                        [this](Row& row, const Mail& mail) { fillReport(row, box_, mail); },
                        {.tap = [this](Row&, const Mail& mail) { open(mail); }, .empty = "tid26002"}};
};

}  // namespace

// In some boxes x and y are not a tile: for heroes and mazes x is a number in the text, for ore it
// is an ORE_GROUP row and y is a slot. Ship fights have no place at all.
std::string placeOf(const mailData& report, int64_t box) {
  constexpr int64_t slots = 5;
  switch (box) {
    case MAILHEROLEVEL:
      return formatText("tid91194", report.x);
    case MAZEBOSS:
      return formatText("tid91195", report.x);
    case MAILDIGORE:
      // y counts the slots through, five to a page, and both numbers are shown from 1: a y of 7
      // becomes page 2, slot 3.
      return formatText("tid91196", textOrTid(cfgStore().row(CfgType::ORE_GROUP, report.x)["name"]),
                        report.y / slots + 1, report.y % slots + 1);
    case MAILSHIPPVP:
      return "";
  }
  constexpr int64_t land = 1;
  std::string name = oneLine(textOrTid(report.name));
  // Only land with a level above 0 has the level added to its name.
  if (report.ft == land && report.llv > 0) name += " " + getLvPrefix() + std::to_string(report.llv);
  // The space is there only if a name is: "Mine (10,20)", or just "(10,20)" without one.
  return fmt::format("{}{}({},{})", name, name.empty() ? "" : " ", report.x, report.y);
}

void goToReport(const Mailbox& box, Tile tile) {
  constexpr int64_t firstChapters = 2;
  // Asked first: a box that is not of this server gives a tip, whatever chapter the player has
  // reached.
  if (!box.isHere()) return showTip(engine().texts.get("tid91221"));
  // The map opens up after the second chapter: at 3 the jump goes ahead, at 2 the player gets the
  // tip below.
  if (user().taskCaphterDataTitle["id"].toInt() > firstChapters)
    return jumpToWorldPos(tile, {"mailview", "promotionView"});
  showTip(engine().texts.get("tid90723"));
}

MailPage& showReports(Node& page) { return viewOn<reportsPage>(page); }
