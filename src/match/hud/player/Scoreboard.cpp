/*
 * Shows one side's score and moves it along with balls that fly between cards and the score. Two
 * kinds of command become a Route from card to score or back, and a third one from card to card;
 * Launch starts one sequence per ball, and each ends in Land. Where the flight has a start score,
 * Land goes on to Count and so to SetScore, which redraws number, tooltip, fill and warning
 * together. The balls of a flight share one Flight that counts the landings. Scores told by the
 * server go straight to SetScore and raise _timesTold, by which flights launched earlier notice
 * that their own count is out of date.
 */
#include "match/hud/player/Scoreboard.h"

#include <numbers>

#include "cards/card/CardDataSubject.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/device/Format.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "match/board/CardManager.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/MatchEvents.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(PlayerScoreboardAnimator);
REGISTER_COMPONENT(PlayerScoreText);

namespace {
// With a goal of 20 the warning starts at a score of 15.
constexpr int kWarnsBeforeGoal = 5;
/// In a larger flight each ball stands for several Tavos.
constexpr int64_t kMostBalls = 50;
// Caps the parameter of the launch and landing sounds: from the tenth ball on it stays at 10.
constexpr int kHighestTailNote = 10;
/// Beyond this score no superpower is left to charge.
constexpr int kLastChargingScore = 11;
// Counted in steps, so it has to be multiplied by Stride() before it is used in the world.
constexpr float kCardLandingRadius = 22;
constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;

// Gives the zero vector for a way of almost no length, where the division would have no usable
// result.
Vec3 DirectionOf(Vec3 way) {
  return way.Length() < 1e-5f ? Vec3() : way / way.Length();
}

// Adds in 64 bits and clamps afterwards, so a large change stops at the limits of int instead of
// wrapping round.
int ScoreAfter(int start, int64_t change) {
  return int(std::clamp<int64_t>(start + change, INT32_MIN, INT32_MAX));
}
}  // namespace

/// What the balls of one flight share.
struct PlayerScoreboardAnimator::Flight {
  // Where the flight goes; its landing radius is already in world units.
  Route route;
  // Signed: negative when Tavos are lost. Being 64 bits wide, it can be multiplied by the landings
  // without overflow.
  int64_t tavos;
  // From 1 to kMostBalls, since Launch makes no flight without balls; ScoreAt may therefore divide
  // by it.
  int balls;
  /// Where they come from, seen from the destination.
  float degrees;
  /// None: the score has no part in it.
  std::optional<int> startScore;
  // The scoreboard's _timesTold at launch. Once the two differ, the server has spoken during the
  // flight.
  int timesTold;
  // Raised by Land for each ball, and equal to `balls` after the last.
  int landed = 0;

  bool IsGain() const { return tavos > 0; }
  // Needs a startScore. It multiplies before it divides, so rounding never adds up: 120 Tavos in
  // 50 balls give 2, 4 and 7 after the first three landings, and exactly 120 after the last.
  int ScoreAt(int landings) const { return ScoreAfter(*startScore, tavos * landings / balls); }
};

void PlayerScoreboardAnimator::Created() {
  _blockedImage->SetAlpha(0);
  _imageScoreWarningOverlay->SetEnabled(false);
  _imageScoreFlashOverlay->SetEnabled(false);
  // An empty tube stands at the lower end of the range, not at 0.
  _imageScoreFill->SetFillAmount(_fillRange.x);
  // The sparks are mirrored from left to right on the player's own side.
  if (_superpowerAnimation && PlayerOwner::SideOf(*this) == PlayerSide::Player) {
    Rect& sparks = _superpowerAnimation->GetRect();
    sparks.SetScale(sparks.Scale() * Vec3(-1, 1, 1));
  }
}

void PlayerScoreboardAnimator::Enabled() {
  Listen(&PlayerScoreboardAnimator::OnBlocked);
  Listen(&PlayerScoreboardAnimator::OnAnimateChangeHeartsInBankAbilityCommand);
  Listen(&PlayerScoreboardAnimator::OnAnimateAbsorbAbilityCommand);
  Listen(&PlayerScoreboardAnimator::OnPlayCardActivationAnimationCommandV3);
  Listen(&PlayerScoreboardAnimator::OnSetScore);
  Listen(&PlayerScoreboardAnimator::OnSetScoreToWin);
  Listen(&PlayerScoreboardAnimator::OnGameOver);
}

void PlayerScoreboardAnimator::OnSetScore(const SetPlayerScoreCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  // Kept apart from _score, because balls in the air would otherwise overwrite it with their own
  // count. The counter goes up even if the value is the same.
  _toldScore = command.value;
  ++_timesTold;
  SetScore(command.value);
}

