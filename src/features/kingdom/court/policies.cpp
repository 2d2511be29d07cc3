// The kingdom's policies: what is in force, what can be published and by whom.
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "common/blocks/CostRow.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "kingdom/court/court.h"
#include "model/formatText.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

// Null when the server has sent nothing for this policy, which callers have to check. The policy
// data as a whole must have arrived, as it has once the hall builds this page.
std::shared_ptr<const kingdomPolicy> stateOf(const Value& policy) {
  return kingdomState().kingdom_policyData_national->list[policy["id"].toInt()];
}

/// Of those who may publish it.
std::string officeNames(const Value& policy) {
  // Joined by a comma and wordSpace(), which lets the language decide about the gap: with a blank
  // there, two offices A and B read "A, B".
  std::vector<std::string> names;
  for (const int64_t id : idsOf(policy["office"])) names.push_back(officeName(id));
  return fmt::format("{}", fmt::join(names, fmt::format(",{}", wordSpace())));
}

// Takes any view that has these three widgets: the detail window, the publishing window and, from
// fill, a row of the table.
void showPolicy(View& view, const Value& policy) {
  view.widget<Image>("Image_icon").setPicture(policyIcon(policy));
  view.setText("Text_title", policy["name"].toText());
  view.setText("Text_decs", policy["desc"].toText());
}

class policyDetail final : public View {
 public:
  using View::View;
  void setPolicy(const Value& policy) {
    showPolicy(*this, policy);
    // How long the policy's buff lasts. A policy without a duration works once, so the text says
    // that it takes effect at once instead of showing a time of zero.
    const double lasts = cfgStore().row(CfgType::CITY_BUFF, policy["buffId"])["duration"].toNumber();
    setText("Text_desc_cd", me::formatActTimeLeft(policy["coldtime"].toNumber()));
    setText("Text_desc_ud", lasts > 0 ? me::formatActTimeLeft(lasts) : "takesEffectAtOnce"_text);
    setText("Text_desc_officer", officeNames(policy));
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

// ---------------------------------------------------------------- publishing

/// Puts a policy into force under a name that the player gives it.
class kingdomView_policy_sendname final : public View {
 public:
  using View::View;
  void setPolicy(const Value& policy) {
    policy_ = policy["id"].toInt();
    setText("Text_title", policy["name"].toText());
  }

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    onClick("Button_ok", [this] {
      const std::string name = me::cleanInputText(widget<TextField>("Image_input").text());
      // Without a name nothing is sent and the window stays open for another try.
      if (!name.empty())
        request(build::KINGDOM_NATIONAL_POLICY_PUBLISH(policy_, name, {}), {},
                {.button = widget("Button_ok")});
    });
    // This window opens from the one for publishing, which listens for the same answer, so a
    // single success closes both.
    onMessage(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, [this] { close(); });
  }

  int64_t policy_ = 0;
};

/// It is paid for with gems, or from the treasury.
class kingdomView_policy_publish final : public View {
 public:
  using View::View;
  void setPolicy(const Value& policy);

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    onMessage(MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, [this] { close(); });
  }
  void showPrice(const Value& policy);
};

void kingdomView_policy_publish::setPolicy(const Value& policy) {
  showPolicy(*this, policy);
  // The handlers here run after setPolicy has returned, so they hold the policy or its id by value
  // and not by reference.
  shows([this, policy] { showPrice(policy); });
  // Makes the handler for either button: 1 pays with gems, 0 from the treasury. The name is left
  // empty, as only the window for naming sends one.
  const auto publish = [id = policy["id"]](bool withGems) {
    return [id, withGems] { request(build::KINGDOM_NATIONAL_POLICY_PUBLISH(id, "", withGems ? 1 : 0)); };
  };
  onClick("Button_stone", publish(true));
  onClick("Button_res", publish(false));
  onClick("Button_name", [policy] {
    winMgr::openOnce<kingdomView_policy_sendname>(
        [&](kingdomView_policy_sendname& window) { window.setPolicy(policy); });
  });
}

void kingdomView_policy_publish::showPrice(const Value& policy) {
  const auto state = stateOf(policy);
  if (!state) return close();  // withdrawn
  setText("ndiamond", "x" + me::formatThousands(state->gem));
  // Both hold the resources in the same order, so one index serves what is owned, the price and
  // the names of the texts.
  const Stock owned = treasuryStock(), price = state->stock;
  for (size_t i = 0; i < owned.size(); i++) {
    const std::string text = "Text_" + std::string(resources[i].name);
    CostRow(*this, {.icon = "", .owned = text + "1", .need = text + "2"})
        .show(0, int64_t(owned[i]), int64_t(price[i]));
    // Has to follow show(), which is handed the same text for the price; this puts the slash
    // before it, so a price of 300 reads "/300" beside what the treasury owns.
    setText(text + "2", "/" + me::formatThousands(price[i]));
  }
}

