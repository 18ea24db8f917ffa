#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/menu/Popup.h"

// The articles of the news feed beside pop-ups, and what the client and the server say about them.

struct NewsArticleData {
  std::string BodyText;
};
struct NewsArticle : ArticleBase {
  NewsArticleData Data;
};

enum class BalanceChangeType { Rework, Buff, Nerf };
struct CardBalanceChangeLineItem {
  BalanceChangeType Type = BalanceChangeType::Rework;
  std::string Text;
};
struct CardBalanceChangeData {
  int32_t CardID = 0;
  std::string BodyText;
  std::vector<CardBalanceChangeLineItem> Changes;
};
struct BalanceChangeData {
  std::string Subtitle;
  std::string BodyText;
  std::vector<CardBalanceChangeData> Reworks;
  std::vector<CardBalanceChangeData> Buffs;
  std::vector<CardBalanceChangeData> Nerfs;
};
/// Cards that play differently from now on.
struct BalanceChange : ArticleBase {
  BalanceChangeData Data;
};

struct DialogLine {
  std::string ImageKey;
  std::string Name;
  std::string Text;
  std::string AudioKey;
  bool Localize = false;  ///< the text is a key
};
struct DialogData {
  std::vector<DialogLine> Lines;
  std::vector<std::string> AudioBanks;
};
/// Friends who talk to each other.
struct Dialog : ArticleBase {
  DialogData Data;
};

template <class Article>
using ArticlesById = std::map<uint32_t, Article>;

/// What the news screens list.
struct GetFeedArticlesRequest : ICommand {};
struct GetFeedArticlesResponse : IImmediateCommand {
  ArticlesById<Popup> Popups;
  ArticlesById<NewsArticle> NewsArticles;
  ArticlesById<BalanceChange> BalanceChanges;
  std::string Error;
};

/// What shows by itself in the main menu.
struct GetDashboardArticlesRequest : ICommand {};
struct GetDashboardArticlesResponse : IImmediateCommand {
  ArticlesById<Popup> Popups;
  ArticlesById<NewsArticle> NewsArticles;
  ArticlesById<BalanceChange> BalanceChanges;
  ArticlesById<Dialog> Dialogs;
  std::string Error;
};

/// Calls `call` with the articles of each kind, those of several answers together.
template <class F, class... Answers>
void ForEachKindOfArticle(F call, Answers&... answers) {
  call(answers.Popups...);
  call(answers.NewsArticles...);
  call(answers.BalanceChanges...);
  if constexpr ((requires { answers.Dialogs; } && ...)) call(answers.Dialogs...);
}

/// The player has read it.
struct TrackArticleRequest : ICommand {
  uint32_t ArticleId = 0;
};
struct TrackArticleResponse : IImmediateCommand {
  std::string Error;
};

/// The server wants to tell the player something now.
struct DirectPopupCommandV2 : IImmediateCommand {
  ::Popup Popup;
};

// Events of the client.

/// The news feed has changed.
struct ArticlesUpdated {};
/// An article counts as read.
struct ArticleTracked {
  uint32_t ArticleId = 0;
};
