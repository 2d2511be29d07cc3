#pragma once

#include "model/records/Record.h"
#include "model/time.h"

/// An orchard, a quarry: a place in the city where workers gather for a while.
struct randResourceData : defData<CfgType::CITY_RAND_RESOURCE> {
  int64_t place = c["place"].toInt();
  int64_t value = c["value"].toInt();        // of the row's `out`, so much is gathered
  int64_t work = c["work"].toInt();          // 1 idle, 2 being worked, 3 exhausted
  int64_t outValue = c["outValue"].toInt();  // waits to be collected
  Deadline leftTime{left()};                 // until all is gathered, if they work

 private:
  double left() const {
    const double out = getDef()["out"].toNumber(), seconds = getDef()["time"].toNumber();
    return out > 0 ? 1000 * (out - double(value)) / out * seconds : 0;
  }
};
