/*
 * Makes a rune out of other runes and materials. setData takes the table row of the rune to be
 * made, which says how many runes it needs, and chosen_ holds those picked so far. Picking,
 * emptying and filling places lead to choiceChanged, which redraws the window and asks the server
 * for the chances once all needed places are taken. refresh also throws out runes that can no
 * longer be used. compose sends the ids, and finish empties the places for another go.
 */
#include <fmt/format.h>

#include "common/blocks/descTips.h"
#include "common/blocks/rewards.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rune/RuneLineList.h"
#include "rune/cells.h"
#include "rune/windows.h"

namespace {

// The slots built in init, three in each of two rows. needed_ is clamped to this number, so taking
// the first needed_ entries of chosen_ stays within the array.
constexpr size_t places = 6;
constexpr int chances = 7;  // of 0 to 6 stars

/// What the window says about a rune, and about a universal one.
struct Words {
  TextId caption, nothingLeft, tooFew;
};
constexpr Words ofRunes{"runesThatGoIntoIt"_text, "noRunesGoIntoIt"_text, "chooseRunesToGoInto"_text},
    ofSpirits{"runesThatTurnIntoSpirit"_text, "noRunesTurnIntoSpirit"_text, "chooseRunesForSpirit"_text};

/// A rune is made of others and of materials. The more stars they have, the better it may become.
class runeComposeView2nd final : public View {
 public:
  using View::View;
  void setData(const Value& row);

 private:
  void init() override;
  void refresh();
  void showMaterials();
  /// Other runes are chosen: the chances are told anew once all are there.
  void choiceChanged();
  void pick(size_t place);
  void put(size_t place, const Rune& rune);
  void fillAll();
  void compose();
  void finish(const Value& c);
  void showChances(const Value& list);
  /// Runes that could still be chosen.
  Runes candidates() const;
  // A view into chosen_ and not a copy, so what is written through it changes the choice itself.
  std::span<Rune> chosen() { return std::span(chosen_).first(needed_); }
  // With needed_ at 0 the range is empty and all_of gives true. A rune made of materials alone
  // therefore counts as full from the start, and its chances are asked for at once.
  bool isFull() const {
    return std::ranges::all_of(std::span(chosen_).first(needed_), [](auto& r) { return !!r; });
  }
  std::string chosenIds() const;

