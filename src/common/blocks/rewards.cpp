/*
 * Shows what was received in three ways: a pop-up of item cells that is tapped through, icons that
 * rise and fade, and cards of runes turned up one by one. The pop-up is one layer on the scene: a
 * further call finds it there and queues its batches behind those that wait. A card draw, by
 * contrast, first ends the one before it and then starts afresh. answerWithRewards ties three of
 * these to the requests of the client.
 */
#include "common/blocks/rewards.h"

#include <algorithm>
#include <deque>

#include "common/Client.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/gems.h"
#include "common/blocks/runeIconCell.h"
#include "common/effects/flyAway.h"
#include "common/me.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/Ask.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/runes.h"
#include "model/text.h"
#include "rules/icons.h"

// ---------------------------------------------------------------- the pop-up

namespace {

// Works through a queue of screenfuls. push only adds to it; showNext takes the front batch off
// and draws it. Whoever opens the layer therefore calls push and then showNext once, while later
// lists are only pushed and wait for a tap.
class rewardPopupLayer final : public View {
 public:
  using View::View;
  using Shown = Callback<void(Node&, int)>;

  void push(const Value& rewards, Callback<void()> done, Shown shown, std::optional<Vec2> from);
  void showNext();

 private:
  // One screenful. It carries the callback and the starting point of its own list, since lists of
  // several calls share the queue.
  struct Batch {
    std::vector<Value> rewards;
    Shown shown;
    std::optional<Vec2> from;
  };
  void init() override {
    node().onClick(own([this] { showNext(); }));
  }
  std::unique_ptr<Node> makeItem(const Value& reward);

  static constexpr int columns_ = 7;
  std::deque<Batch> batches_;
  // One entry for each push. They are called together after the last batch of all lists, not when
  // their own list is through.
  std::vector<Callback<void()>> done_;
};

/// Where they stand: up to seven in a row, from just above the middle of the screen downwards.
Vec2 placeOf(int index, int columns, Size screen, Size item) {
  // The gap is 70 at most and shrinks on a narrow screen. With a width of 1000 and seven items of
  // 100 it is (1000 - 700) / 8 = 37.5, `left` is 18.75, and the first two centres lie at 87.5 and
  // 225.
  const double gap = std::min(70.0, (screen.width - item.width * columns) / (columns + 1));
  const double left = (screen.width - columns * (item.width + gap)) / 2;
  return {left + gap / 2 + item.width / 2 + (item.width + gap) * (index % columns),
          screen.height / 2 + item.height - 50 - (item.height + 110) * (index / columns)};
}

void rewardPopupLayer::push(const Value& rewards, Callback<void()> done, Shown shown,
                            std::optional<Vec2> from) {
  const Size screen = me::screenSize(), item = cloneOf("rewardItem")->size();
  // The first row is taken in any case; another is added while it would lie wholly on the screen.
  // With a height of 720 and items 100 high, the rows have their centres at 410, 200 and -10, so
  // two rows or 14 items fit, and 20 rewards make batches of 14 and 6.
  size_t fit = columns_;
  while (placeOf(int(fit), columns_, screen, item).y > item.height / 2) fit += columns_;
  const auto all = rewards.items();
  for (size_t at = 0; at < all.size(); at += fit) {
    const auto part = all.subspan(at, std::min(fit, all.size() - at));
    batches_.push_back({{part.begin(), part.end()}, shown, from});
  }
  done_.push_back(std::move(done));
}

void rewardPopupLayer::showNext() {
  if (batches_.empty()) {
    close();
    for (const Callback<void()>& done : done_) done();
    return;
  }
  const Batch batch = std::move(batches_.front());
  batches_.pop_front();
  Node& place = widget("items");
  place.removeChildren();
  // A batch of fewer than seven is centred by its own count: three items of 100 on a width of 1000
  // stand at 330, 500 and 670.
  const int columns = std::min(columns_, int(batch.rewards.size()));
  for (int i = 0; i < int(batch.rewards.size()); i++) {
    // Order 2 keeps the item in front of its glow, which is added after it at 1.
    Node& item = place.add(makeItem(batch.rewards[size_t(i)]), 2);
    const Vec2 at = placeOf(i, columns, me::screenSize(), item.size());
    // `from` is a point of the screen and has to be converted to the coordinates of `items`; `at`
    // is used there as it is.
    item.setPosition(batch.from ? place.fromScreen(*batch.from) : at);
    if (batch.from) item.run(Action::sequence({Action::delay(0.3), Action::moveTo(0.5, at, Ease::out)}));
    // Fades in during the flight and calls `shown` at the end, after 0.8 seconds. The index counts
    // within the batch, so it begins at 0 again on the next screenful.
    item.setOpacity(0);
    item.run(Action::sequence({Action::delay(0.3), Action::fadeTo(0.5, 255),
                               Action::call([shown = batch.shown, &item, i] { shown(item, i); })}));
    auto& glow = place.add(std::make_unique<AnimNode>("item_ani"), 1);
    glow.setPosition(at + Vec2{0, 12});
    glow.play("idle");
  }
}

// A rune is filled in like any item first; then its picture, frame and name are replaced by those
// of its RUNE_DATA row, which `defId` names.
std::unique_ptr<Node> rewardPopupLayer::makeItem(const Value& reward) {
  auto item = cloneOf("rewardItem");
  auto& cell = viewOn<ItemCell>(*item, ItemCell::Widgets{.name = "Text_name"});
  cell.setItem(reward["defId"].toInt(), reward["itemNum"].toInt(1));
  if (reward["is_rune"].toBool()) {
    const Value& rune = cfgStore().row(CfgType::RUNE_DATA, reward["defId"]);
    cell.widget<Image>("Goods_Icon").setPicture(relicCardIcon(rune["icon"]));
    cell.widget<Image>("Image_quality").setPicture(qualityFrame(rune["level"].toInt()));
    cell.setText("Text_name", rune["name"].toText());
  }
  // Shortened last, so that the limit holds for a rune's name as well.
  auto& name = cell.widget<Text>("Text_name");
  name.setText(cutTextWidth(name.text(), 20));
  return item;
}

// The scene itself is the record of whether a pop-up is open; null means that the caller has to
// make one.
rewardPopupLayer* openPopup() {
  const auto open = viewsIn<rewardPopupLayer>(engine().scene());
  return open.empty() ? nullptr : open.front();
}

}  // namespace

