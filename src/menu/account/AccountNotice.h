#pragma once

#include <functional>
#include <string>
#include <vector>

#include "protocol/menu/Popup.h"

class Component;

/// A button of a notice; without anything to do it only closes it.
struct NoticeButton {
  std::string text;
  std::function<void()> pressed = {};
};

/// Tells the player something about his account: a warning unless it is good news. With two buttons
/// it is a question.
void ShowAccountNotice(
    const Component& context, std::string title, std::string body,
    std::vector<NoticeButton> buttons,
    PopupData::ColorSchemeOptions scheme = PopupData::ColorSchemeOptions::Warning);
