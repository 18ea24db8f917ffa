#pragma once

#include <string>
#include <vector>

#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"

class Graphic;
class Image;
struct HidePercentageOnCardDragged;
struct PlayBoardAnimationCommand;
struct PopulateOrInstantiateCardSlotCommand;
struct SetBackgroundCommandV2;
struct ShowPercentageOnCardDragged;
template <class T>
struct ConsumableCommand;
template <class T>
struct ScheduledCommand;

// The house and what is behind it, by day and by night.

/// The house has all its slots from the start; this gives them the ids and chances that the server
/// sends.
class TrackSlotsView : public Component {
 public:
  void Enabled() override;

  /// The columns, by the tracks' ids.
  std::vector<Ref<Rect>> Tracks;
  Ref<Image> GameboardBackground;
  /// The floors' signs, from the ground up.
  std::vector<Ref<Image>> IconsForTrackLevels;

 private:
  void OnSlot(const ConsumableCommand<PopulateOrInstantiateCardSlotCommand>& offer);

  BOOST_DESCRIBE_CLASS(TrackSlotsView, (Component),
                       (Tracks, GameboardBackground, IconsForTrackLevels), (), ())
};

/// Fades in the wallpaper that the server names, "GameBG/NAME", over the one before; the city when
/// there is none of that name.
class MapBackgroundAnimator : public Component {
 public:
  static constexpr const char* kFallback = "DefaultCyberCity";

  void Enabled() override;
  /// By the device's clock.
  static bool IsSunUp();

 private:
  void OnBackground(const SetBackgroundCommandV2& command);
  void Load(const std::string& name);
  void Show(const Template<>& background);

  Ref<Object> _loadingBG;
  AssetHandle<TemplateFile> _load;  // the latest: only that counts
  Ref<Object> _wallpaper;

  BOOST_DESCRIBE_CLASS(MapBackgroundAnimator, (Component), (), (), (_loadingBG))
};

/// A picture of the day, which fades for the night and shows what lies below it.
class BoardDayNightAnimator : public Component {
 public:
  void Created() override;

 private:
  void OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command);

  Ref<Graphic> imageBackgroundDay = MayBeMissing;
  Color _colorBackgroundDayStart;

  BOOST_DESCRIBE_CLASS(BoardDayNightAnimator, (Component), (), (), (imageBackgroundDay))
};

/// Darkens the scenery while a dragged card shows where it may go, and for the night.
class DarkenOnDrag : public Component {
 public:
  void Enabled() override;

 private:
  void OnDrag(const ShowPercentageOnCardDragged&);
  void OnDragOver(const HidePercentageOnCardDragged&);
  void OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command);

  // Set in the template.
  Ref<Graphic> image;
  Color _darkColor{0, 0, 0, 0.5f};
  Color _transparentColor{0, 0, 0, 0};

  bool _isNight = false;

  BOOST_DESCRIBE_CLASS(DarkenOnDrag, (Component), (), (), (image, _darkColor, _transparentColor))
};

/// A heart, or the mark of one that is lost.
class LifeRemaining : public Component {
 public:
  void SetEnabledSprite(bool alive);

 private:
  Ref<Image> heartImage;
  Ref<Image> lossImage;

  BOOST_DESCRIBE_CLASS(LifeRemaining, (Component), (SetEnabledSprite), (), (heartImage, lossImage))
};
