#pragma once

#include "engine/core/Node.h"

/// Children one after the other: a row from the left or a column from the top, as large as they are together.
class Flow : public Node {
 public:
  explicit Flow(bool horizontal) : horizontal_(horizontal) {}

  void setHorizontal(bool on);
  void setGap(double points);
  void arrange() override;
  void load(const Attributes& attributes) override;

 protected:
  std::unique_ptr<Node> copy() const override { return std::unique_ptr<Node>(new Flow(*this)); }
  Flow(const Flow&) = default;
  void childrenChanged() override { arrange(); }
  void childResized() override { arrange(); }

 private:
  bool horizontal_;
  double gap_ = 0;
  enum class Across { low, centre, high } across_ = Across::centre;
  bool busy_ = false;
};
