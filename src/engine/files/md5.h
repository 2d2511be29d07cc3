#pragma once

#include <filesystem>
#include <string>

/// The MD5 sum of a file in lower-case hexadecimal digits; empty when it can't be read. Tells whether a file
/// is the expected version, not whether it can be trusted.
std::string fileMd5(const std::filesystem::path& file);
