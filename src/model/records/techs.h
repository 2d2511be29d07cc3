#pragma once

#include <string_view>

#include "model/records/Record.h"
#include "model/time.h"

enum TechStatus : int64_t {
  TECH_UNUSED = 1,  // something is needed first
  TECH_USED = 2,    // in force
  TECH_UNLOCKED = 3,
  TECH_TECHING = 4,  // being researched
  TECH_FINISH = 5,   // in force since the last full list; only of the city
  // only of the alliance
  TECH_GIVEN = 5,          // has its points, not in force yet
  TECH_TECHING_UNSED = 6,  // researched without having been in force
};

/// One level of a technology of the city.
struct techData : defData<CfgType::TECH_UPDATE> {
  techData(int64_t defId, int64_t lockStatus) : defData(defId), lockStatus(lockStatus) {}

  int64_t lockStatus;  // a TechStatus
  Deadline countdown;
  int64_t buildIndex = -1;  // plot of the building that researches it

  static constexpr std::string_view TECH_ENABLE = "keji_tubiankuang_liang_01.png",
                                    TECH_UNENABLE = "keji_tubiankuang_liang_03.png",
                                    TECH_TITLE_ENABLE = "ui_tech_text_bg.png",
                                    TECH_TITLE_UNENABLE = "ui_tech_text_bg.png";
};

/// One level of a technology of the alliance.
struct familyTechData : defData<CfgType::TECH_FAMILY> {
  familyTechData(int64_t defId, int64_t lockStatus = TECH_UNUSED, int64_t point = 0)
      : defData(defId), lockStatus(lockStatus), point(point) {}

  int64_t lockStatus;  // a TechStatus
  int64_t point;       // given so far
  Deadline countdown;

  static constexpr std::string_view TECH_ENABLE = "keji_tubiankuang_liang.png",
                                    TECH_UNENABLE = "keji_tubiankuang_hui.png",
                                    TECH_TITLE_ENABLE = "keji_beijing_shuliang_liang.png",
                                    TECH_TITLE_UNENABLE = "keji_beijing_shuliang_an.png";
};

/// The player's gifts to the alliance.
struct AllianceGivenData : Record {
  Deadline countDown{c["countDown"]};        // until the next gift
  int64_t gongxian = c["gongxian"].toInt();  // contribution owned
};
