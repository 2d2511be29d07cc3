// The pages of the hall of war. Each keeps itself up to date while it is shown.
#pragma once

class Node;

void showRallyList(Node& page);
void showReinforcements(Node& page);
void showFlags(Node& page);
