#pragma once

#include "engine/ui/Flow.h"
#include "engine/ui/ScrollView.h"

/// Items one after another, each of its own size, which may change later. Items are children like any others:
/// list.add(std::move(item)), item.remove(), list.removeChildren(),
/// list.scrollToNode(item). For many alike, take a TableView.
class ListView : public ScrollView {
 public:
  explicit ListView(Way way = vertical);

  const std::vector<std::unique_ptr<Node>>& items() { return flow().children(); }
  void setGap(double points) { flow().setGap(points); }
  void setWay(Way way) override;

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new ListView(*this)); }
  ListView(const ListView&) = default;
  void fitInner() override {}  // as large as the items

 private:
  Flow& flow() { return static_cast<Flow&>(inner()); }
};
