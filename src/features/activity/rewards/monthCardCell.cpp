/*
 * Shows a list of cards that give something every day, and the details of the selected one. A
 * refresh puts the content into the list, settles the selection and shows that card; a tap selects
 * another and shows it. The status of a card decides whether it can be bought, claimed or neither,
 * and the same status sets the red points on the rows and on the activity.
 */
#include "activity/ActivityPanel.h"
#include "activity/blocks/offers.h"
#include "common/Shown.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/fillScroll.h"
#include "common/text/Markup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "model/formatText.h"
#include "model/records/payments.h"
#include "model/state/payments.h"

namespace {

// A card that comes without a status counts as toBuy, the fallback wherever the status is read.
enum CardStatus : int64_t { toBuy = -1, toClaim = 0, claimedToday = 1 };

struct CardKind {
  int64_t id;
  std::string_view picture;
  TextId name;
};
// The first entry also stands in for ids that aren't listed, so moving it changes what unknown
// cards look like.
constexpr CardKind CARD_TYPES[] = {{7, "huodong_yueka_ka2.png", "monthCard"_text},
                                   {301, "huodong_yueka_ka4.png", "resourceCard"_text},
                                   {302, "huodong_yueka_ka1.png", "weekCard"_text},
                                   {303, "huodong_yueka_ka3.png", "grandCard"_text},
                                   {304, "huodong_yueka_ka4.png", "royalCard"_text},
                                   {305, "huodong_yueka_ka1.png", "resourceCard"_text},
                                   {306, "huodong_yueka_ka3.png", "grandCard"_text},
                                   {307, "huodong_yueka_ka_ziyuanzhouka_1.png", "resourceCard"_text},
                                   {308, "huodong_yueka_ka_jiasuzhouka_1.png", "speedCard"_text},
                                   {309, "huodong_yueka_ka2.png", "monthCard"_text},
                                   {310, "huodong_yueka_ka4.png", "royalCard"_text},
                                   {311, "huodong_yueka_ka1.png", "weekCard"_text},
                                   {312, "huodong_yueka_ka3.png", "grandCard"_text}};

// The reference points into the constant table, so callers may keep it.
const CardKind& kindOf(const Value& card) {
  const auto kind = std::ranges::find(CARD_TYPES, card["id"].toInt(), &CardKind::id);
  return kind == std::end(CARD_TYPES) ? CARD_TYPES[0] : *kind;
}

/// Cards that are bought once and give something every day.
class monthCardCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void refresh() override;
  void fill(Row& row, const Value& card) const;
  void showCard(const Value& card);

  TableList<Value> cards_{*this,
                          "cardList",
                          "cardItem",
                          [this](Row& row, const Value& card) { fill(row, card); },
                          {.tap =
                               [this](Row&, const Value& card) {
                                 cards_.select(card["id"]);
                                 showCard(card);
                               },
                           .key = [](const Value& card) { return card["id"]; }}};
};

void monthCardCell::refresh() {
  // Only a view of the content; the list below gets a vector of its own.
  const std::span<const Value> cards = content()["list"].items();
  cards_.setRecords(content()["list"].toVector());
  if (!Shown::isRefilling()) cards_.keepSelected();  // when his is gone, he doesn't buy another one
  showCard(cards_.selection());
  // One card to claim is enough, whether or not it is the selected one.
  keepRedPoint(
      std::ranges::any_of(cards, [](const Value& card) { return card["status"].toInt(toBuy) == toClaim; }));
}

void monthCardCell::fill(Row& row, const Value& card) const {
  row.widget<Image>("icon").setPicture(kindOf(card).picture);
  row.setText("name_txt", kindOf(card).name);
  row.widget("selectImg").setVisible(row.selected);
  row.widget("redpoint").setVisible(card["status"].toInt(toBuy) == toClaim);
  const auto& cards = data<sentActivityData>();
  // The time left counts from the moment kept in `told`, not from now. With 1000 there and a time
  // of 600, the end stays at 1600 however often the row is drawn.
  const Deadline end = Deadline::at(double(cards.told.at("list")) + card["time"].toNumber());
  auto& time = row.widget<Text>("text_time");
  // Set both ways, so that a text hidden by an earlier countdown comes back when the card has time
  // again.
  time.setVisible(end.left() > 0);
  countDown(time, end,
            {.text = me::formatActTimeLeft, .onEnd = row.own([&time] { time.setVisible(false); })});
}

void monthCardCell::showCard(const Value& card) {
  const int64_t id = card["id"].toInt(), status = card["status"].toInt(toBuy);
  // The title gets its own colour and size and a line to itself; the content follows as it is.
  fillScrollRichText(
      widget<ScrollView>("desc_list"),
      Markup().text(textOrTid(card["title"]), {"fff1a3", 20}).text("\n").str() + textOrTid(card["content"]));
  RewardRow(*this, "day_giftList", {.scale = 0.62}).show(card["items"]);
  // There may be no offer for this id, and the row is then given an empty value.
  const auto offer = paymentState().recharge[id];
  RewardRow(*this, "giftlist", {.scale = 0.62}).show(offer ? offer->items : Value());

  showOffer(*this, "Button_buy", id);
  // Comes after showOffer, which works on the same button, so that the status has the last word.
  widget("Button_buy").setVisible(status == toBuy);
  const std::string discount = discountOf(content()["clientShow"], id);
  // A discount matters only while the card can be bought, and not every card has one.
  widget("discount").setVisible(status == toBuy && !discount.empty());
  setText("text_discount", discount);
  // Both toBuy and any unknown status become locked.
  ClaimButton(*this, {.button = "Button_Get"})
      .show(status == toClaim        ? ClaimState::ready
            : status == claimedToday ? ClaimState::claimed
                                     : ClaimState::locked,
            claim(id));
  // The button is there only while something can be claimed. The locked and claimed states above
  // therefore don't show it.
  widget("Button_Get").setVisible(status == toClaim);
  const int64_t limit = card["limit"].toInt();
  // A card that was bought shows its day. One for sale shows how many are left, as 2 for a limit
  // of 2, or nothing when the limit is 0 or less.
  setText("Text_Time", status != toBuy ? formatText("dayOfCard"_text, card["day"])
                       : limit > 0     ? formatText("timesLeft"_text, limit)
                                       : "");
}

const Activities<monthCardCell> monthCard{ACTIVITY_ID_MONTH_CARD};

}  // namespace
