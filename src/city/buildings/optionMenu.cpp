#include "city/buildings/optionMenu.h"

void openSpotMenu(const randResourceData&, Callback<void(std::string_view)>) {}
