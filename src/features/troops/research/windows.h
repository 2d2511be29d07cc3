// The windows that a tree of technologies opens.
#pragma once

#include <cstdint>

class Value;
class View;

/// What the next level takes and brings.
void openTechDetail(int64_t techid);
/// How long the study still takes, and what makes it shorter.
void openRunningStudy(int64_t techid);

/// The same of the alliance's.
void openAllianceTechDetail(int64_t techid);
void openRunningAllianceStudy(int64_t techid);

/// Name, effect and level of a technology that is being studied, on either window about it. `row`: its next
/// level.
void describeTech(View& window, const Value& row, int64_t level, int64_t highest);
/// The same on the windows about a technology that can be studied.
void describeNextLevel(View& window, const Value& row, int64_t level, int64_t highest);
