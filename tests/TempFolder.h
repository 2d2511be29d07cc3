#pragma once

#include <cstdlib>
#include <filesystem>

/// An empty folder for one test, gone afterwards. Test programs that run at the same time don't meet in it.
struct TempFolder {
  TempFolder() {
    auto pattern = (std::filesystem::temp_directory_path() / "test-XXXXXX").string();
    path = mkdtemp(pattern.data());
  }
  ~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
  TempFolder(const TempFolder&) = delete;

  std::filesystem::path path;
};
