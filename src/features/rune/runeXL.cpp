/*
 * Rerolls the bonuses of a rune, once or in a batch, and lets the player take one of the results.
 * The server's state comes in through showState: prices, permitted locks, wishes and results still
 * open. refine checks the means and the wishes, send passes wishes and locks along, and the answer
 * fills the list of results. Steps that would lose open results go through givingUpResults. The
 * wishes are picked in a second window, which returns them when it closes.
 */
#include <fmt/format.h>

#include <set>

#include "common/MessageBox.h"
#include "common/Shown.h"
#include "common/blocks/TableList.h"
#include "common/blocks/descTips.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/runeBonuses.h"
#include "rune/windows.h"

namespace {

// {4, 7, 12} becomes "4:7:12", the form in which send passes wishes and locks.
std::string joined(const auto& numbers) { return fmt::format("{}", fmt::join(numbers, ":")); }

// Used by both windows. In the window for wishes the locked look marks a chosen bonus; in the
// other, `free_` also colours sufficient stock and wishes that came true.
constexpr Color free_{103, 255, 2}, locked{174, 174, 174};

// ---------------------------------------------------------------- wishes

/// Up to three bonuses that refining should bring.
class runeXLExpectAttr final : public View {
 public:
  using View::View;
  void setData(const Rune& rune, const std::vector<int64_t>& wishes,
               Callback<void(const std::vector<int64_t>&)> chosen);

 private:
  void init() override { explain(*this, "Image_tips", "refiningStopsAtWish"_text); }
  void toggle(int64_t id);

  // setWishes in the other window has the same limit of its own, with one text widget for each
  // wish.
  static constexpr size_t most_ = 3;
  std::set<int64_t> chosen_;
  GridList<Value> bonuses_{*this,
                           "ListView_1",
                           "srcAttrNode",
                           [this](Row& row, const Value& bonus) {
                             const bool isChosen = chosen_.contains(bonus["id"].toInt());
                             row.setText("attrName", bonus["name"].toText());
                             row.widget("attrName").setColor(isChosen ? locked : free_);
                             row.widget("lockIco").setVisible(isChosen);
                             row.node().setOpacity(isChosen || chosen_.size() < most_ ? 255 : 130);
                           },
                           {.tap = [this](Row&, const Value& bonus) { toggle(bonus["id"].toInt()); }}};
};

void runeXLExpectAttr::setData(const Rune& rune, const std::vector<int64_t>& wishes,
                               Callback<void(const std::vector<int64_t>&)> chosen) {
  std::vector<Value> bonuses;
  // Offers the bonuses from the pool of the rune's type, in the order of "sortid".
  for (const Value& row : cfgStore()[CfgType::RUNE_PROPERTY].items())
    if (row["poolid"].toInt() == runeType(*rune)) bonuses.push_back(row);
  std::ranges::stable_sort(bonuses, {}, [](const Value& row) { return row["sortid"].toInt(); });
  // Must come before setRecords, as the rows read `chosen_` when they are drawn. A wish that isn't
  // in the pool is dropped here.
  for (const Value& bonus : bonuses)
    if (std::ranges::count(wishes, bonus["id"].toInt())) chosen_.insert(bonus["id"].toInt());
  bonuses_.setRecords(std::move(bonuses));
  // There is no way to cancel: either way of closing hands over the present choice. The ids are
  // gathered from the records and so come in display order, not in that of the set.
  for (const char* name : {"close", "fixLayout"})
    onClick(name, [this, chosen] {
      std::vector<int64_t> ids;
      for (const Value& bonus : bonuses_.records())
        if (const int64_t id = bonus["id"].toInt(); chosen_.contains(id)) ids.push_back(id);
      close();
      chosen(ids);
    });
}

void runeXLExpectAttr::toggle(int64_t id) {
  // erase returns 0 if the bonus wasn't chosen; only then is it a new wish that has to fit under
  // the limit.
  if (!chosen_.erase(id)) {
    if (chosen_.size() >= most_) return showTip("atMostThreeWishes"_text);
    chosen_.insert(id);
  }
  // All rows are redrawn, since reaching or leaving the limit dims or brightens the ones not
  // chosen.
  bonuses_.reload();
}

// ---------------------------------------------------------------- refining

/// The bonuses of a rune are rolled anew. Its owner locks some, wishes for others, and takes one of the
/// results or none.
class runeXL final : public View {
 public:
  using View::View;
  void setRune(const Rune& rune);

