/*
 * Keeps the server's articles and runs one queue for whatever has to be shown. ShowArticle drops
 * what is already known, lets TimeFor decide how long the rest must wait, and queues it; dashboard
 * news enters the same queue through DispatchDashboardArticles. ShowNext takes out what is due and
 * Present loads its screen. When that screen is done, CloseArticle remembers the article, brings
 * back one that an alert had covered, and calls ShowNext again. While nothing shows but something
 * waits, AwaitTime keeps asking.
 */
#include "data/game/NewsFeedService.h"

#include <charconv>
#include <tuple>

#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/game/ArticleScreens.h"
#include "data/player/TutorialService.h"
#include "engine/Log.h"
#include "net/NetworkedConnection.h"
#include "net/presence/Place.h"
#include "net/presence/PresenceManager.h"

REGISTER_DATABASE_SERVICE(NewsFeedService);

namespace {
constexpr TimeSpan kQuietTime = TimeSpan::FromHours(48);

/// What the client itself has made has no id.
bool Same(const ArticleBase& a, const ArticleBase& b) {
  // Two articles with id 0 are the same only if they are one object, whereas two separate copies
  // with id 5 are the same.
  return &a == &b || (a.Id != 0 && a.Id == b.Id);
}

// Compares what the player would read, for pop-ups that are separate objects. ButtonActions take
// no part in it, so equal words with different actions count as the same. A pop-up with an
// InitializeAction matches nothing, not even itself.
bool SaySame(const ArticleBase& a, const ArticleBase& b) {
  const auto* one = dynamic_cast<const Popup*>(&a);
  const auto* other = dynamic_cast<const Popup*>(&b);
  if (!one || !other || one->Data.InitializeAction || other->Data.InitializeAction) return false;
  const auto words = [](const Popup& popup) {
    return std::tie(popup.Id, popup.Title, popup.AssetKey, popup.PayloadPrefabKey,
                    popup.Data.BodyText, popup.Data.ButtonTexts);
  };
  return words(*one) == words(*other);
}

// An article whose id is already in the map replaces the earlier one, so of several calls the last
// wins. Each is stored as its own type T, which the casts to Popup rely on later.
template <class T>
void AddTo(NewsFeedService::Articles& articles, const ArticlesById<T>& received) {
  for (const auto& [id, article] : received) articles[id] = std::make_shared<T>(article);
}
}  // namespace

bool NewsFeedService::ClosedArticle::Is(const Article& other) const {
  // An id still matches after the article itself is gone. Without one, an expired article locks to
  // null and so matches no real article.
  return id != 0 ? id == other->Id : article.lock() == other;
}

void NewsFeedService::Initialize() {
  Listen(&NewsFeedService::OnDashboardArticles);
  Listen(&NewsFeedService::OnFeedArticles);
  Listen(&NewsFeedService::OnTracked);
  Listen(&NewsFeedService::OnDirectPopup);
  Listen(&NewsFeedService::OnArrived);
}

bool NewsFeedService::IsKnown(const Article& article) const {
  // The current and covered articles may be null, hence the first test; the article that is asked
  // about must not be.
  const auto isIt = [&](const Article& other) { return other && Same(*other, *article); };
  return isIt(_currentArticle) || isIt(_coveredArticle) ||
         std::ranges::any_of(ArticleQueue, isIt, &Queued::article) ||
         std::ranges::any_of(ClosedArticles,
                             [&](const ClosedArticle& closed) { return closed.Is(article); });
}

void NewsFeedService::ShowArticle(Article article) {
  if (IsKnown(article)) return;
  // A double click asks twice, before the first answer covers what was clicked.
  const auto saysSame = [&](const Article& other) { return SaySame(*other, *article); };
  // While an article shows, only a pop-up whose screen is still loading counts as a double. Once
  // it is open, the same words may queue up again. With nothing showing, the waiting ones are
  // compared instead.
  if (_currentArticle ? _isOnItsWay && saysSame(_currentArticle)
                      : std::ranges::any_of(ArticleQueue, saysSame, &Queued::article)) {
    return;
  }
  // Worked out before the push, because the move leaves the pointer empty.
  const When when = TimeFor(*article);
  ArticleQueue.push_back({std::move(article), when});
  ShowNext();
}

// The order of the tests matters: an alert stays an alert even if it is also a hint or an answer.
// The result is fixed when the article is queued. A hint asked for in the menu gets InMenu; one
// asked for elsewhere, neither on the way nor as an answer, gets OnceArrived.
NewsFeedService::When NewsFeedService::TimeFor(const ArticleBase& article) const {
  const auto* popup = dynamic_cast<const Popup*>(&article);
  if (!popup) return When::Always;
  if (popup->Data.IsAlert) return When::Alert;
  const bool isAnswer = popup->Data.IsOutcome || IsAnswer(*this);
  // A hint is about the menu, even on the way there, unless a match's results have asked for it.
  const bool isAboutMenu = (isAnswer && Place(*this).IsBoard()) || IsInMenu() ||
                           GetService<PresenceManager>()->IsTransitioning();
  if (popup->Data.IsHint && isAboutMenu) return When::InMenu;
  return isAnswer ? When::OnceMatchIsOver : When::OnceArrived;
}

