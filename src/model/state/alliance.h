#pragma once

#include <memory>
#include <string>
#include <vector>

#include "model/ById.h"
#include "model/time.h"

struct captiveData;
struct captorData;
struct cityMoveOffer;
struct familyData;
struct familyHelpBid;
struct familyHelpData;
struct familyInviteData;
struct familyMemberData;

/// Rallies that the player has not looked at.
struct convergeHint {
  int64_t attack = 0, defener = 0;
};

/// The alliance: the server calls it a family.
struct AllianceState {
  AllianceState();

  int64_t familyUid = 0;  // 0: in none
  std::string familyName, familyShorName;
  int64_t familyDegree = 0;                              // rank
  std::shared_ptr<const familyData> famliyInit;          // the player's alliance, once it was asked for
  std::shared_ptr<const familyMemberData> familyMember;  // the player as a member
  ById<familyMemberData> familyMemberList;
  Deadline familyabdicatetime;  // the leadership passes on
  std::string familyNotice;

  ById<familyData> familyList;                     // to choose from
  ById<familyData> familyApplyList;                // where the player applies
  ById<familyData> familyRequestList;              // that invite the player
  ById<familyMemberData> familyRequestMemberInit;  // players whom the alliance may invite
  ById<familyInviteData> familyInviteMemberInit;   // players who apply

  // What the last answers were about.
  std::shared_ptr<const familyData> family;                 // founded
  std::shared_ptr<const familyData> familyAgree;            // accepted the player
  std::shared_ptr<const familyData> familyBeKick;           // removed the player
  std::shared_ptr<const familyMemberData> familySetDegree;  // has a new rank
  bool familyESC = false, familySetMinData = false;         // left; set who may join

  /// Requests for help by building, its row and the player: "12-4001-77".
  ById<familyHelpData, std::string> familyHelpList, familyBeHelpList;  // of others, and the player's own
  ById<familyHelpBid, std::string> bulidId;                            // answered

  std::shared_ptr<const captorData> captor;       // only while the player's city is held
  std::shared_ptr<const captorData> captorThere;  // the same at an event of another server
  std::vector<std::shared_ptr<const captiveData>> captiveList;

  convergeHint allianceConvergeHint;
  std::shared_ptr<const cityMoveOffer> familyCityMoveData;  // stands until its countdown is over
};
const AllianceState& allianceState();

/// With what ROLE_INFO tells of the player: he may have been sent away while the link was broken.
void compareAlliance(const Value& player);
/// Of a list that servers only add to, those stay who are in its new answer.
template <class Record>
void keepOnly(ById<Record> AllianceState::*list, const Value& answer);
void setAllianceNotice(const std::string& notice);
void setJoinCondition(int64_t level, int64_t power);
