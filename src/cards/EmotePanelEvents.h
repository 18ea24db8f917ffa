#pragma once

// While the panel of emotes is open, the friends that answer a tap stand above it.
struct EmotePanelOpened {};
struct EmotePanelClosed {};
