// Texts inside web addresses.
#pragma once

#include <string>
#include <string_view>

/// Makes a value fit for a query: letters, digits, "-" and "." stay, every other byte becomes %XX.
std::string urlEncode(std::string_view value);
/// Makes a path fit for an address; what may stand in one stays.
std::string urlEncodePath(std::string_view path);

/// The value again; a "+" reads as a blank, a "%" without two hexadecimal digits stays as it is.
std::string urlDecode(std::string_view text);
