#pragma once

#include <string>
#include <vector>

#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"

class PageScrollView;

/// Everything that screens are made of, to look at and to touch: a page for each template in the
/// folder `Gallery`, side by side. A new one needs its file only.
class Gallery : public Component {
 public:
  void Created() override;

  /// By its full path, for pages that let one hear something.
  void PlaySound(const std::string& path);

 private:
  struct Page {
    Ref<Object> place;
    AssetHandle<TemplateFile> content;
  };
  /// Pages are made when they come near: some are whole screens.
  void ShowNear(int page);

  Ref<PageScrollView> _pager;
  // These come first, the others after them by name.
  std::vector<std::string> _first;
  std::vector<Page> _pages;

  BOOST_DESCRIBE_CLASS(Gallery, (Component), (PlaySound), (), (_pager, _first))
};
