#include "menu/account/AccountNotice.h"

#include "data/game/NewsFeedService.h"

void ShowAccountNotice(const Component& context, std::string title, std::string body,
                       std::vector<NoticeButton> buttons) {
  auto notice = std::make_shared<Popup>();
  notice->Title = std::move(title);
  notice->Data.BodyText = std::move(body);
  notice->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  notice->Data.ConfirmPrompt = buttons.size() > 1;
  for (NoticeButton& button : buttons) {
    notice->Data.ButtonTexts.push_back(std::move(button.text));
    notice->Data.ButtonActions.push_back([pressed = std::move(button.pressed)](PopUp&) {
      if (pressed) pressed();
    });
  }
  context.GetService<NewsFeedService>()->ShowArticle(std::move(notice));
}
