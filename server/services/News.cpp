/*
 * Marks articles as read in two stored answers, the feed and the dashboard, and leaves the read
 * ones out when the dashboard is asked for.
 */
#include "protocol/menu/Articles.h"
#include "server/Service.h"

namespace server {
namespace {
template <class Answer>
void Mark(Player& player, uint32_t articleId) {
  auto known = player.Get<Answer>();
  const auto mark = [&](auto& articles) {
    // Without the check, an unknown id would add an empty article.
    if (articles.contains(articleId)) articles[articleId].HasBeenRead = true;
  };
  ForEachKindOfArticle(mark, known);
  player.Set(known);
}

TrackArticleResponse MarkAsRead(Player& player, const TrackArticleRequest& request) {
  Mark<GetFeedArticlesResponse>(player, request.ArticleId);
  Mark<GetDashboardArticlesResponse>(player, request.ArticleId);
  return {};
}

/// What the player has read stays in the feed, but isn't announced again.
GetDashboardArticlesResponse GetAnnouncements(Player& player, const GetDashboardArticlesRequest&) {
  auto known = player.Get<GetDashboardArticlesResponse>();
  const auto dropRead = [](auto& articles) {
    std::erase_if(articles, [](const auto& entry) { return entry.second.HasBeenRead; });
  };
  ForEachKindOfArticle(dropRead, known);
  // The shortened copy isn't stored, so the read articles stay in the player's data with their
  // marks.
  return known;
}

const Service news{DataFile{"news.json"}, MarkAsRead, GetAnnouncements};
}  // namespace
}  // namespace server
