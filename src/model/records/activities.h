#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "model/records/Record.h"
#include "model/time.h"

enum ActivityId : int64_t {
  ACTIVITY_ID_FIRST_BUY = 1,
  ACTIVITY_ID_SEVENTH_LOGIN = 2,
  ACTIVITY_ID_SIGN_IN = 3,
  ACTIVITY_ID_RECHARGE = 5,
  ACTIVITY_ID_TURNPLATE = 6,  // the vigour wheel
  ACTIVITY_ID_FRESH_MEAT = 7,
  ACTIVITY_ID_ALLIANCE_STRONGHOLD = 9,
  ACTIVITY_ID_FOUNDATION = 10,
  ACTIVITY_ID_HOT_GIFT = 11,
  ACTIVITY_ID_TIME_LIMIT = 12,
  ACTIVITY_ID_VIP = 13,
  ACTIVITY_ID_SPRING_FESTIVAL = 14,
  ACTIVITY_ID_BOSS = 15,
  ACTIVITY_ID_DAILY_HAPPY = 16,
  ACTIVITY_ID_GIFT_EXCHANGE = 17,
  ACTIVITY_ID_MYSTICAL_SHIP = 18,
  ACTIVITY_ID_NATIONAL_DAY = 19,
  ACTIVITY_ID_NEW_YEAR = 20,
  ACTIVITY_ID_NEW_SPRING_GIFT = 21,
  ACTIVITY_ID_HONG_BAO = 22,
  ACTIVITY_ID_EVERY_DAY_BUY = 23,
  ACTIVITY_ID_LABOUR = 24,
  ACTIVITY_ID_LABOUR_2 = 25,
  ACTIVITY_ID_WEEK_REWARDS = 26,
  ACTIVITY_ID_MEDAL = 27,
  ACTIVITY_ID_COMPOSE = 28,
  ACTIVITY_ID_LABOUR_3 = 30,
  ACTIVITY_ID_REDEEM_EXCHANGE = 31,
  ACTIVITY_ID_VOYAGE_GIFT = 32,
  ACTIVITY_ID_WARSHIP_VIP = 33,
  ACTIVITY_ID_SUM_PAY = 34,
  ACTIVITY_ID_DAY_PAY = 35,
  ACTIVITY_ID_DAY_RECHARGE = 36,
  ACTIVITY_ID_PAY_RANK = 37,
  ACTIVITY_ID_NET_PAY_RANK = 38,
  ACTIVITY_ID_SUM_COST = 39,
  ACTIVITY_ID_DAY_COST = 40,
  ACTIVITY_ID_COST_RANK = 41,
  ACTIVITY_ID_NET_COST_RANK = 42,
  ACTIVITY_ID_MONTH_CARD = 43,
  ACTIVITY_ID_RECHARGE_GEM = 44,
  ACTIVITY_ID_VALUE_GIFT = 45,
  ACTIVITY_ID_SUM_RUNE_SEARCH = 46,
  ACTIVITY_ID_QUIZ = 47,
  ACTIVITY_ID_RESIST_INVASION = 48,
  ACTIVITY_ID_TIME_TURNPLATE = 49,  // the treasure strip
  ACTIVITY_ID_KILL_DRAGON = 50,
  ACTIVITY_ID_NET_BATTLE = 51,
  ACTIVITY_ID_KILL_DRAGON_2 = 52,
  ACTIVITY_ID_NEW_YEAR_2 = 53,
  ACTIVITY_ID_BOSS_2 = 54,
  ACTIVITY_ID_RESIST_INVASION_2 = 55,
  ACTIVITY_ID_TIME_LIMIT_2 = 56,
  ACTIVITY_ID_DIGORE = 57,
  ACTIVITY_ID_LIMIT_EXCHANGE = 58,
  ACTIVITY_ID_POWER_CONTEST = 59,
  ACTIVITY_ID_MID_AUTUMN = 62,
  ACTIVITY_ID_CUMULATIVE_LOGIN = 63,
  ACTIVITY_ID_NEW_COMER = 64,
  ACTIVITY_ID_SEVEN_LOGIN = 66,
  ACTIVITY_ID_HOLY_LAND_TRAIN = 67,
  ACTIVITY_ID_LAND_EXPAND = 68,
  ACTIVITY_ID_DAY_ACTIVE = 69,
  ACTIVITY_ID_GM_EVENT = 70,
  ACTIVITY_ID_STRONGEST_LORD = 71,
  ACTIVITY_ID_THRONE_CONQUEST = 72,
  ACTIVITY_ID_BETA_REWARD = 73,
  ACTIVITY_ID_SEARCH_BOSS = 74,
  ACTIVITY_ID_QUESTIONNAIRE = 75,
  ACTIVITY_ID_KING_ROAD = 77,
  ACTIVITY_ID_TIME_TURNPLATE_YB = 78,
  ACTIVITY_ID_TIME_TURNPLATE_ZS = 79,
  ACTIVITY_ID_SEA_BATTLE_GIFT = 82,
  ACTIVITY_ID_ALLIANCE_STRONGHOLD_2 = 83,
  ACTIVITY_ID_CUMULATIVE_LOGIN_2 = 85,
  ACTIVITY_ID_CUMULATIVE_LOGIN_3 = 86,
  ACTIVITY_ID_RECHARGE_DAYS = 87,
  ACTIVITY_ID_ADVANCED_SIGN_IN = 88,
  ACTIVITY_ID_NIANSHOU_BOX = 89,
  ACTIVITY_ID_MAZE = 90,
  ACTIVITY_ID_NET_BATTLE_DUOQI = 92,
  ACTIVITY_ID_LIMITED_TIME_EXCHANGE = 93,
  ACTIVITY_ID_CROSS_AUCTION = 94,
  ACTIVITY_ID_TIME_TURNPLATE_YB_NEW = 95,
  ACTIVITY_ID_TIME_TURNPLATE_ZS_NEW = 96,
  BARBARIAN_ACTIVITY_ID = 100,
  ACTIVITY_ID_HOLY_LAND = 101,
  ACTIVITY_ID_PLUNDER_WORLD = 102,
  ACTIVITY_ID_VALUE_GIFT_2 = 103,
  ACTIVITY_ID_ALLIANCE_STRENGTH = 104,
  ACTIVITY_ID_TIME_LIMIT_TASK = 105,
  ACTIVITY_ID_PLUNDER_WORLD_2 = 106,
  ACTIVITY_ID_FIGHT_ROAD = 107,
  ACTIVITY_ID_EXCHANGE = 111,
};

