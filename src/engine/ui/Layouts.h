#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/Node.h"
#include "engine/ui/Attributes.h"

class Files;

/// Builds windows from layout files; docs/layouts.md describes the format. A file is read once and kept.
class Layouts {
 public:
  explicit Layouts(Files& files);

  /// Finds the layout by the name that code knows ("vaa.csb"; a folder in front does not matter) and builds
  /// it. A broken or missing one is reported and gives an empty window.
  std::unique_ptr<Node> load(std::string_view name);
  /// Whether there is a layout of that name.
  bool has(std::string_view name);
  /// Files have come or gone: from now on layouts are read anew.
  void refresh();
  /// Every layout, by the name of its file.
  std::vector<std::string> names();
  /// Reads another file of the same kind, with its repeats; empty if it is missing or broken, which is
  /// reported.
  Element read(const std::string& path, std::string_view name);

 private:
  const Element* element(std::string_view name);

  Files& files_;
  std::map<std::string, std::string, std::less<>> index_;  // layout name -> file below layouts/
  std::map<std::string, std::map<std::string, std::vector<std::pair<std::string, std::string>>>> styles_;
  std::map<std::string, Element, std::less<>> read_;
  bool started_ = false;
  void start();
};