void PlayerScoreboardAnimator::OnSetScoreToWin(const SetScoreToWinCommand& command) {
  _scoreToWin = command.ScoreToWin;
  // The score hasn't changed, but the tooltip, the fill and the warning all depend on the goal.
  SetScore(_score);
}

void PlayerScoreboardAnimator::SetScore(int score) {
  _score = score;
  _pointsTextMesh->SetText(std::to_string(score));
  if (_tooltipText) _tooltipText->SetText(Format::Text("{0:N0} / {1:N0}", {score, _scoreToWin}));
  // The max prevents a division by 0, and the clamp keeps scores beyond the goal at the top. With
  // a goal of 20, a score of 5 is a share of 0.25, which the default range turns into a fill of
  // 0.29.
  const float share = std::clamp(float(score) / float(std::max(_scoreToWin, 1)), 0.f, 1.f);
  _fill.Stop();
  _fill =
      FillTo(*_imageScoreFill, Lerp(_fillRange.x, _fillRange.y, share), 0.5).Ease(Ease::OutElastic);
  ShowWarning();
}

void PlayerScoreboardAnimator::ShowWarning() {
  // At least 1 even for tiny goals, so a score of 0 never warns.
  const int threshold = std::max(_scoreToWin, kWarnsBeforeGoal + 1) - kWarnsBeforeGoal;
  _warning.Stop();
  _imageScoreWarningOverlay->SetEnabled(_score >= threshold);
  if (_score < threshold) return;
  // Runs from 0 at the threshold to 1 at the goal, and shortens a beat from 1.3 to 0.4 seconds:
  // with a goal of 20, a score of 18 gives 0.6 and so 0.76 seconds. A goal of 1 or less doesn't
  // lie above the threshold, and takes 0 instead of dividing by nothing.
  const double nearness =
      _scoreToWin > threshold
          ? std::min(double(_score - threshold) / (_scoreToWin - threshold), 1.0)
          : 0;
  _warning = FadeTo(*_imageScoreWarningOverlay, 1, 1.3 - 0.9 * nearness)
                 .From(0)
                 .Ease(Ease::InOutQuad)
                 .Loops(Forever, Loop::Yoyo);
}

void PlayerScoreboardAnimator::OnGameOver(const GameOverCommandV2& over) {
  // Not only its picture: Tavos that are still in the air would have it beat again.
  _imageScoreWarningOverlay->GetObject().SetActive(false);
  _imageScoreFlashOverlay->SetEnabled(false);
  _glory->SetActive(over.WinnerId == PlayerOwner::IdOf(*this));
}

void PlayerScoreboardAnimator::OnBlocked(
    const SetPlayerIsBlockedFromCollectingHeartsTodayCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  _blockedImage->GetObject().SetActive(true);
  // Brings a running shake to its end first, so that the new punch starts from the settled size
  // and not from one in mid-swing.
  _blockedShake.Complete();
  _blockedShake = Sequence(this)
                      .Append(FadeTo(*_blockedImage, command.value ? 1 : 0, 0.2))
                      .Join(PunchScale(*_blockedImage, {1, 1}, 0.4, 10, 0.5f));
}

void PlayerScoreboardAnimator::OnAnimateChangeHeartsInBankAbilityCommand(
    const AnimateChangeHeartsInBankAbilityCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  const CardDataSubject* card = GetService<CardManager>()->GetCardById(command.card_id_causing);
  if (!card) {
    LogError("AnimateChangeHeartsInBankAbilityCommand received but no card found with ID: {}",
             command.card_id_causing);
    return;
  }
  Route route{card->GetRect().WorldPosition(), _imageScore->GetRect().WorldPosition(),
              kCardLandingRadius * Stride()};
  // Lost Tavos take the same way backwards: they leave the score and land around the card.
  if (command.flight_anim_data.count < 0) std::swap(route.origin, route.destination);
  DoTavoBallFlight(command.flight_anim_data, command.original_score, route);
}

void PlayerScoreboardAnimator::OnPlayCardActivationAnimationCommandV3(
    const PlayCardActivationAnimationCommandV3& command) {
  const CardDataSubject* card = GetService<CardManager>()->GetCardById(command.card_id);
  if (!card) {
    LogError("PlayCardActivationAnimationCommandV2 received but no card found with ID: {}",
             command.card_id);
    return;
  }
  // Cards without such an icon send their Tavos from their own position.
  Object* heart = card->GetObject().FindByName("HealthIcon");
  // The landing radius is 0.4 of the score picture's width, which lies a little inside its edge at
  // 0.5.
  const auto corners = _imageScore->GetRect().WorldCorners();
  const Route route{
      (heart ? heart->GetRect() : card->GetRect()).WorldPosition() + Vec3(0, 10 * Stride()),
      _imageScore->GetRect().WorldPosition(), 0.4f * (corners[3].x - corners[0].x)};
  // One activation can change the scores of several players; each scoreboard picks out its own
  // entries.
  for (const PlayerScoreData& score : command.player_score_data) {
    if (score.player_id != PlayerOwner::IdOf(*this)) continue;
    DoTavoBallFlight(score.flight_anim_data, score.original_score, route);
  }
}

