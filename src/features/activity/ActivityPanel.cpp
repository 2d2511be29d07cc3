/*
 * Runs what the panels of an activity share: head, period, countdown and red point, with helpers
 * that read claim states and marks. `open` keeps the data and has `fill` write the head before
 * `refresh`. `showPeriod` picks the date to count to, `showTimeLeft` counts, and at the end the
 * period is looked at again and the server is asked for the view anew.
 */
#include "activity/ActivityPanel.h"

#include "common/Client.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/countdown.h"
#include "common/blocks/fillScroll.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/build.h"

ActivityPanel::ActivityPanel(Node& node, const Value& opened)
    : View(node), activityId(opened["activityId"].toInt()) {
  // One message type serves all activities, so those for others are passed over by id.
  onMessage(MsgType::ACTIVITY_UPDATE_DETAIL, [this](const Value& c) {
    if (c["activityId"].toInt() == activityId) update(c);
  });
}

void ActivityPanel::open(const Value& opened) {
  // Taken as true at each opening, so that the first `keepRedPoint(false)` counts as a change and
  // can remove the point.
  hasClaims_ = true;
  // Must come before the exchange below, as it needs to know whether the panel was opened before.
  if (isRead_ && (!opened_ || hasNews(activityId))) removeRedPoint(activityId);
  if (std::exchange(opened_, opened)) return;  // what has changed since shows by itself
  shows([this] { fill(); });
}

void ActivityPanel::fill() {
  // The panel's content goes first; while that is empty, the data it was opened with serves.
  const Value& c = content().size() > 0 ? content() : opened_;
  const bool hasHead = optional("Panel_richText") != nullptr, hasDates = hasHead && c["isshow"].toBool(true),
             opens = c.has("openDate");
  if (hasHead) {
    for (const auto& [name, prefix] : {std::pair{"sign", ""}, {"scene", "event_"}})
      if (auto* image = optional<Image>(name)) image->setPicture(prefix + activitySign(activityId));
    fillScrollRichText(widget<ScrollView>("Panel_richText"), description(c));
    // Hidden dates are passed as 0, which `showPeriod` takes for an unknown period.
    showPeriod(hasDates ? c[opens ? "openDate" : "startDate"].toNumber() : 0,
               c[opens ? "endDate" : "closeDate"].toNumber());
  }
  refresh();
  // After `refresh`, so that a countdown started there is seen and its panel does not say
  // "forever".
  if (hasDates && opens && c["openDate"].toInt() == 0 && !widget("Text_time_countdown").visible())
    setText("Text_countDown", "forever"_text);
}

Message ActivityPanel::claim(const Value& defId, const Value& typeId, const Value& num) const {
  return build::ACTIVITY_UPDATE_DETAIL(activityId, defId ? defId : 0, typeId ? typeId : 0, num ? num : 0);
}

void ActivityPanel::send(const Message& order, std::string_view button) {
  request(order, {}, {.button = widget(button)});
}

void ActivityPanel::keepRedPoint(bool isClaimable) {
  const bool hadClaims = std::exchange(hasClaims_, isClaimable);
  // Acts only on the step from claimable to not claimable, so repeated updates do not remove the
  // point again.
  if (hadClaims && !isClaimable && hasNews(activityId)) removeRedPoint(activityId);
}

std::string ActivityPanel::description(const Value& c) const {
  const std::string own = c["desc"].toText();
  return own.empty() ? cfgStore().row(CfgType::ACTIVITY_LIST, activityId)["desc"].toText() : own;
}

