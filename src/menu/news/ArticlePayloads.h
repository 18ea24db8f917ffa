#pragma once

#include <string>
#include <vector>

#include "engine/draw/Sprite.h"
#include "ui/popups/PopUpPayload.h"
#include "ui/screens/WidgetOwner.h"

class Graphic;
class Image;
class Text;
struct CardBalanceChangeData;
struct DateTime;

/// "March 03, 2027"
std::string ArticleDate(DateTime start);

/// Paints whatever shows an article in the colours of its category. One that has no style keeps the
/// template's.
class ArticleCategory : public Component {
 public:
  struct BannerStyle {
    std::string Category;
    ::Color Color;       ///< behind the category's name
    ::Color FrameColor;  ///< behind the article's picture
    Sprite Icon;
    BOOST_DESCRIBE_CLASS(BannerStyle, (), (Category, Color, FrameColor, Icon), (), ())
  };

  void Show(const std::string& category);

 private:
  // Set in the template.
  std::vector<BannerStyle> _categoryStyles;
  std::vector<Ref<Graphic>> _frames;
  Ref<Graphic> _categoryBacking = MayBeMissing;  // with the icon and the text on it
  Ref<Image> _categoryIcon = MayBeMissing;
  Ref<Text> _categoryText = MayBeMissing;

  BOOST_DESCRIBE_CLASS(ArticleCategory, (Component), (), (),
                       (_categoryStyles, _frames, _categoryBacking, _categoryIcon, _categoryText))
};

/// A piece of news: its picture, title, date and words.
class NewsArticlePayload : public Component, public INewsFeedArticlePayload {
 public:
  void Initialize(const ArticleBase& article) override;

 private:
  // Set in the template.
  Ref<ArticleCategory> _category;
  Ref<Image> _bannerImage;
  Ref<Text> _titleText, _postDateText, _bodyText;

  BOOST_DESCRIBE_CLASS(NewsArticlePayload, (Component), (), (),
                       (_category, _bannerImage, _titleText, _postDateText, _bodyText))
};

/// One card that has changed: its picture, why, and a line for each change.
class BalanceChangesCard : public WidgetOwner {
 public:
  void NetworkInjectData(const CardBalanceChangeData& change, Color sectionColor);

 private:
  // Set in the template.
  Ref<Text> _titleText, _bodyText;
  Ref<Image> _cardArt;
  Ref<Rect> _changeLines;
  std::vector<Ref<Graphic>> _sectionColored;
  Template<Text> _reworkTemplate, _buffTemplate, _nerfTemplate;

  BOOST_DESCRIBE_CLASS(BalanceChangesCard, (WidgetOwner), (), (),
                       (_titleText, _bodyText, _cardArt, _changeLines, _sectionColored,
                        _reworkTemplate, _buffTemplate, _nerfTemplate))
};

/// The cards that play differently from now on: those made anew, the stronger and the weaker ones.
class BalanceChangesPayload : public WidgetOwner, public INewsFeedArticlePayload {
 public:
  struct Section {
    Ref<Object> header;
    Ref<Object> root;
    Color color;
    BOOST_DESCRIBE_CLASS(Section, (), (header, root, color), (), ())
  };

  void Initialize(const ArticleBase& article) override;

 private:
  void ShowSection(const Section& section, const std::vector<CardBalanceChangeData>& cards);

  // Set in the template.
  Ref<Text> _titleText, _subtitleText, _bodyText;
  Section _reworks, _buffs, _nerfs;
  Template<BalanceChangesCard> _cardTemplate;

  BOOST_DESCRIBE_CLASS(BalanceChangesPayload, (WidgetOwner), (), (),
                       (_titleText, _subtitleText, _bodyText, _reworks, _buffs, _nerfs,
                        _cardTemplate))
};
