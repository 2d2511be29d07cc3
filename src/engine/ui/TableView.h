#pragma once

#include <map>
#include <optional>

#include "engine/draw/Canvas.h"
#include "engine/ui/ScrollView.h"

/// A list that may be long: only the rows in view exist. One that leaves is dropped and one that enters is
/// made anew, so nothing of another row clings to it; a row under the finger stays until that lets go.
/// Windows use it through TableList and GridList.
class TableView : public ScrollView {
 public:
  explicit TableView(Way way = vertical) : ScrollView(way) {}

  /// What it shows, counted from 0.
  struct Rows {
    int count = 0;
    Callback<std::unique_ptr<Node>(int row)> make;  // filled
    Callback<Size(int row)> size;
    bool grid = false;  // as many side by side as fit
  };
  /// Keeps the place like `reload`.
  void setRows(Rows rows, std::optional<int> first = {});
  /// Makes all rows anew, at once. What the player looks at stays where it is, also where he has scrolled in
  /// a row, or the given row comes first.
  void reload(std::optional<int> first = {});
  /// Makes one row anew, if it is in view.
  void renew(int row);

  int count() const { return int(places_.size()); }
  /// Of all rows together, along the way that it scrolls.
  double length() const { return places_.empty() ? 0 : places_.back().along + places_.back().length; }
  /// The row, if it is in view.
  Node* row(int row) const;
  /// Moves as little as it takes to show the row.
  void scrollToRow(int row, double seconds = 0);
  void setGap(double points);

  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new TableView(*this)); }
  TableView(const TableView& other) : ScrollView(other), crest_(other.crest_), gap_(other.gap_) {}
  void draw(Canvas& canvas) override;
  void cloned() override;
  void fitInner() override;
  void moved() override { refresh(); }

 private:
  struct Place {  // along the way that it scrolls, and across it
    double along, length, across, width;
  };
  struct Shown {
    Weak<Node> node;
    Place place;
    bool old = false;  // to be made anew
  };
  bool sideways() const { return way() == horizontal; }
  void refresh(bool keepsPlaces = true);
  void putRow(Node& node, const Place& place);

  PicturePtr crest_;  // fills the room that few rows leave
  Rows rows_;
  double gap_ = 0;
  std::vector<Place> places_;
  std::map<int, Shown> shown_;
  bool refreshing_ = false, again_ = false;
};
