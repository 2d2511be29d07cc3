#pragma once

#include <cstdint>
#include <string_view>

/// What the workers of the city do.
enum WorkerJob : int64_t {
  JOB_NONE = 0,
  JOB_FARMER = 1,
  JOB_TIMBERJACK = 2,
  JOB_HEWER = 3,
  JOB_COLLECTER = 4,
  JOB_MILITARY = 5,
  JOB_TECH = 6,
  JOB_BUILDER = 7,
};
/// Of those who work in a type of building.
WorkerJob getJobTypeOfBuilding(std::string_view type);

/// Taxes can be raised today.
bool isTaxLeft();

/// Whether one of the technologies that each culture has for itself is in force.
bool hasStudiedTech22();
