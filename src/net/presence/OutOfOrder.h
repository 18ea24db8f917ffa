#pragma once

#include <memory>

#include "protocol/menu/Popup.h"

/// Tells the player that a scene or a screen couldn't be loaded. Its one button is "Retry"; what
/// that does is the caller's to add.
std::shared_ptr<Popup> OutOfOrderPopup();