// ---------------------------------------------------------------- the page

class kingdomView_policy final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void fill(Row& row, const Value& policy);
  static void publish(const Value& policy);

  using InForce = std::shared_ptr<const kingdomPolicy>;
  // Holds only policies that still had time left at the last refresh. When one runs out, its
  // countdown calls refresh, which builds the list anew without it and shows the note for an empty
  // list if it was the last.
  TableList<InForce> inForce_{
      *this, "Panel_table_up", "Panel_policy_cell", [this](Row& cell, const InForce& state) {
        const Value& policy = cfgStore().row(CfgType::KINGDOM_POLICY, state->defId);
        cell.widget<Image>("Image_icon").setPicture(policyIcon(policy));
        cell.setText("Text_policy_name", policy["name"].toText());
        countDown(cell.widget<Text>("Text_policy_time"), state->dTime, {.onEnd = own([this] { refresh(); })});
      }};
  TableList<Value> policies_{
      *this,
      "Panel_table",
      "Panel_base",
      [this](Row& row, const Value& policy) { fill(row, policy); },
      {.tap = [](Row&, const Value& policy) {
        winMgr::openOnce<policyDetail>([&](policyDetail& window) { window.setPolicy(policy); });
      }}};
};

void kingdomView_policy::init() {
  // The treasury pays for them.
  shows(build::KINGDOM_TYPE_DETAIL(type_foundation), {},
        {.fits = where("type", type_foundation), .later = true});
  shows([this] { refresh(); });
}

void kingdomView_policy::refresh() {
  constexpr int64_t national = 1;
  const kingdomPolicyData& known = *kingdomState().kingdom_policyData_national;
  std::vector<InForce> inForce;
  // The state also knows policies that have ended or only rest; time left in dTime is what makes
  // one count as in force. Its rest is a separate time, countdown, which fill looks at.
  for (const auto& [id, state] : known.list)
    if (state->dTime.left() > 0) inForce.push_back(state);
  // The note and the icon exclude each other, so each refresh sets both.
  widget("Text_nonePolicy").setVisible(inForce.empty());
  widget("policy_icon").setVisible(!inForce.empty());
  inForce_.setRecords(std::move(inForce));
  setText("Text_policyTotal", me::formatThousands(known.crystal));
  std::vector<Value> policies;
  for (const Value& policy : cfgStore()[CfgType::KINGDOM_POLICY].items())
    if (policy["type"].toInt() == national) policies.push_back(policy);
  // Compares the ids as numbers, so 10 comes after 9 and not before it.
  std::ranges::stable_sort(policies, {}, [](const Value& policy) { return policy["id"].toInt(); });
  policies_.setRecords(std::move(policies));
}

// Runs again for the same row when its rest ends, so it sets each widget for both cases. A policy
// with 30 seconds of rest is grey with its time shown and can't be published; after them the
// second run takes the grey and the time away and enables the button.
void kingdomView_policy::fill(Row& row, const Value& policy) {
  showPolicy(row, policy);
  // Comes after showPolicy, which has written the bare name into the same text.
  row.setText("Text_title", formatText("withThoseInBrackets"_text, policy["name"], officeNames(policy)));
  const auto state = stateOf(policy);
  // False also for a policy without a state. That one isn't grey, but its button stays disabled,
  // because the line for the button asks for the state as well.
  const bool rests = state && state->countdown.left() > 0;
  row.widget("Image_icon").setGrey(rests);
  row.widget("Text_cd_time").setVisible(rests);
  // The handler refers to the row itself and is therefore bound to the row, not to the page.
  if (rests)
    countDown(row.widget<Text>("Text_cd_time"), state->countdown,
              {.onEnd = row.own([this, &row, policy] { fill(row, policy); })});
  me::setBtnEnabled(row.widget("Button_publish"), state && !rests);
  row.onClick("Button_publish", [policy] { publish(policy); });
}

// The button is open to everyone while the policy doesn't rest, so the player's office is checked
// here, and whoever lacks the right one learns which offices have it.
void kingdomView_policy::publish(const Value& policy) {
  const int64_t office = kingdomState().kingdom_Officer_MyDegree;
  // Office 0 means that the player has none, and is refused without looking at the list.
  if (!office || !std::ranges::count(idsOf(policy["office"]), office))
    return showTip(formatText("officesThatMayPublish"_text, officeNames(policy)));
  winMgr::openOnce<kingdomView_policy_publish>(
      [&](kingdomView_policy_publish& window) { window.setPolicy(policy); });
}

}  // namespace

std::unique_ptr<Node> makePolicies() { return makeView<kingdomView_policy>().release(); }
