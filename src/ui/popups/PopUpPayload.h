#pragma once

#include "engine/scene/Component.h"

struct ArticleBase;
class PopUp;

/// What fills a template that a pop-up shows inside, when the pop-up brings no action for that.
class IPopUpInitializer {
 public:
  virtual ~IPopUpInitializer() = default;
  virtual void Initialize(PopUp& popUp) = 0;
};

/// The same for the screens of the news feed.
class INewsFeedArticlePayload {
 public:
  virtual ~INewsFeedArticlePayload() = default;
  virtual void Initialize(const ArticleBase& article) = 0;
};
