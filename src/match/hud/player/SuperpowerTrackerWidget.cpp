/*
 * Fills one side's superpower ring from the other side's score and empties it as superpowers are
 * drawn. Scores come from the server and from the scoreboard's ScoreUIUpdated, sent when a flight
 * has landed. _numSuperpowersDrawn decides which stretch of the score the ring shows, and
 * _aboutToDrawSuperPower lets the next fitting card count as a superpower. Such a card is counted
 * at once, but new scores leave the ring alone while PlayDraws shows the draw. The tooltip
 * component writes the thresholds out as a sentence.
 */
#include "match/hud/player/SuperpowerTrackerWidget.h"

#include "core/GameEventDispatcher.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "net/playback/Player.h"
#include "protocol/board/BoardCards.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/MatchSettings.h"
#include "protocol/match/Scores.h"
#include "protocol/match/Turns.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(SuperpowerTrackerWidget);
REGISTER_COMPONENT(ToolTipTextSuperpowerMeter);

namespace {
// Also the highest index read from the thresholds.
constexpr int kSuperpowers = 2;
/// More gaps would leave nothing of the ring.
constexpr int kMostGaps = 20;

/// A match without superpowers has thresholds of 0.
bool IsReached(int threshold, int score) {
  return threshold > 0 && score >= threshold;
}
}  // namespace

void SuperpowerTrackerWidget::Enabled() {
  Listen(&SuperpowerTrackerWidget::OnSetSuperpowerIntervals);
  Listen(&SuperpowerTrackerWidget::OnSetMatchPhaseCommand);
  Listen(&SuperpowerTrackerWidget::OnSetScore);
  Listen(&SuperpowerTrackerWidget::OnScoreUIUpdated);
  Listen(&SuperpowerTrackerWidget::OnInstantiateCardCommand);
}

void SuperpowerTrackerWidget::Disabled() {
  StopTasks();
  // The task that would have shown these draws is gone, so they mustn't be left over for the next
  // one.
  _drawsToShow = 0;
}

void SuperpowerTrackerWidget::OnSetSuperpowerIntervals(
    const SetSuperpowerIntervalsCommand& command) {
  const auto& thresholds = command.superpower_thresholds;
  // Entries 1 and 2 are read, so at least three are needed.
  if (thresholds.size() <= kSuperpowers) {
    LogWarning("{} superpower thresholds are too few for the meter", thresholds.size());
    return;
  }
  NumTavosForSuperpower1 = std::max(thresholds[1], 0);
  // Never below the first, so the second stretch can't have a negative length.
  NumTavosForSuperpower2 = std::max(thresholds[2], NumTavosForSuperpower1);
  // They come with the board, so after a rejoin, too: the next score shows what was missed.
  _numSuperpowersDrawn = -1;
  _aboutToDrawSuperPower = false;
  FillFromScore();
}

void SuperpowerTrackerWidget::OnSetMatchPhaseCommand(const SetMatchPhaseCommand& command) {
  _phase = command.Phase;
  // When the player has been away, the morning comes before the night's last Tavos have landed.
  if (command.Phase == "Round") _aboutToDrawSuperPower = HasEarnedNext();
}

// False while the number drawn is still -1, and after both have been drawn.
bool SuperpowerTrackerWidget::HasEarnedNext() const {
  return (_numSuperpowersDrawn == 0 && IsReached(NumTavosForSuperpower1, _opponentScore)) ||
         (_numSuperpowersDrawn == 1 && IsReached(NumTavosForSuperpower2, _opponentScore));
}

bool SuperpowerTrackerWidget::IsOpponent(PlayerId player) const {
  return player == GetOpponent(PlayerOwner::IdOf(*this));
}

void SuperpowerTrackerWidget::OnSetScore(const SetPlayerScoreCommand& command) {
  if (!IsOpponent(command.player_id)) return;
  _opponentScore = std::max(command.value, 0);
  CountDrawn(command.value);
  // During a draw the ring waits; PlayDraws fills it from the newest score afterwards.
  if (!_drawing.Running()) FillFromScore();
}

void SuperpowerTrackerWidget::CountDrawn(int score) {
  if (_numSuperpowersDrawn >= 0) return;
  // Every threshold already reached is taken as drawn: with 5 and 11, a first score of 7 gives 1.
  _numSuperpowersDrawn =
      IsReached(NumTavosForSuperpower1, score) + IsReached(NumTavosForSuperpower2, score);
}

void SuperpowerTrackerWidget::OnScoreUIUpdated(const ScoreUIUpdated& landing) {
  if (!IsOpponent(landing.player_id)) return;
  // Has to use the old score. With a threshold of 5 and a flight from 4 to 6, it counts none as
  // drawn, so the superpower just earned is still due; the new score would have passed it off as
  // drawn.
  CountDrawn(_opponentScore);
  if (_numSuperpowersDrawn >= kSuperpowers) return;
  _opponentScore = std::max(landing.updated_score, 0);
  // A gain shows after a second, a loss without delay.
  Run(UpdateFill(landing.delta > 0 ? 1 : 0));
}

