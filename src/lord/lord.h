// The lord himself, and how his city looks.
#pragma once

void openLord();
void openCitySkins();
void openAccountBinding();
