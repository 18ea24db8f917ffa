#pragma once

/// Readies the debug panel with the game's pages. Where the device's default server is the players'
/// own, only the bug report is left of it.
void SetUpDebugPanel();
