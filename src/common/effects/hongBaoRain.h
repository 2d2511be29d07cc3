#pragma once

class Node;

/// Red packets fall over the HUD's panel "Panel_HongBao", and each that is tapped is opened. Once the event
/// has ended, `letFall` leaves those on the screen that are there for a few seconds.
void showHongBaoRain(Node& panel, bool show, bool letFall = false);
