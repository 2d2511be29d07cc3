#include "activity/ActivityPanel.h"
#include "activity/activity.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/fillScroll.h"
#include "common/blocks/rewards.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "engine/core/Action.h"
#include "engine/ui/ScrollView.h"
#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/effects.h"
#include "model/formatText.h"
#include "model/state/activities.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

constexpr int slots = 8;
constexpr double slotAngle = 360.0 / slots;

/// Seconds of each turn before the pointer goes to the prize.
constexpr double turns[] = {1,   0.8, 0.6, 0.4, 0.2, 0.2, 0.2, 0.2, 0.2,
                            0.2, 0.2, 0.2, 0.2, 0.1, 0.4, 0.7, 1,   1.3};

/// A wheel that the player turns with vigour. It goes on while he looks at other activities.
class turnplateSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;
  bool isKept() const override { return true; }

 private:
  void init() override;
  void refresh() override;
  void showPrizes();
  void draw();
  void spin(const Value& c);
  void end();
  void skip();

  void showRecords();
  void scrollRecords();
  Node& addRecord(const Value& draw, double line);

  Node &disc_ = widget("Image_turnplate"), &pointer_ = widget("Image_pointer"),
       &star_ = widget("Button_star");
  Node& records_ = widget("Panel_player");
  std::shared_ptr<const turnplateData> wheel_;  // as it was told last
  std::vector<Node*> lights_;
  std::vector<ItemCell*> prizes_;
  int at_ = 0;  // where the pointer stands
  Value won_;   // what it is going to; nothing unless it turns
  bool scrolls_ = false;
};

void turnplateSubcell::init() {
  for (int i = 0; i < slots; ++i) {
    Node& slot = disc_.add(cloneOf("prize"));
    constexpr double radius = 152;
    const double angle = i * slotAngle * std::numbers::pi / 180;
    slot.setPosition({disc_.size().width / 2 + radius * std::sin(angle),
                      disc_.size().height / 2 + radius * std::cos(angle)});
    slot.tag = i;
    lights_.push_back(slot.find("Image_night"));
    prizes_.push_back(&viewOn<ItemCell>(slot, ItemCell::Widgets{.tip = "tip"}));
  }
  fillScrollRichText(widget<ScrollView>("rules"),
                     cfgStore().row(CfgType::ACTIVITY_LIST, activityId)["desc"].toText());
  onClick("Button_star", [this] { draw(); });
  onClick("skip", [this] { skip(); });
  onClick("Button_question", [] { openVigour(build::ACTIVITY_VIGOUR_INFO()); });
  onMessage(MsgType::ACTIVITY_DARW_RECORD, [this] {
    if (!scrolls_) scrollRecords();
  });
}

/// Nobody is disturbed in the middle of a draw.
void turnplateSubcell::refresh() {
  const auto wheel = activityState().getActivity<turnplateData>(activityId);
  if (!won_ && std::exchange(wheel_, wheel) != wheel) {
    showPrizes();
    showRecords();
  }
  setText("Text_activityScore", me::formatThousands(data<turnplateData>().activityNum.toNumber()));
}

void turnplateSubcell::showPrizes() {
  const Value& list = data<turnplateData>().list;
  for (int i = 0; i < slots; ++i)
    list[i] ? prizes_[size_t(i)]->setItem(list[i][0].toInt(), list[i][1].toInt())
            : prizes_[size_t(i)]->clear();
}

// ---------------------------------------------------------------- a draw

/// The server knows whether he has enough: a march, or another day, may have brought more than is shown.
void turnplateSubcell::draw() {
  constexpr int64_t tooFew = 568;
  request(claim(), own([this](const Value& c) {
            c["alertId"].toInt() == tooFew ? showTip("tooLittleVigour"_text) : spin(c);
          }),
          {.fits = ownerless([id = activityId](const Value& c) {
             return c["activityId"].toInt() == id || c["alertId"].toInt() == tooFew;
           }),
           .button = star_});
}

void turnplateSubcell::spin(const Value& c) {
  const auto all = data<turnplateData>().list.items();
  const auto prizes = all.first(std::min<size_t>(all.size(), slots));
  const auto prize =
      std::ranges::find(prizes, c["itemId"].toInt(), [](const Value& entry) { return entry[0].toInt(); });
  won_ = Value::list({Value::list({c["itemId"], c["itemNumber"]})});
  if (prize == prizes.end()) return end();  // it has been won all the same
  me::setBtnEnabled(star_, false);
  widget("skip").setVisible(true);
  lights_[size_t(at_)]->run(Action::fadeTo(0.2, 0));

  std::vector<Action> there, around;
  for (const double seconds : turns) {
    there.push_back(Action::rotateBy(seconds, 360));
    around.push_back(Action::rotateBy(seconds, -360));
  }
  // All around to the same slot again, and not always to the very middle of it.
  const double beside = std::remainder(pointer_.rotation() - at_ * slotAngle, 360);
  const int from = std::exchange(at_, int(prize - prizes.begin())),
            hops = (at_ - from + slots - 1) % slots + 1;
  there.push_back(Action::rotateBy(0.6, hops * slotAngle - beside + double(me::randomInt(33)) - 17));
  there.push_back(Action::call(own([this] { end(); })));
  disc_.run(Action::sequence(around));
  pointer_.run(Action::sequence(there));
}

void turnplateSubcell::end() {
  me::setBtnEnabled(star_, true);
  widget("skip").setVisible(false);
  lights_[size_t(at_)]->run(Action::fadeTo(0.5, 255));
  showRewardPopup(rewardList({std::exchange(won_, {})}));
  refresh();
  if (!scrolls_) scrollRecords();
}

void turnplateSubcell::skip() {
  disc_.stopActions();
  pointer_.stopActions();
  disc_.setRotation(0);
  pointer_.setRotation(at_ * slotAngle);
  end();
}

// ---------------------------------------------------------------- who has won what

constexpr int lines = 8;

Node& turnplateSubcell::addRecord(const Value& draw, double line) {
  const Value& item = cfgStore().row(CfgType::ETC, draw["itemId"]);
  auto& label = records_.make<richTextLabel>(
      formatText("wonByPlayer"_text, Markup::escape(draw["name"].toText()),
                 std::string(qualityColorHex(item["quality"].toInt())), item["name"], draw["itemNumber"]));
  label.setAnchor({0, 0.5});
  label.setScale(std::min(1.0, (records_.size().width - 12) / std::max(label.size().width, 1.0)));
  const double height = records_.size().height / lines;
  label.setPosition({8, records_.size().height - (line + 0.5) * height});
  return label;
}

void turnplateSubcell::showRecords() {
  records_.removeChildren();
  // The lowest first, which is the first to go.
  const std::vector<Value> waiting = takeWinners(SIZE_MAX);
  for (size_t line = std::min<size_t>(waiting.size(), lines); line-- > 0;)
    addRecord(waiting[line], double(line));
}

/// The next one comes in from above, one after the other. During a draw they wait, so as not to tell it.
void turnplateSubcell::scrollRecords() {
  const std::vector<Value> next = takeWinners(star_.enabled() ? 1 : 0);
  scrolls_ = !next.empty();
  if (!scrolls_) return;
  addRecord(next.front(), -1);
  for (const auto& label : records_.children())
    label->run(Action::moveBy(0.5, {0, -records_.size().height / lines}));
  after(1.25, [this] {
    if (records_.children().size() > lines) records_.children().front()->remove();
    scrollRecords();
  });
}

const Activities<turnplateSubcell> turnplate{ACTIVITY_ID_TURNPLATE};

}  // namespace
