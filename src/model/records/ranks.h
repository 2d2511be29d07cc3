/*
 * Turns the entries of rank lists into rows with named fields. The shared base reads the rank by
 * name and keeps the columns, and each kind of row then picks its own columns by position. That
 * works because a base is built before the members of the derived struct. A position can mean
 * different things in different lists.
 */
#pragma once

#include <string>
#include <utility>

#include "model/records/Record.h"
#include "tables/rankings.h"

/// A row of a rank list, whose columns have no names on the wire.
struct rankRow : Record {
  // The protected `item` stops this struct from being an aggregate, so it needs a constructor; the
  // rows below have none and hand their entry to this one.
  rankRow(Value entry = {}) : Record(std::move(entry)) {}
  int64_t rank = c["rank"].toInt();

 protected:
  Value item = c["item"];
};

struct personRankData : rankRow {
  int64_t uid = item[0].toInt(), fight = item[1].toInt();
  std::string rname = item[2].toText();
  int64_t level = item[3].toInt(), defId = item[4].toInt();  // defId: BUILDING row of the town centre
  int64_t landbnum = item[5].toInt();
};

struct allianceRankData : rankRow {
  int64_t uid = item[0].toInt(), fight = item[1].toInt();
  std::string rname = item[2].toText();
  int64_t level = item[3].toInt(), member = item[4].toInt(), maxmember = item[5].toInt();
  // Column 6 is skipped, so the indexes jump from 5 to 7.
  int64_t fortnum = item[7].toInt(), language = item[8].toInt(), nationIcon = item[9].toInt();
};

struct plunderRankData : rankRow {
  int64_t uid = item[0].toInt();
  std::string rname = item[2].toText();
  int64_t level = item[3].toInt(), num = item[4].toInt();
  int64_t food = item[5].toInt(), wood = item[6].toInt(), stone = item[7].toInt(), gold = item[8].toInt();
  // `fight` is column 9 here, not 1 as for persons and alliances.
  int64_t fight = item[9].toInt(), x = item[10].toInt(), y = item[11].toInt();
};

struct scoreRankData : rankRow {
  int64_t uid = item[0].toInt(), score = item[1].toInt();
  std::string rname = item[2].toText();
  int64_t level = item[3].toInt(), defId = item[4].toInt(), fighttime = item[5].toInt();
};

/// In an activity.
struct promotionRankData : rankRow {
  int64_t uid = item[0].toInt();
  // Stays a Value, as do `level` and `unit`, so readers must convert it themselves.
  Value num = item[1];
  std::string name = item[2].toText();
  Value level = item[3], unit = item[4];
};

struct achievementRankData : rankRow {
  int64_t uid = item[0].toInt(), score = item[1].toInt();
  std::string rname = item[2].toText();
  int64_t level = item[3].toInt(), defId = item[4].toInt(), fight = item[5].toInt();
};

struct netPersonRankData : rankRow {
  int64_t uid = item[0].toInt(), score = item[1].toInt();
  std::string rname = item[2].toText(), server = item[3].toText();  // server: a name or a text id
};

struct netServerRankData : rankRow {
  // Column 0 is not read, and column 2 holds the server where other lists have a name.
  int64_t score = item[1].toInt();
  std::string server = item[2].toText();
};

struct achievementData : Record {
  Value list = c["list"];  // id, status (0 claimed, 1 under way, 2 to be claimed), value, gole
  int64_t total = c["total"].toInt(), score = c["score"].toInt(), com = c["com"].toInt();
};
