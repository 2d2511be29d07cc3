/*
 * Turns a tag's name into a new widget by way of a fixed table of functions. `makeWidget` goes
 * through it from the top and calls the function beside the first matching name.
 */
#include "engine/ui/widgets.h"

#include "engine/anim/AnimNode.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Flow.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListView.h"
#include "engine/ui/PageView.h"
#include "engine/ui/Particles.h"
#include "engine/ui/RadialTimer.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"

namespace {

// The constructor's arguments are part of the template, so every entry has the same plain function
// type: `make<Flow, true>` is a function without parameters that builds `Flow(true)`.
template <class T, auto... arguments>
std::unique_ptr<Node> make() {
  return std::make_unique<T>(arguments...);
}

struct Tag {
  std::string_view name;
  std::unique_ptr<Node> (*make)();
};

// What sets tags of the same widget apart is their style in res/layouts/styles.xml.
const Tag tags[] = {
    {"anim", make<AnimNode>},       {"backdrop", make<Image>},      {"bar", make<Bar>},
    {"button", make<Button>},       {"checkbox", make<CheckBox>},   {"column", make<Flow, false>},
    {"image", make<Image>},         {"layout", make<Node>},         {"list", make<ListView>},
    {"node", make<Node>},           {"pages", make<PageView>},      {"panel", make<Image>},
    {"particles", make<Particles>}, {"radial", make<RadialTimer>},  {"row", make<Flow, true>},
    {"scroll", make<ScrollView>},   {"slider", make<Slider>},       {"table", make<TableView>},
    {"text", make<Text>},           {"textfield", make<TextField>}, {"window", make<Image>},
};

}  // namespace

// The name must match exactly, capitals included. Callers have to expect null, and they own what
// they get.
std::unique_ptr<Node> makeWidget(std::string_view tag) {
  for (const Tag& known : tags)
    if (known.name == tag) return known.make();
  return nullptr;
}
