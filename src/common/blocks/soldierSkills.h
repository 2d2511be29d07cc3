#pragma once

#include "protocol/Value.h"

class Node;

/// What soldiers of a CFG_SOLDIER row can do, a line for each skill, in a <column>.
void showSoldierSkills(Node& column, const Value& soldier);
