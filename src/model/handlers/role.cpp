// The lord's own state and the answers to signing in.
#include "model/Ask.h"
#include "model/CfgStore.h"
#include "model/UserDataModel.h"
#include "model/effects.h"
#include "model/families.h"
#include "model/guide.h"
#include "model/records/map.h"
#include "model/text.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "tables/gameConstants.h"
#include "tables/goods.h"
#include "tables/process.h"

namespace {

using U = State;

// Last step of ROLE_INFO: the copy step has already filled the state, so uid, position, farmers
// and alliance read here are the new ones.
void roleInfo(Value& c) {
  U& u = state();
  userDataModel().serverTime.systime = c["sysTime"].toInt();
  // The message brings curfarmer but not workfarmer, which is still the number from the latest
  // CITY_UPDATE.
  u.idlefarmer = u.curfarmer - u.workfarmer;
  u.majorCityCrood = {u.x, u.y};
  u.protectedTime = Deadline::seconds(c["protectedTime"]);
  u.recover = Deadline::seconds(c["updatePowerTime"]);
  u.mergeCountdown = Deadline::seconds(c["mergeCountdown"]);
  // Healing jobs told since the latest sign-in carry its number; those with an older number were
  // not told again and are dropped.
  forgetEndedHealing();

  // A message that says nothing about the mini-game counts as closing it.
  u.closeMiniGame = c["closeMiniGame"].toBool(true);
  int64_t guide = c["guideIndex"].toInt();
  // With the mini-game open, a guide at 0 starts at the mini-game's first step. The index that
  // marks the end of that part goes back to 0, so the ordinary guide begins.
  if (!u.closeMiniGame && guide == 0) {
    guide = guideHelper::guideMiniGameFirst;
  } else if (guide == guideHelper::guideMiniGameFirst_End) {
    guide = 0;
    // The message is corrected along with the local index, so that the two agree.
    c.set("guideIndex", 0);
  }
  guideHelper::setGuideIndex(guide);

  if (host().ask(Ask::isAndroid)) host().ask(Ask::initStoreProducts);
  // An answer without `opt` counts as 1, which sets off neither branch below.
  const int64_t opt = c["opt"].toInt(1);  // as asked for: 0 on entry, -1 after signing in again
  if (opt == 0) host().ask(Ask::setUserId, u.uid);
  if (opt == -1) {
    host().ask(Ask::reconnected);
    // The copy step has just stored familyUid, so this is the present membership, not the one from
    // before the break.
    if (u.familyUid <= 0) host().ask(Ask::leftAlliance);  // perhaps while the link was broken
    gameConn().auto_reconnect = true;
  }
}

// Only an explicit 0 in `v` is success; a message without it counts as refused, and the interrupt
// notice stays up.
void signedInAgain(const Value& c) {
  const bool refused = c["v"].toInt(1) != 0;
  gameConn().bShowNetInterrupt = refused;
  if (refused) {
    host().ask(Ask::showNetInterrupt);
    return;
  }
  // Must go up before ROLE_INFO is asked for. Jobs stored by heal from now on bear the new number,
  // and roleInfo, on the answer, removes those that still bear the old one.
  state().signIns++;
  doubtMails();
  forgetHongBao();
  host().showTip(host().text("reloginTipText"_text));
  host().ask(Ask::hideNetInterrupt);
  // The -1 comes back as `opt` and leads roleInfo into its branch for a renewed sign-in.
  sendCommand(build::ROLE_INFO(-1));
}

void signInRefused(const Value& c) { host().showConfirm(host().resolveTextByMode(c["v"], 1)); }

void experience(const Value& c) {
  U& u = state();
  // A level or experience that the message leaves out is taken as unchanged.
  const int64_t level = c["level"].toInt(u.lv), exp = c["exp"].toInt(u.exp), process = c["process"].toInt();
  if (level != u.lv) {
    // A change of level opens the upgrade view with the old and the new level, but not while the
    // guide runs. No icons fly then, whatever the process.
    if (!guideHelper::runs()) host().ask(Ask::Layer_RoleUpgrade, u.lv, level);
  } else if (process == PROCESS_EXP || (process == PROCESS_EXP_GAIN && exp > 0)) {
    // The gain is the difference from the stored value: going from 120 to 150 within a level flies
    // 30.
    host().ask(Ask::flyRewardIcons, Value::list({Value::list({EXPERIENCE, exp - u.exp})}));
  }
  // Stored last, because both branches above compare with the old values.
  u.lv = level;
  u.exp = exp;
}

// Runs before the update step of the same message, so state().vip is still the old level and a
// rise can be seen.
void vip(const Value& c) {
  const double exp = c["addExp"].toNumber(), time = c["addTime"].toNumber();
  if (exp > 0) host().showTip(host().text("moreVipPoints"_text, {me::formatThousands(exp)}));
  if (time > 0) host().showTip(host().text("vipTimeExtended"_text));
  const bool rises = c["level"].toInt() > state().vip;
  // Points alone bring only the tip. The effect needs points together with either added time or a
  // higher level.
  if (exp > 0 && (time > 0 || rises)) playWordEffect("EFFECT_WORD_VIP_LEVEL_UP", 100);
}

void stamina(const Value& c) {
  U& u = state();
  // The limit includes the EnergyAdd property, so it can be above maxPower.
  const int64_t value = c["value"].toInt(), process = c["process"].toInt(), full = getMaxPower();
  const int64_t before = std::exchange(u.currentPower, value);

  // Points that come back with time, or by any other process, are not told.
  if (value > before && (process == PROCESS_ITEM || process == PROCESS_MONSTER))
    host().showTip(host().text("moreStamina"_text, {std::to_string(value - before)}));

  // The countdown to the next point starts anew only when a point has just come back or when
  // stamina drops from full. With a limit of 100, going from 100 to 90 starts it, from 90 to 80
  // lets it run on, and a recovery from 80 to 81 starts it again.
  const bool onePoint = process == PROCESS_RECOVERY && value - before == 1, wasFull = before >= full;
  if (value >= full) {
    // At the limit nothing is left to wait for.
    u.recover = {};
  } else if (onePoint || wasFull) {
    double seconds = parsePairs(cfgStore().constant(STAMINA_RECOVERY).text())[0][0].toNumber();
    // The configured seconds become milliseconds, shortened by the speed: 300 seconds at 0.5 give
    // 200000. A negative speed counts as 0, which also keeps the divisor at 1 or more.
    u.recover = Deadline(1000 * seconds / (1 + std::max(0.0, u.propertyValue["EnergySpeed"].toNumber())));
  }
}

void fightPower(const Value& c) {
  const int64_t now = c["v"].toInt(), before = std::exchange(state().grade, now);
  const Value& notShow = c["notShow"];
  // Shown only if the message has `notShow`, it is false, and the power has risen. The power
  // itself is stored in each case.
  if (notShow && !notShow.toBool(true) && now > before) host().ask(Ask::showFightPower, before, now);
}

// Must follow the step that updates x and y.
void cityMoved(const Value&) { state().majorCityCrood = {state().x, state().y}; }

}  // namespace

