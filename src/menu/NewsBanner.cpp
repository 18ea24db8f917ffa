#include "menu/NewsBanner.h"

#include "core/assets/AssetLoader.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/popups/NewsFeedService.h"

REGISTER_COMPONENT(NewsBanner);

void NewsBanner::Created() {
  Listen(&NewsBanner::OnArticlesUpdated);
  Show();
}

void NewsBanner::OnArticlesUpdated(const ArticlesUpdated&) {
  Show();
}

void NewsBanner::Show() {
  const NewsArticle* latest = nullptr;
  const auto& articles = GetService<NewsFeedService>()->FeedArticles();
  for (const auto& [id, article] : articles.value_or(NewsFeedService::Articles())) {
    const auto* news = dynamic_cast<const NewsArticle*>(article.get());
    if (news && (!latest || news->Start > latest->Start)) latest = news;
  }
  GetObject().SetActive(latest != nullptr);
  if (!latest) return;
  _category->SetText(latest->Category);
  _title->SetText(latest->Title);
  const std::string& body = latest->Data.BodyText;
  _note->SetText(body.substr(0, body.find_first_of(".:!\n")));
  if (latest->AssetKey.empty()) return;
  GetService<AssetLoader>()->Load<Sprite>(
      {.RequestingContext = this,
       .AssetKey = latest->AssetKey,
       .OnLoadSuccessAction = [this](const auto& sprite) { _guest->SetSprite(*sprite); }});
}
