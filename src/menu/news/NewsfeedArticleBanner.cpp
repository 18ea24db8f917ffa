/*
 * Fills one row of the news list from an article, in one of two layouts that sit side by side in
 * the template, with just one of them switched on. The id kept from the last filling ties the row
 * to later tracking events, so its unread mark can change without the row being filled again.
 */
#include "menu/news/NewsfeedArticleBanner.h"

#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/game/NewsFeedService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "menu/news/ArticlePayloads.h"

REGISTER_RECORD(NewsfeedArticleBanner::BannerUIElements);
REGISTER_COMPONENT(NewsfeedArticleBanner);

// Weeks and months are rounded down: 7 days are still "7 days ago", 13 days make 1 week, 20 make
// 2, 90 make 12, and 91 make 3 months. A start later than `now` counts as today.
std::string NewsfeedArticleBanner::TimeSincePost(DateTime start, DateTime now) {
  const int days = (now - start).Days();
  if (days <= 0) return "Today";
  if (days == 1) return "Yesterday";
  if (days <= 7) return Texts::Say("{0} days ago", {days});
  if (days <= 90) return Texts::Say(days < 14 ? "{0} week ago" : "{0} weeks ago", {days / 7});
  return Texts::Say("{0} months ago", {days / 30});
}

void NewsfeedArticleBanner::Created() {
  Listen(&NewsfeedArticleBanner::OnTracked);
}

void NewsfeedArticleBanner::NetworkInjectData(const ArticleBase& article) {
  _articleId = article.Id;
  const bool isSquare = article.Type == "Popup";
  _squareAssetBanner.Root->SetActive(isSquare);
  _wideAssetBanner.Root->SetActive(!isSquare);

  const BannerUIElements& shape = isSquare ? _squareAssetBanner : _wideAssetBanner;
  shape.Title->Say(article.Title, {});
  shape.PostDate->SetText(TimeSincePost(article.Start, DateTime::UtcNow()));
  AssetLoaderExtensionMethods::ShowWhenLoaded(*shape.KeyArt, article.AssetKey);
  _layoutElement->SetPreferredHeight(float(shape.PreferredHeight));
  // Both shapes share the one category label, so it moves to the place that the chosen shape keeps
  // for it.
  _categoryBacking->SetParent(&shape.CategoryPlace->GetObject());
  _category->Show(article.Category);
  _unreadBubble->SetActive(!article.HasBeenRead);
}

void NewsfeedArticleBanner::SetOnclick(std::function<void()> action) {
  if (!_button) return;
  // The action of an earlier call goes first; otherwise a row that is set up twice would run both.
  _button->clicked.Remove(*this);
  _button->clicked.Add(this, std::move(action));
}

void NewsfeedArticleBanner::OnTracked(const ArticleTracked& event) {
  // Without a feed, or once the article has left it, the mark stays as it is.
  const auto& feed = GetService<NewsFeedService>()->FeedArticles();
  if (event.ArticleId == _articleId && feed && feed->contains(_articleId))
    _unreadBubble->SetActive(!feed->at(_articleId)->HasBeenRead);
}
