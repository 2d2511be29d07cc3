#pragma once

#include "common/View.h"

/// A page of the altar's window.
class AltarPage : public View {
 public:
  using View::View;
  /// The plans take a type of runes, the bag and the materials a quality; 0: all.
  void setFilter(int64_t filter) {
    filter_ = filter;
    shows([this] { refresh(); });
  }

 protected:
  virtual void refresh() = 0;
  int64_t filter_ = 0;
};

/// Its widgets belong to the window.
template <class T>
T& addAltarPage(Node& place) {
  auto page = makeView<T>();
  page->node().setWindow(false);
  T& added = *page;
  place.add(page.release());
  return added;
}