void showRewardPopup(const Value& rewards, Owned<void()> done, Owned<void(Node&, int)> shown,
                     std::optional<Vec2> from) {
  // An empty list returns at once, with neither a pop-up nor a call of `done`.
  if (rewards.size() == 0) return;
  if (auto* open = openPopup()) return open->push(rewards, std::move(done), std::move(shown), from);
  auto layer = makeView<rewardPopupLayer>();
  rewardPopupLayer& opened = *layer;
  engine().scene().add(layer.release(), me::Z_EFFECT);
  // push has to come first: showNext closes a layer whose queue is empty.
  opened.push(rewards, std::move(done), std::move(shown), from);
  opened.showNext();
}

void showNextRewards() {
  if (auto* open = openPopup()) open->showNext();
}

// ---------------------------------------------------------------- flying icons

void flyRewardIcons(const Value& pairs) {
  constexpr double apart = 0.3, seconds = 0.8, height = 90;
  const Size screen = me::screenSize();
  double wait = 0;
  // Serves only as a source of templates and is never put on the scene itself.
  auto layout = makeView<View>("eaaa.csb");
  for (const Value& pair : pairs.items()) {
    auto reward = layout->cloneOf("rewards_bg");
    auto& cell = viewOn<ItemCell>(
        *reward, ItemCell::Widgets{.icon = "rewards_icon", .frame = "", .count = "rewards_num"});
    cell.setItem(pair[0].toInt(), pair[1].toInt());
    cell.setText("rewards_num", "×" + me::formatShortNumber(pair[1].toNumber()));
    const Action way =
        Action::parallel({Action::moveBy(seconds, {0, height}), Action::fadeTo(seconds, 0, Ease::in)});
    flyAway(engine().scene(), std::move(reward), {screen.width / 2, screen.height / 2},
            {way, wait, me::Z_EFFECT});
    wait += apart;
  }
}

