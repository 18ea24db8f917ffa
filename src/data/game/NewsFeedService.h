#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/ShowPopup.h"
#include "data/DatabaseService.h"
#include "protocol/menu/Articles.h"

struct TransitionSceneEnded;

/// A screen for other articles than pop-ups. It calls `TrackArticle` when the player closes it, and
/// `CloseArticle` when it is destroyed.
class IArticleScreen {
 public:
  virtual ~IArticleScreen() = default;
  /// Fills itself and opens.
  virtual void ShowArticle(std::shared_ptr<ArticleBase> article) = 0;
};

/// The message box.
class IPopUpScreen {
 public:
  static constexpr std::string_view kScreen = "PopUp";
  virtual ~IPopUpScreen() = default;
  virtual void ShowPopup(std::shared_ptr<Popup> popup) = 0;
};

/// Keeps the news, and shows pop-ups and articles: one at a time, whoever asks.
///
///     auto popup = std::make_shared<Popup>();
///     popup->Title = "Invalid Deck";
///     popup->Data.BodyText = "Your deck is invalid!";
///     popup->Data.ButtonTexts = {"Close", "Edit Deck"};
///     popup->Data.ButtonActions = {[](PopUp&) {}, [this](PopUp&) { EditDeck(); }};
///     GetService<NewsFeedService>()->ShowArticle(popup);
class NewsFeedService : public DatabaseService, public IArticleQueue {
 public:
  using Article = std::shared_ptr<ArticleBase>;
  using Articles = std::map<uint32_t, Article>;

  void Initialize() override;

  /// Now, or when those before it have closed; a pop-up also waits until the player has arrived.
  /// What was shown before isn't shown again.
  void ShowArticle(Article article) override;
  bool IsShowing() const override { return _currentArticle != nullptr; }
  /// For the screen that shows it: the next one's turn.
  void CloseArticle();
  const Article& CurrentArticle() const { return _currentArticle; }

  /// Shows what the server has for players who come to the main menu, as soon as they look at the
  /// dashboard itself.
  void DispatchDashboardArticles();
  /// Keeps that back for the next two days.
  void SetPopUpsActiveTime();

  /// The player has read it; the server learns it as soon as it can be reached.
  void TrackArticle(uint32_t articleId);
  /// None before the server has answered.
  const std::optional<Articles>& FeedArticles() const { return _feedArticles; }
  const std::optional<Articles>& DashboardArticles() const { return _dashboardArticles; }
  /// The latest first.
  static std::vector<Article> SortArticles(const Articles& articles);
  int GetUnreadCount() const;

  void Unload() override;
  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override { return _feedArticles.has_value(); }

 private:
  /// Without the article itself: whoever waits for its end waits for its last reference.
  struct ClosedArticle {
    uint32_t id;
    std::weak_ptr<ArticleBase> article;
    bool Is(const Article& other) const;
  };

  /// When an article may first show. An `Alert` comes first, even over news that is being read;
  /// `News` are the dashboard's own: nothing else is seen then.
  enum class When { Alert, Always, OnceArrived, OnceMatchIsOver, InMenu, News };
  struct Queued {
    Article article;
    When when;
  };

  bool IsKnown(const Article& article) const;
  When TimeFor(const ArticleBase& article) const;
  bool IsTime(When when) const;
  /// An alert, or the first whose time has come, unless another one still shows.
  void ShowNext();
  Task AwaitTime();
  void Present(const Article& article);
  void CouldNotShow(const Article& article, const std::string& screen);
  bool IsInMenu() const;
  bool ArePopUpsSuspended() const;
  Task Track(uint32_t articleId);

  void OnFeedArticles(const GetFeedArticlesResponse& response);
  void OnDashboardArticles(const GetDashboardArticlesResponse& response);
  void OnTracked(const TrackArticleResponse& response);
  void OnArrived(const TransitionSceneEnded&) { DispatchDashboardArticles(); }
  void OnDirectPopup(const DirectPopupCommandV2& command);

  std::optional<Articles> _feedArticles;
  std::optional<Articles> _dashboardArticles;
  Article _currentArticle;
  Article _coveredArticle;   ///< is open below that one, an alert
  bool _isOnItsWay = false;  ///< its screen is still being loaded
  std::vector<Queued> ArticleQueue;
  TaskHandle _waiting;  ///< for the time of one of those
  std::vector<ClosedArticle> ClosedArticles;
};
