/*
 * Shows articles in two places: in the feed, where a tapped banner opens one, and on a screen of
 * its own. Both leave the loading to ArticleSheet, which fetches the template that the article
 * names, fills it and reports whether there is something to see. Only then does the feed turn its
 * page or the screen open. They tell the service of a read article at different times: the feed
 * once it is shown, the screen when it is closed.
 */
#include "menu/news/NewsFeedScreen.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoader.h"
#include "core/state/StateKeys.h"
#include "data/game/ArticleScreens.h"
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "menu/news/ArticlePayloads.h"
#include "menu/news/NewsfeedArticleBanner.h"
#include "ui/kit/animation/TurnPage.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(ArticleSheet);
REGISTER_COMPONENT(NewsFeedScreen);
REGISTER_COMPONENT(ArticleScreen);

namespace {
const ShowsArticles<ArticleScreen, NewsArticle, BalanceChange> newsAndChanges;
}

// _article marks the request that still counts. If B is asked for while A loads, A's template
// finds B there and is dropped, and A's `ended` is never called. A failed load arrives as a null
// source and reports false.
void ArticleSheet::Show(std::shared_ptr<ArticleBase> article, std::function<void(bool)> ended) {
  Clear();
  _article = article;
  const auto end = [this, article, ended](const std::shared_ptr<const TemplateFile>& source) {
    if (_article != article) return;
    const bool shown = source && Fill(Template<>(source));
    if (ended) ended(shown);
  };
  GetService<AssetLoader>()->Load<TemplateFile>({.RequestingContext = *this,
                                                 .AssetKey = article->PayloadPrefabKey,
                                                 .OnLoadSuccessAction = end,
                                                 .OnLoadFailedAction = [end] { end(nullptr); }});
}

bool ArticleSheet::Fill(const Template<>& source) {
  // The same article asked for twice passes the check in Show both times, so an earlier payload
  // may still be here.
  if (_payload) _payload->Discard();
  _payload = Instantiate(source, &GetObject());
  auto* payload = _payload->Find<INewsFeedArticlePayload>(Search::All);
  if (!payload) {
    LogError("[News] {} shows no article", _article->PayloadPrefabKey);
    return false;
  }
  GetObject().SetActive(true);
  payload->Initialize(*_article);

  const bool isPopup = _article->Type == "Popup";
  _header->SetActive(isPopup);
  if (!isPopup) return true;
  _headerTitleText->Say(_article->Title, {});
  _headerDateText->SetText(ArticleDate(_article->Start));
  if (auto* element = _payload->Get<LayoutElement>()) element->SetPreferredHeight(_popupHeight);
  return true;
}

void ArticleSheet::Clear() {
  if (_payload) _payload->Discard();
  _payload = nullptr;
  // Also cuts off a load under way, whose article no longer matches.
  _article = nullptr;
  GetObject().SetActive(false);
}

void NewsFeedScreen::Created() {
  ListenToAny<ArticlesUpdated>(*this, &NewsFeedScreen::RebuildFeed);
}

void NewsFeedScreen::Open() {
  GetObject().SetActive(true);
  _screen->Open();
  RebuildFeed();
  Explain(*this, StateKeys::kFtueNews);
}

void NewsFeedScreen::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}

void NewsFeedScreen::RebuildFeed() {
  const auto& feed = GetService<NewsFeedService>()->FeedArticles();
  _noNewsText->SetActive(!feed || feed->empty());
  const auto show = [this](NewsfeedArticleBanner& banner, const NewsFeedService::Article& article) {
    banner.NetworkInjectData(*article);
    // The handler holds its own share of the article, which therefore outlives a change of the
    // feed.
    banner.SetOnclick([this, article] { OpenArticle(article); });
  };
  SpawnEach(_bannerTemplate, _feedContainer,
            NewsFeedService::SortArticles(feed.value_or(NewsFeedService::Articles())),
            &ArticleBase::Id, show);
}

void NewsFeedScreen::OpenArticle(const std::shared_ptr<ArticleBase>& article) {
  _articleSheet->Show(article, [this, id = article->Id](bool shown) {
    if (!shown) return;
    GetService<NewsFeedService>()->TrackArticle(id);
    // One scroll view serves all articles and would otherwise stay where the last one was left.
    _article->SetNormalizedPosition({0, 1});
    Read(true);
  });
}

void NewsFeedScreen::BackToFeed() {
  Read(false);
}

// Swaps two pairs, so that either the list with its close button or the article with its back
// button is on.
void NewsFeedScreen::Read(bool isReading) {
  for (const Ref<Object>& part : {_head, _body}) TurnPage(*part, isReading ? 1 : -1);
  _article->GetObject().SetActive(isReading);
  _newsScroll->SetActive(!isReading);
  _closeButton->SetActive(!isReading);
  _backButton->SetActive(isReading);
}

void ArticleScreen::ShowArticle(std::shared_ptr<ArticleBase> article) {
  GetObject().SetActive(true);  // unseen until there is something to read
  LoadData(std::move(article));
}

void ArticleScreen::LoadData(std::shared_ptr<ArticleBase> article) {
  _news = GetService<NewsFeedService>();
  // Taken before the article is moved away below; Close needs it later.
  _articleId = article->Id;
  _articleSheet->Show(std::move(article), [this](bool shown) {
    // Rather than an empty page the player sees the next one.
    shown ? Open() : GetObject().Destroy();
  });
}

void ArticleScreen::Open() {
  // An enabled animator is also the sign by which Close knows that the screen has been opened.
  Get<Animator>()->SetEnabled(true);
  _screen->Open();
}

void ArticleScreen::Close() {
  if (!Get<Animator>()->IsEnabled()) return GetObject().Destroy();  // nothing is shown yet
  // A second press during the motion is ignored, so the article isn't tracked twice.
  if (_screen->IsOpening() || _screen->IsClosing()) return;
  if (_news) _news->TrackArticle(_articleId);
  _screen->Close([this] { GetObject().Destroy(); });
}

// Runs however the screen ends, be it a failed load, an early close or a finished one, so the
// service hears of each.
void ArticleScreen::Destroyed() {
  if (_news) _news->CloseArticle();
}
