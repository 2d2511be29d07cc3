// A long text in a scroll view, from the top.
#pragma once

#include <string>

#include "engine/core/geometry.h"

class ScrollView;

void fillScrollRichText(ScrollView& view, const std::string& markup);
void fillScrollText(ScrollView& view, const std::string& text, double fontSize = 20, Color color = {});