int64_t getMaxPower() { return state().maxPower + state().propertyValue["EnergyAdd"].toInt(); }

void chooseCulture(int64_t country) { state().countryId = country; }
void renameLord(const std::string& name, const Value& next) {
  changed().name = name;
  state().updateName = next;
  // His city on the map holds its own copy of the name; there may be no record of it, and then
  // only the state changes.
  if (const auto onTheMap = mapRecords().overLordDatas[state().uid]) onTheMap->name = name;
}
void landTipsShown() { state().showLandTips = false; }

// The order of the ROLE_INFO steps matters: toldOfHome may alter the message before it is stored,
// compareAlliance runs while the state still holds the former alliance, and roleInfo needs the
// copied fields. ROLE_VIP_UPDATE likewise puts vip before its update.
Rules roleRules() {
  return {
      {MsgType::ROLE_INFO, [](Value& c) { journey().toldOfHome(c); }, compareAlliance,
       copy({{"uid", &U::uid},
             {"name", &U::name},
             {"faceIcon", &U::faceIcon},
             {"source", &U::source},
             {"sid", &U::sid},
             {"country", &U::countryId},
             {"level", &U::lv},
             {"exp", &U::exp},
             {"fightPower", &U::grade},
             {"upgradLv", &U::lilian_upgradLv},
             {"upgradMax", &U::lilian_upgradMax},
             {"hss", &U::heroSkillStatus},
             {"food", &U::food},
             {"wood", &U::wood},
             {"stone", &U::stone},
             {"gold", &U::gold},
             {"protectFood", &U::protectFood},
             {"protectWood", &U::protectWood},
             {"protectStone", &U::protectStone},
             {"protectGold", &U::protectGold},
             {"gem", &U::diamond},
             {"paygem", &U::paygem},
             {"farmer", &U::curfarmer},
             {"lansize", &U::lansize},
             {"vipLevel", &U::vip},
             {"vipExp", &U::vipExp},
             {"vipTime", &U::vipTime},
             {"buy", &U::vip_buys},
             {"daily", &U::iget_free},
             {"todayExp", &U::todayExp},
             {"showVip", &U::vipshow},
             {"maxPower", &U::maxPower},
             {"power", &U::currentPower},
             {"adornment", &U::adornment},
             {"totem", &U::totem},
             {"armyAdornment", &U::armyAdornment},
             {"armySkin", &U::armySkin},
             {"showTotem", &U::showTotem},
             {"head", &U::head},
             {"image", &U::image},
             {"title", &U::title},
             {"protectedType", &U::protectedType},
             {"familyUid", &U::familyUid},
             {"familyName", &U::familyName},
             {"shorName", &U::familyShorName},
             {"familyDegree", &U::familyDegree},
             {"x", &U::x},
             {"y", &U::y},
             {"moveCity", &U::movecity},
             {"updateName", &U::updateName},
             {"bindingReward", &U::bindingReward},
             {"isGuide", &U::isGuide}}),
       roleInfo},
      {MsgType::AUTH_LOGIN, signInRefused},
      {MsgType::AUTH_SIGN_RELOGIN, signedInAgain},
      {MsgType::ROLE_EXP_UPDATE, experience},
      {MsgType::ROLE_VIP_UPDATE, vip,
       update({{"level", &U::vip},
               {"todayExp", &U::todayExp},
               {"vipExp", &U::vipExp},
               {"vipTime", &U::vipTime},
               {"buy", &U::vip_buys},
               {"daily", &U::iget_free}})},
      {MsgType::ROLE_POWER_UPDATE, stamina},
      {MsgType::ROLE_FIGHT_UPDATE, fightPower},
      {MsgType::ROLE_OUT_INFO,
       update({{"food", &U::foodPer}, {"wood", &U::woodPer}, {"stone", &U::stonePer}})},
      {MsgType::ROLE_ORIGIN_UPDATE,
       [](Value& c, ServerKind from) {
         // Only the main server's word about the position is passed on as news of home.
         if (from == SERVER_MAIN) journey().toldOfHome(c);
       },
       update({{"x", &U::x}, {"y", &U::y}}), cityMoved},
      {MsgType::WORLD_MAP_MOVE_CITY, update({{"moveCity", &U::movecity}, {"moveCity", &U::movecity_num}})},
      {MsgType::MSG_SEND_GUIDE_LAND, copy({{"land", &U::showLandTips}})},
      {MsgType::SHOW_VIP_MSG, copy({{"show", &U::vipshow}})},
      {MsgType::ROLE_BINDING_GET_AWARD, copy({{"bindingReward", &U::bindingReward}})},
      {MsgType::EXPCHAGE_GEM, tip("gemsExchanged"_text)},
  };
}
