#pragma once

#include "engine/scene/Component.h"

class ScrollView;

// Marks on parts of a scene, by which a script finds them.

/// The sign of each floor, at the house's wall.
class RowIconBasementElement : public Component {
  BOOST_DESCRIBE_CLASS(RowIconBasementElement, (Component), (), (), ())
};
class RowIconLobbyElement : public Component {
  BOOST_DESCRIBE_CLASS(RowIconLobbyElement, (Component), (), (), ())
};
class RowIconMezzanineElement : public Component {
  BOOST_DESCRIBE_CLASS(RowIconMezzanineElement, (Component), (), (), ())
};
class RowIconPenthouseElement : public Component {
  BOOST_DESCRIBE_CLASS(RowIconPenthouseElement, (Component), (), (), ())
};

/// The walls of a floor's rooms.
class BackgroundBasementElement : public Component {
  BOOST_DESCRIBE_CLASS(BackgroundBasementElement, (Component), (), (), ())
};
class BackgroundLobbyElement : public Component {
  BOOST_DESCRIBE_CLASS(BackgroundLobbyElement, (Component), (), (), ())
};
class BackgroundMezzanineElement : public Component {
  BOOST_DESCRIBE_CLASS(BackgroundMezzanineElement, (Component), (), (), ())
};
class BackgroundPenthouseElement : public Component {
  BOOST_DESCRIBE_CLASS(BackgroundPenthouseElement, (Component), (), (), ())
};

/// The rim of a room that is lit.
class ImageEnergizedOutlineElement : public Component {
  BOOST_DESCRIBE_CLASS(ImageEnergizedOutlineElement, (Component), (), (), ())
};

/// The edge of where cards can be played.
class PlayBoundariesElement : public Component {
  BOOST_DESCRIBE_CLASS(PlayBoundariesElement, (Component), (), (), ())
};

/// What `PayloadBase::TransitionGameAlpha` fades.
class TutorialFadeElement : public Component {
  BOOST_DESCRIBE_CLASS(TutorialFadeElement, (Component), (), (), ())
};

/// What scrolls in a card's details.
class TutorialCardDetailsLevelElement : public Component {
 public:
  Ref<ScrollView> scrollRectContent = MayBeMissing;
  Ref<Rect> scrollTargetContent = MayBeMissing;
  Ref<ScrollView> scrollRectCosmetics = MayBeMissing;

  BOOST_DESCRIBE_CLASS(TutorialCardDetailsLevelElement, (Component),
                       (scrollRectContent, scrollTargetContent, scrollRectCosmetics), (), ())
};

/// Lets a script wait for a tap anywhere: the checkpoint "FullscreenClick".
class FullscreenClick : public Component {
 public:
  void OnClick();

  BOOST_DESCRIBE_CLASS(FullscreenClick, (Component), (OnClick), (), ())
};
