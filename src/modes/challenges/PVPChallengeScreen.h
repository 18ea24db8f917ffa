#pragma once

#include <functional>
#include <optional>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/modes/PvpChallenge.h"

class BusyGroup;
class GameModeScreen;
class Text;
class ToggleGraphicsColor;

/// One challenge against other players: a marker for each win with the rewards pointing at theirs,
/// the losses that are left, and the one button that leads on: enter, play, collect, reset. It
/// closes when the challenge is over for everybody.
class PVPChallengeScreen : public Component, public ICoversMenu {
 public:
  /// The screen must be switched on.
  void Init(uint32_t challengeId);
  void SetOnClose(std::function<void()> action) { _actionClosed = std::move(action); }
  void Open();
  void Close() override;

  void Enabled() override;

 private:
  /// Null: there is none, or none any more.
  const PvpChallenge* Challenge() const;
  Task ShowWhenLoaded();
  void OnChallenges();

  void UpdateUI();
  void ShowMarkers(Object& row, const Template<ToggleGraphicsColor>& source, uint32_t count,
                   uint32_t reached);
  void PlaceRewards(const PvpChallenge& challenge, float scale = 1);
  void UpdateButtons();

  using Handler = void (PVPChallengeScreen::*)();
  void OnPress(Handler handler);
  void OnEnterClick();
  void OnPlayClick();
  void Play();
  void OnCollectClick();
  void OnResetClick();

  // Set in the template.
  Ref<GameModeScreen> _screenBase;
  Ref<BusyGroup> _buttons;
  Ref<Text> _winCountText, _numWinsBlurb;
  Ref<Object> _winCountRoot, _lossesRoot;
  Ref<Object> _winMarkers, _lossMarkers;
  Ref<Object> _rewards;  // as wide as the row of win markers
  Template<ToggleGraphicsColor> _winMarkerTemplate, _lossMarkerTemplate;
  Template<> _rewardTemplate, _grandPrizeTemplate;  // each with a tile and a "Triangle"
  float _tileLean = 0.1427538f;  // tiles stand to the right by half this share of a marker
  float _tileGap = 2;
  float _grandPrizeLift = 18.446f;
  float _liftedTriangleY = -15.946f;

  uint32_t _challengeId = 0;
  std::string _shownChallenge;  // as the server sent it
  std::function<void()> _actionClosed;

  BOOST_DESCRIBE_CLASS(PVPChallengeScreen, (Component), (Close), (),
                       (_screenBase, _buttons, _winCountText, _numWinsBlurb, _winCountRoot,
                        _lossesRoot, _winMarkers, _lossMarkers, _rewards, _winMarkerTemplate,
                        _lossMarkerTemplate, _rewardTemplate, _grandPrizeTemplate, _tileLean,
                        _tileGap, _grandPrizeLift, _liftedTriangleY))
};
