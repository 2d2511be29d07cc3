/*
 * Puts a badge on a widget and keeps it in step with a condition. The constructor attaches a
 * function to the widget's view that evaluates the condition and hands the result to set.
 */
#include "common/blocks/RedPoint.h"

#include "engine/ui/Image.h"
#include "model/Journey.h"
#include "model/state/ranks.h"
#include "protocol/Connection.h"
#include "protocol/Message.h"
#include "protocol/build.h"

RedPoint::RedPoint(View& window, std::string_view name, Callback<bool()> shown) {
  // The name is copied, because the function outlives the string view it came from.
  if (!shown) shown = [button = std::string(name)] { return hasRedPoint(button); };
  Node& widget = window.widget(name);
  viewOn<View>(widget).shows([&widget, shown = std::move(shown)] { set(widget, shown()); });
}

void RedPoint::set(Node& widget, bool on) {
  Node* point = widget.find("redpoint");
  // The badge is made when it is first needed; later calls find it by its name and only switch its
  // visibility.
  if (!point && on) {
    point = &widget.make<Image>("badge.png");
    point->setName("redpoint");
    point->setPins({.edges = Pins::right | Pins::top, .at = {.top = -6, .right = -6}});
  }
  if (point) point->setVisible(on);
}

bool hasRedPoint(std::string_view button) {
  const auto points = rankState().UI_REDPOINT.find(std::string(button));
  // Only points with the value 1 count, and an unknown button has none.
  return points != rankState().UI_REDPOINT.end() &&
         std::ranges::any_of(points->second, [](const auto& point) { return point.second == 1; });
}

void removeRedPoint(const Value& id, bool tell) {
  const std::string key = id.toText();
  forgetRedPoint(key);
  if (tell) sendCommand(build::MSG_RED_POINT_REMOVE(key));
}
