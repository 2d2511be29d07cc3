/*
 * Takes gifts for the next level of an alliance technology and, once they suffice, the order to
 * study it. refresh picks row_ and then shows one of three parts: the needs of a locked
 * technology, the gifts, or the study orders. showGifts also sets gift_, which give relies on for
 * what it sends. Two server messages are handled outside refresh: the start of a study, which
 * swaps this window for the running one, and the result of a gift.
 */
#include <fmt/format.h>

#include <cmath>

#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/RequirementList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "model/PlayerData.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/state/techs.h"
#include "model/techMgr.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "troops/research/allianceTechs.h"
#include "troops/research/windows.h"

namespace {

/// A technology of the alliance: what is needed first, the gifts for its next level, and, once they are all
/// there, the order to study it.
class techDetailView_Alliance final : public View {
 public:
  using View::View;

  void setTech(int64_t techid) {
    techid_ = techid;
    // Whether the player may change the recommendation is settled once, on opening; the study
    // buttons ask again at each refresh.
    showRecommendation(*this, techid, decidesOnTechs());
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void showNeeds();
  void showGifts();
  void give();
  void showGift(const Value& c);
  void study(bool atOnce);

  int64_t techid_ = 0;
  Value row_;  // of the next level
  // The resource last shown by showGifts. give sends this one, so the gift matches the picture and
  // amount on screen even if the quarter of an hour has passed meanwhile.
  const Resource* gift_ = &resources[0];
  RequirementList needs_{*this, "ListView_Left"};
};

void techDetailView_Alliance::init() {
  closeOn({"close", "fixLayout"});
  onEvent(News::closeAlliance, [this] { close(); });
  onClick("Button_given_1", [this] { give(); });
  onClick("Button_study", [this] { study(false); });
  onClick("Button_now", [this] {
    // The price rests on the time in the row alone, without the player's "GuildTechTime", just as
    // it is shown in refresh.
    spendGems(gemsFor({.time = row_["time"].toNumber(), .index = PRICE_TECH_TIME}),
              own([this] { study(true); }));
  });
  onMessage(MsgType::FAMILY_TECH_UPDATING, [this](const Value&) {
    // The message may be about another technology; then this window stays.
    if (!isAllianceStudying(techid_)) return;
    close();  // another leader has started it
    openRunningAllianceStudy(techid_);
  });
  onMessage(MsgType::FAMILY_TECH_GIVEN_BET, [this](const Value& c) { showGift(c); });
}

void techDetailView_Alliance::refresh() {
  const int64_t level = techMgr::getFamilyTechLevel(techid_),
                highest = techMgr::getMaxFamilyTechLevel(techid_);
  const bool isHighest = level >= highest;
  row_ =
      cfgStore().row(CfgType::TECH_FAMILY, techMgr::getFamilyTechId(techid_, std::min(level + 1, highest)));
  describeNextLevel(*this, row_, level, highest);

  const auto tech = techState().familyTechDatas[techid_];
  // Without data the technology counts as locked. takesGifts is then false, and that is what keeps
  // tech from being used below while it is null.
  const int64_t status = tech ? tech->lockStatus : int64_t(TECH_UNUSED), needed = row_["point"].toInt();
  const bool isLocked = status == TECH_UNUSED, takesGifts = !isHighest && !isLocked;
  // Reaching the goal is enough: 300 points of 300 are complete. At the highest level an unlocked
  // technology is neither complete nor open to gifts, so all four nodes are hidden.
  const bool isComplete = takesGifts && tech->point >= needed;
  for (const char* part : {"Text_NextPer", "Image_recomendTag"}) widget(part).setVisible(!isHighest);
  widget("Node_gifts").setVisible(takesGifts);
  widget("Node_NoOpen").setVisible(isLocked);
  widget("Node_process").setVisible(takesGifts && !isComplete);
  widget("Node_Achieve").setVisible(isComplete);
  if (isLocked) showNeeds();
  if (takesGifts)
    HaveNeedBar(*this, {.text = "Text_totalProcess", .bar = "LoadingBar_time"}).show(tech->point, needed);
  if (takesGifts && !isComplete) showGifts();
  if (!isComplete) return;

  // The time shown takes the player's bonus into account, while the price below is for the full
  // time in the row.
  const double time = secondsOfAllianceStudy(row_, user().propertyValue["GuildTechTime"].toNumber());
  setText("Text_studyTime", me::formatTimeLeft(time));
  const PriceRequest whole{.time = row_["time"].toNumber(), .index = PRICE_TECH_TIME};
  setText("Text_diamond", me::formatThousands(gemsFor(whole)));
  setText("Text_whoStarts", "allDonationsThere"_text);
  // Everyone sees the orders once the gifts are complete, but only those who decide can press
  // them.
  for (const char* order : {"Button_now", "Button_study"}) me::setBtnEnabled(widget(order), decidesOnTechs());
}

void techDetailView_Alliance::showNeeds() {
  std::vector<Requirement> needs;
  // These requirements have no button; they only show what is met.
  for (const auto& [techid, level] : techMgr::parseTechNeeds(row_["needtekId"]))
    if (const Value& tech = cfgStore().row(CfgType::TECH_FAMILY, techMgr::getFamilyTechId(techid, level)))
      needs.push_back({.icon = techIcon(tech["icon"]),
                       .text = fmt::format("{} {}{}", tech["name"].toText(), getLvPrefix(), level),
                       .isMet = techMgr::isFamilyTechReached(techid, level)});
  needs_.show(std::move(needs));
}

void techDetailView_Alliance::showGifts() {
  gift_ = &resourceOfNow();
  setText("Text_resouce_1", "x" + me::formatThousands(row_["getpoint"].toNumber()));
  setText("Text_resouce_2", "x" + me::formatThousands(contributionFor(row_)));
  // The row has a column named after each resource that holds the amount to give; give reads the
  // same one.
  setText("Text_resouce_num1", me::formatThousands(row_[gift_->name].toNumber()));
  widget<Image>("Image_resouce").setPicture(std::string(gift_->picture));
  const Deadline cooldown = techState().allianceGivenData->countDown;
  // The clock is seen only while time is left, and the countdown hides it again at its end.
  widget("Image_cooldown").setVisible(cooldown.left() > 0);
  if (cooldown.left() > 0)
    countDown(widget<Text>("Text_cooldowntime"), cooldown,
              {.onEnd = own([this] { widget("Image_cooldown").setVisible(false); })});
}

void techDetailView_Alliance::give() {
  // Four hours in milliseconds. Below that the player may go on giving although the countdown is
  // running; from four hours on he is asked whether to clear the time instead.
  constexpr int64_t longestCooldown = 14'400'000;
  if (techState().allianceGivenData->countDown.left() >= longestCooldown)
    return confirmThenSend("askClearWaitingTime"_text, build::FAMILY_TECH_CLEAR_TIME());
  request(build::FAMILY_TECH_GIVEN(techid_, gift_->id, row_[gift_->name]), {},
          {.button = widget("Button_given_1")});
}

/// Now and then a gift counts several times.
void techDetailView_Alliance::showGift(const Value& c) {
  const double times = c["bet"].toNumber(), points = c["point"].toNumber();
  const std::string contribution = me::formatThousands(contributionFor(row_));
  if (times <= 1) return showTip(formatText("donationMade"_text, me::formatThousands(points), contribution));
  // The points in the message are already multiplied, so they are divided again to show the plain
  // gift, rounded up: 100 points at 1.5 times give 67.
  showTip(formatText("donationMultiplied"_text, me::formatThousands(std::ceil(points / times)), c["bet"],
                     contribution),
          "ffa500");
  auto& burst = widget<AnimNode>("Panel_anim");
  burst.setVisible(true);
  burst.play("idle");
  // A hide still pending from an earlier gift would cut this burst short, so it is dropped before
  // the new one is set for 1.5 seconds.
  burst.stopActions();
  burst.run(Action::sequence({Action::delay(1.5), Action::hide()}));
}

void techDetailView_Alliance::study(bool atOnce) {
  sendCommand(build::FAMILY_TECH_UPDATING(techid_, atOnce ? 1 : 0));
  close();
}

}  // namespace

void openAllianceTechDetail(int64_t techid) {
  winMgr::openOnce<techDetailView_Alliance>([&](techDetailView_Alliance& window) { window.setTech(techid); });
}
