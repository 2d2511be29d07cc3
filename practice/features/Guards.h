#pragma once

class Lord;

/// They have fought beside the soldiers at home, of whom that part still stands.
void postGuards(Lord& lord, double standing);
/// Soldiers are back, who can take the places of guards that fell.
void fillGuardsUp(Lord& lord);
