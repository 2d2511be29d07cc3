#pragma once

#include "common/View.h"
#include "model/state/ranks.h"
#include "protocol/Message.h"

/// What there is to do in the city follows from these.
inline constexpr auto workChanged = {MsgType::CITY_BUILDING_FARMERCHANGE,
                                     MsgType::CITY_BUILDING_STRUCT_FINISH,
                                     MsgType::CITY_BUILDING_UPLEVEL,
                                     MsgType::CITY_BUILDING_UPLEVEL_FINISH,
                                     MsgType::CITY_BUILDING_CANCEL,
                                     MsgType::WONDER_CHANGE_FINISH,
                                     MsgType::CITY_TAX_INFO,
                                     MsgType::CITY_P_SOLDIER,
                                     MsgType::CITY_P_SOLDIER_FINISH,
                                     MsgType::CITY_P_REVERT_SOLDIER,
                                     MsgType::CITY_P_REVERT_SOLDIER_FINISH,
                                     MsgType::CITY_TECH_UPLEVEL,
                                     MsgType::CITY_TECH_FINISH,
                                     MsgType::RUNE_INFO,
                                     MsgType::RUNE_BACKPACK,
                                     MsgType::RUNE_SEARCH_RIGHT_INIT,
                                     MsgType::RUNE_CASE_ACTIVE};

/// Keeps the red point of a widget up to date: the child "redpoint", or one that is made in its upper right
/// corner.
///
///   RedPoint(*this, "payBtn");                                           // by what the server has told
///   RedPoint(*this, "relicBtn", [] { return hasFreeRuneSlot(); });
class RedPoint {
 public:
  /// Looks anew whenever something has been looked at, begun or finished.
  RedPoint(View& window, std::string_view widget, Callback<bool()> shown = {});

  static void set(Node& widget, bool on);
};

/// Calls it whenever something new has come or has been looked at.
void onRedPoints(View& window, Callback<void()> f);

/// Whether anything has a point that is shown at the button of that name.
bool hasRedPoint(std::string_view button);
/// It has been looked at. `tell`: the server should know.
void removeRedPoint(const Value& id, bool tell = true);
