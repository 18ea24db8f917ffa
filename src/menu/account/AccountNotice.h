#pragma once

#include <functional>
#include <string>
#include <vector>

class Component;

/// A button of a notice; without anything to do it only closes it.
struct NoticeButton {
  std::string text;
  std::function<void()> pressed = {};
};

/// Tells the player something about his account. With two buttons it is a question.
void ShowAccountNotice(const Component& context, std::string title, std::string body,
                       std::vector<NoticeButton> buttons);
