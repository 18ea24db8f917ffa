#include "data/ShowPopup.h"

#include "core/UpperServices.h"
#include "engine/Log.h"

void ShowPopup(const Component& service, std::string title, PopupData data) {
  auto* articles = FindBeside<IArticleQueue>(service);
  if (!articles) return LogError("nobody can show \"{}\": {}", title, data.BodyText);
  auto popup = std::make_shared<Popup>();
  popup->Title = std::move(title);
  popup->Data = std::move(data);
  articles->ShowArticle(std::move(popup), false);
}
