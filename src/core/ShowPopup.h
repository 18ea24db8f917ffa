#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Task.h"
#include "protocol/menu/Popup.h"

/// Shows pop-ups, one at a time in the order of the calls: a service of the UI.
class IArticleQueue {
 public:
  virtual ~IArticleQueue() = default;
  virtual void ShowArticle(std::shared_ptr<ArticleBase> article) = 0;
  /// The player has one in front of him.
  virtual bool IsShowing() const = 0;
};

/// Tells the player something that he has to close, in these very words:
///
///     ShowPopup(*this, "Deck Deletion Failed", {.BodyText = "Please try again.", .CloseButton =
///     true});
///
/// Whoever awaits it goes on when it is closed, or couldn't be shown.
Until ShowPopup(const Component& service, std::string title, PopupData data);
/// One that also shows a picture, or more.
Until ShowPopup(const Component& service, std::shared_ptr<Popup> popup);

/// A button of a notice; without anything to do it only closes it.
struct NoticeButton {
  std::string text;
  std::function<void()> pressed = {};
};
/// What the player can only leave by a button. With two it is a question. `onClose` is also called
/// when the notice is dropped unseen, maybe when the caller is gone.
void ShowNotice(const Component& service, std::string title, std::string body,
                std::vector<NoticeButton> buttons, std::function<void()> onClose = {});
/// With one button: for whatever has failed. It may come late, so like the next one it never opens
/// over a match.
void ShowFailure(const Component& service, std::string title, std::string body, std::string button,
                 std::function<void()> onClose = {});
/// With one button: for what has worked.
void ShowSuccess(const Component& service, std::string title, std::string body,
                 NoticeButton button);
/// Whatever the player wanted to pay for.
void ShowPurchaseFailed(const Component& service);
