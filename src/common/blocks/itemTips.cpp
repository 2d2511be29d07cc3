/*
 * Opens the window that tells about an item, chosen by the item's row. A card of soldiers is first
 * offered to the troops' own window; otherwise a `showtype` of 0 opens itemDetailTip and other
 * values open itemContentsTip. showUseItemChooser() puts itemDetailTip on a different scene, so
 * the widgets that setItem() fills must exist in both scenes. The choice made there is not
 * returned but posted as an event.
 */
#include "common/blocks/itemTips.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/blocks/RewardRow.h"
#include "common/me.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Text.h"
#include "model/Ask.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "rules/icons.h"
#include "tables/goods.h"

namespace {

const Value& rowOf(int64_t itemId) { return cfgStore().row(CfgType::ETC, itemId); }

/// Descriptions hold more than one text; the first is for the player.
std::string description(const Value& row) {
  const std::string all = row["describe"].toText();
  // Without a '|' find() gives npos and the whole text is kept; "a|b" gives "a".
  return all.substr(0, all.find('|'));
}

/// An item and what it is good for.
class itemDetailTip final : public View {
 public:
  using View::View;
  void setItem(int64_t itemId, std::optional<int64_t> count);

 private:
  void setRune(const Value& effect);
};

// Meant to be called once for each tip, since the description is added to the list as a new text
// and an earlier one would stay.
void itemDetailTip::setItem(int64_t itemId, std::optional<int64_t> count) {
  const Value& row = rowOf(itemId);
  setText("prop_name", row["name"].toText());
  constexpr double width = 300;
  auto& text =
      widget<ListView>("list").make<Text>(description(row), TextStyle{.size = 20, .wrapWidth = width});
  text.setColor(COLOR_BEIGE);
  text.setArea({width, text.size().height});

  const bool isRune = row["useType"].toInt() == USE_RUNE;
  widget("rune_panel").setVisible(isRune);
  widget("def_panel").setVisible(!isRune);
  // Runes have a panel of their own, so picture, frame and count of the ordinary panel are left
  // alone, and `count` has no effect.
  if (isRune) return setRune(row["useEffect"]);
  widget<Image>("promotion_quilty").setPicture(getItemQualityFrame(itemId));
  widget<Image>("promotion_icon").setPicture(itemIcon(itemId));
  // No count hides the number, while a count of 0 is shown as "x0".
  widget("prop_num").setVisible(count.has_value());
  setText("prop_num", "x" + me::formatThousands(count.value_or(0)));
}

/// `effect`: a rune, and perhaps its stars, "1001:3".
void itemDetailTip::setRune(const Value& effect) {
  // "1001:3" is read as one pair, so parts[0][0] is 1001, the rune's row, and parts[0][1] is 3,
  // its stars.
  const Value parts = parsePairs(effect.toText());
  const Value& rune = cfgStore().row(CfgType::RUNE_DATA, parts[0][0]);
  // The level is part of the picture names: level 2 takes levelbox2.png for the box and
  // levelbox2_c2.png for the type.
  const std::string level = rune["level"].toText("1");
  widget<Image>("icon").setPicture(relicCardIcon(rune["icon"]));
  widget<Image>("box").setPicture(fmt::format("levelbox{}.png", level));
  widget<Image>("typeBox").setPicture(fmt::format("levelbox{}_c2.png", level));
  widget<Image>("typeIco").setPicture(fmt::format("rune_type_{}.png", rune["type"].toText()));
  setText("nameTxt", rune["name"].toText());
  constexpr int64_t mostStars = 10;
  // Adds one copy of "star" for each, ten at the most: 3 gives three, 12 gives ten, 0 gives none.
  for (int64_t stars = std::min(mostStars, parts[0][1].toInt()); stars > 0; stars--)
    widget("starNode").add(cloneOf("star"));
}

/// A chest and what is in it.
class itemContentsTip final : public View {
 public:
  using View::View;
  void setItem(int64_t itemId);

