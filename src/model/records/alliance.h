#pragma once

#include <string>

#include "model/formatText.h"
#include "model/records/Record.h"
#include "model/time.h"

/// An alliance.
struct familyData : Record {
  int64_t uid = c["uid"].toInt();
  std::string name = c["name"].toText(), shortname = c["shorName"].toText();
  std::string ownerName = c["ownerName"].toText(), notice = textOrTid(c["notice"]);
  int64_t level = c["level"].toInt(), exp = c["exp"].toInt(), levelExp = c["levelExp"].toInt();
  int64_t power = c["power"].toInt();
  int64_t memberNumber = c["memberNumber"].toInt(), maxMember = c["maxMember"].toInt();
  int64_t recruit = c["recruit"].toInt();                                      // 1: open to all who have
  int64_t minLevel = c["minLevel"].toInt(), minPower = c["minPower"].toInt();  // at least this
  int64_t appalyStatus = c["appalyStatus"].toInt();                            // of the player's application
  int64_t language = c["language"].toInt();                                    // of a LANGUAGE row; 0 for any
  int64_t nationIcon = c["nationIcon"].toInt();                                // of a FAMILY_BANNER_LIST row
  int64_t depLeader = c["depLeader"].toInt(), maxDepLeader = c["maxDepLeader"].toInt();
  int64_t officials = c["officials"].toInt(), maxOfficial = c["maxOfficial"].toInt();
};

/// A member, or a player who may become one.
struct familyMemberData : Record {
  int64_t uid = c["uid"].toInt();
  std::string name = c["name"].toText();
  int64_t level = c["level"].toInt(), power = c["power"].toInt();
  int64_t degree = c["degree"].toInt();  // rank
  int64_t contribution = c["contribution"].toInt();
  int64_t helpNumber = c["helpNumber"].toInt(), maxHelp = c["maxHelp"].toInt();
  int64_t lastlogout = c["lastlogout"].toInt();  // server time in milliseconds; 0 for those who play
  int64_t x = c["x"].toInt(), y = c["y"].toInt();
  int64_t inviteStatus = c["status"].toInt();  // of an invitation
};

/// A player who applies.
struct familyInviteData : Record {
  int64_t uid = c["uid"].toInt();
  std::string name = c["nickName"].toText();
  int64_t level = c["leve"].toInt(), power = c["power"].toInt();
  int64_t x = c["x"].toInt(), y = c["y"].toInt();
};

/// What the alliance helps with.
enum HelpKind : int64_t { HELP_RESEARCH, HELP_UPGRADE, HELP_BUILD, HELP_HEAL, HELP_RESEARCH_2 };

/// Somebody asks the alliance to speed up a job.
struct familyHelpData : Record {
  int64_t uid = c["uid"].toInt(), defId = c["defId"].toInt();  // the building and its BUILDING row
  int64_t roleUid = c["roleUid"].toInt();
  std::string name = c["name"].toText();         // of the player
  int64_t helpNumber = c["helpNumber"].toInt();  // of countHelpNumber
  int64_t countHelpNumber = c["countHelpNumber"].toInt();
  int64_t ptype = c["type"].toInt();  // a HelpKind
};

/// A request that somebody has answered.
struct familyHelpBid : Record {
  int64_t bid = c["bid"].toInt(), defId = c["defId"].toInt(), roleUid = c["roleUid"].toInt();
};

/// Who holds the player's city, and the points paid of the ransom.
struct captorData : Record {
  std::string camp = c["camp"].toText(), name = c["name"].toText();
  int64_t resource = c["resource"].toInt(), maxResource = c["maxResource"].toInt();
};

/// A city that the alliance holds.
struct captiveData : Record {
  int64_t clv = c["clv"].toInt();  // level of its town centre
  std::string name = c["name"].toText(), fname = c["fname"].toText();
  int64_t landSize = c["landSize"].toInt();
  int64_t x = c["x"].toInt(), y = c["y"].toInt();
};

/// The server offers to move the city to the alliance's land.
struct cityMoveOffer : Record {
  std::string familyName = c["familyName"].toText();
  Deadline countdown{c["countdown"]};
  Value reward = c["reward"];
};

/// Shows over the town centre that the city is held, or that others need help.
void refreshCenterHelpBubble();
