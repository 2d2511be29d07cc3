/*
 * Puts a question between the player and an action that costs gems. spendGems() runs a free action
 * at once, asks about the price if the gems suffice, and otherwise offers to exchange paid gems
 * for the missing ones. Each of these questions can be silenced for the day: the client's store
 * then holds the current date under the question's key, and the question returns once the dates
 * differ.
 */
#include "common/blocks/gems.h"

#include <algorithm>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/me.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Text.h"
#include "model/Ask.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

// Dates are compared as text, for equality. With another format here, stored choices would no
// longer match and the questions would be asked again.
std::string today() {
  std::string date = me::formatDate(engine().clock.ms());
  std::ranges::replace(date, '/', '-');
  return date;
}

/// A question with a box to tick: do not ask again today.
class onceADayBox final : public View {
 public:
  using View::View;
  void ask(const std::string& key, Callback<void()> action);

 private:
  void init() override;

  CheckBox& checkBox_ = widget<CheckBox>("checkBox");
};

void onceADayBox::init() {
  onClick("tips3", [this] { checkBox_.setChecked(!checkBox_.checked()); });
  // Cancelling stores nothing, even with the box ticked.
  onClick("btn_cancel", [this] { close(); });
}

// Gives the OK button its work, so it has to be called before the box is shown. The tick counts
// only together with OK.
void onceADayBox::ask(const std::string& key, Callback<void()> action) {
  onClick("btn_ok", [this, key, action = std::move(action)] {
    if (checkBox_.checked()) silenceToday(key);
    close();
    action();
  });
}

void show(Made<onceADayBox> box) {
  Node& shown = me::showPopup(box.release(), "msgBox");
  shown.setZ(me::TOP_ZORDER);
}

/// Where the player's own choice is kept.
std::string ownKey(std::string_view name) { return std::to_string(user().uid) + std::string(name); }

std::string costText(TextId id, int64_t price) { return formatText(id, me::formatThousands(price)); }

}  // namespace

bool isSilencedToday(const std::string& key) { return client().store.text(key) == today(); }
void silenceToday(const std::string& key) {
  client().store.set(key, today());
  client().store.flush();
}

void confirmOnceADay(const std::string& key, const std::string& text, Owned<void()> action) {
  // A silenced question counts as a yes: the action runs right here, before this function returns.
  if (isSilencedToday(key)) return action();
  auto box = makeView<onceADayBox>("naaa.csb");
  box->setText("txt1", text);
  box->ask(key, std::move(action));
  show(std::move(box));
}

void tellOnceADay(const std::string& key, const std::string& text) {
  if (isSilencedToday(key)) return;
  auto box = makeView<onceADayBox>("naaa.csb");
  box->setText("txt1", text);
  // OK has nothing to do here except to store the tick.
  box->ask(key, [] {});
  Node &ok = box->widget("btn_ok"), &cancel = box->widget("btn_cancel");
  cancel.setVisible(false);
  // With Cancel hidden, OK moves to the middle of its parent.
  ok.setX(ok.parent()->size().width / 2);
  show(std::move(box));
}

void confirmGemCost(int64_t price, Owned<void()> action) {
  // The key begins with the player's uid, so players who share a machine keep separate choices.
  confirmOnceADay(ownKey("-diamondCostTime"), costText("askPayGems"_text, price), std::move(action));
}

void confirmFortGemCost(int64_t price, Owned<void()> action) {
  confirmOnceADay(ownKey("-diamondCostFort"), costText("askPayGemsForFort"_text, price), std::move(action));
}

void confirmExchangeGems(int64_t price, Owned<void()> action) {
  // Expects a price above the player's gems, as spendGems() makes sure: 300 with 100 gems leaves
  // 200 missing.
  const int64_t missing = price - user().diamond;
  auto exchange = [price, missing, action = std::move(action)] {
    // The paid gems are looked up when the player agrees, or at once if the question is silenced.
    // With too few he is shown the way to the store and the action is dropped.
    if (missing > user().paygem) return askGoRecharge(1);
    // The action waits for a gem update that brings the balance up to the price. One that leaves
    // it lower is not taken for the answer.
    request(build::EXPCHAGE_GEM(missing), ownerless([action](const Value&) { action(); }),
            {.answer = MsgType::ROLE_GEM_UPDATE,
             .fits = ownerless([price](const Value&) { return user().diamond >= price; }),
             .refusalEnds = true});
  };
  constexpr const char* key = "diamondNotenoughTime";  // for all players of this machine
  if (isSilencedToday(key)) return exchange();
  auto box = makeView<onceADayBox>("oaaa.csb");
  for (const char* cost : {"costTxt1", "costTxt2"}) box->setText(cost, "x" + me::formatThousands(missing));
  box->ask(key, exchange);
  show(std::move(box));
}

// Gems that match the price exactly are enough, so nothing is exchanged then.
void spendGems(int64_t price, Owned<void()> action) {
  if (price <= 0) return action();
  if (user().diamond < price)
    confirmExchangeGems(price, std::move(action));
  else
    confirmGemCost(price, std::move(action));
}

void askGoRecharge(int64_t kind) {
  const bool paid = kind == 1;
  confirmThen(paid ? "askVisitStore"_text : "askExchangePaidGems"_text, ownerless([paid] {
                paid ? host().ask(Ask::openSingleActivityView, 0) : host().ask(Ask::openExpchageLayer);
              }));
}
