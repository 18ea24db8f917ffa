/*
 * Runs two screens for trying out single views of the game: one for ranks and ratings, one for the
 * reveal of a pro. Both pass through `Start`, which keeps their root hidden until the tool is
 * ready and then calls the screen's own `OnReady`. From there on, input drives them: slider
 * values, typed ratings and the space key, or a chosen position.
 */
#include "devtools/workbenches/Workbenches.h"

#include <charconv>

#include "data/player/PlayerInfoService.h"
#include "data/progression/RankService.h"
#include "devtools/editors/DeveloperTool.h"
#include "engine/device/Format.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Slider.h"
#include "match/ending/WidgetRating.h"
#include "net/playback/Player.h"
#include "progression/ranks/WidgetRanking.h"
#include "progression/unlocks/WidgetNewProfessional.h"
#include "protocol/match/GameOver.h"

REGISTER_COMPONENT(RankBadgesWorkbench);
REGISTER_DESCRIBED_ENUM(UIWorkbench::Pro);
REGISTER_COMPONENT(UIWorkbench);

Task Workbench::Start() {
  _rootForScreens->SetActive(false);
  co_await Until([this] { return DeveloperTool::IsReady(*this); });
  GetService<Player>()->currentId = PlayerId::P0;
  _rootForScreens->SetActive(true);
  co_await EndOfFrame();
  OnReady();
}

void RankBadgesWorkbench::OnReady() {
  const int32_t rating = GetService<PlayerInfoService>()->LocalPlayerInfo().Details.Stats.Rating;
  _slider->SetValueSilently(float(rating));
  _ratingTXT->SetText(Format::Number(rating, "N0"));
  _rankBadge->ShowRating(rating);
}

void RankBadgesWorkbench::EachFrame() {
  for (const InputEvent& event : Screen::Of(GetWorld()).Events()) {
    const auto* key = std::get_if<KeyPress>(&event);
    // A held key punches once, since its repeats are skipped.
    if (key && key->key == KeyPress::Key::Letter && key->character == ' ' && !key->repeated) {
      PunchMove(*_ratingDisplay, {_punchOffset, 0}, _duration, _vibrato, _elasticity);
    }
  }
}

void RankBadgesWorkbench::OnPlayerRatingChange(float value) {
  const auto rating = int32_t(value);
  const RankStep step = GetService<RankService>()->GetStepForValue(rating).Step;
  _rankBadge->Initialize(step, rating);
  _ratingTXT->SetText(
      fmt::format("{} R{}-{}", Format::Number(rating, "N0"), step.Rank, step.ShardIndex));
}

void RankBadgesWorkbench::OnPlayerRatingUpdated(const std::string& text) {
  int32_t rating = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), rating);
  // `*end` is the string's closing null only if the whole text was read, so "12a" is refused; an
  // empty text sets `error`.
  if (error != std::errc() || *end) return LogError("\"{}\" is no rating", text);
  PlayerGameResult result;
  // Typing 500 and then 620 presents first 0 to 500, then 500 to 620.
  result.StatsPrev.Rating = std::exchange(_cachedRatingInput, rating);
  result.StatsCurr.Rating = rating;
  // Stopped before the display gets its new result, so that two presentations don't drive it at
  // once.
  _presentation.Stop();
  _ratingDisplay->Initialize(result);
  _presentation = Run(Present());
}

Task RankBadgesWorkbench::Present() {
  co_await _ratingDisplay->Prepare();
  co_await _ratingDisplay->Present();
}

void UIWorkbench::Choose(int position) {
  // Positions count from 0 but the enum starts at 2: position 3 gives 5, Jack.
  _professional = Pro(int(Pro::Flora) + position);
  OnReady();
}

void UIWorkbench::OnReady() {
  // `Choose` comes here again, so the reveal shown before has to go first.
  if (auto* before = _rootForScreens->Find<WidgetNewProfessional>()) before->DestroySelf();
  Instantiate(_proScreen, _rootForScreens).Show(int32_t(_professional));
}
