#pragma once

class Node;

/// Up to four stars in a row above the node, in place of what was in it.
void showHeroStars(Node& node, int count);
