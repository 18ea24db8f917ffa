/*
 * Hands a popup, ready-made or built here from a title and data, to the article queue found from
 * the service.
 */
#include "data/ShowPopup.h"

#include "core/UpperServices.h"
#include "engine/Log.h"

void ShowPopup(const Component& service, std::string title, PopupData data) {
  auto popup = std::make_shared<Popup>();
  popup->Title = std::move(title);
  popup->Data = std::move(data);
  ShowPopup(service, std::move(popup));
}

void ShowPopup(const Component& service, std::shared_ptr<Popup> popup) {
  auto* articles = FindBeside<IArticleQueue>(service);
  // Without a queue the popup is dropped, and only the log keeps its title and body.
  if (!articles) {
    return LogError("nobody can show \"{}\": {}", popup->Title, popup->Data.BodyText);
  }
  articles->ShowArticle(std::move(popup), false);
}
