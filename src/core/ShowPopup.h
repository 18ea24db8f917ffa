#pragma once

#include <functional>
#include <memory>
#include <string>

#include "protocol/menu/Popup.h"

class Component;

/// Who shows pop-ups, one at a time in the order of the calls: a service of the UI.
class IArticleQueue {
 public:
  virtual ~IArticleQueue() = default;
  /// `localized`: the texts are keys.
  virtual void ShowArticle(std::shared_ptr<ArticleBase> article, bool localized) = 0;
};

/// Tells the player something that he has to close, in these very words:
///
///     ShowPopup(*this, "Deck Deletion Failed", {.BodyText = "Please try again.", .CloseButton =
///     true});
void ShowPopup(const Component& service, std::string title, PopupData data);
/// One that also shows a picture, or more.
void ShowPopup(const Component& service, std::shared_ptr<Popup> popup);

/// The same for what has failed: a warning with one button, which is the only way out.
/// `onClose` is also called when the pop-up is dropped unseen, maybe when the caller is gone.
void ShowFailure(const Component& service, std::string title, std::string body, std::string button,
                 std::function<void()> onClose = {});
/// Whatever the player wanted to pay for.
void ShowPurchaseFailed(const Component& service);