bool NewsFeedService::IsTime(When when) const {
  // Relies on the order of the enum: Alert and Always come first. A new value placed before Always
  // would never wait.
  if (when <= When::Always) return true;
  // What opens on the way would go unread, with the place that the player leaves.
  const auto* presence = GetService<PresenceManager>();
  if (presence->IsTransitioning()) return false;
  if (when == When::OnceMatchIsOver) return !presence->AsksForMatch() && !Place(*this).IsBoard();
  if (when == When::OnceArrived) return true;
  // Whoever is led back to the menu first reads why, and then hints and news.
  if (presence->HasToExplain()) return false;
  return when == When::News ? Place(*this).IsHome() : IsInMenu();
}

// Goes on while nothing shows or while what shows has an id, since only such an article may be
// covered. With article 12 open, an alert goes on top and anything else waits; a pop-up with id 0
// is never covered.
void NewsFeedService::ShowNext() {
  while (!ArticleQueue.empty() && (!_currentArticle || _currentArticle->Id != 0)) {
    // Without the alert he would wonder why nothing happens.
    auto next = std::ranges::find(ArticleQueue, When::Alert, &Queued::when);
    // Takes the first that is due, not just the front, so one that must wait for the menu doesn't
    // hold up those behind it.
    if (next == ArticleQueue.end() && !_currentArticle) {
      next = std::ranges::find_if(
          ArticleQueue, [this](When when) { return IsTime(when); }, &Queued::when);
    }
    if (next == ArticleQueue.end()) {
      if (!_waiting.Running()) _waiting = Run(AwaitTime());
      return;
    }
    // Taken out before the erase, which destroys the entry and makes the iterator invalid.
    const Article article = std::move(next->article);
    ArticleQueue.erase(next);
    const auto* popup = dynamic_cast<const Popup*>(article.get());
    // A pop-up that has become pointless is dropped without entering ClosedArticles, so it can be
    // asked for again.
    if (popup && popup->Data.IsCurrent && !popup->Data.IsCurrent()) continue;
    // Must be set before Present: if there is no screen type, that fails at once, and CouldNotShow
    // closes only the current article.
    _coveredArticle = std::exchange(_currentArticle, article);
    _isOnItsWay = true;
    Present(article);
  }
}

// What IsTime looks at changes without a call to this service, so it has to be asked repeatedly.
// The task ends once something shows; ShowNext starts a new one when needed.
Task NewsFeedService::AwaitTime() {
  while (!_currentArticle && !ArticleQueue.empty()) {
    co_await Pause(0.2);
    ShowNext();
  }
}

void NewsFeedService::Present(const Article& article) {
  auto* screens = GetService<ScreenManager>();
  // The callbacks hold their own reference, so the article outlives the loading of its screen.
  if (auto popup = std::dynamic_pointer_cast<Popup>(article)) {
    return screens->Get<IPopUpScreen>(
        [this, popup](IPopUpScreen& screen) {
          _isOnItsWay = false;
          screen.ShowPopup(popup);
        },
        {.Registered = false, .OnFailed = [this, article] { CouldNotShow(article, "PopUp"); }});
  }
  const ComponentType* type = ArticleScreens::For(*article);
  if (!type) return CouldNotShow(article, "screen for it");
  screens->Get(*type,
               [article](Component& screen) { screen.As<IArticleScreen>()->ShowArticle(article); },
               {.Registered = false,
                .OnFailed = [this, article, type] { CouldNotShow(article, type->name); }});
}

void NewsFeedService::CouldNotShow(const Article& article, const std::string& screen) {
  LogError("[News] article {} \"{}\" isn't shown: there is no {}", article->Id, article->Title,
           screen);
  // A screen may fail after its article has been closed; closing then would take away a different
  // one.
  if (_currentArticle == article) CloseArticle();
}

void NewsFeedService::CloseArticle() {
  // It lives until the end of this: whoever waited for it may ask for another.
  const Article closed = std::exchange(_currentArticle, nullptr);
  _isOnItsWay = false;
  if (closed) {
    // Without an id and without a living object, an entry can't match anything again. Entries with
    // an id are kept, because the id alone still matches.
    std::erase_if(ClosedArticles,
                  [](const ClosedArticle& each) { return each.id == 0 && each.article.expired(); });
    ClosedArticles.push_back({closed->Id, closed});
  }
  _currentArticle = std::exchange(_coveredArticle, nullptr);
  ShowNext();
}

bool NewsFeedService::IsInMenu() const {
  return GetService<SceneLoader>()->CurrentScene() == SceneLoader::kMenuSceneName &&
         !GetService<PresenceManager>()->IsTransitioning();
}

bool NewsFeedService::ArePopUpsSuspended() const {
  if (!GetService<TutorialService>()->TutorialsCompleted()) return true;
  const std::string stored =
      GetService<AppState>()->GetStateVariable(StateKeys::kPopUpsActiveTimestamp, "");
  int64_t time = 0;
  const char* end = stored.data() + stored.size();
  // Parsing empty text also ends at its end, so emptiness needs its own test. Text that isn't a
  // number throughout suspends nothing.
  if (std::from_chars(stored.data(), end, time).ptr != end || stored.empty()) return false;
  return DateTime::FromBinary(time) >= DateTime::UtcNow();
}