// ---- the state of one activity, as its panel shows it. Lists are as they were sent; dates are server times.

struct activityData : Record {
  activityData(Value content = {}) : Record(std::move(content)) {}
  int64_t activityId = c["activityId"].toInt();
};

/// An activity whose panel reads the content itself.
struct sentActivityData : activityData {
  Value content = Value::table();
  std::map<std::string, int64_t, std::less<>> told;  // when each field of the content came

  sentActivityData(Value opened = {}) : activityData(std::move(opened)) { take(c); }
  /// What an answer leaves out has not changed.
  void take(const Value& answer);
  /// When a time left that the content tells is over; it counts units of so many milliseconds.
  Deadline until(std::string_view field, double unit = 1000) const;
};

struct newComerData : activityData {
  Value price = c["price"], items = c["items"], clientShow = c["clientShow"];
  int64_t itemid = c["itemId"].toInt();
  int64_t status = c["status"].toInt();
  Deadline time = Deadline::seconds(c["time"]);
};

struct seventhLoginData : activityData {
  Value list = c["list"];
};

struct firstBuyData : activityData {
  Value items = c["items"], clientShow = c["clientShow"];
  int64_t status = c["status"].toInt();
};

struct signInData : activityData {
  int64_t currentDay = c["currentDay"].toInt();
  Value items = c["list"];  // the days: defId, status
  int64_t openDate = c["openDate"].toInt(), endDate = c["endDate"].toInt();
  Value clientShow = c["clientShow"];
  int64_t rechargeId = c["rechargeId"].toInt();
  bool active = c["active"].toBool();
};

struct rechargeRewardData : activityData {
  Value startDate = c["startDate"], closeDate = c["closeDate"];
  Value list = c["list"];
};

struct freshMeatData : activityData {
  Value open = c["open"], power = c["power"], dlist = c["dlist"];
};

struct strongholdActivityData : activityData {
  int64_t startDate = c["startDate"].toInt(), closeDate = c["closeDate"].toInt();
  Value list = c["list"];
  Deadline countdown{c["countdown"]};
};

struct foundationData : activityData {
  Value changeCount = c["changeCount"], changeLimit = c["changeLimit"];
  Value firstMultiplying = c["multiplying"][0], secondMultiplying = c["multiplying"][1];
  Value dlist;  // by level: lv, status, rewarder
  int64_t rechargeId = c["rechargeId"].toInt();
  bool active = c["active"].toBool();

  foundationData(Value content = {});
};

/// A count against thresholds.
struct plunderWorldData : activityData {
  Deadline day = Deadline::seconds(c["day"]);
  Value gls = c["gls"], num = c["num"], list = c["list"];
};
using nianshouBoxData = plunderWorldData;

