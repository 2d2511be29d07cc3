// Who works where in the city, and who may.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "protocol/Value.h"
#include "rules/city.h"

/// How many workers one place takes.
struct WorkerLimits {
  int64_t least = 0, most = 0;
  int64_t present = 0;  // are there already

  /// What speaks against another number of them, while so many others are `idle`. The city may lack some
  /// (fewer than none are idle): then they can still be taken away.
  enum Refusal { none, tooMany, notIdle, tooFew };
  Refusal refusal(int64_t count, int64_t idle) const;
  /// The allowed number that is closest; nothing if none is.
  std::optional<int64_t> nearest(int64_t count, int64_t idle) const;
};

/// What players call the jobs, from the first WorkerJob on.
inline constexpr TextId jobNameTexts[] = {"farmers"_text, "loggers"_text,  "masons"_text,  "gatherers"_text,
                                          "army"_text,    "scholars"_text, "builders"_text};

/// The share of the places that is taken, as players read it: "37%".
std::string efficiency(int64_t workers, int64_t most);

/// A building with places for workers, a building site with places for builders, or a spot to gather at. A
/// building that is upgraded is a site too.
struct Workplace {
  WorkerJob job = JOB_NONE;
  int64_t plot = 0;
  Value def;  // BUILDING row, of a site what is being built; CITY_RAND_RESOURCE row of a spot
  WorkerLimits workers;

  bool isFull() const { return workers.present >= workers.most; }
  /// How much longer what goes on there takes with that many workers; nothing if nothing does.
  std::optional<double> secondsLeft(int64_t count) const;
};

/// All of the city.
std::vector<Workplace> workplaces();
/// What is built on the plot, else who works there.
std::optional<Workplace> workplaceAt(int64_t plot);

/// An entry of CITY_BUILDING_FARMERCHANGE.
Value workersWanted(const Workplace& place, int64_t count);
