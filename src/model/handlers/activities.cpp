// Timed activities.
#include <algorithm>
#include <functional>

#include "model/CfgStore.h"
#include "model/effects.h"
#include "model/families.h"
#include "model/records/activities.h"

namespace {

using U = State;

// Entries with equal keys keep the order in which they were sent.
Value sortedBy(std::string_view key, const Value& list) {
  std::vector<Value> entries = list.toVector();
  std::ranges::stable_sort(entries, {}, [&](const Value& entry) { return entry[key].toNumber(); });
  return Value::list(std::move(entries));
}

/// In a list that is kept as it was sent, the entries whose key is `id` get a value for a field.
void update(const Value& list, std::string_view key, const Value& id, std::string_view field,
            const Value& value) {
  // A field that the message leaves out must not wipe what is known. Below, `entry` is a copy that
  // still stands for the same table as the one in the list, so setting its field changes the list.
  // Ids are compared as numbers, and each entry that matches is changed.
  if (!value) return;
  for (Value entry : list.items())
    if (entry[key].toInt() == id.toInt()) entry.set(field, value);
}

// ---- views

template <class T>
void open(const Value& c) {
  // Puts a new object in place of the one kept under this id, so nothing of an earlier view is
  // carried over.
  state().activityDetail[c["activityId"].toInt()] = std::make_shared<T>(T{c});
}

// The same activity has two shapes: a notice while `open` is 0, and the contest itself at 1. With
// another number, what was kept stays.
void openContest(const Value& c) {
  const int64_t state = c["open"].toInt();
  if (state == 0) open<timeLimitNoticeData>(c);
  if (state == 1) open<timeLimitDetailData>(c);
}

// ---- what happens to an activity that is known

template <class T, class F>
Step change(F f) {
  // An update for an activity whose view has not been opened is dropped. std::invoke lets `f` be a
  // free function, a lambda or a method of T.
  return [f](const Value& c) {
    if (auto activity = state().getActivity<T>(c["activityId"].toInt())) std::invoke(f, *activity, c);
  };
}

/// Everything may be told anew.
void goOn(const Value& c) {
  // Merging into the known activity keeps the fields that this message lacks; opening it anew
  // would lose them.
  if (auto known = state().getActivity<sentActivityData>(c["activityId"].toInt()))
    known->take(c);
  else
    open<sentActivityData>(c);
}

void replace(Value& field, const Value& told) {
  if (told) field = told;
}

// `id` is a position counted from 1: 3 means list[2]. Of the message just the status is taken
// over.
constexpr auto rowClaimed = [](auto& activity, const Value& c) {
  Value row = activity.list[c["id"].toInt() - 1];
  row.take(c, {"status"});
};

constexpr auto claimed = [](auto& activity, const Value& c) { replace(activity.gls, c["gls"]); };

constexpr auto giftsBought = [](auto& activity, const Value& c) {
  for (const auto& [id, count] : c["gls"].fields())
    for (giftData& gift : activity.rewarder)
      if (gift.id == Value(id).toInt()) {
        // The message tells the total bought so far, not the step. The tip comes if it has grown:
        // from 1 to 2 it does, while a second message with 2 stays silent.
        const int64_t before = std::exchange(gift.value, count.toInt());
        if (before < gift.value) host().showTip(host().text("purchaseSuccessful"_text));
      }
};

void newComer(newComerData& activity, const Value& c) {
  // The old value is the default for a missing field, so a message may tell just a part.
  activity.status = c["status"].toInt(activity.status);
  replace(activity.price, c["price"]);
  replace(activity.items, c["items"]);
}

void signedIn(signInData& activity, const Value& c) {
  update(activity.items, "defId", c["id"], "status", c["status"]);
  activity.rechargeId = c["rechargeId"].toInt(activity.rechargeId);
  activity.active = c["active"].toBool(activity.active);
}

void foundation(foundationData& activity, const Value& c) {
  // One message can change several levels; `lv` finds the entry wherever sorting has put it.
  for (const Value& row : c["list"].items()) update(activity.dlist, "lv", row["lv"], "status", row["status"]);
}

void dayBought(everyDayBuyData& activity, const Value& c) {
  replace(activity.buy, c["buy"]);
  replace(activity.nm, c["nm"]);
  // What the message calls `gls` is kept as `ls`.
  replace(activity.ls, c["gls"]);
}

// An empty list or text counts as not told. This serves both the update of the view and
// ACTIVITY_AURGURY.
void composed(composeData& activity, const Value& c) {
  if (c["synHave"].size() > 0) activity.synHave = c["synHave"];
  if (!c["haveNum"].toText().empty()) activity.haveNum = c["haveNum"];
}

void redeemed(sentActivityData& points, const Value& c) {
  // The score is replaced, while the entries of the list get just their new limits; their other
  // fields stay.
  points.content.take(c, {"moonScore"});
  for (const Value& row : c["list"].items())
    update(points.content["list"], "defId", row["defId"], "limit", row["limit"]);
}

void monthCard(sentActivityData& cards, const Value& c) {
  for (Value card : cards.content["list"].items()) {
    if (card["id"].toInt() != c["id"].toInt()) continue;
    for (const auto& [field, value] : c.fields()) card.set(field, value);
    // Times in the list count from the moment it came, this one from now, so the milliseconds
    // between are added. If the list came at 10000 and the card now, at 70000, with 5000 to go,
    // 65000 is stored: 10000 + 65000 is again 5000 from now. It has to follow the loop, which has
    // just stored the plain time.
    if (c.has("time"))  // as in the list
      card.set("time", c["time"].toInt() + me::nowMs() - cards.told["list"]);
  }
}

/// A task of one of the seven days.
void dayTask(sentActivityData& days, const Value& c) {
  // Days count from 1; without a valid day there is no list to look in. The message says `defid`
  // where the task has `id`.
  if (const int64_t day = c["day"].toInt(); day > 0)
    update(days.content["list"][day - 1]["list"], "id", c["defid"], "status", c["status"]);
}

void targetClaimed(sentActivityData& contest, const Value& c) {
  update(contest.content["items"], "defid", c["defid"], "status", c["status"]);
}

/// What an update tells anew; the rest stays.
Step take(std::vector<std::string_view> fields) {
  // Unlike sentActivityData::take, this copies the named fields alone and leaves `told` as it is,
  // so until() goes on counting from the earlier time.
  return change<sentActivityData>(
      [fields](sentActivityData& activity, const Value& c) { activity.content.take(c, fields); });
}

/// The gift at the end of the growth road, or a task.
void roadClaimed(sentActivityData& road, const Value& c) {
  // Without a `defid` the message means the gift at the end, whose status belongs to the road as a
  // whole. For a task, its own entry is marked and the count raised by one here, as it is not read
  // from the message.
  if (c["defid"].toInt() == 0) {
    road.content.set("status", c["status"]);
  } else {
    update(road.content["list"], "id", c["defid"], "status", c["status"]);
    road.content.set("count", road.content["count"].toInt() + 1);
  }
}

void signedUpForMines(const Value& c) {
  const auto war = state().getActivity<sentActivityData>(ACTIVITY_ID_DIGORE);
  if (!war) return;
  // `id` is the position of the category, counted from 1. The activity is found by its fixed id,
  // not by one from the message.
  Value category = war->content["list"][c["id"].toInt() - 1];
  category.take(c, {"fightPower", "size", "inReg", "inFight"});
}

/// The invasion goes on, whichever of the two it is.
void waveCame(const Value& c) {
  // The message is not asked which invasion it means: whichever of the two has been opened takes
  // it.
  for (const int64_t id : {ACTIVITY_ID_RESIST_INVASION, ACTIVITY_ID_RESIST_INVASION_2})
    if (auto invasion = state().getActivity<sentActivityData>(id)) invasion->take(c);
}

// The score is kept in the state itself, apart from the activity's details; a message without one
// leaves it.
void treasureStrip(const Value& c) { state().turnplateScore = c["score"].toInt(state().turnplateScore); }

// ---- draws and rewards

/// Somebody has drawn something in a lottery.
void drawn(sentActivityData& lottery, const Value& c) {
  Value history = lottery.content["history"];
  if (!history) history = Value::list();
  for (const Value& prize : c["items"].items())
    history.push(Value::table({{"name", c["name"]}, {"itemId", prize[0]}, {"itemNum", prize[1]}}));
  // A list made just now is not yet part of the content, so it has to be put there.
  lottery.content.set("history", history);
}

void turnedWheel(turnplateData& wheel, const Value& c) {
  if (c.has("vigour")) wheel.activityNum = c["vigour"];
}

void draw(const Value& c) {
  // Later draws take the same way as those that came with the view, through addRewarder;
  // takeWinners then fetches them from the queue.
  if (auto wheel = state().getActivity<turnplateData>(ACTIVITY_ID_TURNPLATE)) wheel->addRewarder(c);
}

void finished(const Value& c) {
  const int64_t id = c["activityId"].toInt();  // these two show their rewards themselves
  if (id != ACTIVITY_ID_TURNPLATE && id != ACTIVITY_ID_FRESH_MEAT) showRewards({c["items"]});
}

void wished(const Value& c) {
  // Each item gets a pop-up of its own. It is one pair of id and count, and showRewards expects
  // lists of pairs, so it is wrapped once more.
  for (const Value& item : c["items"].items()) showRewards({Value::list({item})});
  auto activity = state().getActivity<composeData>(ACTIVITY_ID_COMPOSE);
  if (!activity) return;
  for (size_t i = 0; i < activity->synHave.size(); ++i)
    if (activity->synHave[i][0].toInt() == c["id"].toInt()) {
      // The pair of the wished item is replaced whole with its new count. An id that is not in the
      // list is not added.
      activity->synHave.set(i, Value::list({c["id"], c["num"]}));
      return;
    }
}

void codeRedeemed(const Value& c) {
  const int64_t result = c["value"].toInt(-99);
  if (result == 1) return host().showTip(host().text("giftCodeRedeemed"_text));
  constexpr TextId refusals[] = {"noSuchGiftCode"_text, "giftCodeAlreadyUsed"_text, "giftCodeExpired"_text,
                                 "codeOfKindAlreadyUsed"_text, "giftCodeNotForServer"_text};
  // Results from 0 down to -4 pick a refusal by their negated value: -2 gives refusals[2], the
  // expired code. Others, and the -99 of a message without a value, get the general text. A new
  // refusal needs both a further entry and a lower bound.
  host().showConfirm(host().text(result <= 0 && result > -5 ? refusals[-result] : "giftCodeFailed"_text));
}

// Shared by opened() and updated(), so that both treat the same ids as gift packs.
std::vector<int64_t> giftPacks() {
  return {ACTIVITY_ID_HOT_GIFT, ACTIVITY_ID_VOYAGE_GIFT, ACTIVITY_ID_VALUE_GIFT, ACTIVITY_ID_SEA_BATTLE_GIFT,
          ACTIVITY_ID_VALUE_GIFT_2};
}
std::vector<int64_t> lotteries() {
  return {ACTIVITY_ID_TIME_TURNPLATE, ACTIVITY_ID_TIME_TURNPLATE_YB, ACTIVITY_ID_TIME_TURNPLATE_ZS,
          ACTIVITY_ID_TIME_TURNPLATE_YB_NEW, ACTIVITY_ID_TIME_TURNPLATE_ZS_NEW};
}

/// What is kept of an activity once its panel opens.
Step opened() {
  // The last line, without ids, takes the activities that are not named above: they are kept as
  // they were sent. An activity with a type of its own needs a line here and, if it can change, a
  // matching one in updated().
  return choose(
      "activityId",
      {{{ACTIVITY_ID_NEW_COMER}, open<newComerData>},
       {{ACTIVITY_ID_SEVENTH_LOGIN}, open<seventhLoginData>},
       {{ACTIVITY_ID_SIGN_IN, ACTIVITY_ID_ADVANCED_SIGN_IN}, open<signInData>},
       {{ACTIVITY_ID_RECHARGE}, open<rechargeRewardData>},
       {{ACTIVITY_ID_FIRST_BUY}, open<firstBuyData>},
       {{ACTIVITY_ID_TURNPLATE}, open<turnplateData>},
       {{ACTIVITY_ID_FRESH_MEAT}, open<freshMeatData>},
       {{ACTIVITY_ID_FOUNDATION}, open<foundationData>},
       {{ACTIVITY_ID_ALLIANCE_STRONGHOLD, ACTIVITY_ID_ALLIANCE_STRONGHOLD_2}, open<strongholdActivityData>},
       {{ACTIVITY_ID_PLUNDER_WORLD, ACTIVITY_ID_PLUNDER_WORLD_2}, open<plunderWorldData>},
       {{ACTIVITY_ID_NIANSHOU_BOX}, open<nianshouBoxData>},
       {giftPacks(), open<giftPackData>},
       {{ACTIVITY_ID_TIME_LIMIT, ACTIVITY_ID_TIME_LIMIT_2}, openContest},
       {{ACTIVITY_ID_TIME_LIMIT_TASK}, open<timeLimitDetailData>},
       {{ACTIVITY_ID_VIP, ACTIVITY_ID_WARSHIP_VIP}, open<vipPackData>},
       {{ACTIVITY_ID_SPRING_FESTIVAL, ACTIVITY_ID_NATIONAL_DAY, ACTIVITY_ID_MID_AUTUMN},
        open<festivalExchangeData>},
       {{ACTIVITY_ID_DAILY_HAPPY}, open<dailyHappyData>},
       {{ACTIVITY_ID_NEW_SPRING_GIFT}, open<newSpringGiftData>},
       {{ACTIVITY_ID_EVERY_DAY_BUY}, open<everyDayBuyData>},
       {{ACTIVITY_ID_LABOUR, ACTIVITY_ID_LABOUR_2, ACTIVITY_ID_LABOUR_3}, open<labourData>},
       {{ACTIVITY_ID_WEEK_REWARDS}, open<weekRewardsData>},
       {{ACTIVITY_ID_COMPOSE}, open<composeData>},
       {{ACTIVITY_ID_MEDAL, ACTIVITY_ID_REDEEM_EXCHANGE}, goOn},  // which may leave out the dates
       {{}, open<sentActivityData>}});
}

/// What an update changes in it.
Step updated() {
  // The type given to change has to fit the one that opened() keeps for the same id, because the
  // function works on it as such. Activities without a line merge all that the message tells.
  return choose(
      "activityId",
      {{{ACTIVITY_ID_NEW_COMER}, change<newComerData>(newComer)},
       {{ACTIVITY_ID_SEVENTH_LOGIN}, change<seventhLoginData>(rowClaimed)},
       {{ACTIVITY_ID_SIGN_IN, ACTIVITY_ID_ADVANCED_SIGN_IN}, change<signInData>(signedIn)},
       {{ACTIVITY_ID_RECHARGE}, change<rechargeRewardData>(rowClaimed)},
       {{ACTIVITY_ID_FIRST_BUY}, change<firstBuyData>([](firstBuyData& activity, const Value& c) {
          activity.status = c["status"].toInt(activity.status);
        })},
       {{ACTIVITY_ID_FRESH_MEAT},
        change<freshMeatData>([](freshMeatData& meal, const Value&) { meal.open = false; })},  // eaten
       {{ACTIVITY_ID_FOUNDATION}, change<foundationData>(foundation)},
       {giftPacks(), change<giftPackData>(giftsBought)},
       {{ACTIVITY_ID_NEW_SPRING_GIFT}, change<newSpringGiftData>(giftsBought)},
       {{ACTIVITY_ID_PLUNDER_WORLD, ACTIVITY_ID_PLUNDER_WORLD_2, ACTIVITY_ID_NIANSHOU_BOX},
        change<plunderWorldData>(claimed)},
       {{ACTIVITY_ID_VIP, ACTIVITY_ID_WARSHIP_VIP}, change<vipPackData>(claimed)},
       {{ACTIVITY_ID_TIME_LIMIT, ACTIVITY_ID_TIME_LIMIT_2, ACTIVITY_ID_TIME_LIMIT_TASK},
        change<timeLimitDetailData>([](timeLimitDetailData& activity, const Value& c) {
          // The message's `stage` is the `key` of an entry.
          update(activity.list, "key", c["stage"], "status", c["status"]);
        })},
       {{ACTIVITY_ID_SPRING_FESTIVAL, ACTIVITY_ID_NATIONAL_DAY, ACTIVITY_ID_MID_AUTUMN},
        change<festivalExchangeData>(
            [](festivalExchangeData& activity, const Value& c) { activity.setNeeds(c["needs"]); })},
       {{ACTIVITY_ID_MONTH_CARD}, change<sentActivityData>(monthCard)},
       {{ACTIVITY_ID_DAY_ACTIVE}, change<sentActivityData>(dayTask)},
       {{ACTIVITY_ID_POWER_CONTEST, ACTIVITY_ID_STRONGEST_LORD}, change<sentActivityData>(targetClaimed)},
       {{ACTIVITY_ID_LIMIT_EXCHANGE, ACTIVITY_ID_NET_BATTLE}, take({"list"})},
       {{ACTIVITY_ID_NET_BATTLE_DUOQI}, take({"join"})},
       {{ACTIVITY_ID_QUESTIONNAIRE}, take({"status"})},
       {{ACTIVITY_ID_EVERY_DAY_BUY}, change<everyDayBuyData>(dayBought)},
       {lotteries(), take({"score", "gotStatus", "onceNeed", "tenNeed", "nomOnceNeed", "nomTenNeed"})},
       {{ACTIVITY_ID_TURNPLATE}, change<turnplateData>(turnedWheel)},
       {{ACTIVITY_ID_LIMITED_TIME_EXCHANGE}, take({"list"})},
       {{ACTIVITY_ID_KING_ROAD}, change<sentActivityData>(roadClaimed)},
       {{ACTIVITY_ID_COMPOSE}, change<composeData>(composed)},
       {{ACTIVITY_ID_REDEEM_EXCHANGE}, change<sentActivityData>(redeemed)},
       {{}, change<sentActivityData>(&sentActivityData::take)}});
}

}  // namespace

