#pragma once

#include <any>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "model/ById.h"
#include "protocol/Value.h"

struct activityButtonData;
struct activityPopupData;
struct activityTabData;

/// Timed activities.
struct ActivityState {
  std::vector<std::shared_ptr<const activityTabData>> activityList;
  int64_t activityId = 0, activityStatus = 0;

  /// What is known of each activity whose view was opened: a shared record of its own kind.
  std::map<int64_t, std::any> activityDetail;
  /// Null where the server has not told of it, or tells it in another form.
  ///   if (auto days = activityState().getActivity<signInData>(ACTIVITY_ID_SIGN_IN)) show(days->items);
  template <class T>
  std::shared_ptr<const T> getActivity(int64_t id) const {
    const auto known = activityDetail.find(id);
    auto* record =
        known == activityDetail.end() ? nullptr : std::any_cast<std::shared_ptr<T>>(&known->second);
    return record ? *record : nullptr;
  }
  template <class T>
  std::shared_ptr<T> getActivity(int64_t id) {
    return std::const_pointer_cast<T>(std::as_const(*this).template getActivity<T>(id));
  }

  int64_t turnplateScore = 0;  // of the paid treasure strip; a shop takes it

  ById<activityButtonData> activity_buttons_show, activity_buttons_down_show;  // by activity
  std::map<int64_t, int64_t> activity_mail_new;                                // by type of mail
  std::vector<std::shared_ptr<const activityPopupData>> limitTimeActivityPopupList;
};
const ActivityState& activityState();

/// Who won what at the vigour wheel, each shown once: the next ones.
std::vector<Value> takeWinners(size_t most);
/// The reports of an activity have been looked at.
void readActivityMails(int64_t type);
/// The next one to be shown; null if none is left.
std::shared_ptr<const activityPopupData> takeActivityPopup();
