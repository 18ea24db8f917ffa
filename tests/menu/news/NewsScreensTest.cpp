/*
 * Checks how the news tell the age of an article and which links in its text lead to the browser.
 * The age is computed from two given times. The links are tapped in a running game whose browser
 * is replaced by a list of the addresses it was asked to open.
 */
#include <gtest/gtest.h>

#include "core/GameEventDispatcher.h"
#include "engine/device/Device.h"
#include "menu/news/NewsfeedArticleBanner.h"
#include "protocol/menu/Articles.h"
#include "tests/harness/Game.h"

namespace {
TEST(NewsScreens, TellAnArticlesAge) {
  const DateTime now = DateTime::From({2027, 3, 3, 12});
  // Full days count, not dates: the article of day 0 is 23 hours old, from 13:00 the day before,
  // and still says "Today". So does one from the future. 13 days are one full week, 90 are 12
  // weeks, and from 91 on months are told.
  const std::pair<int, const char*> ages[] = {
      {-2, "Today"},        {0, "Today"},        {1, "Yesterday"},   {2, "2 days ago"},
      {7, "7 days ago"},    {8, "1 week ago"},   {13, "1 week ago"}, {14, "2 weeks ago"},
      {90, "12 weeks ago"}, {91, "3 months ago"}};
  for (const auto& [days, text] : ages) {
    const DateTime start = now - TimeSpan::FromDays(days) - TimeSpan::FromHours(23);
    EXPECT_EQ(NewsfeedArticleBanner::TimeSincePost(start, now), text) << days;
  }
}

TEST(NewsScreens, OpenOnlyLinksToTheWeb) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  std::vector<std::string> opened;
  phone.GetDevice().browser = [&](const std::string& address) {
    opened.push_back(address);
    return true;
  };
  phone.Tap("News");
  for (const std::string address : {"file:///etc/passwd", "https://example.org/soup"}) {
    NewsArticle article;
    article.Id = 1;
    article.Title = "Linked";
    article.PayloadPrefabKey = "NewsFeedPayload/NewsArticlePayload";
    // The link takes up the whole text, and its 24 broad letters give the tap on BodyText
    // something to meet.
    article.Data.BodyText = fmt::format("<link=\"{}\">{}</link>", address, std::string(24, 'W'));
    // Both articles have the id 1 and the same title, so the second takes the place of the first.
    phone.Container().DispatchEvent(GetFeedArticlesResponse{.NewsArticles = {{1, article}}});
    phone.Tap("Linked");
    phone.Tap("BodyText");
    phone.Tap("BackButton");
  }
  // Both links were tapped, but the file address must not have reached the browser.
  EXPECT_EQ(opened, std::vector<std::string>{"https://example.org/soup"});
}
}  // namespace
