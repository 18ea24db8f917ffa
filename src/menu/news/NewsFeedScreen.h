#pragma once

#include "engine/scene/Component.h"

/// The list of the news.
class NewsFeedScreen : public Component {
 public:
  void Open();

 private:
  BOOST_DESCRIBE_CLASS(NewsFeedScreen, (Component), (), (), ())
};
