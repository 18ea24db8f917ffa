#pragma once

#include <map>
#include <optional>

#include "protocol/match/GameOver.h"
#include "tutorial/match/MatchPayload.h"

struct TriggerRoutineCommand;

/// The player's first match, as Max against Du. Devi, with Zora at his side. The server says when
/// each lesson is due, and waits for it: one that explains ends with a word to the server, one that
/// cues a card with the move. Nothing is remembered here; after a restart the server names the
/// lesson that was open.
class TutorialMatch : public MatchPayload {
 public:
  static constexpr const char* CARD_SPIKE = "Spike";
  static constexpr int32_t CARD_ID_SPIKE = 1;
  static constexpr const char* CARD_MINI_BOOST = "EnergyBoost";
  static constexpr const char* CARD_DC = "DC";
  static constexpr int32_t CARD_ID_DC = 100;
  static constexpr const char* CARD_SUPER_BOOST = "SuperSpike";
  static constexpr const char* CARD_OVERHEATER = "Overheater";

  void Started() override;

  /// Its column's last roll has lit it.
  bool IsSlotActivated(const CardSlot& slot) const;

 private:
  std::span<const Routine> Routines() const override;

  void StripHud();
  void HidePlayerCards();
  void OnTriggerRoutineCommand(const TriggerRoutineCommand& command);
  void OnGameOverCommand(const GameOverCommandV2& command) { _gameOver = command; }
  void OnPlayProbabilityAnimationCommandV2(const PlayProbabilityAnimationCommandV2& roll);

  // The lessons, in their order.
  Task PresentIntro();
  Task PresentIncome();
  Task PresentPlayCard();
  Task PresentEnergizing();
  Task ExplainHealth();
  Task PresentPips();
  Task PresentLevels();
  Task PlayMiniBoost();
  Task ExplainAbilities();
  Task Round3PreEnergize();
  Task PresentSuperpowers();
  Task PlaySuperBoost();
  Task PlayOverheater();
  Task PresentNoCoins();
  Task OnGameOver();

  /// Zora says it at this height, and only these are bright meanwhile.
  Task Explain(Elements subject, float height, SpeechBubbleCommand line, Elements framed = {});
  Task ExplainScore(PlayerSide side, SpeechBubbleCommand line);
  /// A player who taps what Zora speaks of opens its tooltip, too.
  void HideTooltips();
  /// Max's two lines about his superpower.
  Task Boast();
  Task AwaitBanner();
  Task AwaitOwnTurn();
  /// Tells the server that the lesson is over.
  Task Progress();
  void Cheer(PlayerId player);
  /// Stages the card, playable and lit whatever the match says.
  Card StageGlowing(std::string_view name);
  /// Without an owner: anybody's.
  Card FindCard(int32_t templateId, std::optional<PlayerId> owner) const;
  /// Those of the rooms that were lit last, and in which nobody lives.
  Slots OpenAndActivated(Slots rooms) const;
  Slots SpikesRoom() const;
  template <class View>
  Elements OfSide(PlayerSide side) const;

  std::optional<GameOverCommandV2> _gameOver;
  std::map<int32_t, TrackLevelType> _trackActivationInfo;

  Ref<Object> _continue;  ///< says so; set in the template

  BOOST_DESCRIBE_CLASS(TutorialMatch, (MatchPayload), (), (), (_continue))
};