void sentActivityData::take(const Value& answer) {
  // Fields that are not in the answer keep their value and their time. The time is kept for each
  // field, because a duration counts from the message that brought it.
  for (const auto& [field, value] : answer.fields()) {
    content.set(field, value);
    told[std::string(field)] = me::nowMs();
  }
}

// `unit` is the number of milliseconds in one unit of the field: 90 with a unit of 1000, told at
// 5000, ends at 95000. A field that was never told gives an empty deadline.
Deadline sentActivityData::until(std::string_view field, double unit) const {
  const auto since = told.find(field);
  return since == told.end() ? Deadline()
                             : Deadline::at(double(since->second) + content[field].toNumber() * unit);
}

// The base is built first, so `c` already holds the content that was moved into it; the parameter
// must not be used for the list any more.
foundationData::foundationData(Value content)
    : activityData(std::move(content)), dlist(sortedBy("lv", c["list"])) {}

timeLimitDetailData::timeLimitDetailData(Value content)
    : activityData(std::move(content)), list(sortedBy("key", c["list"])) {}

void festivalExchangeData::setNeeds(const Value& counts) {
  // Without counts the old ones stay. Otherwise they are replaced as a whole: an id that is no
  // longer told disappears.
  if (!counts) return;
  needs.clear();
  for (const auto& [id, count] : counts.fields()) needs[Value(id).toInt()] = count.toInt();
}

