#pragma once

#include "engine/ui/ScrollView.h"

/// Pages side by side, each as large as the view, turned by a drag or by code.
class PageView : public ScrollView {
 public:
  PageView();

  /// Makes that many pages and shows the first. Each is filled once, when it first comes into view.
  void setPages(int count, Callback<void(Node& page, int index)> fill);
  int count() { return int(inner().children().size()); }
  int page() const { return page_; }
  /// Raises no event. Where there is no such page, nothing happens.
  void turnTo(int page, double seconds = 0.3);
  /// The player has turned to another page.
  void onTurn(Callback<void(int page)> f) { turned_ = std::move(f); }
  /// How far a drag must go to turn the page; half a page unless told otherwise. A quick one always turns it.
  void setTurnDistance(double points) { turnDistance_ = points; }

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new PageView(*this)); }
  PageView(const PageView& other);
  void fitInner() override;
  void moved() override;
  void dragBegan() override {}  // a page that turns under the finger goes on until it is dragged
  void dragMoved(Vec2 by) override;
  void dragEnded(Vec2 velocity) override;
  bool wheel(Vec2) override { return false; }  // it would come to rest between two pages

 private:
  std::vector<bool> filled_;
  Callback<void(Node&, int)> fill_;
  Callback<void(int)> turned_;
  int page_ = 0;
  double turnDistance_ = 0;
};