void NewsFeedService::SetPopUpsActiveTime() {
  const DateTime time = DateTime::UtcNow() + kQuietTime;
  GetService<AppState>()->SetStateVariable(StateKeys::kPopUpsActiveTimestamp,
                                           std::to_string(time.ToBinary()));
}

void NewsFeedService::DispatchDashboardArticles() {
  if (!IsInMenu() || ArePopUpsSuspended() ||
      !GetService<AppState>()->GetStateVariable(StateKeys::kPlayedFirstMatch, false)) {
    return;
  }
  // What others have to tell keeps its turn, after the news.
  std::erase_if(ArticleQueue, [](const Queued& each) { return each.when == When::News; });
  // With no dashboard articles, everything closed so far is forgotten and may be shown again.
  if (!_dashboardArticles) return ClosedArticles.clear();
  auto place = ArticleQueue.begin();
  for (const Article& article : SortArticles(*_dashboardArticles)) {
    if (IsKnown(article)) continue;
    // Inserting invalidates the old position, so the next one comes from the result. News 9 and 7
    // before a waiting pop-up end up as 9, 7, pop-up.
    place = std::next(ArticleQueue.insert(place, {article, When::News}));
  }
  // What was skipped this time shows again the next time.
  std::erase_if(ClosedArticles, [&](const ClosedArticle& closed) {
    return closed.id != 0 && _dashboardArticles->contains(closed.id);
  });
  ShowNext();
}

std::vector<NewsFeedService::Article> NewsFeedService::SortArticles(const Articles& articles) {
  std::vector<Article> sorted;
  for (const auto& [id, article] : articles) sorted.push_back(article);
  std::ranges::sort(sorted, [](const Article& a, const Article& b) {
    return a->Start != b->Start ? a->Start > b->Start : a->Id > b->Id;
  });
  return sorted;
}

int NewsFeedService::GetUnreadCount() const {
  if (!_feedArticles) return 0;
  return int(std::ranges::count_if(*_feedArticles,
                                   [](const auto& entry) { return !entry.second->HasBeenRead; }));
}

void NewsFeedService::TrackArticle(uint32_t articleId) {
  // Articles made by the client have id 0, which the server can't track.
  if (articleId == 0) return;
  // He has read it among the others, while it waited for the dashboard.
  std::erase_if(ArticleQueue, [&](const Queued& each) { return each.article->Id == articleId; });
  Run(Track(articleId));
}

Task NewsFeedService::Track(uint32_t articleId) {
  co_await Until(
      [this] { return GetService<NetworkedConnection>()->IsNetworkAndServerReachable(false); });
  // Looked up only after the wait, since the feed may have been replaced or dropped meanwhile.
  // Until then the article still counts as unread.
  if (_feedArticles) {
    const auto article = _feedArticles->find(articleId);
    if (article != _feedArticles->end()) article->second->HasBeenRead = true;
  }
  Ask<TrackArticleResponse>(*this, TrackArticleRequest{.ArticleId = articleId});
  DispatchEvent(ArticleTracked{articleId});
}

std::vector<AnyCommand> NewsFeedService::GetStartupCommands() {
  return {GetFeedArticlesRequest{}, GetDashboardArticlesRequest{}};
}

void NewsFeedService::Unload() {
  StopTasks();
  _feedArticles.reset();
  _dashboardArticles.reset();
  // The member is empty before the articles are released at the end of this function, so whoever
  // waits for their end finds a cleared queue.
  const auto dropped = std::exchange(ArticleQueue, {});
  DatabaseService::Unload();
}

void NewsFeedService::OnFeedArticles(const GetFeedArticlesResponse& response) {
  Articles articles;
  AddTo(articles, response.Popups);
  AddTo(articles, response.NewsArticles);
  AddTo(articles, response.BalanceChanges);
  if (!response.Error.empty()) {
    LogError("{}", response.Error);
    // An error without articles keeps the earlier feed. If there is none yet, the empty one is
    // stored, so that IsLoaded becomes true.
    if (articles.empty() && _feedArticles) return;
  }
  _feedArticles = std::move(articles);
  ExecuteLoad(ArticlesUpdated{});
}

void NewsFeedService::OnDashboardArticles(const GetDashboardArticlesResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  Articles& articles = _dashboardArticles.emplace();
  AddTo(articles, response.Popups);
  AddTo(articles, response.NewsArticles);
  AddTo(articles, response.BalanceChanges);
  AddTo(articles, response.Dialogs);
  DispatchDashboardArticles();
}

void NewsFeedService::OnTracked(const TrackArticleResponse& response) {
  if (!response.Error.empty()) LogError("{}", response.Error);
}

void NewsFeedService::OnDirectPopup(const DirectPopupCommandV2& command) {
  ShowArticle(std::make_shared<Popup>(command.Popup));
}
