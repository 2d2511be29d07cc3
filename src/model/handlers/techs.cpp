// Research of the city and the alliance.
#include "model/Ask.h"
#include "model/families.h"
#include "model/records/buildings.h"
#include "model/techMgr.h"

namespace {

using U = State;

// Used for the player's record and for the one in the tree, so that both show the same countdown
// and plot. Without an index the plot becomes -1.
void research(techData& tech, const Value& c) {
  tech.lockStatus = TECH_TECHING;
  tech.countdown = Deadline(c["countdown"]);
  tech.buildIndex = c["index"].toInt(-1);
}

/// The player's record of what a message researches.
std::shared_ptr<techData> startResearch(const Value& c) {
  // A record that exists is changed in place, so whoever holds it sees the research start. One
  // that is missing is created under the id being researched, not under the level before it.
  const int64_t id = c["techDefId"].toInt();
  auto tech = state().techServerDatas[id];
  if (!tech) state().techServerDatas.put(id, tech = std::make_shared<techData>(id, TECH_TECHING));
  research(*tech, c);
  return tech;
}

// Builds the records anew. The finished ones go in first: if an id stands in both lists,
// startResearch finds its record and turns it from TECH_USED to TECH_TECHING.
void cityTechs(const Value& c) {
  auto& techs = state().techServerDatas;
  techs.clear();
  for (const Value& id : c["old"].items())
    techs.put(id.toInt(), std::make_shared<techData>(id.toInt(), TECH_USED));
  for (const Value& entry : c["teching"].items()) startResearch(entry);
}

// For a row of level 5 this is the id of level 4 with the same techid and countryId.
int64_t levelBelow(const Value& row) {
  return techMgr::getTechId(row["techid"].toInt(), row["level"].toInt() - 1, row["countryId"].toInt());
}

/// The technologies of a culture itself stand in no tree.
bool isOfCulture(const Value& row) {
  // These techids have the player's countryId added: with countryId 3, 21003 and 22003 give 21000
  // and 22000 and match.
  const int64_t techid = row["techid"].toInt() - state().countryId;
  return techid == 21000 || techid == 22000;
}

// The tree may hold the technology under the new id or still under the level below, so both are
// tried. In the second case the entry keeps its old key until researchDone replaces it. If neither
// is there, only the player's record changes.
void researchStarted(const Value& c) {
  mayAskForHelp(c["index"].toInt());
  const Value& row = startResearch(c)->getDef();
  if (isOfCulture(row)) return;
  auto view = state().techTypeDatas[c["techDefId"].toInt()];
  if (!view) view = state().techTypeDatas[levelBelow(row)];
  if (view) research(*view, c);
}

// The plot comes from the record, where research() put it, as only the id is read from this
// message. The level below leaves the player's records only if the finished one is known there.
void researchDone(const Value& c) {
  U& u = state();
  const int64_t id = c["defId"].toInt();
  const Value& row = cfgStore().row(CfgType::TECH_UPDATE, id);
  if (auto tech = u.techServerDatas[id]) {
    tech->lockStatus = TECH_FINISH;
    mayAskForHelp(tech->buildIndex);
    u.techServerDatas.remove(levelBelow(row));
  }
  if (isOfCulture(row)) return;
  // An entry under the finished id is only marked. Otherwise the tree still shows the level below,
  // which has to go before the new level is put in, or both would stand there.
  if (auto view = u.techTypeDatas[id]) {
    view->lockStatus = TECH_FINISH;
  } else {
    u.techTypeDatas.remove(levelBelow(row));
    u.techTypeDatas.put(id, std::make_shared<techData>(id, TECH_USED));
  }
  host().ask(Ask::hideMenu);
}

/// Takes the place of the level before it, also in the tree if that is filled. Returns its `techid`.
int64_t store(std::shared_ptr<familyTechData> tech) {
  // The techid is the same for all levels, so using it as the key lets a new level overwrite the
  // old one. The tree is touched only where it already has an entry.
  const int64_t techid = tech->getDef()["techid"].toInt();
  state().familyTechServerDatas.put(techid, tech);
  if (state().familyTechDatas[techid]) state().familyTechDatas.put(techid, tech);
  return techid;
}

void familyTech(const Value& entry) {
  const int64_t status = entry["active"].toInt() == 0 ? TECH_GIVEN : TECH_USED;
  store(std::make_shared<familyTechData>(entry["id"].toInt(), status, entry["point"].toInt()));
}

void familyTechs(const Value& c) {
  for (const Value& entry : c["list"].items()) familyTech(entry);
}

// The level is stored first, so that initFamilyTechDatas runs with the new record in place.
void familyTechDone(const Value& c) {
  store(std::make_shared<familyTechData>(c["id"].toInt(), TECH_USED, c["point"].toInt()));
  techMgr::initFamilyTechDatas();
}

// Unlike the other callers of store(), this puts the technology into the tree even where the tree
// has no entry for it yet. Both maps share one object, so the countdown is the same in both.
void familyResearch(const Value& c) {
  for (const Value& entry : c["list"].items()) {
    auto tech = std::make_shared<familyTechData>(entry["id"].toInt(), TECH_TECHING_UNSED);
    tech->countdown = Deadline(entry["countdown"]);
    state().familyTechDatas.put(store(tech), tech);
  }
}

void mayGiveAgain(const Value&) { writable(state().allianceGivenData)->countDown = {}; }

// The entry is found by beforeDefId, since the message's defId is already the new one. The break
// leaves only the list of one rank; the other ranks are still searched. The totals are taken
// whether or not an entry matched.
void honourTech(const Value& c) {
  for (const Value& rank : state().hornor_tech["rankList"].items())
    for (Value tech : rank["techList"].items())
      if (tech["defId"].number() == c["beforeDefId"].number()) {
        tech.take(c, {"defId", "lv"});
        break;
      }
  state().hornor_tech.take(c, {"totalHonour", "cu", "silver", "gold"});
}

// Without a list the menu already held stays; an empty list replaces it.
void bookTechs(const Value& c) {
  if (c.has("list")) state().arch_tech_book = c["list"];
}

void bookTech(const Value& c) {
  for (Value tech : state().arch_tech_book.items())
    if (tech["id"].number() == c["id"].number()) tech.take(c, {"techId", "exp"});
}

}  // namespace

