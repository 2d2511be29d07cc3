/*
 * Turns the cells of a building's row into what is drawn: the entry for the town's age, a point, a
 * picture and the animation on it. showBuilding() sets and fits the picture, then adds the
 * animation as a child of it.
 */
#include "city/buildings/buildingLook.h"

#include <fmt/format.h>

#include "common/me.h"
#include "engine/anim/AnimNode.h"
#include "engine/ui/Image.h"
#include "model/text.h"
#include "rules/icons.h"

std::string ofThisAge(const Value& list) {
  const std::string text = list.toText();
  const auto entries = me::splitStr(text, ';');
  if (entries.empty()) return "";
  // For "66,48;50,40" age 1 gives "50,40", while age 5 is past the end and gives "66,48".
  const auto age = size_t(getEra());
  return std::string(entries[age < entries.size() ? age : 0]);
}

Vec2 pointOf(std::string_view text, char separator) {
  const auto numbers = me::splitStr(text, separator);
  // Text with fewer than two numbers gives the point 0, 0.
  return numbers.size() < 2 ? Vec2{} : Vec2{Value(numbers[0]).toNumber(), Value(numbers[1]).toNumber()};
}

void showBuilding(Image& icon, const Value& row, Size box) {
  icon.setPicture(getEraIcon(row));
  me::fitImage(icon, box.width, box.height);
  showBuildingAnimation(icon, row);
}

/// "3:120|200": the animation building_3 at that point of the picture.
void showBuildingAnimation(Image& icon, const Value& row, double scale) {
  const std::string wanted = ofThisAge(row["ani"]);
  const auto parts = me::splitStr(wanted, ':');
  Node* shown = icon.find("obj_ani");
  if (parts.size() < 2) return;
  const std::string name = fmt::format("building_{}", parts[0]);
  // The same animation plays on, so that a repeated refresh does not start it from the beginning.
  if (shown && std::any_cast<std::string>(shown->data) == name) return;
  if (shown) shown->remove();
  auto& animation = icon.make<AnimNode>(name);
  animation.setName("obj_ani");
  // Must be a std::string, since the test above casts to exactly that type.
  animation.data = name;
  animation.setPosition(pointOf(parts[1], '|') * scale);
  animation.setScale(scale);
  animation.play("idle", true);
}
