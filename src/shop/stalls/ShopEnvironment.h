#pragma once

#include <optional>
#include <vector>

#include "data/shop/ShopDatabaseService.h"
#include "engine/draw/Sprite.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Graphic.h"
#include "ui/ways/GoTo.h"

class ChosenPlate;
class GroupFade;
class Image;
class ScrollView;
class Text;

/// The stall above the shop's shelves. The page is one long scroll of sections, and the stall is
/// that of the one being read, with the currencies that are needed there. The next one's comes from
/// the right and pushes the old one out; wherever the page comes to rest, one stall stands whole.
///
/// A section is the one being read once it has nearly come up to this node's lower edge.
class ShopEnvironmentManager : public Component {
 public:
  struct ShopSection {
    ShopType Shop = ShopType::CosmeticShop;
    Ref<Rect> shopRoot;  ///< in the scrolled content, with its pivot at the top
    Sprite shopKeepAsset;
    Sprite environmentAsset;  ///< none: the stall only fades in with the next section
    std::string title;
    Color accentColor;
    Color shopHighlight;
    Ref<GroupFade> navIconHighlight = MayBeMissing;  ///< sections may share one
    Ref<GroupFade> infoButtonCG = MayBeMissing;

    BOOST_DESCRIBE_CLASS(ShopSection, (),
                         (Shop, shopRoot, shopKeepAsset, environmentAsset, title, accentColor,
                          shopHighlight, navIconHighlight, infoButtonCG),
                         (), ())
  };

  /// A tab scrolls the page to a place: what lies between isn't read.
  void Glide(const Tween& motion, float place);

  void Enabled() override;
  void EachFrame() override;

 private:
  enum Layer { Outgoing, Incoming };
  /// Two sections' stalls, the upper one first, and how far the second has pushed the first out.
  struct Change {
    size_t from = 0, to = 0;
    float progress = 1;
    bool operator==(const Change&) const = default;
  };

  /// How far the page is scrolled when the section has come up to the lower edge.
  float TopOf(size_t index) const;
  size_t SectionAt(float scrolled) const;

  void SetTransitionElements(const Change& change);
  void ForceEnvironmentToShop(size_t index) { SetTransitionElements({index, index}); }
  void Dress(Layer layer, const ShopSection& section, float away);
  void SetCurrentShop(size_t section);
  void UpdateCurrencyWidgetsVisibility();
  void OnTabChanged(const TabChangedEvent& event);

  // Set in the template.
  std::vector<ShopSection> _shopSections;
  Ref<Rect> _content;
  Ref<Rect> _characterStartPos, _characterTargetPos, _characterExitPos;
  float _transitionRange = 400;  // in the middle of this way up to the edge the stall turns
  // One of each for each `Layer`.
  std::vector<Ref<Rect>> _stalls;
  std::vector<Ref<Image>> _environmentImgs, _characterImgs, _shopkeepHighlights;
  std::vector<Ref<Text>> _titleLogos;
  std::vector<Ref<Graphic>> _accents;
  Ref<GroupFade> _environmentGroup;
  Ref<ChosenPlate> _navPlate = MayBeMissing;  // slides behind the highlights

  size_t _read = 0;  // the section whose stall is there, or comes
  Change _seen;
  Tween _glide;
  std::optional<ShopType> _currentShop;
  bool _isOnShopPage = false;  // other pages choose their own counters

  BOOST_DESCRIBE_CLASS(ShopEnvironmentManager, (Component), (), (),
                       (_shopSections, _content, _characterStartPos, _characterTargetPos,
                        _characterExitPos, _transitionRange, _stalls, _environmentImgs,
                        _characterImgs, _shopkeepHighlights, _titleLogos, _accents,
                        _environmentGroup, _navPlate))
};

/// The stall ducks as the page is scrolled, to leave more room for the shelves.
class ShopEnvironmentScaler : public Component {
 public:
  void Started() override;

 private:
  void OnScroll();

  float _minHeight = 0, _maxHeight = 0;
  float _mappedScrollDistance = 0;
  Ref<ScrollView> _scrollReference;
  Ref<Rect> _environment;
  /// The first fades out on the first half of the way, the other comes on the second.
  Ref<GroupFade> _tutorialButton = MayBeMissing, _leftTutorialButton = MayBeMissing;

  BOOST_DESCRIBE_CLASS(ShopEnvironmentScaler, (Component), (), (),
                       (_minHeight, _maxHeight, _mappedScrollDistance, _scrollReference,
                        _environment, _tutorialButton, _leftTutorialButton))
};

/// A tab below the stall: the page glides to its section.
class ShopNavBtn : public Component {
 public:
  void ScrollToTarget();

 private:
  Ref<ScrollView> _scrollRect;
  float _headerOffset = 0;
  Ref<Rect> _targetSection;

  BOOST_DESCRIBE_CLASS(ShopNavBtn, (Component), (ScrollToTarget), (),
                       (_scrollRect, _headerOffset, _targetSection))
};
