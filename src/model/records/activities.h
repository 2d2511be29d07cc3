#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "model/records/Record.h"
#include "model/time.h"
#include "tables/activities.h"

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
  bool open = c["open"].toBool();
  Value power = c["power"], dlist = c["dlist"];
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
  int64_t gp = c["gp"].toInt();  // an ActivityGroup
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