// Created at the start, because getOwnedCurrency reads allianceGivenData without a null check,
// possibly before a message has filled it.
TechState::TechState() : allianceGivenData(std::make_shared<AllianceGivenData>()) {}

void chooseResearch(int64_t plot) { state().curToftid = plot; }

Rules techRules() {
  // UPDATE_FAMILY_TECH carries one entry of the kind that FAMILY_TECH lists, so both end in
  // familyTech. FAMILY_TECH_UPDATING has two actions: the research itself and the recommended
  // technology.
  return {
      {MsgType::CITY_TECH_INIT, cityTechs},
      {MsgType::CITY_TECH_UPLEVEL, researchStarted},
      {MsgType::CITY_TECH_FINISH, researchDone},
      {MsgType::FAMILY_TECH, familyTechs},
      {MsgType::UPDATE_FAMILY_TECH, familyTech},
      {MsgType::FAMILY_FINISH_UPDATING, familyTechDone},
      {MsgType::FAMILY_TECH_UPDATING, familyResearch, update({{"markTechId", &U::recommendedTech}})},
      {MsgType::MSG_ALLIANCE_TECH_TAG, copy({{"techid", &U::recommendedTech}})},
      {MsgType::FAMILY_TECH_GIVEN, keep(&U::allianceGivenData)},
      {MsgType::FAMILY_TECH_CLEAR_TIME, mayGiveAgain},
      {MsgType::ALLIANCE_TECH_SPEED_UP_TIMES_LEFT, copy({{"cTimes", &U::allTechTimesLeft}})},
      {MsgType::MSG_CITY_HONOUR_TECH, keep(&U::hornor_tech)},
      {MsgType::MSG_CITY_HONOUR_TECH_UP_LEVEL, honourTech},
      {MsgType::MSG_BOOK_TECH_MENU, bookTechs},
      {MsgType::MSG_BOOK_TECH_UP_LEVL, bookTech},
      {MsgType::MSG_GUARD_TECH_INIT, copy({{"list", &U::guard_tech}})},
      {MsgType::MSG_GUARD_TECH_UP_LEVLE, copy({{"list", &U::guard_tech}})},
  };
}