void PlayerScoreboardAnimator::OnAnimateAbsorbAbilityCommand(
    const AnimateAbsorbAbilityCommand& command) {
  const CardManager& cards = *GetService<CardManager>();
  const CardDataSubject* taker = cards.GetCardById(command.card_id_causing);
  // Only the scoreboard of the taker's owner goes on, so the flight isn't launched once per side.
  if (!taker || taker->GetOwner() != PlayerOwner::IdOf(*this)) return;
  const CardDataSubject* giver = cards.GetCardById(command.card_id_affected);
  if (!giver) return;
  DoTavoBallAbsorb(command.flight_anim_data,
                   {giver->GetRect().WorldPosition(), taker->GetRect().WorldPosition(),
                    kCardLandingRadius * Stride()});
}

void PlayerScoreboardAnimator::DoTavoBallFlight(const FlightAnimData& data, int startScore,
                                                const Route& route) {
  // Without a ball there is no landing to wait for, and the score jumps to its final value.
  if (!_tavoBallTemplate) return SetScore(ScoreAfter(startScore, data.count));
  Launch(data, route, startScore);
}

void PlayerScoreboardAnimator::DoTavoBallAbsorb(const FlightAnimData& data, const Route& route) {
  // Without a start score Land skips Count, so neither number nor fill moves.
  if (_tavoBallTemplate) Launch(data, route, std::nullopt);
}

void PlayerScoreboardAnimator::Launch(const FlightAnimData& data, const Route& route,
                                      std::optional<int> startScore) {
  // Widened before abs, since the lowest 32-bit value has no positive counterpart. A count of 0
  // ends here, before anything divides by the number of balls.
  const int balls = int(std::min(std::abs(int64_t(data.count)), kMostBalls));
  if (balls == 0) return;
  // Points from the destination back to the origin, so the balls land on the side they come from.
  const Vec3 back = route.origin - route.destination;
  // Each ball's completion holds a share of it, so it lives until the last of them has landed or
  // gone.
  const auto flight = std::make_shared<Flight>(
      Flight{route, data.count, balls, std::atan2(back.y, back.x) / kRadiansPerDegree, startScore,
             _timesTold});
  // The command gives milliseconds; a negative duration counts as none.
  const Seconds total = std::max(data.duration_total, 0) / 1000.0;
  const Seconds spawning = total * std::clamp(data.duration_spawning_pct, 0.f, 1.f);
  for (int k = 0; k < balls; ++k) {
    const Ref<Object> ball = Instantiate(_tavoBallTemplate, FlightLayer(), [&](Object& made) {
      made.GetRect().SetWorldPosition(route.origin);
    });
    // Spreads the landings over 30 degrees to either side of the way back.
    const float angle = (flight->degrees + Random::Current().Float(-30, 30)) * kRadiansPerDegree;
    const Vec3 landing =
        route.destination + Vec3(std::cos(angle), std::sin(angle)) * route.landingRadius;
    // All leave at once, and the later ones take longer.
    const Seconds later = spawning * k / balls;
    // With 4 balls, a total of 1 second and 0.4 of it for spawning, the flights take 0.6, 0.7, 0.8
    // and 0.9 seconds. The balls thus land one after another, and the launch sounds are spaced by
    // the same 0.1 seconds.
    Sequence(this)
        .Append(MoveAlong(ball->GetRect(), BallPath(*flight, landing), total - spawning + later)
                    .Ease(_pathAnimCurve))
        .CallAt(later,
                [this, k] {
                  GetService<AudioManagerService>()
                      ->PlayerSfxEnergizingSequence("Tavo Energy Tail Create")
                      .SetParameter("Tavo Tail Create", float(std::min(k + 1, kHighestTailNote)));
                })
        .OnComplete([this, flight, ball, landing] { Land(*flight, ball.Get(), landing); });
  }
}

Path PlayerScoreboardAnimator::BallPath(const Flight& flight, Vec3 landing) const {
  const Route& route = flight.route;
  // The more balls, the wider they scatter: 10 of them swing out by up to 63 steps.
  Vec3 swing = Random::Current().InUnitCircle() * ((float(flight.balls) * 0.8f + 55) * Stride());
  // Near an edge of the screen they swing towards its middle.
  const float offCentre = ViewOf(GetRect()).WorldToViewport(route.origin).x - 0.5f;
  // Applies in the outer quarters of the screen. At a viewport x of 0.9 the offset is 0.4, so a
  // swing to the right is turned to the left.
  if (std::abs(offCentre) > 0.25f && (swing.x >= 0) == (offCentre >= 0)) swing.x = -swing.x;
  const float handle = 100 * Stride();
  return Path::Bezier({landing, route.origin + swing + DirectionOf(swing) * handle,
                       landing + DirectionOf(landing - route.destination) * handle},
                      24);
}

