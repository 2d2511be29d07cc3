#pragma once

#include <string>

#include "model/records/Record.h"
#include "tables/goods.h"

enum MailType : int64_t {
  MAILPERSONAL = 1,
  MAILSYSTEM = 2,
  MAILFIGHT = 3,
  MAILSPY = 4,
  MAILUNION = 5,      // of the alliance
  MAILINFORTION = 6,  // what happened around the player; no server keeps it
  MAILHEROLEVEL = 8,
  MAILRESIST = 9,
  MAILSHIPPVP = 10,
  MAILDIGORE = 20,
  MAZEBOSS = 22,
  MAILPVP = 30,  // of the arena, which keeps them itself
};

/// One side of a battle.
struct mailBattleReportData {
  std::string name;
  int64_t level = 0, country = 0;
  Value info, infoship, inforune, infohero;  // the summary
  Value fullinfo, fullinfoship;              // unit by unit
};

enum MailStatus : int64_t { MAIL_ITEMS_TAKEN = -2, MAIL_READ = -1, MAIL_UNREAD = 0 };

/// A mail or report. What is in a report is asked for one by one and comes later.
struct mailData : Record {
  mailData(Value entry = {});
  /// What a report says of the battle: first a summary, then unit by unit.
  void takeBattle(const Value& report);

  int64_t uid = c["uid"].toInt(), roleUid = c["roleUid"].toInt();  // of the mail; of its sender
  int64_t type = c["type"].toInt();
  int64_t status = c["status"].toInt();  // a MailStatus
  int64_t time = c["time"].toInt();      // seconds
  std::string source, title;             // who sent it, and about what
  Value process = c["process"];
  double nvalue = c["nvalue"].toNumber();
  Value content = c["content"];                  // lines or paragraphs; of a report what is in its row
  Value mine = c["mine"], sender = c["sender"];  // the two who write to each other
  Value item = c["item"];                        // attached, or found by scouts

  // ---- a battle
  int64_t x = content["x"].toInt(), y = content["y"].toInt();
  std::string name;  // of the place
  /// 1 the player attacked, 2 was attacked; 3 and 4 the same in rallies.
  int64_t rType = content["rType"].toInt();
  int64_t win = content["win"].toInt(), loseArmy = content["loseArmy"].toInt();
  int64_t ft = content["ft"].toInt(), pt = content["pt"].toInt();  // what was fought over, and why
  int64_t zm = content["zm"].toInt(), tp = content["tp"].toInt();  // the damage to it; 1: it changed hands
  int64_t llv = content["llv"].toInt();                            // level of the land
  int64_t atcNum = content["atcNum"].toInt(), defNum = content["defNum"].toInt();  // players on each side
  Value atkHead = content["atkHead"], dfdHead = content["dfdHead"];
  mailBattleReportData attacker, defender;
  bool success = false;
  Stock plundered{};
  Value itemList;
  Value gArmy;  // guards that stood with the defender

  // ---- what scouts found, besides items
  Value npc, army, trap, tower, property;
};

/// New mails of each kind.
struct mailCountData {
  int64_t infoNew = 0, battleNew = 0, sysNew = 0, unionNew = 0, spyNew = 0;
};

// ---- what the player has still to look at
bool hasUnreadFightMail();
bool hasUnreadMailType4();  // of scouts
bool hasUnclaimedMailItems();
