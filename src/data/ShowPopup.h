#pragma once

#include <memory>
#include <string>

#include "ui/widgets/Popup.h"

class Component;

/// Tells the player something that he has to close, in these very words:
///
///     ShowPopup(*this, "Deck Deletion Failed", {.BodyText = "Please try again.", .CloseButton =
///     true});
void ShowPopup(const Component& service, std::string title, PopupData data);
/// One that also shows a picture, or more.
void ShowPopup(const Component& service, std::shared_ptr<Popup> popup);