Task SuperpowerTrackerWidget::UpdateFill(Seconds delay) {
  if (delay > 0) co_await Pause(delay);
  // Judged after the pause, from the score and the draws as they are by then.
  _aboutToDrawSuperPower = HasEarnedNext();
  if (!_drawing.Running()) FillFromScore();
}

bool SuperpowerTrackerWidget::IsDueSuperpower(const CardData& card) const {
  if (!_aboutToDrawSuperPower || card.owner_id != PlayerOwner::IdOf(*this)) return false;
  // Friends draw at night, too. A card that only shows its back is known by the hour.
  if (card.IsHidden()) return _phase != "Turn" && _phase != "Energize";
  return _phase != "Turn" && card.card_db_record.card_type == CardType::Superpower;
}

void SuperpowerTrackerWidget::OnInstantiateCardCommand(const InstantiateCardCommand& command) {
  if (!IsDueSuperpower(command.card_data)) return;
  // Disarmed first, so one threshold can't claim two cards. UpdateFill arms it again if the second
  // threshold has been reached as well.
  _aboutToDrawSuperPower = false;
  ++_numSuperpowersDrawn;
  ++_drawsToShow;
  if (!_drawing.Running()) _drawing = Run(PlayDraws());
  // One night can bring both.
  Run(UpdateFill(0));
}

Task SuperpowerTrackerWidget::PlayDraws() {
  // A card that arrives during the animation raises the count, and this same loop shows it next.
  for (; _drawsToShow > 0; --_drawsToShow) {
    co_await NextFrame();
    _animator->Trigger("draw_superpower");
    co_await Pause(1.45);
    // Called directly, since the other ways to fill hold back as long as this task runs.
    FillFromScore();
  }
}

// With thresholds of 5 and 11, one superpower drawn and a score of 8, 3 wedges of 6 are lit.
// Before the first draw the number may exceed the ring, as with a score of 7; SetWedges then shows
// it as full.
void SuperpowerTrackerWidget::FillFromScore() {
  const int first = NumTavosForSuperpower1, second = NumTavosForSuperpower2;
  if (_numSuperpowersDrawn >= kSuperpowers) {
    SetWedges(0);
  } else if (_numSuperpowersDrawn == 1) {
    SetWedges(std::clamp(_opponentScore - first, 0, second - first));
  } else {
    SetWedges(std::min(_opponentScore, second));
  }
}

void SuperpowerTrackerWidget::SetWedges(int wedges) {
  const int first = NumTavosForSuperpower1;
  // At least 1, because a match without superpowers would otherwise divide by 0.
  const int whole = std::max(_numSuperpowersDrawn > 0 ? NumTavosForSuperpower2 - first : first, 1);
  _wedges = wedges;
  // Only the gaps are capped; the fill below still uses the true size.
  Divide(std::min(whole, kMostGaps));
  _animator->Set("wedge_total", wedges);
  _animator->Set("full", wedges >= whole);
  _filling.Stop();
  _filling = FillTo(*_fill, std::min(float(wedges) / float(whole), 1.f), 0.35);
}

void SuperpowerTrackerWidget::Divide(int wedges) {
  // The gaps are rebuilt only when their number changes. Six wedges put them at 0, 60, 120 degrees
  // and so on.
  if (_gaps->ChildCount() == wedges) return;
  for (Object* gap : _gaps->Children()) gap->Discard();
  for (int i = 0; i < wedges; ++i) {
    Instantiate(_gapTemplate, _gaps)
        .GetRect()
        .SetRotation({0, 0, 360.f * float(i) / float(wedges)});
  }
}

void ToolTipTextSuperpowerMeter::Created() {
  Listen(&ToolTipTextSuperpowerMeter::OnMatchSettings);
}

void ToolTipTextSuperpowerMeter::OnMatchSettings(const MatchSettingsCommand& command) {
  const char* words = "Fills as your opponent collects Tavos – get one at {0}";
  // Checked before the owner: for a spectator neither side is "you".
  if (GetService<Player>()->currentId == PlayerId::Spectator) {
    words = "Fills as their opponent collects Tavos – gets one at {0}";
  } else if (_owner == PlayerSide::Opponent) {
    words = "Fills as you collect Tavos – gets one at {0}";
  }
  std::vector<int32_t> scores = command.Settings.SuperpowerHeartThresholds;
  // Zeros stand for no superpower and would read as a score.
  std::erase(scores, 0);
  std::string list;
  for (size_t i = 0; i < scores.size(); ++i) {
    // Two scores are joined by "and" alone; with three, a comma stands between the first two.
    if (i > 0) list += i + 1 == scores.size() ? Texts::Say(" and ") : ", ";
    list += std::to_string(scores[i]);
  }
  _text->Say(words, {list});
}