// ---------------------------------------------------------------- cards

namespace {

std::shared_ptr<const runeData> drawn(const Value& entry) {
  return std::make_shared<runeData>(runeData{entry});
}

/// One card after the other, with the light and the sparks of drawing it.
class cardDrawLayer final : public View {
 public:
  using View::View;
  void play(const Value& runes, Callback<void()> done);
  void end();

 private:
  void init() override;
  void turnUp();

  Value runes_;
  // Index of the entry that the next tap turns up; it equals the size once all have been shown.
  size_t next_ = 0;
  Callback<void()> done_;
  runeIconCell& card_ = viewOn<runeIconCell>(widget("card"));
};

void cardDrawLayer::init() {
  node().onClick(own([this] { turnUp(); }));
  onClick("btn_skip", [this] { end(); });
}

void cardDrawLayer::play(const Value& runes, Callback<void()> done) {
  runes_ = runes;
  done_ = std::move(done);
  turnUp();
}

// Shows the entry at `next_` and moves on. With three runes, play shows the first, two taps show
// the others and a third tap ends the layer.
void cardDrawLayer::turnUp() {
  constexpr double hidden = 0.25, fade = 0.3;
  if (next_ == runes_.size()) return end();
  card_.setDrawn(drawn(runes_[next_++]));
  // Clicks are locked for the 0.55 seconds until the card is fully visible, so that a quick double
  // tap does not pass over one.
  node().lockClicks(hidden + fade);
  Node& card = card_.node();
  card.setOpacity(0);
  card.stopActions();
  card.run(Action::sequence({Action::delay(hidden), Action::fadeTo(fade, 255)}));
  widget<AnimNode>("front").play();
}

// The last tap, the skip button and a newer draw all end here, so `done_` is called whichever way
// the cards are left.
void cardDrawLayer::end() {
  close();
  done_();
}

}  // namespace

void playCardDrawAnim(const Value& runes, Owned<void()> done) {
  constexpr int64_t aboveWindows = 1000;
  // Comes before the check for an empty list, so even an empty draw ends an open one, and the
  // older `done` is called before the new one.
  for (cardDrawLayer* open : viewsIn<cardDrawLayer>(engine().scene())) open->end();
  if (runes.size() == 0) return done();
  auto layer = makeView<cardDrawLayer>();
  layer->node().setName("rootLayer");
  cardDrawLayer& shown = *layer;
  engine().scene().add(layer.release(), aboveWindows);
  shown.play(runes, std::move(done));
}

void showSingleCard(const Value& rune) {
  auto layer = makeView<View>("cardShow");
  layer->node().setName("cardShow");
  Node& card = layer->widget("card");
  Node& shown = engine().scene().add(layer.release(), me::Z_GUIDE);
  viewOn<runeIconCell>(card).setData(drawn(rune));
  card.setOpacity(0);
  // Shared by the end of the fade, after 2.2 seconds, and by a tap. The weak reference lets it do
  // nothing once the window is gone.
  auto close = [window = Weak<Node>(shown)] {
    if (window) window->remove();
  };
  card.run(Action::sequence(
      {Action::delay(0.25), Action::fadeTo(1.7, 255), Action::fadeTo(0.25, 0), Action::call(close)}));
  shown.onClick(close);
}

// ---------------------------------------------------------------- who asks for them

void answerWithRewards(Client& client) {
  // A lambda is needed where a function has optional parameters, since default arguments do not
  // apply when it is passed by name.
  client.answer(Ask::showRewardPopup, [](const Value& rewards) { showRewardPopup(rewards); });
  client.answer(Ask::flyRewardIcons, flyRewardIcons);
  client.answer(Ask::playCardDrawAnim, [](const Value& runes) { playCardDrawAnim(runes); });
  client.answer(Ask::askGoRecharge, askGoRecharge);
}
