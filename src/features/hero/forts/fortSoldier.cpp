/*
 * Lets the player recruit soldiers that a hero type offers, for resources or for gems. setHero
 * asks for the offers, refresh shows the limits and fills the table, and showPrice draws the price
 * of the selected offer. Changing the offers and buying both go through requests, and the window
 * is redrawn from heroState(). An offer's price is a list of pairs, item id first and amount
 * second, which both the display and the purchase check read.
 */
#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "hero/forts/pages.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/heroes.h"
#include "model/state/heroes.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "tables/goods.h"
#include "troops/troops.h"

namespace {

// An offer whose tp has this value is paid in resources; the code treats every other value as
// gems.
constexpr int64_t forResources = 1;

/// The soldiers that a hero offers.
class fortSoldier final : public View {
 public:
  using View::View;
  void setHero(int64_t hero);

 private:
  using Offer = std::shared_ptr<const fortRecruitData>;

  // The key holds what is offered as well as its place, so a different offer arriving at the same
  // index does not inherit the selection.
  static Value keyOf(const Offer& offer) {
    return Value::list({offer->index, offer->id, offer->nm, offer->tp});  // two may be alike
  }
  void init() override;
  void refresh();
  void showPrice();
  void changeOffers();
  void buy();

  int64_t herotype_ = 0;
  TableList<Offer> offers_{*this,
                           "Node_Table",
                           "soldier_cell",
                           [](Row& row, const Offer& offer) {
                             const Value& soldier = offer->getDef();
                             row.widget<Image>("soldier_icon").setPicture(cfgRowIcon(soldier));
                             row.setText("have_num", me::formatThousands(offer->nm));
                             row.setText("solider_name", soldier["name"].toText());
                             row.widget("already_recruit").setVisible(offer->halfrecurit);
                             row.widget("diamond").setVisible(offer->tp != forResources);
                             row.widget("chosen").setVisible(row.selected);
                             row.onClick("Button_explain",
                                         [offer] { openSoldierInfo(offer->id, offer->nm, "onOffer"_text); });
                           },
                           {.tap =
                                [this](Row&, const Offer& offer) {
                                  offers_.select(keyOf(offer));
                                  showPrice();
                                },
                            .key = keyOf}};
};

void fortSoldier::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_find", openArmy);
  onClick("Button_renvo", [this] { changeOffers(); });
  onClick("btn_imme", [this] { buy(); });
}

void fortSoldier::setHero(int64_t hero) {
  // The caller gives a hero's id, but the requests here go by his type, so it is translated once
  // and kept.
  herotype_ = cfgStore().row(CfgType::HERO, hero)["herotype"].toInt();
  shows(build::WORLD_FORT_RECURIT_SOLDIER(herotype_));
  shows([this] { refresh(); });
}

void fortSoldier::refresh() {
  const fortRecruitState& state = *heroState().fortRecuritSoldierData;
  const Value& row = cfgStore().row(CfgType::MIRACLE_RECTUIT_DEF, state.soldierid);
  const auto number = [](int64_t count) { return me::formatThousands(count); };
  setText("text_num_limit",
          formatText("soldiersOfHeroes"_text, number(state.curWonder), number(state.wonderMax)));
  setText("soldier_name_list", row["daytxt"].toText());
  setText("button_diamond", row["refreshcost"].toText());
  setText("yourecurit", formatText("mostSoldiersADay"_text, number(state.max)));
  setText("surplus_recurit_num", formatText("leftForToday"_text, number(state.recuritNum)));
  // Without time left there is no countdown and so no new question. With time left, its end asks
  // for the offers again.
  const bool changes = state.CountTime.left() > 0;
  widget("next_offers").setVisible(changes);
  const auto ask = own([this] { sendCommand(build::WORLD_FORT_RECURIT_SOLDIER(herotype_)); });
  if (changes) countDown(widget<Text>("recurit_time"), state.CountTime, {.onEnd = ask});
  // The records come first, then the selection is settled among them, and showPrice draws the
  // result.
  offers_.setRecords(heroState().fortRecuritSoldierList);
  offers_.keepSelected();
  showPrice();
}

