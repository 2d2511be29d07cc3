#pragma once

#include <string>

// Where this build finds its resources. Defined in a file of their own, so that compilers in other checkouts
// share what they have compiled.
extern const std::string RESOURCE_DIR, GENERATED_RESOURCE_DIR, PRACTICE_DIR;
