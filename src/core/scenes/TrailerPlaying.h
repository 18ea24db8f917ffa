#pragma once

/// From the start of the first run's trailer until it fades or is skipped. The boot scene
/// sets it; menu sounds, music and the download's progress depend on it.
inline bool TrailerPlaying = false;
