#pragma once

#include "engine/scene/Component.h"

class Image;
class Text;
struct ArticlesUpdated;

/// The latest news, at the top of the menu's first page. Without any there is no banner.
class NewsBanner : public Component {
 public:
  void Created() override;

 private:
  void OnArticlesUpdated(const ArticlesUpdated& event);
  void Show();

  // Set in the template.
  Ref<Text> _category;
  Ref<Text> _title;
  Ref<Text> _note;
  Ref<Image> _guest;

  BOOST_DESCRIBE_CLASS(NewsBanner, (Component), (), (), (_category, _title, _note, _guest))
};
