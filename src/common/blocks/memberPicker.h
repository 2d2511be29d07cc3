#pragma once

#include <string>

#include "engine/core/lifetime.h"

/// The player chooses somebody of his alliance by name; himself only where that makes sense.
///
///   chooseMember(own([this](const std::string& name) { name_.setText(name); }));
void chooseMember(Owned<void(const std::string& name)> chosen, bool orHimself = false);
