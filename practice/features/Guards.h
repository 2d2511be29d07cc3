#pragma once

class Lord;

/// They have fought beside the soldiers at home, of whom that part still stands.
void postGuards(Lord& lord, double standing);
