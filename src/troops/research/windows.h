// The windows that a tree of technologies opens.
#pragma once

#include <cstdint>

/// What the next level takes and brings.
void openTechDetail(int64_t techid);
/// How long the study still takes, and what makes it shorter.
void openRunningStudy(int64_t techid);

/// The same of the alliance's.
void openAllianceTechDetail(int64_t techid);
void openRunningAllianceStudy(int64_t techid);
