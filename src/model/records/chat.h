#pragma once

#include <string>

#include "model/records/Record.h"

/// The name, or a text for those who are in no alliance.
std::string allianceNameOf(const Value& name);

/// A line of the world, alliance, cross-server or camp channel.
struct chatMsgData : Record {
  int64_t uid = c["uid"].toInt();  // of the sender, as what follows
  std::string name = c["name"].toText();
  std::string familyName = allianceNameOf(c["familyName"]), shorName = c["shorName"].toText();
  int64_t degree = c["degree"].toInt(), worldDegree = c["worldDegree"].toInt();  // ranks
  int64_t fightNum = c["fightNum"].toInt(), vip = c["vip"].toInt(), title = c["title"].toInt();
  std::string camp = c["camp"].toText();
  int64_t nationIcon = c["nationIcon"].toInt(1);
  Value head = c["head"], image = c["image"];

  int64_t date = c["date"].toInt();          // ms
  Value content = c["content"];              // a list of texts
  int64_t noticeId = c["noticeId"].toInt();  // the notice that they fill; 0 for what a player wrote
  Value voice = c["voice"];                  // {voiceid, seconds}
  mutable std::string translateTxt;          // once the player has asked for it
};

/// A line that everybody sees, on every server.
struct trumpetMsgData : Record {
  int64_t uid = c["uid"].toInt();
  std::string name = c["nm"].toText(), familyName = allianceNameOf(c["fsn"]);
  std::string shorName = c["shorName"].toText();
  int64_t degree = c["deg"].toInt(), worldDegree = c["worldDegree"].toInt();
  std::string sn = c["sn"].toText();  // the sender's server

  int64_t date = c["date"].toInt();  // ms
  std::string content = c["ct"].toText();
  Value pst = c["pst"];
  int64_t tp = c["tp"].toInt();
  Value voice = c["voice"];
  mutable std::string translateTxt;
};