turnplateData::turnplateData(Value content) : activityData(std::move(content)) {
  for (const Value& draw : c["rewarder"].items()) addRewarder(draw);
}

// Takes the winners out of the queue, so the next call goes on behind them: of five waiting, a
// call for three leaves two. Without an opened wheel the result is empty.
std::vector<Value> takeWinners(size_t most) {
  std::vector<Value> winners;
  const auto wheel = state().getActivity<turnplateData>(ACTIVITY_ID_TURNPLATE);
  while (wheel && !wheel->rewardersQueue.empty() && winners.size() < most) {
    winners.push_back(wheel->rewardersQueue.front());
    wheel->rewardersQueue.pop_front();
  }
  return winners;
}

void readActivityMails(int64_t type) { changed().activity_mail_new.erase(type); }

std::shared_ptr<const activityPopupData> takeActivityPopup() {
  auto& waiting = state().limitTimeActivityPopupList;
  if (waiting.empty()) return nullptr;
  // Copies the pointer, which keeps the pop-up alive once its entry is erased from the list.
  auto next = waiting.front();
  waiting.erase(waiting.begin());
  return next;
}

// Ties each message to the functions above. A message may have several steps: opening the lottery
// ACTIVITY_ID_TIME_TURNPLATE keeps its view and also stores the score for treasureStrip.
Rules activityRules() {
  return {
      {MsgType::ACTIVITY_LIST, refill(&U::activityList, "list")},
      {MsgType::ACTIVITY_INIT_VIEW, opened(),
       choose("activityId", {{{ACTIVITY_ID_TIME_TURNPLATE}, treasureStrip},
                             {{ACTIVITY_ID_CROSS_AUCTION}, copy({{"list", &U::crossSaleList}})}})},
      {MsgType::ACTIVITY_UPDATE_DETAIL, updated(),
       choose("activityId", {{{ACTIVITY_ID_TIME_TURNPLATE}, treasureStrip}})},
      {MsgType::ACTIVITY_RESIST_UPDATE, waveCame},
      {MsgType::MSG_SET_WAVE,
       [](const Value& c) {
         // Passes the wave on under the name that the invasion's content uses; as the table has no
         // other field, the rest of the invasion stays.
         waveCame(Value::table({{"expectWave", c["maxW"]}}));
       }},

      {MsgType::ACTIVITY_BUTTON_SHOW, refill(&U::activity_buttons_show, "list", "id"),
       refill(&U::activity_buttons_down_show, "acts", "id")},
      {MsgType::ACTIVITY_MAIL_NEW,
       [](const Value& c) { state().activity_mail_new[c["mailType"].toInt()] = c["num"].toInt(); }},
      {MsgType::MSG_LIMITTIME_ACTIVITY_POPUPWIN, refill(&U::limitTimeActivityPopupList, "list")},

      {MsgType::ACTIVITY_DARW_RECORD, draw},
      {MsgType::TIME_TURNPLARE_RECODE, change<sentActivityData>(drawn)},
      {MsgType::ACTIVITY_DIGORE_JOIN, signedUpForMines},
      {MsgType::ACTIVITY_FINISH_REWARD, finished},
      {MsgType::ACTIVITY_WISH, wished},
      {MsgType::ACTIVITY_AURGURY,
       [](const Value& c) {
         // Goes to the composing activity without looking at an id in the message, and does
         // nothing before its view was opened.
         if (auto activity = state().getActivity<composeData>(ACTIVITY_ID_COMPOSE)) composed(*activity, c);
       }},
      {MsgType::EXCHANGE_ACTIVITY, codeRedeemed},
  };
}
