#pragma once

class Node;

/// How much larger the letters on a small cell must be than on one of full size to be read as well, `most`
/// times at the most. That a whole window is drawn smaller on a low screen doesn't count.
double letterScale(const Node& cell, double most);
