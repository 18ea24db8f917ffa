#pragma once

#include <functional>
#include <string>

#include "engine/scene/Component.h"

class ArticleCategory;
class Button;
class Image;
class LayoutElement;
class Text;
struct ArticleBase;
struct ArticleTracked;
struct DateTime;

/// An article in the list of news: its picture, category, title and age, and a mark until it is
/// read.
class NewsfeedArticleBanner : public Component {
 public:
  /// One of its two shapes.
  struct BannerUIElements {
    Ref<Object> Root;
    Ref<Image> KeyArt;
    Ref<Text> Title, PostDate;
    Ref<Rect> CategoryPlace;
    int PreferredHeight = 0;
    BOOST_DESCRIBE_CLASS(BannerUIElements, (),
                         (Root, KeyArt, Title, PostDate, CategoryPlace, PreferredHeight), (), ())
  };

  /// "Today", "Yesterday", "3 days ago", "2 weeks ago", "4 months ago".
  static std::string TimeSincePost(DateTime start, DateTime now);

  void NetworkInjectData(const ArticleBase& article);
  void SetOnclick(std::function<void()> action);

  void Created() override;

 private:
  void OnTracked(const ArticleTracked& event);

  // Set in the template.
  BannerUIElements _squareAssetBanner, _wideAssetBanner;  // for pop-ups, and for all others
  Ref<ArticleCategory> _category;
  Ref<Object> _categoryBacking;
  Ref<Object> _unreadBubble;
  Ref<LayoutElement> _layoutElement;
  Ref<Button> _button = MayBeMissing;

  uint32_t _articleId = 0;

  BOOST_DESCRIBE_CLASS(NewsfeedArticleBanner, (Component), (), (),
                       (_squareAssetBanner, _wideAssetBanner, _category, _categoryBacking,
                        _unreadBubble, _layoutElement, _button))
};
