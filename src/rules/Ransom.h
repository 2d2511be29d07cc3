#pragma once

#include <array>
#include <cstdint>

/// What the player gives of his resources to free his city. He never gives more than it takes, except for the
/// rest of a unit.
struct Ransom {
  struct Resource {
    int64_t points;  // for each unit
    int64_t owned;
    int64_t given = 0;
  };
  int64_t paid, price;  // points
  std::array<Resource, 4> resources;

  /// Points that the choice is worth.
  int64_t chosen() const;
  /// Gives so much of one of them, as far as it is owned and needed.
  void give(size_t resource, int64_t amount);
};
