/*
 * Exchanges some of one item for another that the server offers. The offers arrive as an answer
 * from the server and fill a list; the selected one and the number owned set the range of the
 * slider. Every change of the selection goes through refresh(), which sets the range and the
 * suggested amount and then calls showAmount() for the texts and the button. The slider alone
 * calls only showAmount(), so the range stays as it is while the player drags.
 */
#include <fmt/format.h>

#include "common/Shown.h"
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/me.h"
#include "common/request.h"
#include "engine/ui/TableView.h"
#include "hero/cards/exchange.h"
#include "hero/heldTip.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

struct Offer {
  int64_t item = 0, left = 0, most = 0;
  int64_t scale = 1;  // so many for each that is given
};

/// Gives some of an item for another one.
class fortIdentifyExchangeView final : public View {
 public:
  using View::View;
  void setMaterial(HeroExchange material, int64_t wanted);

 private:
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    onClick("Button_use", [this] { exchange(); });
  }
  int64_t owned() const { return getItemCount(material_.item); }
  void setOffers(const Value& list);
  void refresh();
  void showAmount();
  void exchange();

  HeroExchange material_{};
  ItemCell& given_ = viewOn<ItemCell>(widget("given"));
  AmountPicker amount_{*this,
                       {.slider = "Slider_worker", .rounding = AmountPicker::Rounding::down},
                       [this](int64_t) { showAmount(); }};
  TableList<Offer> offers_{*this,
                           "Panel_scrollView",
                           "offer",
                           [](Row& row, const Offer& offer) {
                             viewOn<ItemCell>(row.widget("item")).setItem(offer.item, offer.scale);
                             row.setText("name", cfgStore().row(CfgType::ETC, offer.item)["name"].toText());
                             row.widget("ImageView_select").setVisible(row.selected);
                           },
                           {.tap =
                                [this](Row&, const Offer& offer) {
                                  // The selection has to change first, since refresh() reads the
                                  // offer from it.
                                  offers_.select(offer.item);
                                  amount_.set(0);  // not what was chosen of another one
                                  refresh();
                                },
                            .empty = "nothingOffered"_text,
                            .key = [](const Offer& offer) { return Value(offer.item); }}};
};

void fortIdentifyExchangeView::setMaterial(HeroExchange material, int64_t wanted) {
  material_ = material;
  const Value& item = cfgStore().row(CfgType::ETC, material.item);
  setText("given_name", item["name"].toText());
  const std::string about = item["describe"].toText();
  // Only the part of the description before the first '|' is shown, or all of it if there is none.
  explainWhileHeld(widget("given"),
                   {itemIcon(material.item), item["name"].toText(), about.substr(0, about.find('|'))});
  // Chosen before the offers have arrived; setOffers() looks for it once the list is filled.
  offers_.select(wanted);
  shows(build::MSG_SHENJIANG_DUIHUAN(material.item), [this](const Value& c) { setOffers(c["list"]); });
  shows([this] { refresh(); });
}

void fortIdentifyExchangeView::setOffers(const Value& list) {
  std::vector<Offer> offers;
  for (const Value& c : list.items())
    offers.push_back(
        {c["tid"].toInt(), c["can"].toInt(), c["max"].toInt(), std::max<int64_t>(c["scale"].toInt(), 1)});
  offers_.setRecords(std::move(offers));
  // A mere refill leaves the player's selection and scroll position alone.
  if (Shown::isRefilling()) return;
  offers_.keepSelected();
  offers_.table().scrollToRow(offers_.selected());
}

/// As many as possible, until the player wants less.
void fortIdentifyExchangeView::refresh() {
  // An item of 0 means that no offer is chosen, and the texts that depend on one are emptied.
  const Offer offer = offers_.selection();
  given_.setItem(material_.item, owned());
  // Limited by what is owned and by what may still be received: with 7 owned, 23 left and a scale
  // of 5, it is min(7, 23 / 5) = 4. Rounding down keeps the 20 received within the 23.
  amount_.setRange(1, std::min(owned(), offer.left / offer.scale));
  // Must follow setRange(), as the most comes from the range just set.
  amount_.suggest(amount_.most());
  setText("Text_Max", offer.item ? formatText("canStillGet"_text, offer.left, offer.most) : "");
  showAmount();
}

void fortIdentifyExchangeView::showAmount() {
  const Offer offer = offers_.selection();
  const int64_t count = amount_.count();
  setText("Text_currentNum", fmt::format("{}/{}", me::formatThousands(count), me::formatThousands(owned())));
  // The player gives `count` and receives `scale` times as many: 4 at a scale of 5 reads "+20".
  setText("Text_itemNum", offer.item ? "+" + me::formatThousands(count * offer.scale) : "");
  me::setBtnEnabled(widget("Button_use"), count > 0);
}

void fortIdentifyExchangeView::exchange() {
  const Offer offer = offers_.selection();
  // The server is told the row of the exchange rule, the item to receive and how many to give, not
  // how many will be received.
  request(build::WORLD_FORT_HERO_EXCHANGE(material_.rule, offer.item, amount_.count()),
          own([this](const Value& c) {
            // With another result the window stays open and the choice is kept.
            if (c["result"].toInt() == 1) close();
          }));
}

}  // namespace

void openHeroExchange(HeroExchange material, int64_t wanted) {
  winMgr::openOnce<fortIdentifyExchangeView>(
      [=](fortIdentifyExchangeView& view) { view.setMaterial(material, wanted); });
}
