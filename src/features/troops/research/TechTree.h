#pragma once

#include <map>

#include "common/View.h"
#include "model/CfgStore.h"
#include "model/time.h"

class Shape;

/// How a tree shows a technology.
struct TechFace {
  enum State { locked, open, known, studied };

  Value row;  // of any of its levels: its name, picture, place and needs are the same in all
  State state = locked;
  int64_t level = 0, highest = 0;  // the player has, and there is
  Deadline ready = {};             // while it is studied
  double given = 0;                // part of the gifts that the next level takes
  bool recommended = false;
};

/// How far the technology of a row goes: the level of the last row that follows it.
int64_t highestLevel(CfgType kind, Value row);

/// A tree of technologies, on the layout "techView": those of a building or the alliance's.
class TechTree : public View {
 public:
  using View::View;

 protected:
  /// All of the tree, by `techid`; the same ones each time.
  void show(const std::map<int64_t, TechFace>& faces);
  /// Null if it is not in the tree.
  Node* cellOf(int64_t techid) const;
  /// Brings its cell into the middle.
  void lookAt(int64_t techid, double seconds = 0);
  /// The player has tapped it.
  virtual void chosen(int64_t techid) = 0;

 private:
  class Cell;
  void makeCells(const std::map<int64_t, TechFace>& faces);

  std::map<int64_t, Cell*> cells_;
  Shape* links_ = nullptr;
};