void PlayerScoreboardAnimator::Land(Flight& flight, Object* ball, Vec3 landing) {
  // The ball may have been destroyed on its way; its landing still has to count, or the flight
  // would never finish.
  if (ball) {
    if (auto* tail = ball->Find<Particles>()) {
      tail->StopEmitting();
      // Taken off the ball before that is destroyed, so that the particles already in the air can
      // fade out where they are.
      tail->GetObject().SetParent(ball->Parent(), Keep::World);
    }
    ball->Destroy();
  }
  const int k = ++flight.landed;
  auto& audio = *GetService<AudioManagerService>();
  // The parameter climbs with each landing of a gain and falls with each of a loss: 5 lost balls
  // give 5, 4, 3, 2, 1.
  const auto chime = [&] {
    const bool isGain = flight.IsGain();
    audio.PlaySfxUI(isGain ? "Get Tavos" : "Tavos Lost")
        .SetParameter(isGain ? "Tavo Gain" : "Tavo Loss", float(isGain ? k : flight.balls + 1 - k));
  };
  chime();
  if (flight.IsGain()) {
    audio.PlayerSfxEnergizingSequence("Tavo Tail Hit Ball")
        .SetParameter("Tavo Tail Hit Ball", float(std::min(k, kHighestTailNote)));
    // The arc is turned towards the side the balls come from; the second splash sits unturned in
    // the middle.
    Splash(_bankHitArcTemplate, landing, flight.degrees);
    Splash(_bankHitTemplate, flight.route.destination, 0);
  }
  if (flight.startScore) Count(flight);
  chime();
}

// Expects a flight with a start score, whose `landed` already includes this ball.
void PlayerScoreboardAnimator::Count(Flight& flight) {
  if (flight.IsGain()) {
    Flash();
    // Looks at the score before this ball. From 10, with one Tavo per ball, the first two landings
    // still charge and the third, which starts at 12, doesn't.
    const bool charges = flight.ScoreAt(flight.landed - 1) <= kLastChargingScore;
    if (charges && _superpowerAnimation && !superpowerVfxDisabled) {
      _superpowerAnimation->GetObject().SetActive(true);
      _superpowerAnimation->Play();
    }
  }
  // What the server has said while they were in the air is newer than their count.
  SetScore(flight.timesTold != _timesTold ? _toldScore : flight.ScoreAt(flight.landed));
  if (flight.landed < flight.balls) return;
  // Sent after SetScore, so it carries the score now shown, which may be the server's. The delta
  // tells only the direction, not the amount.
  DispatchEvent(ScoreUIUpdated{.delta = flight.IsGain() ? 1 : -1,
                               .player_id = PlayerOwner::IdOf(*this),
                               .updated_score = _score});
}

void PlayerScoreboardAnimator::Flash() {
  _pulse.Stop();
  // Starting from 1 each time keeps quick landings from swelling the picture further and further.
  _pulse = ScaleTo(*_imageScore, 1.2f, 0.1).From(1).Ease(Ease::InOutQuad).Loops(2, Loop::Yoyo);
  _flash.Stop();
  _imageScoreFlashOverlay->SetEnabled(true);
  _flash = FadeTo(*_imageScoreFlashOverlay, 0.8f, 0.07)
               .From(0)
               .Ease(Ease::Linear)
               .OnComplete(this, [this] { _imageScoreFlashOverlay->SetEnabled(false); });
}

// An effect without a template is simply left out.
void PlayerScoreboardAnimator::Splash(const Template<>& effect, Vec3 place, float degrees) const {
  if (!effect) return;
  Instantiate(effect, FlightLayer(), [&](Object& made) {
    made.GetRect().SetWorldPosition(place);
    made.GetRect().SetRotation({0, 0, degrees});
  });
}

Object& PlayerScoreboardAnimator::FlightLayer() const {
  return UiRoot::Of(GetObject())->GetObject();
}

// Follows the scale of the UI root, so flights keep their proportions on it: at a world scale of
// 0.01 and a _flightScale of 1, 100 steps are 1 unit.
float PlayerScoreboardAnimator::Stride() const {
  return _flightScale * FlightLayer().GetRect().WorldScale().y;
}

void PlayerScoreText::Enabled() {
  Listen(&PlayerScoreText::OnSetScore);
}

// Takes the server's value at once, without counting along with the balls.
void PlayerScoreText::OnSetScore(const SetPlayerScoreCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  Get<Text>()->SetText(std::to_string(command.value));
}
