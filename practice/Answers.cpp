/*
 * Answers commands from data alone. The constructor merges the files of a folder into one table by
 * command, and throws at the first command that is no known message or comes twice. give() then
 * walks the entries of one command, and passes each content through filled() before it is used or
 * told.
 */
#include "practice/Answers.h"

#include <fmt/format.h>

#include <stdexcept>

#include "practice/World.h"
#include "practice/tables.h"

Answers::Answers(const std::filesystem::path& folder) {
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    const Value answers = dataFrom(file.path());
    for (const auto& [command, answer] : answers.fields()) {
      if (!msgNamed(command) || know(command))
        throw std::runtime_error(
            fmt::format("{}: {} is unknown or answered twice", file.path().string(), command));
      all_.set(command, answer);
    }
  }
}

void Answers::give(std::string_view command, const Value& c, Lord* lord, const Tell& tell) const {
  // Entries take effect one after the other: what stands before a refused "pay" has already been
  // told or handed out. Without a lord "pay" refuses too.
  for (const auto& [name, data] : all_[command].fields()) {
    if (name == "pay" || name == "give") {
      const Amounts goods = amountsFrom(filled(data, lord, c));
      if (name == "give" && lord) lord->give(goods);
      if (name == "pay" && !(lord && lord->pay(goods))) return;
    } else if (name == "note") {
      const Value fields = filled(data, lord, c);
      for (const auto& [field, value] : fields.fields())
        if (lord) lord->noted.set(field, value);
    } else {
      const Value several = data.kind() == Value::Kind::list ? data : Value::list({data});
      for (const Value& one : several.items()) tell(name, filled(one, lord, c));
    }
  }
}

Value Answers::filled(const Value& data, const Lord* lord, const Value& c) const {
  if (data.kind() == Value::Kind::list) {
    Value list = Value::list();
    for (const Value& item : data.items()) list.push(filled(item, lord, c));
    return list;
  }
  if (data.kind() == Value::Kind::table) {
    Value table = Value::table();
    for (const auto& [key, value] : data.fields()) table.set(key, filled(value, lord, c));
    return table;
  }
  const std::string_view text = data.text();
  if (!text.starts_with('$')) return data;
  if (text.starts_with("$c.")) return c[text.substr(3)];
  // Of "$now+5000" the rest, "+5000", reads as 5000; of plain "$now" it is empty and adds 0.
  if (text.starts_with("$now")) return serverNow() + std::atoll(std::string(text.substr(4)).c_str());
  if (lord && text == "$uid") return lord->uid;
  if (lord && text == "$sid") return lord->world.sid;
  if (lord && text == "$country") return lord->country;
  if (lord && text == "$account") return lord->account;
  if (lord && text == "$token") return lord->token;
  if (text == "$port") return port;
  if (text.starts_with("$host")) return fmt::format("http://127.0.0.1:{}{}", port, text.substr(5));
  // A "$" word that nothing above matches stays as it is, like "$uid" without a lord.
  return data;
}
