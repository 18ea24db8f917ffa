#pragma once

#include <map>
#include <string>

#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"

class PageScrollView;

/// A page that was drawn for a tall phone, made smaller where the screen is lower.
class GallerySheet : public Component {
 public:
  void EachFrame() override;

 private:
  BOOST_DESCRIBE_CLASS(GallerySheet, (Component), (), (), ())
};

/// Everything that screens are made of, to look at and to touch: a page for each template in the
/// folder `Gallery`, side by side. A new one needs its file only.
class Gallery : public Component {
 public:
  void Created() override;

 private:
  /// Pages are made when they come near: some are whole screens.
  void ShowNear(int page);

  Ref<PageScrollView> _pager;
  std::map<std::string, AssetHandle<TemplateFile>> _loads;

  BOOST_DESCRIBE_CLASS(Gallery, (Component), (), (), (_pager))
};
