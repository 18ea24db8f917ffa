/*
 * Hands pop-ups to the article queue at the root of the asking service and lets callers wait for
 * their end. The shorthands build their data in Notice, some set flags on it, and all pass it to
 * ShowPopup. That keeps only a weak pointer, so the wait ends once the last owner lets go.
 */
#include "core/ShowPopup.h"

#include "engine/Log.h"
#include "engine/scene/Object.h"

Until ShowPopup(const Component& service, std::string title, PopupData data) {
  auto popup = std::make_shared<Popup>();
  popup->Title = std::move(title);
  popup->Data = std::move(data);
  return ShowPopup(service, std::move(popup));
}

Until ShowPopup(const Component& service, std::shared_ptr<Popup> popup) {
  // Taken before the pointer is moved away. Without a queue the popup dies with this parameter, so
  // the wait ends at once.
  const std::weak_ptr<Popup> shown = popup;
  if (auto* articles = service.GetObject().Root().Get<IArticleQueue>()) {
    articles->ShowArticle(std::move(popup));
  } else {
    LogError("nobody can show \"{}\": {}", popup->Title, popup->Data.BodyText);
  }
  // Its last owner is whatever shows it.
  return Until([shown] { return shown.expired(); });
}

namespace {
PopupData Notice(std::string body, std::vector<NoticeButton> buttons,
                 std::function<void()> onClose = {}) {
  // Two buttons make ConfirmPrompt true; one or none leaves it false.
  PopupData data{.BodyText = std::move(body),
                 .ColorScheme = PopupData::ColorSchemeOptions::Warning,
                 .ConfirmPrompt = buttons.size() > 1};
  for (NoticeButton& button : buttons) {
    data.ButtonTexts.push_back(std::move(button.text));
    // The wrapper skips an empty action, which would throw when called.
    data.ButtonActions.push_back([pressed = std::move(button.pressed)](PopUp&) {
      if (pressed) pressed();
    });
  }
  if (onClose) data.CloseAction = WhenGone(std::move(onClose));
  return data;
}
}  // namespace

void ShowNotice(const Component& service, std::string title, std::string body,
                std::vector<NoticeButton> buttons, std::function<void()> onClose) {
  ShowPopup(service, std::move(title),
            Notice(std::move(body), std::move(buttons), std::move(onClose)));
}

void ShowSuccess(const Component& service, std::string title, std::string body,
                 NoticeButton button) {
  PopupData data = Notice(std::move(body), {std::move(button)});
  data.IsGoodNews = true;
  data.IsOutcome = true;
  ShowPopup(service, std::move(title), std::move(data));
}

void ShowFailure(const Component& service, std::string title, std::string body, std::string button,
                 std::function<void()> onClose) {
  // The inner braces make a NoticeButton from the text alone, so its `pressed` stays empty.
  PopupData data = Notice(std::move(body), {{std::move(button)}}, std::move(onClose));
  data.IsOutcome = true;
  ShowPopup(service, std::move(title), std::move(data));
}

void ShowPurchaseFailed(const Component& service) {
  ShowFailure(service, "Purchase Failed", "Failed to make a purchase!", "Bummer!");
}