void fortSoldier::showPrice() {
  const Offer offer = offers_.selection();
  widget("offer").setVisible(offer != nullptr);
  // With no offers the whole block is hidden and nothing below may read offer.
  if (!offer) return;
  const bool isGems = offer->tp != forResources;
  widget("Node_material").setVisible(!isGems);
  widget("gems").setVisible(isGems);
  if (isGems) {
    // A gem price is taken from the first pair alone: for a pair of item 7 and amount 30, the icon
    // is that of item 7 and the text is "x 30".
    widget<Image>("Image_diamond").setPicture(itemIcon(offer->nd[0][0].toInt()));
    setText("diamond_num", "x " + me::formatThousands(offer->nd[0][1].toNumber()));
  }
  for (const Resource& resource : resources) {
    const std::string text = std::string(resource.name) + "_num";
    // A resource that the price does not mention stays at 0, which also clears the number left by
    // the offer shown before. With 500 owned, a need of 800 turns red and a need of 500 stays
    // white.
    int64_t need = 0;
    for (const Value& price : offer->nd.items())
      if (price[0].toInt() == resource.id) need = price[1].toInt();
    setText(text, me::formatThousands(need));
    widget(text).setColor(getItemCount(resource.id) < need ? COLOR_RED : COLOR_WHITE);
  }
  setText("recruit_soldier_num", formatText("recruitThem"_text, me::formatThousands(offer->nm)));
  auto& button = widget<Button>("btn_imme");
  button.setTitle(offer->halfrecurit ? "recruited"_text : "recruit"_text);
  // An offer already recruited stays selectable and visible, but cannot be bought again from here.
  me::setBtnEnabled(button, !offer->halfrecurit);
}

void fortSoldier::changeOffers() {
  const Message command = build::WORLD_FORT_SOLDIER_UPDATA(herotype_);
  // The reply to wait for is the message that brings offers, not one named like the command.
  const Waiting how{.answer = MsgType::WORLD_FORT_RECURIT_SOLDIER, .button = widget("Button_renvo")};
  const auto changed = own([this](const Value&) { offers_.select({}); });  // the first one is chosen again
  // As long as soldiers are left for today the change is sent at once; at 0 the player is asked
  // first.
  if (heroState().fortRecuritSoldierData->recuritNum > 0) return request(command, changed, how);
  confirmThenSend("askSeeOtherSoldiers"_text, command, "", changed, how);
}

void fortSoldier::buy() {
  const Offer offer = offers_.selection();
  if (!offer) return;
  const Message command = build::WORLD_FORT_SOLDIER_BUY(herotype_, offer->index);
  // Every pair is checked before anything is sent or asked. The first item that falls short ends
  // the purchase and decides which tip appears.
  for (const Value& price : offer->nd.items())
    if (const int64_t item = price[0].toInt(); getItemCount(item) < price[1].toInt())
      return showTip(item == GEMS        ? "notEnoughGems"_text
                     : item == PAID_GEMS ? "notEnoughPaidGems"_text
                                         : "tooFewMaterials"_text);
  const Waiting how{.button = widget("btn_imme")};
  // Resources are spent without a question, while a gem price must first be confirmed.
  if (offer->tp == forResources) return request(command, {}, how);
  // The item in the first pair decides whether the question speaks of paid gems or of ordinary
  // ones.
  const bool isPaid = offer->nd[0][0].toInt() == PAID_GEMS;
  confirmThenSend(formatPercent(isPaid ? "askPayPaidGemsFor"_text : "askPayGemsFor"_text,
                                me::formatThousands(offer->nd[0][1].toNumber()),
                                offer->getDef()["name"].toText(), me::formatThousands(offer->nm)),
                  command, "", {}, how);
}

}  // namespace

void openFortSoldiers(const fortHeroSoldierData& hero) {
  // The id is copied out of the record, so the callback does not need the caller's reference.
  winMgr::openOnce<fortSoldier>([id = hero.id](fortSoldier& view) { view.setHero(id); });
}