 private:
  void init() override;
  void showState(const Value& c);
  void showBonuses();
  void showCost();
  void showResults(const Value& results);
  void fillResult(Row& cell, const Value& bonuses);
  void setWishes(const std::vector<int64_t>& wishes);
  void openWishes();
  void toggle(int64_t place);
  /// Asks before results that nobody has taken are lost.
  void givingUpResults(TextId question, Callback<void()> then);
  void refine(bool batch);
  void send(bool batch);
  void tellOfBatch(const Value& c);
  bool hasResults() const { return !results_.records().empty(); }
  /// One stays free: else nothing would change.
  int64_t mostLocks() const { return std::min(allowedLocks_, std::ssize(rune_->apt.items()) - 1); }

  Rune rune_;
  // Starting values; showState overwrites them with the server's prices.
  std::map<int64_t, int64_t> prices_ = {
      {1, 50}, {2, 100}, {3, 200}, {4, 500}};  // paid gems, by number of locks
  // mostLocks caps the permitted number by the rune itself: with 3 permitted and 3 bonuses it is
  // min(3, 2) = 2.
  int64_t allowedLocks_ = 3, stones_ = 1;
  std::set<int64_t> locked_;  // places from 1
  std::vector<int64_t> wishes_;
  TableList<Value> results_{*this, "ListView", "xlResultNode",
                            [this](Row& cell, const Value& bonuses) { fillResult(cell, bonuses); }};
};

void runeXL::init() {
  for (const char* name : {"close", "fixLayout"})
    onClick(name, [this] { givingUpResults("askGiveUpAllResults"_text, own([this] { close(); })); });
  onClick("btn_xl", [this] { refine(false); });
  onClick("btn_xl_more", [this] { refine(true); });
  onClick("expectNode", [this] { openWishes(); });
  onClick("xlAdd", [] { openWaysToGet(REFINING_STONE); });
  onClick("ybAdd", openRecharge);
  explain(*this, "ButtonTips", "lockedBonusStays"_text);
  onClick("descBtn", [this] {
    // Put together at the click, so the text names the limit that holds now.
    setText("descTxt", formatText("rulesOfRefining"_text, mostLocks()));
    widget("descNode").setVisible(true);
  });
  const auto hideRules = [this] { widget("descNode").setVisible(false); };
  onClick("descNode", hideRules).onTouchOutside(own(hideRules));
  me::highlightNode(widget("arrow"));
}

void runeXL::setRune(const Rune& rune) {
  rune_ = rune;
  shows(build::MSG_RUNE_XL_EXPECT_RESULT(rune->id), [this](const Value& c) { showState(c); });
  shows([this] {
    // Taking a result changes the bonuses, so the current record is fetched before they are drawn.
    rune_ = currentRune(rune_);
    showBonuses();
  });
}

// Prices, limit and results are taken from every answer, but wishes and locks only from the first;
// a refill would otherwise undo what the player has toggled since.
void runeXL::showState(const Value& c) {
  for (const Value& price : c["list"].items()) prices_[price["nm"].toInt()] = price["nd"].toInt();
  // There is one price row for each number of locks, so rows for 1, 2 and 3 locks mean that three
  // are permitted.
  allowedLocks_ = int64_t(c["list"].size());
  stones_ = c["need"].toInt(1);
  if (!Shown::isRefilling()) {  // from then on the player decides
    std::vector<int64_t> wishes;
    for (const Value& id : c["want"].items()) wishes.push_back(id.toInt());
    for (const Value& place : c["locapt"].items()) locked_.insert(place.toInt());
    setWishes(wishes);
  }
  showBonuses();
  // Comes last because fillResult colours its lines by `locked_` and `wishes_`.
  showResults(c["rst"]);
}

void runeXL::showBonuses() {
  Node& rows = widget("Image_27");
  rows.removeChildren();
  int64_t place = 0;
  for (const RuneLine& line : appendedLines(runeStrength(*rune_), rune_->apt)) {
    View& row = viewOn<View>(rows.add(cloneOf("srcAttrNode")));
    // The tag counts from 0, `locked_` from 1: the first row gets tag 0, and the increment in the
    // next statement makes it place 1 for the lock and its handler.
    row.node().tag = place;
    const bool isLocked = locked_.contains(++place), isFull = int64_t(locked_.size()) >= mostLocks();
    row.setText("attrName", line.text);
    row.widget("attrName").setColor(isLocked ? locked : free_);
    row.widget("lockIco").setVisible(isLocked);
    // The other picture shows that this bonus can't be locked until another one is released.
    row.widget<Button>("lockBtn").setPictures(!isLocked && isFull ? "runeXL10.png" : "runeXL9.png");
    row.onClick("lockBtn", own([this, place] { toggle(place); }));
  }
  showCost();
}

void runeXL::toggle(int64_t place) {
  // Releasing a lock is possible even at the limit; only a further one is refused, and before the
  // question about open results.
  if (!locked_.contains(place) && int64_t(locked_.size()) >= mostLocks())
    return showTip("noMoreBonusesToLock"_text);
  givingUpResults("askGiveUpResults"_text, own([this, place] {
                    // Reached once no results are open, so no result on display was coloured by
                    // the old locks.
                    if (!locked_.erase(place)) locked_.insert(place);
                    showBonuses();
                  }));
}

void runeXL::showCost() {
  // Gems are due for locks alone: none cost nothing, two cost 100 by the starting values.
  const int64_t gems = locked_.empty() ? 0 : prices_[int64_t(locked_.size())];
  const int64_t stones = ownedMaterial(REFINING_STONE);
  // Owning exactly the price is enough; only less is shown in red.
  const auto show = [this](const char* have, int64_t owned, const char* need, int64_t price) {
    setText(have, me::formatThousands(owned));
    widget(have).setColor(owned < price ? COLOR_RED : free_);
    setText(need, "/" + me::formatThousands(price));
  };
  show("haveYb", user().paygem, "needYb", gems);
  show("haveXLStone", stones, "needXLStone", stones_);
  widget("ybAdd").setVisible(gems > user().paygem);
  widget("xlAdd").setVisible(stones < stones_);
}

void runeXL::setWishes(const std::vector<int64_t>& wishes) {
  constexpr size_t most = 3;
  wishes_ = wishes;
  for (size_t i = 0; i < most; ++i) {
    // Places without a wish read from an empty Value, which clears the text of an earlier wish.
    // Binding it to the reference keeps the temporary alive for the line below.
    const Value& row = i < wishes.size() ? cfgStore().row(CfgType::RUNE_PROPERTY, wishes[i]) : Value();
    setText(fmt::format("expectTxt{}", i + 1), row["name"].toText());
  }
  widget("noWish").setVisible(wishes.empty());
}

void runeXL::openWishes() {
  winMgr::openOnce<runeXLExpectAttr>([this](runeXLExpectAttr& window) {
    window.setData(rune_, wishes_, own([this](const std::vector<int64_t>& wishes) { setWishes(wishes); }));
  });
}

// The stock is checked against the price of a single round, for a batch too. Stones come first,
// then gems, then the question about missing wishes, where declining leads to the window for
// wishes.
void runeXL::refine(bool batch) {
  if (ownedMaterial(REFINING_STONE) < stones_) return showTip("tooFewRefiningStones"_text);
  if (!locked_.empty() && prices_[int64_t(locked_.size())] > user().paygem) return askGoRecharge(1);
  if (!wishes_.empty()) return send(batch);
  me::showConfirm(batch ? "askRefineTenWithoutWishes"_text : "askRefineWithoutWishes"_text,
                  own([this, batch](bool ok) { ok ? send(batch) : openWishes(); }));
}

void runeXL::send(bool batch) {
  // Without wishes or locks an empty Value is sent, not an empty string. Wishes go out as ids,
  // locks as places from 1.
  const Value wanted = wishes_.empty() ? Value() : Value(joined(wishes_)),
              kept = locked_.empty() ? Value() : Value(joined(locked_));
  request(build::MSG_RUNE_XL(rune_->id, batch ? 1 : 0, wanted, kept), own([this](const Value& c) {
            showResults(c["rst"]);
            tellOfBatch(c);
          }));
}

void runeXL::tellOfBatch(const Value& c) {
  // The answer's "type" is the index into this list, so the order is fixed by the protocol.
  constexpr std::array<TextId, 4> texts = {"refinedSoOften"_text, "refiningRanOut"_text, "refiningEnded"_text,
                                           "wishCameTrue"_text};
  constexpr int64_t wishCameTrue = 3;
  const int64_t type = c["type"].toInt(), times = c["times"].toInt();
  // Single rounds pass silently, as does a type that has no text.
  if (!c["batch"].toBool() || type < 0 || type >= int64_t(texts.size())) return;
  const std::string gems = c["paygem"].toInt() > 0
                               ? formatText("andPaidGems"_text, me::formatThousands(c["paygem"].toNumber()))
                               : "";
  // The stones are worked out here: 7 rounds at 2 stones make 14. The gems come from the answer.
  me::showConfirm(formatText(texts[size_t(type)], times, stones_ * times, gems), {}, MessageBox::OK_ONLY);
  const bool isAtEnd = type == wishCameTrue;
  // After a wish came true the list glides to its last result; otherwise it jumps to the first.
  after(0.5, [this, isAtEnd] { results_.table().scrollToPercent(isAtEnd ? 100 : 0, isAtEnd ? 0.3 : 0); });
}

// An empty list clears the window, and from then on givingUpResults no longer asks.
void runeXL::showResults(const Value& results) {
  constexpr size_t fit = 3;
  std::vector<Value> all = results.toVector();
  widget("arrow").setVisible(all.size() > fit);
  widget("noResults").setVisible(all.empty());
  results_.setRecords(std::move(all), 0);
}

void runeXL::fillResult(Row& cell, const Value& bonuses) {
  constexpr Color gold{232, 188, 70};
  constexpr size_t most = 7;
  const RuneLines lines = appendedLines(runeStrength(*rune_), bonuses);
  // A cell has seven places for text; those past the last line are hidden.
  for (size_t i = 0; i < most; ++i) {
    Node& place = cell.widget(fmt::format("attr{}", i + 1));
    place.setVisible(i < lines.size());
    if (i >= lines.size()) continue;
    auto& text = cell.widgetBelow<Text>(place, "txt");
    text.setText(lines[i].text);
    // A lock outranks a wish. Index 2 here is place 3 in `locked_`.
    text.setColor(locked_.contains(int64_t(i) + 1)               ? locked
                  : std::ranges::count(wishes_, lines[i].id) > 0 ? free_
                                                                 : gold);
  }
  // The server counts the results from 1. The same message with -1 turns all of them down, as in
  // givingUpResults.
  cell.onClick("replaceBtn", own([this, index = cell.index + 1] {
                 confirmThenSend("askReplaceBonuses"_text, build::MSG_RUNE_XL_EXPECT(rune_->id, index), "",
                                 own([this](const Value&) { showResults({}); }));
               }));
}

// Without open results `then` runs at once. Otherwise it runs only if the player agrees, after the
// server has been told and the list cleared; it doesn't wait for an answer. If he declines,
// everything stays as it was.
void runeXL::givingUpResults(TextId question, Callback<void()> then) {
  if (!hasResults()) return then();
  confirmThen(question, own([this, then] {
                constexpr int64_t none = -1;
                sendCommand(build::MSG_RUNE_XL_EXPECT(rune_->id, none));
                showResults({});
                then();
              }));
}

}  // namespace

void openRuneRefining(const Rune& rune) {
  winMgr::openOnce<runeXL>([&](runeXL& window) { window.setRune(rune); });
}