/// A contest that has not begun.
struct timeLimitNoticeData : activityData {
  Value list = c["list"];  // prizes
  Deadline countDown = Deadline::seconds(c["countDown"]);
};
/// A stage of a contest, or of timed tasks, which tell the next one as well.
struct timeLimitDetailData : activityData {
  Value list;  // by key: key, status, items
  int64_t smallId = c["smallId"].toInt(), nextTask = c["nextTask"].toInt(), stage = c["stage"].toInt();
  Value number = c["number"], singleRanking = c["singleRanking"], totalRanking = c["totalRanking"];
  Deadline countDown = Deadline::seconds(c["countDown"]);

  timeLimitDetailData(Value content = {});
};

struct vipPackData : activityData {
  Value gls = c["gls"];               // levels that were bought
  Value list = c["list"];             // ids of their offers
  std::string cd = c["cd"].toText();  // two figures, "300,80"
  Deadline time{c["std"]};
};

struct festivalExchangeData : activityData {
  Value items = c["items"];
  std::map<int64_t, int64_t> needs;  // how many the player has of each item
  int64_t openDate = c["openDate"].toInt(), endDate = c["endDate"].toInt();

  festivalExchangeData(Value content = {}) : activityData(std::move(content)) { setNeeds(c["needs"]); }
  void setNeeds(const Value& counts);
};

struct dailyHappyData : activityData {
  Value open = c["open"], list = c["list"], integralItems = c["integralItems"];
  Value numIntegral = c["numIntegral"];
  Deadline countdown = Deadline::seconds(c["countDown"]);
};

/// A gift pack on sale.
struct giftData : Record {
  int64_t id = c["id"].toInt(), bg = c["bg"].toInt(), itemId = c["itemId"].toInt(), type = c["type"].toInt();
  int64_t rid = c["rid"].toInt();  // its offer
  Value kxgold = c["kxgold"], descPrice = c["descPrice"], descGold = c["descGold"];
  Value descPercent = c["descPercent"];
  int64_t value = c["value"].toInt(), limit = c["limit"].toInt();  // bought, and how many may be
  std::optional<Deadline> time;                                    // until the sale ends

  giftData(Value entry = {}) : Record(std::move(entry)) {
    if (c.has("time")) time = Deadline::seconds(c["time"]);
  }
};
struct giftPackData : activityData {
  Value content = c;
  std::vector<giftData> rewarder = records<giftData>(c["rewarder"]);
};
struct newSpringGiftData : activityData {
  Deadline time{c["time"]};
  std::vector<giftData> rewarder = records<giftData>(c["rewarder"]);
};

struct everyDayBuyData : activityData {
  Value rid = c["rid"], rwd = c["rwd"], tr = c["tr"], ls = c["ls"], buy = c["buy"], nm = c["nm"];
  Value tl = c["tl"];
};

struct labourData : activityData {
  Deadline countDown{c["countDown"]};
  Value list = c["list"];
};

struct weekRewardsData : activityData {
  Value got = c["got"], dayNum = c["dayNum"], weekNum = c["weekNum"], currentWeek = c["currentWeek"];
  Value records = c["records"], rewards = c["rewards"], extras = c["extras"];
};

struct composeData : activityData {
  int64_t openDate = c["openDate"].toInt(), endDate = c["endDate"].toInt();
  Value needId = c["needId"], haveNum = c["haveNum"], synId = c["synId"];
  Value synHave = c["synHave"];  // list of [item id, count]
  Value x = c["x"], y = c["y"];
};

/// The vigour wheel.
struct turnplateData : activityData {
  Value list = c["list"], activityNum = c["activityNum"];
  std::deque<Value> rewardersQueue;  // who won what, to be shown in turn

  turnplateData(Value content = {});
  void addRewarder(const Value& draw) { rewardersQueue.push_back(draw); }
};

// ---- lists of activities

struct activityTabData : Record {
  int64_t id = c["id"].toInt();
  int64_t gp = c["gp"].toInt();  // 1 events, 2 gift shop, 3 the third group, 99 recharging
  Value zk = c["zk"];            // discount badge
};

/// A button of the main screen.
struct activityButtonData : Record {
  int64_t id = c["id"].toInt();
  bool hasEnd = c.has("countdown");
  Deadline countdown = Deadline::seconds(c["countdown"]);
};

/// An activity that presents itself when the player comes in.
struct activityPopupData : Record {
  int64_t id = c["id"].toInt(), defId = c["defId"].toInt();  // a LOGIN_POPUP row
  std::optional<Deadline> countdown;

  activityPopupData(Value entry = {}) : Record(std::move(entry)) {
    if (c.has("countdown")) countdown = Deadline(c["countdown"]);
  }
};