 private:
  void explain(const TouchEvent& touch, int64_t itemId);
};

void itemContentsTip::setItem(int64_t itemId) {
  const Value& row = rowOf(itemId);
  // -1 and -2 are marks and not amounts. Any other value is the number to choose and goes into the
  // text, so 3 asks the player to choose three.
  const int64_t kind = row["showtype"].toInt();  // all of it, one by chance, or so many to choose
  closeOn({"Button_5", "Panel_7"});
  setText("nameTxt", row["name"].toText());
  setText("descTxt", formatText(kind == -1   ? "receiveAll"_text
                                : kind == -2 ? "receiveOneByChance"_text
                                             : "chooseSome"_text,
                                kind));
  // Changes what a cell does when touched: its own click is removed, and holding it shows the
  // bubble instead. The touch isn't swallowed, so the list beneath can still be scrolled.
  auto held = [this](ItemCell& cell, int64_t content) {
    Node& button = cell.widget("Button_bg");
    button.setSwallows(false);
    button.onClick(nullptr);
    button.onTouch(own([this, content](const TouchEvent& touch) { explain(touch, content); }));
  };
  RewardRow(*this, "list", {.scale = 0.8, .perRow = 4, .pitch = {150, 140}, .each = held})
      .show(boxContents(row));
}

void itemContentsTip::explain(const TouchEvent& touch, int64_t itemId) {
  Node& bubble = widget("descNode");
  // Moving neither hides the bubble nor takes it along. It appears when the touch begins and goes
  // with any phase other than these two.
  if (touch.phase == TouchPhase::moved) return;
  bubble.setVisible(touch.phase == TouchPhase::began);
  setText("descTxt_1", description(rowOf(itemId)));
  // Beside the finger, and never beyond the edge of the screen.
  const Node& frame = *bubble.parent();
  const Size size = bubble.size(), screen = me::screenSize();
  // The lower left corner of the bubble, in screen coordinates. For a width of 200, a touch at x =
  // 500 gives 270, and one at x = 100 would give -130 and is held at 0. The bubble must be no
  // larger than the screen, or the limits of clamp() would be the wrong way round.
  const Vec2 corner{std::clamp(touch.at.x - size.width - 30, 0.0, screen.width - size.width),
                    std::clamp(touch.at.y + 30, 0.0, screen.height - size.height)};
  // Half the size leads from the corner to the middle, and fromScreen() turns that into the
  // coordinates of the bubble's parent.
  bubble.setPosition(frame.fromScreen(corner + Vec2{size.width / 2, size.height / 2}));
}

template <class T>
void show(Made<T> tip) {
  me::showPopup(std::move(tip)).node().setZ(me::Z_TOPMOST);
}

/// Whether the troops' own window tells about the soldiers of a card.
bool showSoldiers(const Value& row) {
  const Value card = parsePairs(row["useEffect"].toText());
  return client().ask(Ask::soldierInfoLayer, card[0][0].toInt(), card[0][1].toInt(), "soldiers"_text);
}

}  // namespace

void showItemTip(int64_t itemId, std::optional<int64_t> count) {
  const Value& row = rowOf(itemId);
  // If the troops' window doesn't take the card, the item gets an ordinary tip like others.
  if (row["useType"].toInt() == USE_SOLDIERS && showSoldiers(row)) return;
  if (row["showtype"].toInt() == 0) {
    auto tip = makeView<itemDetailTip>("zzz.csb");
    tip->setItem(itemId, count);
    tip->closeOn({"Button_5", "Panel_7"});
    show(std::move(tip));
  } else {
    auto tip = makeView<itemContentsTip>();
    tip->setItem(itemId);
    show(std::move(tip));
  }
}

void showUseItemChooser(int64_t itemId, std::optional<int64_t> count) {
  auto chooser = makeView<itemDetailTip>("baaa.csb");
  chooser->setItem(itemId, count);
  // The handler refers to the view itself, because the local `chooser` is moved away by show()
  // below.
  chooser->onClick("Button_Cancel", [&chooser = *chooser] { chooser.close(); });
  chooser->onClick("Button_Choose", [&chooser = *chooser, itemId] {
    chooser.close();
    client().events.post(News::itemChosen, itemId);
  });
  show(std::move(chooser));
}
