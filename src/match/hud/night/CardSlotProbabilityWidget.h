#pragma once

#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "protocol/board/BoardAnimations.h"

class Graphic;
template <class T>
struct ScheduledCommand;

/// The row of pips in a room: the likelier it is to get the light, the more are lit. At night the
/// one that the roll hits is marked. It takes its data from the `CardSlot` around it, and is hidden
/// in rooms that no roll reaches. Rolls count from the first pip, which stands at the right.
class CardSlotProbabilityWidget : public Component {
 public:
  enum class PipState { Idle, Active, Energizing, Suspended };
  /// A background row shows only at night.
  enum class PipType { Normal, Background };

  void Created() override;
  void Enabled() override;

  void InjectData(const CardSlotData& data);
  void SetVisualState(PipState state);
  /// All pips that the roll may hit; the others go out.
  void SetPipsColor(Color color);
  static void SetColor(Graphic& image, Color color);
  Color GetActiveColorFromTrackLevel(TrackLevelType level) const;
  /// Marks the pip that the roll hits, once it has come that far.
  void PlayBlinkingAnimation();
  /// Shows the frame for a hit on this pip, or hides it.
  void TrySetEnergizingOutline(int pip);
  bool IsSlotEnergizable() const;
  /// The Basement's fill from the first pip, all others from the last.
  bool IsPipEnergizable(int pip) const;

 private:
  void OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command);
  void OnSlotAnimation(const ScheduledCommand<PlayCardSlotAnimationCommandV2>& command);
  void OnRoll(const ScheduledCommand<PlayProbabilityAnimationCommandV2>& command);

  void MarkDestination();
  void ShowPreview(bool shown);

  bool _showNotEnergized = false;
  PipType _pipType = PipType::Normal;
  /// Its children are the pips.
  Ref<Object> _pipRow;
  Ref<Graphic> _energizePreviewImage = MayBeMissing;
  Color _energizedColor{0.9333334f, 0.1490196f, 1, 1};
  Color _energizedColorCursor{0.95f, 0.7490196f, 1, 1};
  Color _blinkingColorNotEnergizable{0.9333334f, 0.1490196f, 1, 0.2f};
  Color _suspendedColor{0.6f, 0.6490196f, 1, 1};
  Color _inactiveColor{0, 0, 0, 0};
  Color _activeColor{1, 1, 1, 0.2f};
  Color _basementColor{1, 0.5130438f, 0.495283f, 1};
  Color _lobbyColor{0.122332f, 0.9245283f, 0, 1};
  Color _mezzanineColor{0.7096226f, 0.95f, 0.613182f, 1};

  std::vector<Ref<Graphic>> _pips;
  CardSlotData _cardSlotData;
  int _filledPips = 0;
  int _destinationPipIndex = -1;
  Sequence _blink;

  BOOST_DESCRIBE_NESTED_ENUM(PipType, Normal, Background)
  BOOST_DESCRIBE_CLASS(CardSlotProbabilityWidget, (Component), (), (),
                       (_showNotEnergized, _pipType, _pipRow, _energizePreviewImage,
                        _energizedColor, _energizedColorCursor, _blinkingColorNotEnergizable,
                        _suspendedColor, _inactiveColor, _activeColor, _basementColor, _lobbyColor,
                        _mezzanineColor))
};
