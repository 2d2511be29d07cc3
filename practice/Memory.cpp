/*
 * Turns a lord into his uid, null into 0, and finds lords by uid.
 */
#include "practice/Memory.h"

#include "practice/Lord.h"
#include "practice/World.h"

int64_t Memory::uidOf(const Lord* lord) { return lord ? lord->uid : 0; }
Lord* Memory::lordOf(int64_t uid) const { return world_.lord(uid); }
