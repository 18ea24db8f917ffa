#pragma once

#include <string>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

class CardSlot;
class Graphic;
class Image;
class Text;

/// The tile of a card that was played, in its owner's colour. It can make a frame flash over the
/// room that the card went to.
class PlayHistoryCardSlot : public Component {
 public:
  void Enabled() override;

  Rect& GetParentForCard() const { return *_parentForCard; }
  void SetBackgroundColor(Color color);
  /// Moves its frame out of the strip, onto `layer`. Without a slot there is none to show.
  void SetPlayedSlotHighlight(Object& layer, const CardSlot* slot);
  void PlaySlotHighlightAnimation();

 private:
  void CoverSlot();

  Ref<Rect> _parentForCard;
  Ref<Graphic> _background;
  Ref<Graphic> _slotHighlight;

  Ref<Rect> _playedSlot;
  Sequence _flash;

  BOOST_DESCRIBE_CLASS(PlayHistoryCardSlot, (Component), (), (),
                       (_parentForCard, _background, _slotHighlight))
};

/// The tile of a pass: the face of the player's pro with a check, in that pro's colours.
class PlayHistoryPassedTurn : public Component {
 public:
  void SetPrimaryColor(Color color);
  void SetSecondaryColor(Color color);
  void SetIconWithAssetKey(const std::string& assetKey);

 private:
  std::vector<Ref<Graphic>> _primaryColorElements;
  std::vector<Ref<Graphic>> _highlightColorElements;
  Ref<Image> _proIcon;

  BOOST_DESCRIBE_CLASS(PlayHistoryPassedTurn, (Component), (), (),
                       (_primaryColorElements, _highlightColorElements, _proIcon))
};

/// A round's flag that goes along with a point of the strip. While its round is the current one, it
/// stops at the strip's left edge.
class PlayHistoryRoundFlag : public Component {
 public:
  void Init(int64_t roundNumber, Rect& anchor);
  void SetCurrent(bool isCurrent) { _currentFlag = isCurrent; }

  void AfterFrame() override;

 private:
  Ref<Rect> _pinnedRootAnchor;
  Ref<Text> _text;

  Ref<Rect> _scrollAreaAnchor;
  bool _currentFlag = false;

  BOOST_DESCRIBE_CLASS(PlayHistoryRoundFlag, (Component), (), (), (_pinnedRootAnchor, _text))
};
