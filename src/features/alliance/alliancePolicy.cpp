/*
 * Shows the policies of the config with their state and lets the leadership publish one for the
 * alliance's points. The list request and the publishing message both end in setData(), which
 * joins the config rows with the running policies and hands the result to the table. fill() then
 * derives from level, points and deadlines what a row shows, and reloads the table when a
 * countdown ends. A tap goes to publish(), which checks rank and points and asks before it sends.
 */
#include "alliance/alliance.h"
#include "alliance/windows.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What helps all members for a while. The leadership pays for it with the alliance's points.
class alliancePolicy final : public View {
 public:
  using View::View;

 private:
  // A config row with the times of its running entry. Without such an entry the deadlines keep
  // their defaults.
  struct Policy {
    Value row;
    Deadline inForce = {}, cooling = {};
  };
  void init() override;
  /// The content of either answer.
  void setData(const Value& c);
  void fill(Row& row, const Policy& policy);
  void publish(const Value& policy);

  // Kept between answers, since setData() falls back on them and fill() and publish() read them
  // later.
  int64_t level_ = 0, rank_ = 0, points_ = 0;
  TableList<Policy> policies_{*this, "body1", "Panel_base",
                              [this](Row& row, const Policy& policy) { fill(row, policy); }};
};

void alliancePolicy::init() {
  closeOn({"close"});
  explain(*this, "tipsBtn", "whoPublishesPolicies"_text);
  onEvent(News::closeAlliance, [this] { close(); });
  shows(build::ALLIANCE_POLICY_LIST(), [this](const Value& c) { setData(c); });
  onMessage(MsgType::ALLIANCE_POLICY_PUBLISH, [this](const Value& c) { setData(c); });
}

void alliancePolicy::setData(const Value& c) {
  // A field that the answer lacks keeps its former value, so an answer may bring just a part of
  // them.
  level_ = c["level"].toInt(level_);
  rank_ = c["degree"].toInt(rank_);
  points_ = c["policy"].toInt(points_);
  const Value& most = cfgStore().row(CfgType::FAMILY_BASE, level_)["maxPolicy"];
  setText("policyNumsTxt", me::formatThousands(points_) + "/" + me::formatThousands(most.toNumber()));
  std::vector<Policy> policies;
  // Goes through the config and not the answer, so policies that aren't running are listed too, in
  // the config's order.
  for (const Value& row : cfgStore()[CfgType::FAMILY_POLICY].items()) {
    Policy policy{row};
    for (const Value& running : c["list"].items())
      if (running["defId"].toInt() == row["id"].toInt())
        policy = {row, Deadline::seconds(running["dTime"]), Deadline::seconds(running["countdown"])};
    policies.push_back(policy);
  }
  policies_.setRecords(std::move(policies));
}

void alliancePolicy::fill(Row& row, const Policy& policy) {
  const Value& def = policy.row;
  const int64_t cost = def["cost"].toInt(), fromLevel = def["familyLv"].toInt();
  const bool locked = fromLevel > level_;
  const bool inForce = policy.inForce.left() > 0;
  // One state at a time: a locked policy doesn't show its rest, nor does one in force. With both
  // deadlines ahead, the row first counts down inForce; when that ends, the reload finds it over
  // and the row counts down cooling.
  const bool cooling = !inForce && !locked && policy.cooling.left() > 0;
  row.widget<Image>("icon").setPicture("city_buff_" + def["icon"].toText() + ".png");
  row.setText("Text_title", def["name"].toText());
  row.setText("Text_decs", def["desc"].toText());
  row.setText("costTxt", me::formatThousands(cost));
  row.widget("costTxt").setColor(points_ < cost ? COLOR_RED : Color{212, 205, 185});

  // Refills the rows, so that the flags above are worked out anew once a deadline has passed.
  auto refresh = own([this] { policies_.reload(); });
  row.widget("Text_keep_time").setVisible(inForce);
  if (inForce)
    countDown(row.widget<Text>("Text_keep_time"), policy.inForce,
              {.text = [](double left) { return formatText("inForceIs"_text, me::formatTimeLeft(left)); },
               .onEnd = refresh});
  row.widget("Text_cd_time").setVisible(cooling);
  if (cooling) countDown(row.widget<Text>("Text_cd_time"), policy.cooling, {.onEnd = refresh});
  row.widget("Text_start_time").setVisible(locked);
  row.setText("Text_start_time", formatText("fromAllianceLevel"_text, fromLevel));

  auto& button = row.widget<Button>("Button_publish");
  button.setTitle(cooling ? "policyRests"_text : "publishPolicy"_text);
  me::setBtnEnabled(row.onClick("Button_publish", [this, def] { publish(def); }),
                    !locked && !inForce && !cooling);
  // A higher number is a lower rank. The button merely looks dim, so a tap still reaches publish()
  // and its tip.
  if (rank_ > VICE_CHIEF) button.setBright(false);  // yet it says why
}

void alliancePolicy::publish(const Value& policy) {
  // Rank comes before points, so a member without the right isn't told about points. Having
  // exactly the cost is enough.
  if (rank_ > VICE_CHIEF) return showTip("onlyLeadersPublishPolicies"_text);
  if (points_ < policy["cost"].toInt()) return showTip("notEnoughPolicyPoints"_text);
  confirmThenSend(formatText("askPublishPolicy"_text, policy["name"], policy["cost"]),
                  build::ALLIANCE_POLICY_PUBLISH(policy["id"]));
}

}  // namespace

void openAlliancePolicies() {
  if (!allianceState().familyUid) return openAlliance();  // which he joins first
  winMgr::openOnce<alliancePolicy>();
}
