#pragma once

#include <functional>
#include <memory>

#include "core/scenes/CoversMenu.h"
#include "data/game/NewsFeedService.h"
#include "ui/screens/WidgetOwner.h"

class NewsfeedArticleBanner;
class OverlayScreen;
class ScrollView;
class Text;

/// The sheet that an article is read on. What it shows is the template that the article names; a
/// pop-up's template has no title or date, so the sheet shows those.
class ArticleSheet : public Component {
 public:
  /// `ended` tells whether the article is there now. Of several that are asked for, the last
  /// counts.
  void Show(std::shared_ptr<ArticleBase> article, std::function<void(bool shown)> ended = {});
  /// Empty and off.
  void Clear();

 private:
  bool Fill(const Template<>& source);

  // Set in the template.
  Ref<Object> _header;
  Ref<Text> _headerTitleText, _headerDateText;
  float _popupHeight = 600;

  std::shared_ptr<ArticleBase> _article;
  Ref<Object> _payload;

  BOOST_DESCRIBE_CLASS(ArticleSheet, (Component), (), (),
                       (_header, _headerTitleText, _headerDateText, _popupHeight))
};

/// The news, the latest first. An article pushes the list aside, and the way back leads to where
/// that was left.
class NewsFeedScreen : public WidgetOwner, public ICoversMenu {
 public:
  void Open();
  void Close() override;
  void BackToFeed();

  void Created() override;

 private:
  void RebuildFeed();
  void OpenArticle(const std::shared_ptr<ArticleBase>& article);
  void Read(bool isReading);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<Object> _head, _body, _newsScroll, _feedContainer;
  Template<NewsfeedArticleBanner> _bannerTemplate;
  Ref<Object> _noNewsText;
  Ref<ScrollView> _article;
  Ref<ArticleSheet> _articleSheet;
  Ref<Object> _closeButton, _backButton;

  BOOST_DESCRIBE_CLASS(NewsFeedScreen, (WidgetOwner), (Close, BackToFeed), (),
                       (_screen, _head, _body, _newsScroll, _feedContainer, _bannerTemplate,
                        _noNewsText, _article, _articleSheet, _closeButton, _backButton))
};

/// An article by itself, when it is its turn among the pop-ups.
class ArticleScreen : public Component, public IArticleScreen, public ICoversMenu {
 public:
  void LoadData(std::shared_ptr<ArticleBase> article);
  void Open();
  /// Ignored on its way in or out.
  void Close() override;

  void ShowArticle(std::shared_ptr<ArticleBase> article) override;
  void Destroyed() override;

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<ArticleSheet> _articleSheet;

  uint32_t _articleId = 0;
  Ref<NewsFeedService> _news;

  BOOST_DESCRIBE_CLASS(ArticleScreen, (Component), (Close), (), (_screen, _articleSheet))
};
