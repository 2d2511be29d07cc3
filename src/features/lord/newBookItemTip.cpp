/*
 * Keeps a small tip on screen for a new item that the lord can put on. Two Asks are answered here,
 * one to show the tip and one to take it away, both by the item's uid. The tip remembers that uid,
 * so it goes only when its own item is meant.
 */
#include "common/AtStart.h"
#include "common/Client.h"
#include "common/blocks/ItemCell.h"
#include "common/winMgr.h"
#include "lord/lord.h"
#include "model/Ask.h"
#include "model/records/items.h"
#include "model/state/items.h"
#include "protocol/Message.h"
#include "tables/goods.h"

namespace {

/// Something that the lord can put on has arrived. It stays at the edge of the screen and keeps nobody from
/// playing on.
class newBookItemTip final : public View {
 public:
  using View::View;
  void setData(const itemData& item);
  int64_t uid() const { return uid_; }

 private:
  void init() override {
    onClick("closeBtn", [this] { close(); });
    // The message may concern another item, so the uid is compared first.
    onMessage(MsgType::MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
      if (c["uid"].toInt() == uid_) close();  // he has his place
    });
  }

  // 0 until setData has run.
  int64_t uid_ = 0;
};

void newBookItemTip::setData(const itemData& item) {
  const bool isHero = item.getDef()["useType"].toInt() == USE_HERO_CARD;
  uid_ = item.uid;
  setText("titleTxt", isHero ? "newHeroCard"_text : "newEquipment"_text);
  setText("btnTitle", isHero ? "showHeroes"_text : "putItOn"_text);
  viewOn<ItemCell>(
      widget("item"),
      ItemCell::Widgets{.icon = "img_icon", .frame = "img_quality", .count = "", .name = "nameTxt"})
      .setItem(item.defId, 1);
  onClick("gotoBtn", [this, isHero] {
    close();
    openLordPage(isHero ? 2 : 1);
  });
}

}  // namespace

void showNewBookItem(int64_t uid) {
  // An item that is no longer in the book bag gets no tip.
  const auto item = itemState().bookPkg[uid];
  if (!item) return;
  // One below the popups' level, so that they cover the tip.
  constexpr int64_t belowWindows = me::Z_POPUP - 1;
  winMgr::openOnce<newBookItemTip>([&](newBookItemTip& tip) { tip.setData(*item); }, {.z = belowWindows});
}

void hideNewBookItem(int64_t uid) {
  const auto* tip = winMgr::getWindow<newBookItemTip>();
  // By now the tip may show a newer item, which must stay.
  if (tip && tip->uid() == uid) winMgr::removeWindowByName("newBookItemTip");
}

// Runs at start and ties both functions to their Asks, so callers need not know this window.
static const AtStart answers([] {
  client().answer(Ask::newBookItemTip, showNewBookItem);
  client().answer(Ask::closeNewBookItemTip, hideNewBookItem);
});
