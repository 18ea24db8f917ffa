#pragma once

#include "engine/scene/Component.h"
#include "ui/popups/PopUpPayload.h"

class DataSubject;
class Image;

/// A picture with a text below, inside a pop-up or a news article.
class PopUpImagePayload : public Component,
                          public IPopUpInitializer,
                          public INewsFeedArticlePayload {
 public:
  void Initialize(PopUp& popUp) override;
  void Initialize(const ArticleBase& article) override;

 private:
  // Set in the template.
  Ref<Image> _image;
  Ref<DataSubject> _dataSubject;

  BOOST_DESCRIBE_CLASS(PopUpImagePayload, (Component), (), (), (_image, _dataSubject))
};
