// Companions of an army.
#pragma once

#include <map>

#include "common/View.h"

class Image;

/// The items of the player that can go along, and how many of each.
std::map<int64_t, int64_t> petsOwned();

/// One of them, or the hint that one could go along: "zzzmaa.csb".
class petCell final : public View {
 public:
  using View::View;
  void setData(int64_t defId, int64_t count);
  void invite(bool hasAny);

 private:
  void init() override { invite(false); }
};

/// The player chooses one of them.
void openPetView(int64_t current, Owned<void(int64_t defId)> chosen);

/// A small picture in the frame of its quality, beside an army on the map: "heroCell".
class heroCell final : public View {
 public:
  using View::View;
  void setHero(const Value& row, int64_t stars);
  void setItem(int64_t defId);

 private:
  void show(std::string_view frame, const Value& row);
};
