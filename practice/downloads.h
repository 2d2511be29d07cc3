#pragma once

#include <filesystem>
#include <optional>
#include <string>

/// What players download: files below the folder, by "/files/NAME". A folder there is also an archive,
/// "update" is "update.zip". Nothing for what isn't there.
std::optional<std::string> download(const std::filesystem::path& folder, const std::string& path);
