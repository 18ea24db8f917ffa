#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/PlayerId.h"
#include "ui/binding/PictureLoad.h"

class Animator;
class Button;
class Graphic;
class Image;
class LocalizedText;
class MatchmakingScreenPlayerFavoritesLayout;
class PlayerOwner;
class SimpleSpriteAnimator;
class Text;
class WidgetFillTimer;
class WidgetPlayerStats;
struct BackgroundLoaded;
struct CancelMatchmakingResponse;
struct MatchInvitation;
struct PreMatchInfo;
struct ReceivedMatchInvitationUserMessage;
struct SetTeamBuilderDraftShownCommand;

/// Covers the match until its board is revealed, or a draft. First it tells the player what he
/// waits for, and lets him give up; if he has challenged a friend, he sees the time that the friend
/// has left. Then the two pros meet, each on a half in its own colours, and at last the halves
/// part.
class MatchStartScreen : public Component {
 public:
  /// One half of the screen. The tutorial takes the players' cards away.
  struct PlayerElements {
    Ref<Object> rootTransform;
    Ref<Image> proImage, proShadow;
    Ref<Graphic> patternBG;
    Ref<Image> pattern;
    Ref<WidgetPlayerStats> playerStats;
    Ref<MatchmakingScreenPlayerFavoritesLayout> favoritesLayout;
    Ref<Image> textBacking;
    Ref<PlayerOwner> owner;

    PictureLoad portraitLoad, patternLoad;
  };

  void Created() override;
  void Disabled() override;

  void OnCancel();
  void DestroySelf();

 private:
  void OnPreMatchInfo(const PreMatchInfo& info);
  void ShowInvitation(const MatchInvitation& invitation);
  void OnMatchInvitationUserMessage(const ReceivedMatchInvitationUserMessage& event);
  void ShowAccepted();
  /// The way here stays covered until the search, or both halves, are there with all their
  /// pictures.
  Task StayCovered();
  Task OfferToCancel();
  Task WaitForCancelling();
  void OnCancelMatchmakingResponse(const CancelMatchmakingResponse& response);

  void OnOfferedProfessionals(const OfferProfessionalsCommand& command);
  void Intro(const ShowSelectedProfessionalsCommand& command);
  Task StartIntroSequence(ShowSelectedProfessionalsCommand command);
  PlayerElements& GetPlayerElementsForId(PlayerId id, bool forceBottomLeft);
  void ShowPro(PlayerElements& side, const ProfessionalDbRecord& pro, bool home);
  void ShowPlayer(PlayerElements& side, const PlayerInfoAndStats& player);

  void OnBackgroundLoaded(const BackgroundLoaded&) { _backgroundReady = true; }
  void OnTeamBuilderDraft(const SetTeamBuilderDraftShownCommand& command);
  void MakeWay();
  Task DoOutroWhenBackgroundIsReady();
  void Outro();

  // Set in the template.
  Ref<Image> _underlaymentImage;
  Ref<Object> _findingMatchRootTransform;
  Ref<Text> _modeAndRankedText;
  Ref<LocalizedText> _findingMatchLoc;
  Ref<SimpleSpriteAnimator> _waitingImage;
  Ref<Graphic> _waitingBackground;
  Ref<Object> _tips;  // a friend's card takes their room
  Ref<Object> _company;
  Ref<WidgetPlayerStats> _findingMatchWidgetPlayerStats;
  Ref<WidgetFillTimer> _findingMatchTimer;
  Sprite nameBackingWithFavorites, nameBackingNoFavorites;
  Ref<Button> _cancelButton;
  Ref<Animator> _Animatior;
  PlayerElements _topRightPlayer, _bottomLeftPlayer;

  bool _backgroundReady = false;
  bool _makesWay = false;
  TaskHandle _patience, _cancelling;

  BOOST_DESCRIBE_CLASS(MatchStartScreen, (Component), (OnCancel, DestroySelf), (),
                       (_underlaymentImage, _findingMatchRootTransform, _modeAndRankedText,
                        _findingMatchLoc, _waitingImage, _waitingBackground, _tips, _company,
                        _findingMatchWidgetPlayerStats, _findingMatchTimer,
                        nameBackingWithFavorites, nameBackingNoFavorites, _cancelButton, _Animatior,
                        _topRightPlayer, _bottomLeftPlayer))
};
