/*
 * Shows offers for a short time as a side list, with the selected one in detail. Opening asks the
 * server for the list, which is merged with the offer on view before one is selected and shown.
 * Showing an offer also marks it as read. Later messages change the shared records in place and
 * redraw the selected one.
 */
#include <fmt/format.h>

#include "activity/activity.h"
#include "activity/blocks/sideTab.h"
#include "activity/rewards/giftOffer.h"
#include "common/Shown.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "model/CfgStore.h"
#include "protocol/build.h"

namespace {

/// Offers for a short time: a list, and the one that the player looks at.
class limitTimeGiftView final : public View {
 public:
  using View::View;

  void askForAll(const Value& offer);

 private:
  void init() override;
  void setGiftList(const Value& list, int64_t id);
  static void fill(Row& row, const GiftOfferPtr& offer);
  void showOffer(const GiftOfferPtr& offer);

  TableList<GiftOfferPtr> offers_{*this,
                                  "Image_left",
                                  "table_cell",
                                  fill,
                                  {.tap = [this](Row&, const GiftOfferPtr& offer) { showOffer(offer); },
                                   .key = [](const GiftOfferPtr& offer) { return Value(offer->id); }}};
};

void limitTimeGiftView::init() {
  closeOn({"close", "fixLayout"});
  onMessage(MsgType::MSG_TIME_GIFT_PUSH, [this](const Value& c) {
    // The list and the details share these records, so one change reaches both. A message with the
    // status `pushed` changes none of them.
    for (const GiftOfferPtr& offer : offers_.records())
      if (offer->id == c["id"].toInt() && c["status"].toInt() != GiftOffer::pushed) offer->take(c);
    if (const GiftOfferPtr shown = offers_.selection()) showOffer(shown);  // else the list is on its way
  });
}

void limitTimeGiftView::askForAll(const Value& offer) {
  shows(build::MSG_TIME_GIFT_LIST_UPDATE(offer), [this](const Value& c) {
    const GiftOfferPtr shown = offers_.selection();
    // The player's own selection goes before the id in the answer, so a new list doesn't move him.
    // With no selection and no offers there is nothing to show, and the window closes.
    shown || c["list"].size() ? setGiftList(c["list"], shown ? shown->id : c["id"].toInt()) : close();
  });
}

void limitTimeGiftView::setGiftList(const Value& list, int64_t id) {
  // The old selection is read before setRecords replaces it. The new list can't be empty:
  // askForAll comes here only with offers in the answer or with one selected, which giftOffers
  // keeps.
  offers_.setRecords(giftOffers(list, offers_.selection()));
  offers_.select(id);
  offers_.keepSelected();
  showOffer(offers_.selection());
  if (!Shown::isRefilling()) offers_.table().scrollToRow(offers_.selected());
}

static const Value& rowOf(const GiftOffer& offer) {
  return cfgStore().row(CfgType::LIMIT_PACKAGE, offer.pack["id"]);
}

void limitTimeGiftView::fill(Row& row, const GiftOfferPtr& offer) {
  showSideTab(row, fmt::format("limiteIcon_{}.png", offer->pack["bg"].toText()),
              rowOf(*offer)["name"].toText(), !offer->isRead);
}

void limitTimeGiftView::showOffer(const GiftOfferPtr& offer) {
  // exchange sets the mark and returns the old one, so a record sends this command once at most.
  if (!std::exchange(offer->isRead, true)) sendCommand(build::MSG_TIME_GIFT_READ(offer->id));
  offers_.select(offer->id);
  // Comes after the mark is set, so that the rows are filled again without the sign for unread.
  offers_.reload();
  setText("Text_name", rowOf(*offer)["tabName"].toText());
  setText("text_desc", rowOf(*offer)["desc"].toText());
  widget<Image>("image_icon").setPicture(fmt::format("limitePackage_{}.png", offer->pack["bg"].toText()));
  // What is bought is `rid`; the pack's `id` only finds its row in the table.
  showGiftOffer(*this, offer, offer->pack["rid"].toInt());
}

}  // namespace

void openTimeGifts(const Value& offer) {
  winMgr::openOnce<limitTimeGiftView>([&](limitTimeGiftView& window) { window.askForAll(offer); });
}
