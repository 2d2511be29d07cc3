/*
 * Shows pushed offers in a window with a page for each and arrows between them. The list is either
 * handed over on opening or asked for first, and both ways end in the same method, which sets up
 * the pages. Offers and page bodies are kept in parallel by page index, so a message about one
 * offer can redraw just its page.
 */
#include <fmt/format.h>

#include "activity/activity.h"
#include "activity/rewards/giftOffer.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/PageView.h"
#include "model/CfgStore.h"
#include "protocol/build.h"

namespace {

/// Offers that the server has pushed, a page for each.
class limitGiftView final : public View {
 public:
  using View::View;

  void setGiftList(const Value& list);
  void askForAll();

 private:
  void init() override;
  void buildGiftPage(Node& page, int index);
  void updateArrows();

  std::vector<GiftOfferPtr> offers_;
  // Has the same length and order as offers_, so both have to be replaced together.
  std::vector<Weak<View>> bodies_;  // by page, once it has been seen
  PageView& pages_ = widget<PageView>("giftPv");
};

void limitGiftView::init() {
  closeOn({"close", "fixLayout"});
  pages_.onTurn([this](int) { updateArrows(); });
  for (const auto& [arrow, by] : {std::pair{"Image_Left_arr", -1}, {"Image_right_arr", 1}}) {
    Node& node = onClick(arrow, [this, by = by] {
      pages_.turnTo(pages_.page() + by);
      updateArrows();
    });
    node.run(Action::forever(Action::sequence({Action::scaleTo(1, 1.3), Action::scaleTo(1, 1)})));
  }
  onMessage(MsgType::MSG_GIFT_PUSH, [this](const Value& c) {
    if (c["status"].toInt() == GiftOffer::pushed) return;  // another one, which has a window of its own
    for (size_t i = 0; i < offers_.size(); ++i) {
      const GiftOfferPtr& offer = offers_[i];
      if (offer->id != c["id"].toInt()) continue;
      // The record changes even if its page hasn't been built, so the page shows the new state
      // once it is. A body that isn't there is skipped below.
      offer->take(c);
      if (bodies_[i]) showGiftOffer(*bodies_[i], offer, offer->pack["id"].toInt());
    }
  });
}

/// The one that the player looks at stays.
void limitGiftView::setGiftList(const Value& list) {
  // Taken before offers_ is replaced, because the page number belongs to the old list.
  const GiftOfferPtr shown = offers_.empty() ? nullptr : offers_[size_t(pages_.page())];
  offers_ = giftOffers(list, shown);
  // Comes before setPages, as building a page writes into bodies_ at its index.
  bodies_.assign(offers_.size(), nullptr);
  pages_.setPages(int(offers_.size()), own([this](Node& page, int index) { buildGiftPage(page, index); }));
  // The search can't miss: giftOffers adds the shown offer when the list lacks it.
  if (shown) pages_.turnTo(int(std::ranges::find(offers_, shown->id, &GiftOffer::id) - offers_.begin()), 0);
  updateArrows();
}

void limitGiftView::askForAll() {
  shows(build::MSG_GIFT_LIST_UPDATE(), [this](const Value& c) {
    // While offers are on view, even an empty list is applied, which leaves just the current one,
    // ended or bought. The window closes only if it has nothing and gets nothing.
    if (!offers_.empty() || c["list"].size()) return setGiftList(c["list"]);
    showTip("nothingNewNow"_text);
    close();
  });
}

void limitGiftView::buildGiftPage(Node& page, int index) {
  const GiftOfferPtr& offer = offers_[size_t(index)];
  View& body = viewOn<View>(page.add(cloneOf("giftBody")));
  bodies_[size_t(index)] = body;
  body.widget<Image>("image_icon")
      .setPicture(fmt::format("huodong_beijing_{}.png", offer->pack["bg"].toText()));
  body.widget<Image>("image_name").setPicture(fmt::format("libao_title_{}.png", offer->pack["id"].toText()));
  body.setText("text_name", cfgStore().row(CfgType::ETC, offer->pack["itemId"])["name"].toText());
  showGiftOffer(body, offer, offer->pack["id"].toInt());
}

void limitGiftView::updateArrows() {
  // With 3 pages, page 0 has only the right arrow and page 2 only the left one; a single page has
  // neither.
  widget("Image_Left_arr").setVisible(pages_.page() > 0);
  widget("Image_right_arr").setVisible(pages_.page() + 1 < pages_.count());
}

}  // namespace

void openPushedGifts(const Value& gifts) {
  winMgr::openOnce<limitGiftView>([&](limitGiftView& window) { window.setGiftList(gifts); });
}

void openGiftList() {
  winMgr::openOnce<limitGiftView>([](limitGiftView& window) { window.askForAll(); });
}
