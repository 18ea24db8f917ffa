#pragma once

#include <string>
#include <vector>

struct FtueSlideContent {
  std::string AssetKey;
  std::string Text;
};

/// A hint for those who see something for the first time, told in slides.
struct FtueRecord {
  std::string ID;
  std::string Title;
  std::vector<FtueSlideContent> Slides;
};
