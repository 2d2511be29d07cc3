/*
 * Turns the path of a request into the bytes of a file below the folder, or of an archive packed
 * for that one request.
 */
#include "practice/downloads.h"

#include <fmt/format.h>
#include <unistd.h>
#include <zip.h>

#include "practice/tables.h"

namespace fs = std::filesystem;

namespace {

/// What lies in the folder.
std::optional<std::string> archiveOf(const fs::path& folder) {
  if (!fs::is_directory(folder)) return {};
  const fs::path archive = fs::temp_directory_path() / fmt::format("practice-{}.zip", getpid());
  zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
  for (const auto& entry : fs::recursive_directory_iterator(folder))
    if (entry.is_regular_file())
      zip_file_add(zip, entry.path().lexically_relative(folder).c_str(),
                   zip_source_file(zip, entry.path().c_str(), 0, -1), 0);
  // libzip reads the added files and writes the archive while closing, so contentOf() has to come
  // after this.
  zip_close(zip);
  auto content = contentOf(archive);
  fs::remove(archive);
  return content;
}

}  // namespace

std::optional<std::string> download(const fs::path& folder, const std::string& path) {
  if (path.find("..") != path.npos) return {};
  // Without its leading slash the path is relative; an absolute one would replace the folder.
  const fs::path wanted = folder / path.substr(1);
  auto content = contentOf(wanted);
  // A real file wins. If "files/update.zip" is missing, the folder "files/update" is packed.
  return content || wanted.extension() != ".zip" ? content : archiveOf(fs::path(wanted).replace_extension());
}
