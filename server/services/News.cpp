#include "protocol/menu/Articles.h"
#include "server/Service.h"

namespace server {
namespace {
/// What the player has read stays in the feed without its mark, and isn't announced again.
TrackArticleResponse MarkAsRead(Player& player, const TrackArticleRequest& request) {
  const auto mark = [&](auto& articles) {
    if (articles.contains(request.ArticleId)) articles[request.ArticleId].HasBeenRead = true;
  };
  auto feed = player.Get<GetFeedArticlesResponse>();
  mark(feed.Popups);
  mark(feed.NewsArticles);
  mark(feed.BalanceChanges);
  player.Set(feed);

  auto announcements = player.Get<GetDashboardArticlesResponse>();
  announcements.Popups.erase(request.ArticleId);
  announcements.NewsArticles.erase(request.ArticleId);
  announcements.BalanceChanges.erase(request.ArticleId);
  announcements.Dialogs.erase(request.ArticleId);
  player.Set(announcements);
  return {};
}

const Service news{DataFile{"news.json"}, MarkAsRead};
}  // namespace
}  // namespace server
