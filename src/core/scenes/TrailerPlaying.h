#pragma once

/// From the start of the first run's trailer until nothing of it is seen any more. The boot scene
/// sets it; menu sounds, music and the match behind it go by it.
inline bool TrailerPlaying = false;
