/*
 * Holds the list in a function's static, so that it exists as soon as the first global AtStart
 * registers, whatever the order of files.
 */
#include "common/AtStart.h"

std::vector<void (*)()>& AtStart::all() {
  static std::vector<void (*)()> features;
  return features;
}
