#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Journey.h"
#include "ui/screens/WidgetOwner.h"

class Animator;
class Image;
class JourneyDistrictBanner;
class JourneyLocationBanner;
class JourneyLocationButton;
class JourneyNodeBanner;
class JourneyNodeDetails;

/// Leads through a district of the journey: its places, a place's challenges, and one challenge
/// with its way into the match. The back button goes one level up, and out of the district.
class JourneyScreensContainer : public WidgetOwner, public ICoversMenu, public IFadesAway {
 public:
  void ViewDistrict(const JourneyDistrict& district);
  void ViewLocation(const JourneyLocation& location);
  void ViewChallenge(const JourneyNode& node);
  /// After `ViewLocation`: the back button leads out, until the player has been further in.
  void SetToIsolatedScreen() { _isIsolated = true; }
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }
  void Close() override;
  bool IsClosing() const override { return _isClosing; }

  // For the template.
  void OnBack();
  void OnPlay();
  void OnReplay();
  void DestroySelf() { GetObject().Destroy(); }
  /// Called once more when the new level stands: a double tap on the way back leads only one level
  /// up.
  void OnLevelChanged();

  void Enabled() override;

 private:
  enum class ScreenState { None = -1, District, Location, Challenge };

  /// The level that the player is on, as it is now. What he looks at may be over.
  void Refresh();
  void ShowDistrict();
  void ShowLocation();
  void ShowChallenge();

  /// Instead of what it did before.
  void OnTap(Component& button, std::function<void()> action);
  void ChangeState(ScreenState state);
  void OnNodeTapped(int32_t nodeId);
  void AfterCutscene(int32_t nodeId);

  // Set in the template.
  Ref<Animator> _animator;
  /// Shows the level whose name is set.
  Ref<Animator> _levels;
  Ref<Object> _back, _replayButton;
  Ref<Image> _districtBG, _districtHost, _locationBG, _nodeBG, _characterPortrait;
  Ref<JourneyDistrictBanner> _districtBanner;
  Ref<JourneyLocationBanner> _locationBanner;
  Template<JourneyLocationButton> _locationButtonTemplate;
  Template<JourneyNodeBanner> _nodeBannerTemplate;
  Ref<Rect> _locationButtonsRoot, _nodeButtonsRoot;
  Ref<JourneyNodeDetails> _nodeDetailsView;

  ScreenState _currentState = ScreenState::None;
  int32_t _districtId = 0, _locationId = 0, _nodeId = 0;
  bool _isIsolated = false;
  std::string _locationBGKey;
  bool _isTelling = false;  // a cutscene is on its way or plays
  bool _isClosing = false;
  TaskHandle _playing;  ///< waits for the deck
  std::function<void()> _actionClosed;

  BOOST_DESCRIBE_CLASS(JourneyScreensContainer, (WidgetOwner),
                       (Close, OnBack, OnPlay, OnReplay, DestroySelf, OnLevelChanged), (),
                       (_animator, _levels, _back, _replayButton, _districtBG, _districtHost,
                        _locationBG, _nodeBG, _characterPortrait, _districtBanner, _locationBanner,
                        _locationButtonTemplate, _nodeBannerTemplate, _locationButtonsRoot,
                        _nodeButtonsRoot, _nodeDetailsView))
};

/// Sends the player into the challenge's match.
void PlayJourneyNode(const Component& context, const JourneyNode& node);
