#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

struct achievementData;
struct achievementRankData;
struct allianceRankData;
struct netPersonRankData;
struct netServerRankData;
struct personRankData;
struct plunderRankData;
struct promotionRankData;
struct scoreRankData;

/// Achievements, red points and rank lists.
struct RankState {
  std::shared_ptr<const achievementData> AchievementData;
  std::set<int64_t> Achievenment_Redpoint;

  /// By the button that shows the point, then by what causes it: UI_REDPOINT["payBtn"]["45"] is 1.
  std::map<std::string, std::map<std::string, int64_t>> UI_REDPOINT{
      {"promotionBtn", {}}, {"btn_activity_group3", {}}, {"payBtn", {}},    {"serverTaskBtn", {}},
      {"Button_Shop", {}},  {"act_btn_king", {}},        {"act_btn_65", {}}};
  std::set<std::string> red_point;  // everything that has one

  int64_t rankAlliancedatashow = 1;
  std::vector<std::shared_ptr<const personRankData>> rankdata;
  std::vector<std::shared_ptr<const allianceRankData>> rankAlliancedata;
  std::vector<std::shared_ptr<const plunderRankData>> plunderData;
  std::vector<std::shared_ptr<const scoreRankData>> scoreData;
  std::vector<std::shared_ptr<const achievementRankData>> AScoreData;
  std::vector<std::shared_ptr<const promotionRankData>> promotin_LimitList;
  std::vector<std::shared_ptr<const netPersonRankData>> netPersonRankList;
  std::vector<std::shared_ptr<const netServerRankData>> netServerRankList;
};
const RankState& rankState();

/// It has been looked at.
void forgetRedPoint(const std::string& key);
/// Whether the cause gives the button a point.
bool hasRedPoint(const std::string& button, const std::string& cause);
void setRedPoint(const std::string& button, const std::string& cause, bool on);
