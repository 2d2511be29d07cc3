#pragma once

#include <algorithm>
#include <vector>

#include "common/View.h"
#include "common/blocks/ClaimButton.h"
#include "model/records/activities.h"
#include "model/state/activities.h"
#include "protocol/Message.h"

/// The base of what the activities window shows beside its list. Each activity, or kind of activities, has a
/// class, a layout and a file of its own; docs/activities.md leads through a new one.
///
///   class freshMeatSubcell final : public ActivityPanel {
///    public:
///     using ActivityPanel::ActivityPanel;
///
///    private:
///     void refresh() override { setText("strengthNum", content()["power"].toText()); }
///   };
///   const Activities<freshMeatSubcell> freshMeat{ACTIVITY_ID_FRESH_MEAT};
class ActivityPanel : public View {
 public:
  ActivityPanel(Node& node, const Value& opened);
  /// Shows an answer that the player's state has taken in: at first once the panel has its place in the
  /// window, since texts wrap at its width.
  void open(const Value& opened);
  const Value& opened() const { return opened_; }

  const int64_t activityId;

  /// Whether it stays in the window, unseen, while the player looks at others.
  virtual bool isKept() const { return false; }

 protected:
  /// Fills the panel, as `View::shows` does.
  virtual void refresh() = 0;
  /// Something has happened: an update of this activity has come, and the player's state knows of it.
  virtual void update(const Value& c) {}

  /// The activity's record in the player's state: empty if the server has sent another kind. Ask for it anew
  /// each time; the next message may put another one in its place.
  template <class T>
  const T& data() const {
    static const T none{};
    const auto record = activityState().getActivity<T>(activityId);
    return record ? *record : none;
  }
  /// The same for activities without a kind of their own: what was sent.
  const Value& content() const { return data<sentActivityData>().content; }
  /// When a time left that was sent is over.
  Deadline until(std::string_view field, double unit = 1000) const {
    return data<sentActivityData>().until(field, unit);
  }

  /// The order to claim a reward.
  Message claim(const Value& defId = 0, const Value& typeId = 0, const Value& num = 0) const;
  /// Asks for what comes next, now that it is due. Servers may be late, so it waits longer each time.
  void askForNext();
  /// Sends an order. Its button rests until the answer is there.
  void send(const Message& order, std::string_view button);
  bool isRead_ = false;  // whoever sees the panel has seen what its red point stands for
  /// Takes the red point away once nothing is left to claim.
  void keepRedPoint(bool isClaimable);
  /// The same for steps or chests.
  template <class T>
  void keepRedPoint(const std::vector<T>& rewards) {
    keepRedPoint(std::ranges::count(rewards, ClaimState::ready, &T::state) > 0);
  }

  // ---- the widgets of "activityHead", where the layout includes it: the base fills them by what was sent
  /// What it is about, as markup, by what was sent.
  virtual std::string description(const Value& c) const;
  /// Moments of the server's time; without both there is nothing to see. Counts to the first, then to the
  /// last.
  void showPeriod(double from, double to);
  /// `text`: with a place for the time. Once it is over, something else stands there until the server has
  /// told what comes next.
  void showTimeLeft(Deadline until, TextId text = "timeLeftIs"_text, Callback<void()> onEnd = {});

 private:
  void fill();

  Value opened_;
  bool hasClaims_ = true;  // as far as its red point tells
  Timer next_;
  double wait_ = 1;
};

/// Closes the activities window, for what leads elsewhere: before the next window opens.
void closeActivities();

/// How far a reward is by the "status" that most activities send.
ClaimState claimState(const Value& status);
/// The same where 0 stands for claimed, and 2 for not yet reached.
ClaimState reversedClaimState(const Value& status);
/// Whether one of the marks is for that number: {"2": 1} and [null, 1] both mark the second.
bool hasMark(const Value& marks, int64_t number);
/// The entries of a list, by a number that each of them has.
std::vector<Value> sortedBy(std::string_view field, const Value& list);
/// The picture of an activity, in the list and on its panel.
std::string activitySign(int64_t activityId);
/// Whether the activity has something new, as the HUD's buttons know it.
bool hasNews(int64_t activityId);

// ---- which panel an activity has

struct ActivityKind {
  std::vector<int64_t> ids;
  bool (*fits)(const Value& c);  // by what is sent; always if null
  Made<ActivityPanel> (*make)(const Value& c);
};
std::vector<ActivityKind>& activityKinds();

/// Tells the activities window of a panel: a constant beside its class.
template <class T>
class Activities {
 public:
  /// `fits`: where what is sent decides between several panels.
  Activities(std::initializer_list<int64_t> ids, bool (*fits)(const Value& c) = nullptr) {
    activityKinds().push_back(
        {ids, fits, [](const Value& c) -> Made<ActivityPanel> { return makeView<T>(className<T>(), c); }});
  }
};
