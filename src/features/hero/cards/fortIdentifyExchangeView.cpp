#include <fmt/format.h>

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
  void setOffers(HeroExchange material, int64_t wanted, const Value& list);

 private:
  void init() override {
    closeOn({"Button_cancel", "fixLayout"});
    onClick("Button_use", [this] { exchange(); });
  }
  int64_t owned() const { return getItemCount(material_.item); }
  void choose(int64_t item);
  void offerAmount(bool isNews);
  void refresh();
  void exchange();

  HeroExchange material_{};
  AmountPicker amount_{*this,
                       {.slider = "Slider_worker", .rounding = AmountPicker::Rounding::down},
                       [this](int64_t) { refresh(); }};
  TableList<Offer> offers_{*this,
                           "Panel_scrollView",
                           "offer",
                           [](Row& row, const Offer& offer) {
                             viewOn<ItemCell>(row.widget("item")).setItem(offer.item, offer.scale);
                             row.setText("name", cfgStore().row(CfgType::ETC, offer.item)["name"].toText());
                             row.widget("ImageView_select").setVisible(row.selected);
                           },
                           {.tap = [this](Row&, const Offer& offer) { choose(offer.item); },
                            .empty = "nothingOffered"_text,
                            .key = [](const Offer& offer) { return Value(offer.item); }}};
};

void fortIdentifyExchangeView::setOffers(HeroExchange material, int64_t wanted, const Value& list) {
  material_ = material;
  std::vector<Offer> offers;
  for (const Value& c : list.items())
    offers.push_back(
        {c["tid"].toInt(), c["can"].toInt(), c["max"].toInt(), std::max<int64_t>(c["scale"].toInt(), 1)});
  const int64_t before = offers_.selection().item;
  offers_.setRecords(std::move(offers));

  const Value& item = cfgStore().row(CfgType::ETC, material.item);
  viewOn<ItemCell>(widget("given")).setItem(material.item, owned());
  setText("given_name", item["name"].toText());
  const std::string about = item["describe"].toText();
  explainWhileHeld(widget("given"),
                   {itemIcon(material.item), item["name"].toText(), about.substr(0, about.find('|'))});
  if (before && offers_.selection().item == before) return offerAmount(true);
  choose(wanted);
  offers_.table().scrollToRow(offers_.selected());
}

void fortIdentifyExchangeView::choose(int64_t item) {
  offers_.select(item);
  offers_.keepSelected();
  offerAmount(false);
}

/// As many as possible, until the player wants less.
void fortIdentifyExchangeView::offerAmount(bool isNews) {
  const Offer offer = offers_.selection();
  amount_.setRange(1, std::min(owned(), offer.left / offer.scale));
  isNews ? amount_.suggest(amount_.most()) : amount_.set(amount_.most());
  refresh();
}

void fortIdentifyExchangeView::refresh() {
  const Offer offer = offers_.selection();
  const int64_t count = amount_.count();
  setText("Text_currentNum", fmt::format("{}/{}", me::formatThousands(count), me::formatThousands(owned())));
  setText("Text_itemNum", offer.item ? "+" + me::formatThousands(count * offer.scale) : "");
  setText("Text_Max", offer.item ? formatText("canStillGet"_text, offer.left, offer.most) : "");
  me::setBtnEnabled(widget("Button_use"), count > 0);
}

void fortIdentifyExchangeView::exchange() {
  const Offer offer = offers_.selection();
  request(build::WORLD_FORT_HERO_EXCHANGE(material_.rule, offer.item, amount_.count()),
          own([this](const Value& c) {
            if (c["result"].toInt() == 1) close();
          }));
}

}  // namespace

void openHeroExchange(HeroExchange material, int64_t wanted) {
  openOnReply<fortIdentifyExchangeView>(build::MSG_SHENJIANG_DUIHUAN(material.item),
                                        ownerless([=](fortIdentifyExchangeView& view, const Value& c) {
                                          view.setOffers(material, wanted, c["list"]);
                                        }));
}
