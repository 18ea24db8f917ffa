/*
 * Describes the articles, from pop-ups to dialogs, and the requests that fetch them or mark them
 * as read. Each kind lists ArticleBase as its base and adds a Data member of its own type, so the
 * common fields are described once. The answers group articles by kind and then by id, and
 * ForEachKindOfArticle walks the same kinds across several answers.
 */
#include "protocol/menu/Articles.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ArticleBase, (),
                      (Id, Title, Type, Category, PayloadPrefabKey, AssetKey, Start, HasBeenRead))
REGISTER_RECORD(ArticleBase);

using ColorSchemeOptions = PopupData::ColorSchemeOptions;
// The alias gives the enum nested in PopupData an unqualified name for the macro.
REGISTER_ENUM(ColorSchemeOptions, None, Default, Warning, TheGauntlet, CardsDiscoveredSummary,
              CurrencyShop);
// The actions are the client's own.
BOOST_DESCRIBE_STRUCT(PopupData, (),
                      (BodyText, ButtonTexts, BodyLeftAligned, CloseButton, Scrollable,
                       AllowFullWidth, ColorScheme, UsesFrameBorders, PayloadManagesClosing,
                       ConfirmPrompt))
BOOST_DESCRIBE_STRUCT(Popup, (ArticleBase), (Data))
REGISTER_RECORD(PopupData);
// The hint, good news, outcome and alert flags and IsCurrent aren't described either, so
// reflection neither sees nor fills them.
REGISTER_RECORD(Popup);

BOOST_DESCRIBE_STRUCT(NewsArticleData, (), (BodyText))
BOOST_DESCRIBE_STRUCT(NewsArticle, (ArticleBase), (Data))
REGISTER_RECORD(NewsArticleData);
REGISTER_RECORD(NewsArticle);

// A line item has a type of its own beside the list that its card is in, so a card under Buffs can
// still carry a Nerf line.
REGISTER_ENUM(BalanceChangeType, Rework, Buff, Nerf);
BOOST_DESCRIBE_STRUCT(CardBalanceChangeLineItem, (), (Type, Text))
BOOST_DESCRIBE_STRUCT(CardBalanceChangeData, (), (CardID, BodyText, Changes))
BOOST_DESCRIBE_STRUCT(BalanceChangeData, (), (Subtitle, BodyText, Reworks, Buffs, Nerfs))
BOOST_DESCRIBE_STRUCT(BalanceChange, (ArticleBase), (Data))
REGISTER_RECORD(CardBalanceChangeLineItem);
REGISTER_RECORD(CardBalanceChangeData);
REGISTER_RECORD(BalanceChangeData);
REGISTER_RECORD(BalanceChange);

BOOST_DESCRIBE_STRUCT(DialogLine, (), (ImageKey, Name, Text, AudioKey, Localize))
BOOST_DESCRIBE_STRUCT(DialogData, (), (Lines, AudioBanks))
BOOST_DESCRIBE_STRUCT(Dialog, (ArticleBase), (Data))
REGISTER_RECORD(DialogLine);
REGISTER_RECORD(DialogData);
REGISTER_RECORD(Dialog);

BOOST_DESCRIBE_STRUCT(GetFeedArticlesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetFeedArticlesResponse, (IImmediateCommand),
                      (Popups, NewsArticles, BalanceChanges, Error))
BOOST_DESCRIBE_STRUCT(GetDashboardArticlesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetDashboardArticlesResponse, (IImmediateCommand),
                      (Popups, NewsArticles, BalanceChanges, Dialogs, Error))
BOOST_DESCRIBE_STRUCT(TrackArticleRequest, (ICommand), (ArticleId))
BOOST_DESCRIBE_STRUCT(TrackArticleResponse, (IImmediateCommand), (Error))
BOOST_DESCRIBE_STRUCT(DirectPopupCommandV2, (IImmediateCommand), (Popup))
REGISTER_RECORD(GetFeedArticlesRequest);
// Feed answers have no Dialogs. ForEachKindOfArticle therefore makes three calls for a feed and a
// dashboard answer together, and four for dashboard answers alone.
REGISTER_RECORD(GetFeedArticlesResponse);
REGISTER_RECORD(GetDashboardArticlesRequest);
REGISTER_RECORD(GetDashboardArticlesResponse);
REGISTER_RECORD(TrackArticleRequest, DoesNotTriggerConnectionWarning);
REGISTER_RECORD(TrackArticleResponse);
REGISTER_RECORD(DirectPopupCommandV2);
