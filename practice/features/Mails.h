#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "practice/Amounts.h"
#include "protocol/Value.h"

class Lord;
class Memory;

/// What lies in a letterbox; each kind has a page of its own.
enum MailKind : int64_t {
  LETTER = 1,
  NOTICE,
  BATTLE,
  SCOUTS,
  CIRCULAR,
  TRIAL = 8,
  INVASION,
  DUEL = 10,
  MINES = 20,
  MAZE = 22
};

struct Mail {
  int64_t kind = 0;
  Value words = Value::table();  // the fields that its page reads; texts by their ids, as languages differ
  Amounts gifts = {};
  std::vector<Value> pages = {};  // what a report says once it is opened

  enum State : int64_t { emptied = -2, read, unread } state = unread;
  int64_t time = 0;         // seconds
  bool isAbroad = false;    // a report from the map of another server, which tells of it only there
  Lord* partner = nullptr;  // of a letter, which has all that two have written to each other:
  std::vector<std::string> lines = {};

  Value told(int64_t uid, const Lord& owner) const;
  void keep(Memory& memory);
};

/// From the kingdom.
Mail notice(const std::string& title, const std::string& text, const Amounts& gifts = {});
/// Into his letterbox, whether he plays or not.
void mailTo(Lord& lord, Mail mail);
/// What he has earned in an event and not claimed before it was too late. One letter for each event gathers
/// it until he takes it. `event`: the id of the text that names it.
void sendUnclaimed(Lord& lord, const std::string& event, const Amounts& goods);
/// On the map of another server: how many reports from there he has not read.
void tellReportsThere(const Lord& lord);
