#pragma once

#include <functional>

#include "engine/scene/Task.h"

class Component;

/// What every PLAY does: plays once the server knows the player's decks as he has made them, if the
/// selected one can be played. Until then the button shows that it waits, which is the first
/// `BusyGroup` of the asker. A player who closes that screen or goes elsewhere meanwhile doesn't
/// play.
TaskHandle PlayWhenReady(Component& asker, std::function<void()> play);
/// The same where somebody else says what the deck lacks.
TaskHandle PlayWhenSaved(Component& asker, std::function<void()> play);