  Value row_;  // RUNE_DATA
  Words words_ = ofRunes;
  size_t needed_ = 0;
  std::array<Rune, places> chosen_;
  std::vector<RunePlace> places_;
  // Worked out by showMaterials during a refresh and read by compose.
  bool hasMaterials_ = false;
  RuneLineList bonuses_{*this, "baseAttrList"}, appended_{*this, "appendAttrList", "none"_text};
};

void runeComposeView2nd::init() {
  closeOn({"Button_cancel", "fixLayout"});
  onClick("btn_help", [this] {
    const Value& help = cfgStore().row(CfgType::RUNE_INTRODUCE, 2);
    showDescTips(widget("btn_help"), help["content"].toText());
  });
  onClick("autoPlayBtn", [this] { fillAll(); });
  onClick("Button_compose", [this] { compose(); });
  for (size_t place = 0; place < places; ++place) {
    // Places 0 to 2 go to the first row and 3 to 5 to the second, while names count from 1: place
    // 4 becomes slot5 in slots1.
    Node& slot = widget(place < places / 2 ? "slots0" : "slots1").add(cloneOf("slot"));
    slot.setName(fmt::format("slot{}", place + 1));
    places_.emplace_back(viewOn<View>(slot),
                         RunePlace::Widgets{.card = "equip", .empty = "equip_empty", .tap = "clickArea"},
                         own([this, place] { pick(place); }), own([this, place] { put(place, nullptr); }));
  }
  for (int stars = 0; stars < chances; ++stars) {
    Node& row = widgetBelow(widget(fmt::format("chance{}", stars + 1)), "stars");
    // The row for no stars gets one grey star, so that it is not blank. The row for three stars
    // gets three lit ones.
    for (int star = 0; star < std::max(stars, 1); ++star) row.add(cloneOf("star")).setGrey(stars == 0);
  }
}

void runeComposeView2nd::setData(const Value& row) {
  row_ = row;
  // Has to be set before choiceChanged below, since isFull and refresh depend on it. A table value
  // of 8 would become 6, a negative one 0.
  needed_ = size_t(std::clamp<int64_t>(row["needRunNum"].toInt(), 0, places));
  if (row["type"].toInt() == UNIVERSAL_RUNE) words_ = ofSpirits;
  showRuneKind(*this, "runeIcon", row["id"]);
  RuneLines lines;
  for (const auto& [key, value] : baseBonuses(row["basePro"]))
    lines.push_back(
        {RuneLine::base, cfgStore().row(CfgType::LORD_INFO, key)["name"].toText() + " " + bonusValue(value)});
  bonuses_.show(std::move(lines));
  setText("ctxt", words_.caption);
  for (const char* part : {"ctxt", "counts", "autoPlayBtn"}) widget(part).setVisible(needed_ > 0);
  choiceChanged();
}

Runes runeComposeView2nd::candidates() const {
  Runes runes = partsFor(row_);
  // Compared by id, not by pointer, so a rune already chosen is found even if the bag holds
  // another object for it. Without this one rune could take two places.
  std::erase_if(runes, [this](const Rune& rune) {
    return std::ranges::any_of(chosen_, [&](const Rune& one) { return one && one->id == rune->id; });
  });
  return runes;
}

/// "11:12:13"
std::string runeComposeView2nd::chosenIds() const {
  std::string ids;
  // Empty places are left out. The colon goes before an id when something already stands there, so
  // none leads or trails.
  for (const Rune& rune : chosen_)
    if (rune) ids += (ids.empty() ? "" : ":") + std::to_string(rune->id);
  return ids;
}

void runeComposeView2nd::choiceChanged() {
  shows([this] { refresh(); });
  // The old chances are wiped first, or they would stand beside the new choice until the answer
  // comes, and for good if places are still empty.
  showChances({});
  if (isFull())
    shows(build::RUNE_PROBABILITY(row_["id"], chosenIds()),
          [this](const Value& c) {
            // Tested again, because a place may have been emptied while the answer was on its way.
            if (isFull()) showChances(c["list"]);
          },
          {.fits = ownerless([](const Value&) { return true; }),  // the last one is about the last choice
           .later = true});
}

/// The runes and what they have, and the materials.
void runeComposeView2nd::refresh() {
  constexpr Color enough{121, 255, 44};
  for (Rune& rune : chosen_) {
    // A rune stays if it is still owned and not locked. The ownership test comes first, so
    // currentRune is asked just about runes that still exist.
    if (!rune || (isOwned(*rune) && !currentRune(rune)->lock.toBool())) continue;
    rune = nullptr;  // locked or gone meanwhile
    showChances({});
  }
  // Counts the chosen runes too, unlike candidates, so the number does not fall as places are
  // filled. It is red while it is below the number needed.
  const size_t owned = partsFor(row_).size();
  setText("numsTxt1", std::to_string(owned));
  widget("numsTxt1").setColor(owned < needed_ ? COLOR_RED : enough);
  setText("numsTxt2", fmt::format("/{}", needed_));
  RuneLines lines;
  for (size_t place = 0; place < places; ++place) {
    // Places beyond the needed number show the lock: with 4 needed these are slot5 and slot6.
    const bool isUsed = place < needed_;
    Node& slot = widget(fmt::format("slot{}", place + 1));
    places_[place].show(chosen_[place], isUsed && owned > 0);
    widgetBelow(slot, "jia").setVisible(isUsed);
    widgetBelow(widgetBelow(slot, "equip_empty"), "lock").setVisible(!isUsed);
    if (const Rune& rune = chosen_[place]) append(lines, appendedLines(runeStrength(*rune), rune->apt));
  }
  appended_.show(std::move(lines));
  showMaterials();
}

void runeComposeView2nd::showMaterials() {
  constexpr size_t most = 4;
  constexpr Color enough{97, 255, 6};
  const std::vector<Need> needs = needsOf(row_["needItem"]);
  // Starts as true and turns false at the first material that falls short, so a rune that needs no
  // materials passes. With 5 owned of 8 needed the count is red and compose will refuse.
  hasMaterials_ = true;
  for (size_t i = 0; i < most; ++i) {
    Node& cell = widget(fmt::format("cailiaoItem{}", i + 1));
    cell.setVisible(i < needs.size());
    if (i >= needs.size()) continue;
    const Need& need = needs[i];
    const int64_t owned = ownedMaterial(need.id);
    widgetBelow<Image>(cell, "cailiaoIcon").setPicture(itemIcon(need.id));
    auto& count = widgetBelow<Text>(cell, "cailiaoNums1");
    count.setText(me::formatThousands(owned));
    count.setColor(owned < need.count ? COLOR_RED : enough);
    widgetBelow<Text>(cell, "cailiaoNums2").setText("/" + me::formatThousands(need.count));
    widgetBelow(cell, "tap").onClick([id = need.id] { openWaysToGet(id); });
    hasMaterials_ = hasMaterials_ && owned >= need.count;
  }
}

void runeComposeView2nd::showChances(const Value& list) {
  // All rows are reset first, so an empty list clears the chances, and a star count missing from
  // the answer keeps its dash.
  for (int stars = 0; stars < chances; ++stars) setText(fmt::format("probabilityTxt{}", stars + 1), "-");
  // An entry without a star reads as -1 and is skipped, like one beyond the last row. Star 2 with
  // a per of 12.5 writes "12.50%" into probabilityTxt3.
  for (const Value& chance : list.items())
    if (const int64_t stars = chance["star"].toInt(-1); stars >= 0 && stars < chances)
      setText(fmt::format("probabilityTxt{}", stars + 1), fmt::format("{:.2f}%", chance["per"].toNumber()));
}

// ---------------------------------------------------------------- what the player does

void runeComposeView2nd::pick(size_t place) {
  // A tap on a locked place does nothing, so chosen_ stays empty beyond needed_.
  if (place >= needed_) return;
  Runes runes = candidates();
  if (runes.empty()) return showTip(words_.nothingLeft);
  // Locked runes are not to be taken here, as refresh would throw them out again.
  chooseRune(std::move(runes), own([this, place](const Rune& rune) { put(place, rune); }),
             {.takesLocked = false});
}

// A null rune empties the place.
void runeComposeView2nd::put(size_t place, const Rune& rune) {
  chosen_[place] = rune;
  choiceChanged();
}

void runeComposeView2nd::fillAll() {
  const auto tell = [](TextId text) { showTip(formatText(text, "runesInSentence"_text)); };
  if (needed_ == 0) return tell("takesNone"_text);
  // Must be read before fillPlaces, which changes the places. If all were taken already, the
  // choice is the same and the chances need not be asked for again.
  const bool wasFull = isFull();
  const Filling filling = fillPlaces(chosen(), candidates());
  if (filling == Filling::nothingFits) return tell("noMoreThatFit"_text);
  if (filling == Filling::allLocked) return tell("allThatFitAreLocked"_text);
  // Unlike the two cases above this one goes on: the runes that did fit stay in their places and
  // the window is redrawn.
  if (filling == Filling::tooFew) tell("dontHaveEnoughThatFit"_text);
  if (!wasFull) choiceChanged();
}

void runeComposeView2nd::compose() {
  if (!isFull()) return showTip(words_.tooFew);
  if (!hasMaterials_) return showTip("tooFewMaterials"_text);
  request(build::RUNE_COMPOUND(row_["id"], chosenIds()), own([this](const Value& c) { finish(c); }));
}

void runeComposeView2nd::finish(const Value& c) {
  showSingleCard(c);
  // The chosen runes went into the new one. They are dropped before choiceChanged, which would
  // otherwise find the places full and ask for chances with runes that are spent.
  chosen_ = {};
  choiceChanged();
  tellReturned("whatWasLeftOver"_text, c["items"]);
}

}  // namespace

void openRuneComposing(const Value& row) {
  winMgr::openOnce<runeComposeView2nd>([&](runeComposeView2nd& window) { window.setData(row); });
}
