/*
 * Lists the month and week cards from paymentState().monthWeekInfos in a window, one table row per
 * card. A card's status alone decides its progress text, the got picture and the title of its
 * button. The button neither buys nor claims by itself: it closes the window and asks the host for
 * the month card activity, where that is done.
 */
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/text/Markup.h"
#include "common/winMgr.h"
#include "engine/ui/Button.h"
#include "items/items.h"
#include "model/Ask.h"
#include "model/Host.h"
#include "model/formatText.h"
#include "model/records/activities.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "protocol/Message.h"

namespace {

using Card = std::shared_ptr<const monthWeekData>;

/// The month and week cards as the server has last listed them. They are bought and claimed where the offers
/// are.
class monthView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"fixLayout", "btn_close"});
    shows([this] { cards_.setRecords(paymentState().monthWeekInfos); });
  }
  void fill(Row& row, const monthWeekData& card);

  TableList<Card> cards_{*this,
                         "cards",
                         "card",
                         [this](Row& row, const Card& card) { fill(row, *card); },
                         {.empty = "noCards"_text}};
};

void monthView::fill(Row& row, const monthWeekData& card) {
  enum : int64_t { toBuy = -1, toClaim = 0, claimed = 1 };
  const int64_t status = card.status.toInt(toBuy);
  row.setText("title", textOrTid(card.title));
  row.setText("desc", Markup::plain(textOrTid(card.content)));
  // A card still to be bought has no day to count, so its label is emptied; otherwise day 3 of 30
  // passes 3 and 30 to the text.
  row.setText("days", status == toBuy ? "" : formatText("dayOf"_text, card.day.toInt(), card.total.toInt()));
  RewardRow(row, "items", {.scale = 0.5}).show(card.items);
  // Picture and button exclude each other: status 1 shows img_got, 0 the button with the claim
  // title, and -1, or a number not in the enum, the button with the purchase title.
  row.widget("img_got").setVisible(status == claimed);
  row.widget("btn_card").setVisible(status != claimed);
  row.widget<Button>("btn_card").setTitle(status == toClaim ? "claim"_text : "purchase"_text);
  row.onClick("btn_card", own([this] {
                close();
                host().ask(Ask::openSingleActivityView, ACTIVITY_ID_MONTH_CARD);
              }));
}

}  // namespace

void openMonthCards() { winMgr::openOnce<monthView>(); }
