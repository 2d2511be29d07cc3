#include "engine/files/Files.h"

#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

std::optional<fs::path> pathInside(std::string_view name) {
  fs::path relative(name);
  if (name.empty() || relative.is_absolute()) return {};
  for (const auto& step : relative)
    if (step == "..") return {};
  return relative.lexically_normal();
}

Files::Files(fs::path writable) : writable_(std::move(writable)) {
  std::error_code ignored;
  fs::create_directories(writable_, ignored);
}

void Files::addSearchPath(fs::path folder, bool inFront) {
  std::erase(searchPaths_, folder);
  searchPaths_.insert(inFront ? searchPaths_.begin() : searchPaths_.end(), std::move(folder));
}

std::optional<fs::path> Files::find(std::string_view name) const {
  const auto relative = pathInside(name);
  if (!relative) return {};
  for (const auto& folder : searchPaths_) {
    std::error_code ignored;
    if (fs::is_regular_file(folder / *relative, ignored)) return folder / *relative;
  }
  return {};
}

std::optional<std::string> Files::read(std::string_view name) const {
  auto path = find(name);
  if (!path) return {};
  std::ifstream in(*path, std::ios::binary);
  std::ostringstream content;
  content << in.rdbuf();
  if (!in) return {};
  return std::move(content).str();
}
