/*
 * Awakens a rune at the price of another one and some goods. A refresh fetches the rune anew,
 * drops a material that no longer fits, and shows the skills, the needs and the place for the
 * material. What stands in the way is kept as a text, which awaken() shows instead of sending the
 * request. The material can be picked by hand or filled in automatically.
 */
#include "common/blocks/descTips.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "protocol/build.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

/// A rune gets a skill, or a better one, for another rune that is given up.
class runeAwaken final : public View {
 public:
  using View::View;
  void setData(const Rune& rune) {
    rune_ = rune;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void showSkills();
  void showNeeds();
  void showMaterial();
  void pick();
  void pickByItself();
  // A null rune empties the place. Skills and needs don't depend on the material, so nothing else
  // is redrawn.
  void put(const Rune& rune) {
    material_ = rune;
    showMaterial();
  }
  void awaken();

  Rune rune_, material_;
  std::string lacking_;  // why the rune can't be awakened
  runeIconCell& card_ = viewOn<runeIconCell>(widget("runeIcon"));
  RunePlace place_{*this,
                   {.card = "equip_1", .empty = "equip_empty_1", .tap = "clickArea1"},
                   own([this] { pick(); }),
                   own([this] { put(nullptr); })};
};

void runeAwaken::init() {
  closeOn({"close", "fixLayout"});
  explain(*this, "Image_tips", "rulesOfAwakening"_text);
  onClick("btn_get_more_qx", [this] { openRuneStrengthening(rune_); });
  onClick("autoPlayBtn", [this] { pickByItself(); });
  onClick("btn_awaken", [this] { awaken(); });
}

void runeAwaken::refresh() {
  rune_ = currentRune(rune_);
  // The chosen material may have been used up or locked in the meantime, and must not be sent
  // then. isOwned() is asked first, so that the lock is read only from a rune that still exists.
  if (material_ && (!isOwned(*material_) || currentRune(material_)->lock.toBool())) material_ = nullptr;
  card_.setData(rune_);
  showSkills();
  showNeeds();
  showMaterial();
}

void runeAwaken::showSkills() {
  const Value& skill = cfgStore().row(CfgType::RUNE_SKILL, rune_->runeSkillId);
  const Value next = skill ? nextSkillLevel(skill) : Value();
  // One awakening for each star: with 4 stars the rune is exhausted after the fourth, and a fifth
  // star allows one more.
  const bool isExhausted = rune_->star <= rune_->awakeTimes;
  widget("skill1").setVisible(bool(skill));
  if (skill) showRuneSkill(*this, "skill1", skill);
  setText("skillName1", skill["name"].toText());
  setText("skillDesc1", skill["desc"].toText());
  // The second badge shows what awakening would bring: the lock of a skill still unknown, or the
  // next level. It is hidden if the skill has no further level or the stars are used up.
  widget("skill2").setVisible(!skill || (next && !isExhausted));
  showRuneSkill(*this, "skill2", skill ? next : Value());
  // Empty means that there is a next level to describe. Otherwise the first reason that applies is
  // told, and a missing skill comes before all others.
  TextId otherwise = !skill        ? "awakeningGivesSkill"_text
                     : !next       ? "skillCantGetAnyBetter"_text
                     : isExhausted ? "awakenedOncePerStar"_text
                                   : "";
  setText("skillName2", otherwise ? "" : next["name"].toText());
  setText("skillDesc2", otherwise ? otherwise : next["desc"].toText());
}

void runeAwaken::showNeeds() {
  constexpr Color met{65, 229, 33};
  const Value need = awakeningNeed(*rune_);
  for (const char* part : {"resNode", "giveUp"}) widget(part).setVisible(bool(need));
  me::setBtnEnabled(widget("btn_awaken"), bool(need));
  // Without a need there is no level or price to show; the button is already disabled above.
  if (!need) return;
  const int64_t level = need["needlv"].toInt();
  const bool isMet = runeLevel(*rune_) >= level;
  setText("qxTxt", formatText("runeOfLevel"_text, level));
  widget("qxTxt").setColor(isMet ? met : COLOR_RED);
  widget<Image>("qx_enough").setPicture(isMet ? "shengji_tubiao_manzhu.png" : "shengji_tubiao_buzu.png");
  widget("btn_get_more_qx").setVisible(!isMet);
  lacking_ = showRuneCosts(*this, need["needitem"]);
  // The price comes first, the level second. If level 20 is needed, the rune has 18 and the price
  // can be paid, the text asks for level 20; if the price can't be paid, that is told instead.
  if (lacking_.empty() && !isMet) lacking_ = formatText("strengthenRuneFirst"_text, level);
}

void runeAwaken::showMaterial() {
  constexpr Color some{121, 255, 44};
  // Counts the runes that would fit, not the one chosen: three give "3/1" in green, none gives
  // "0/1" in red.
  const size_t count = awakeningParts(*rune_).size();
  setText("numsTxt1", std::to_string(count));
  widget("numsTxt1").setColor(count ? some : COLOR_RED);
  setText("numsTxt2", "/1");
  place_.show(material_, count > 0);
}

void runeAwaken::pick() {
  Runes runes = awakeningParts(*rune_);
  if (runes.empty()) return showTip("noRuneToGiveUp"_text);
  chooseRune(std::move(runes), own([this](const Rune& rune) {
               // The lock is checked at the choice itself; a locked rune is refused and the
               // earlier material stays in place.
               if (rune->lock.toBool()) return showTip("runeIsLocked"_text);
               put(rune);
             }));
}

void runeAwaken::pickByItself() {
  // Passes the single material as a list with one place, which fillPlaces() can write to directly.
  const Filling filling = fillPlaces({&material_, 1}, awakeningParts(*rune_));
  if (filling == Filling::nothingFits) return showTip("noRuneToGiveUp"_text);
  // No return here, unlike the case above: the place is still redrawn after the tip.
  if (filling == Filling::allLocked) showTip("allFittingRunesLocked"_text);
  showMaterial();
}

void runeAwaken::awaken() {
  if (!material_) return showTip("chooseRuneToGiveUp"_text);
  if (!lacking_.empty()) return showTip(lacking_);
  // The reply handler uses nothing of the window, just the items that the server gives back.
  request(build::RUNE_AWAKEN_REQUEST(rune_->id, material_->id), [](const Value& c) {
    wordEffect("EFFECT_WORD_AWAKEN");
    tellReturned("youGotBack"_text, c["items"]);
  });
}

}  // namespace

void openRuneAwakening(const Rune& rune) {
  // Checked before the window opens, so a rune with too few stars gets a tip and no window.
  if (rune->star < AWAKENING_STARS) return showTip("onlyFourStarRunesAwaken"_text);
  winMgr::openOnce<runeAwaken>([&](runeAwaken& window) { window.setData(rune); });
}
