// The tags that layouts know.
#pragma once

#include <memory>
#include <string_view>

class Node;

/// A fresh widget for the tag ("button"); nothing for a tag that nobody knows.
std::unique_ptr<Node> makeWidget(std::string_view tag);
