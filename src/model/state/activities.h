#pragma once

#include <any>
#include <map>
#include <memory>
#include <vector>

#include "model/ById.h"

struct activityButtonData;
struct activityPopupData;
struct activityTabData;
struct sentActivityData;
struct turnplateData;

/// Timed activities.
struct ActivityState {
  std::vector<std::shared_ptr<activityTabData>> activityList;
  int64_t activityId = 0, activityStatus = 0;

  /// The activity whose view was opened last: a shared record of its own kind.
  std::any activityDetail;
  /// That record if it is the one of this activity; null otherwise.
  ///   if (auto days = user().getActivity<signInData>(ACTIVITY_ID_SIGN_IN)) show(days->items);
  template <class T>
  std::shared_ptr<T> getActivity(int64_t id) const {
    auto* kept = std::any_cast<std::shared_ptr<T>>(&activityDetail);
    return kept && (*kept)->activityId == id ? *kept : nullptr;
  }

  // These stay while other activities are looked at.
  std::shared_ptr<turnplateData> activityDetail_trunplate;
  ById<sentActivityData> activityPayData, activityMonthCardData;  // by activity
  int64_t turnplateScore = 0;  // of the paid treasure strip; a shop takes it

  ById<activityButtonData> activity_buttons_show, activity_buttons_down_show;  // by activity
  std::map<int64_t, int64_t> activity_mail_new;                                // by type of mail
  std::vector<std::shared_ptr<activityPopupData>> limitTimeActivityPopupList;
};
