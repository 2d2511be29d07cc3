// The player's alliance.
#pragma once

/// It gathers for an attack or a defence.
bool isRallyCalled();
