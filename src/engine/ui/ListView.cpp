/*
 * Scrolls a Flow of items, whose direction has to follow the way of scrolling, so setWay changes
 * both.
 */
#include "engine/ui/ListView.h"

#include "engine/ui/Attributes.h"

ListView::ListView(Way way) : ScrollView(way, std::make_unique<Flow>(way == horizontal)) {}

void ListView::setWay(Way way) {
  ScrollView::setWay(way);
  flow().setHorizontal(way == horizontal);
}

void ListView::load(const Attributes& attributes) {
  ScrollView::load(attributes);
  setGap(attributes.number("gap"));
}
