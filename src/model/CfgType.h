/*
 * Makes one enumerator with its number from each kinds.def entry.
 */
#pragma once

enum class CfgType {
#define KIND(name, number) name = number,
#define INDEX(name, number, source) name = number,
#include "model/kinds.def"
};
