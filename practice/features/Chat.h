#pragma once

class Lord;

/// He is in another alliance now, or in none: he reads what that one has said.
void changeRoom(Lord& lord);
