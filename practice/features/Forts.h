#pragma once

class Lord;

/// Whose forts are whose, and the land of his alliance.
void tellForts(Lord& lord);
