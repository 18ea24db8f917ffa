#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/lobby/LiveMatches.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class Image;
class Text;

/// A match that is being played now: both pros, the scores, who plays and how many watch. A tap
/// joins those who watch.
class WidgetCarouselSpectateButton : public Component {
 public:
  void Initialize(const MatchInfo& match);
  /// The same match has gone on.
  void Refresh(const MatchInfo& match);
  const std::string& MatchId() const { return _matchInfo.id; }

  void Created() override;

 private:
  void ShowPortraits();
  void ShowPro(size_t side, Image& portrait, Image& background);
  void Join();

  // Set in the template.
  Ref<Button> _button;
  Ref<Text> _textVersus;
  Ref<Image> _imagePlayer0, _imagePlayer1;
  Ref<Text> _textScorePlayer0, _textScorePlayer1;
  Ref<Image> _imageBackgroundPlayer0, _imageBackgroundPlayer1;
  Ref<Object> _imageRanked;
  Ref<Text> _textInfo = MayBeMissing;
  Ref<Text> _textSpectatorCount;

  MatchInfo _matchInfo;

  BOOST_DESCRIBE_CLASS(WidgetCarouselSpectateButton, (Component), (), (),
                       (_button, _textVersus, _imagePlayer0, _imagePlayer1, _textScorePlayer0,
                        _textScorePlayer1, _imageBackgroundPlayer0, _imageBackgroundPlayer1,
                        _imageRanked, _textInfo, _textSpectatorCount))
};

/// Shows live matches, each in a place of its own, or a text if there is none. Those that go on
/// keep their places, because a thumb may be on its way there; new ones take those that are free.
class LiveMatchPlaces : public WidgetOwner {
 protected:
  void ShowMatches(const std::vector<MatchInfo>& matches);
  virtual Object& PlaceAt(size_t index) = 0;

 private:
  // Set in the template.
  Template<WidgetCarouselSpectateButton> _templateSpectateButton;
  Ref<Object> _textPrompt;

  BOOST_DESCRIBE_CLASS(LiveMatchPlaces, (WidgetOwner), (), (),
                       (_templateSpectateButton, _textPrompt))
};

/// The carousel's last page: the three most exciting matches of the moment. It doesn't ask for
/// them; it shows what the server has told the menu's TV.
class WidgetCarouselSpectate : public LiveMatchPlaces {
 public:
  static constexpr size_t kMaxDisplayedMatches = 3;

  /// Those nearest to their end first, and of these the closest.
  static std::vector<MatchInfo> SelectMatches(std::vector<MatchInfo> matches);

  void CreateWidgets();
  void PeridocallyRefreshSpectateButtons();

  void Enabled() override { Listen(&WidgetCarouselSpectate::OnLobbyUpdate); }

 private:
  void OnLobbyUpdate(const LobbyUpdateResponse& response);
  Object& PlaceAt(size_t index) override { return *_matches->Child(int(index)); }
  Task RefreshNowAndThen();

  // Set in the template.
  Ref<Object> _matches;  // with a place for each
  Seconds _refreshTime = 10;

  std::optional<LobbyUpdateResponse> _lastLobbyResponse;
  TaskHandle _refreshing;

  BOOST_DESCRIBE_CLASS(WidgetCarouselSpectate, (LiveMatchPlaces), (), (), (_matches, _refreshTime))
};