void ActivityPanel::showPeriod(double from, double to) {
  const bool isKnown = from > 0 && to > 0, isOver = isKnown && Deadline::at(to).left() <= 0;
  setText("Text_countDown", !isKnown ? ""
                            : isOver ? "over"_text
                                     : me::formatDate(from) + "-" + me::formatDate(to));
  if (!isKnown || isOver) return showTimeLeft(Deadline());
  // Run when a countdown ends, with the same dates. For a period from 100 to 200 opened at 50, it
  // counts to 100, then to 200, and then says that it is over.
  const auto next = [=, this] { showPeriod(from, to); };
  Deadline::at(from).left() > 0 ? showTimeLeft(Deadline::at(from), "beginsIn"_text, next)
                                : showTimeLeft(Deadline::at(to), "timeLeftIs"_text, next);
}

/// What there is to say when the time is up, by the text that counted down to it.
static TextId whatFollows(TextId text) {
  return text == "beginsIn"_text    ? "hasBegun"_text
         : text == "cheaperBy"_text ? "noDiscount"_text
                                    : "over"_text;
}

void ActivityPanel::showTimeLeft(Deadline until, TextId text, Callback<void()> onEnd) {
  auto& label = widget<Text>("Text_time_countdown");
  Node& clock = widget("Image_countdown");
  // The clock shows only while time is left; the label also stays for a known date that has
  // passed, to say what followed.
  clock.setVisible(until.left() > 0);
  label.setVisible(until.isKnown());
  const auto end = [&label, &clock, text] {
    label.setText(whatFollows(text));
    clock.setVisible(false);
  };
  // An earlier countdown would otherwise go on writing to the same label.
  stopCountdown(label);
  if (until.left() <= 0) return end();
  wait_ = 1;
  countDown(label, until,
            {.text = [text](double seconds) { return fillPlaces(text, {me::formatActTimeLeft(seconds)}); },
             .onEnd = own([=, this] {
               // Must come before `onEnd`, which may start the next countdown on the same label;
               // the other way round its text and clock would be overwritten.
               end();
               onEnd();
               askForNext();
             })});
}

// While one request is waiting, further calls do nothing. Each one sent doubles the wait for a
// later one, 1, 2, 4, until a new countdown sets it back to 1.
void ActivityPanel::askForNext() {
  if (next_) return;
  next_ = after(wait_, [this] {
    next_ = {};
    wait_ *= 2;
    sendCommand(build::ACTIVITY_INIT_VIEW(activityId));
  });
}

void closeActivities() { client().events.post(News::closeActivities); }

ClaimState claimState(const Value& status) {
  const int64_t number = status.toInt();
  return number == 1 ? ClaimState::ready : number == 2 ? ClaimState::claimed : ClaimState::locked;
}

// Here 2 means locked, and any number but 1 and 2, such as 0, counts as claimed.
ClaimState reversedClaimState(const Value& status) {
  const int64_t number = status.toInt();
  return number == 1 ? ClaimState::ready : number == 2 ? ClaimState::locked : ClaimState::claimed;
}

// Numbers count from 1, so in a list number 1 is entry 0 and its value decides. Otherwise the
// key's presence is enough, whatever its value.
bool hasMark(const Value& marks, int64_t number) {
  return marks.kind() == Value::Kind::list ? bool(marks[number - 1]) : marks.has(std::to_string(number));
}

// Sorts a copy; entries with equal fields keep their order.
std::vector<Value> sortedBy(std::string_view field, const Value& list) {
  std::vector<Value> entries = list.toVector();
  std::ranges::stable_sort(entries, {}, [field](const Value& entry) { return entry[field].toNumber(); });
  return entries;
}

// Points are kept by button and then by activity; a 1 under any button is enough.
bool hasNews(int64_t activityId) {
  const std::string key = std::to_string(activityId);
  return std::ranges::any_of(rankState().UI_REDPOINT, [&](const auto& button) {
    const auto point = button.second.find(key);
    return point != button.second.end() && point->second == 1;
  });
}

std::vector<ActivityKind>& activityKinds() {
  // Made at the first call, so that other static objects can add to it while the program starts,
  // in whatever order they are built.
  static std::vector<ActivityKind> kinds;
  return kinds;
}
