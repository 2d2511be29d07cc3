#include "engine/files/Settings.h"

#include <fmt/format.h>
#include <rapidjson/document.h>
#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/stringbuffer.h>

#include <fstream>
#include <sstream>

#include "engine/core/report.h"

namespace fs = std::filesystem;

namespace {
template <class T>
T read(const std::map<std::string, Settings::Entry, std::less<>>& entries, std::string_view key,
       T otherwise) {
  auto found = entries.find(key);
  const T* value = found == entries.end() ? nullptr : std::get_if<T>(&found->second);
  return value ? *value : otherwise;
}
}  // namespace

Settings::Settings(const Files& files, std::string_view fileName) : path_(files.writable() / fileName) {
  load();
}

Settings::~Settings() { flush(); }

std::string Settings::text(std::string_view key, std::string_view otherwise) const {
  return read(entries_, key, std::string(otherwise));
}
int64_t Settings::whole(std::string_view key, int64_t otherwise) const {
  return read(entries_, key, otherwise);
}
bool Settings::flag(std::string_view key, bool otherwise) const { return read(entries_, key, otherwise); }

void Settings::set(std::string_view key, Entry value) {
  auto found = entries_.find(key);
  if (found == entries_.end()) {
    entries_.emplace(key, std::move(value));
  } else {
    if (found->second == value) return;
    found->second = std::move(value);
  }
  changed_ = true;
}

void Settings::remove(std::string_view key) {
  auto found = entries_.find(key);
  if (found == entries_.end()) return;
  entries_.erase(found);
  changed_ = true;
}

void Settings::load() {
  std::error_code error;
  if (!fs::exists(path_, error)) return;
  std::ifstream in(path_, std::ios::binary);
  std::ostringstream content;
  content << in.rdbuf();

  rapidjson::Document document;
  const std::string json = std::move(content).str();
  document.Parse<rapidjson::kParseIterativeFlag>(json.data(), json.size());  // however deep it goes
  if (document.HasParseError() || !document.IsObject()) {
    fs::path aside = path_;
    aside += ".broken";
    fs::rename(path_, aside, error);
    std::string reason = "it is no JSON object";
    if (!in)
      reason = "it can't be read";
    else if (document.HasParseError())
      reason = fmt::format("line {}: {}",
                           1 + std::count(json.begin(), json.begin() + document.GetErrorOffset(), '\n'),
                           rapidjson::GetParseError_En(document.GetParseError()));
    reportProblem(fmt::format("{}: {}; kept as {}, starting with defaults", path_.string(), reason,
                              aside.filename().string()));
    return;
  }
  for (const auto& [name, value] : document.GetObject()) {
    std::string key(name.GetString(), name.GetStringLength());
    if (value.IsBool())
      entries_[key] = value.GetBool();
    else if (value.IsInt64())
      entries_[key] = value.GetInt64();
    else if (value.IsString())
      entries_[key] = std::string(value.GetString(), value.GetStringLength());
    else
      reportProblem(
          fmt::format("{}: \"{}\" is neither a text, a whole number nor a switch", path_.string(), key));
  }
}

void Settings::flush() {
  if (!changed_) return;
  rapidjson::StringBuffer buffer;
  rapidjson::PrettyWriter writer(buffer);
  writer.StartObject();
  for (const auto& [key, value] : entries_) {
    writer.Key(key.data(), rapidjson::SizeType(key.size()));
    if (auto* flag = std::get_if<bool>(&value))
      writer.Bool(*flag);
    else if (auto* number = std::get_if<int64_t>(&value))
      writer.Int64(*number);
    else
      writer.String(std::get<std::string>(value).data(),
                    rapidjson::SizeType(std::get<std::string>(value).size()));
  }
  writer.EndObject();

  if (const std::string problem = replaceFile(path_, {buffer.GetString(), buffer.GetSize()});
      !problem.empty())
    reportProblem(problem);
  else
    changed_ = false;
}
