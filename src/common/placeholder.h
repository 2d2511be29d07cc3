#pragma once

#include <string_view>

#include "engine/core/lifetime.h"

/// Stands behind the front door of a window that is not built yet: its title, and a way out.
void openPlaceholder(std::string_view className, std::string_view titleId, Callback<void()> onClosed = {});
