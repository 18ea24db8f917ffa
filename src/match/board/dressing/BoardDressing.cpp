/*
 * Fits the scenery of a match to commands from the event dispatcher: slots receive their data, the
 * wallpaper is replaced, and graphics are tinted for night or drag. The components share no state;
 * the two that follow day and night each listen to the same board animation command. Both stop the
 * tweens on their graphic before tinting it, so the latest command decides the colour.
 */
#include "match/board/dressing/BoardDressing.h"

#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/device/DateTime.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/BoardLabels.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/MatchScene.h"

REGISTER_COMPONENT(TrackSlotsView);
REGISTER_COMPONENT(MapBackgroundAnimator);
REGISTER_COMPONENT(BoardDayNightAnimator);
REGISTER_COMPONENT(DarkenOnDrag);
REGISTER_COMPONENT(LifeRemaining);

void TrackSlotsView::Enabled() {
  Listen(&TrackSlotsView::OnSlot);
}

// An offer with a bad track stays unconsumed, while one for a valid track is consumed even if no
// matching slot is found.
void TrackSlotsView::OnSlot(const ConsumableCommand<PopulateOrInstantiateCardSlotCommand>& offer) {
  const CardSlotData& data = offer.TCommand.card_slot_data;
  if (data.location_type != CardLocationType::InTrack) return;
  if (data.track_id < 0) {
    return LogWarning("Attempted to create CardSlot in track, but slot's track index is invalid:{}",
                      data.track_id);
  }
  // The cast relies on the check for negative ids above. With three tracks, ids 0 to 2 pass.
  if (size_t(data.track_id) >= Tracks.size())
    return LogError("Failed to determine parent for slot");
  if (CardSlot* slot = GetService<CardManager>()->GetMatchingCardSlot(data)) {
    slot->NetworkInjectData(data);
    // As players call it, for logs and flows: "L2".
    const char floor = EnumName(data.location_index).at(std::size("TrackLevel") - 1);
    // The letter is the eleventh character of the enum's name, just past "TrackLevel"; std::size
    // also counts the closing zero, hence the minus one above. Ids count from 0 and names from 1,
    // so track 1 on floor L becomes "L2".
    if (slot->IsRoom()) slot->GetObject().SetName(fmt::format("{}{}", floor, data.track_id + 1));
  }
  offer.Consumed = true;
}

void MapBackgroundAnimator::Enabled() {
  Listen(&MapBackgroundAnimator::OnBackground);
}

bool MapBackgroundAnimator::IsSunUp() {
  const int hour = DateTime::Now().ToParts().hour;
  LogInfo("HOUR IS {}", hour);
  // Both ends count, so the sun is up from 6:00 to 18:59.
  return hour >= 6 && hour <= 18;
}

void MapBackgroundAnimator::OnBackground(const SetBackgroundCommandV2& command) {
  Load(command.PrefabPath);
}

void MapBackgroundAnimator::Load(const std::string& name) {
  _loadingBG->SetActive(true);
  _load = Assets::Load<TemplateFile>("GameBG/" + name);
  _load.Then([this, self = Ref(this), name](const AssetHandle<TemplateFile>& load) {
    // The component may be gone by now, or a newer background may have been asked for; a late
    // result must not replace the newer one.
    if (!self || load != _load) return;
    if (load.Result()) return Show(Template<>(load.Result()));
    LogError("MapBackgroundAnimator: failed to load background at path GameBG/{}", name);
    // Without this check a missing fallback would ask for itself forever.
    if (name != kFallback) Load(kFallback);
  });
}

void MapBackgroundAnimator::Show(const Template<>& background) {
  Object& wallpaper = Instantiate(background, *this);
  // The old wallpaper stays until the new one has faded in, so no gap shows between them.
  const Ref<Object> before = std::exchange(_wallpaper, wallpaper);
  FadeTo(wallpaper.GetOrAdd<GroupFade>(), 1, 0.5).From(0).OnEnd(this, [this, before] {
    _loadingBG->SetActive(false);
    if (before) before->Destroy();
  });
  // Sent when the fade starts, not when it ends.
  DispatchEvent(BackgroundLoaded{});
}

void BoardDayNightAnimator::Created() {
  // Without a picture nothing is subscribed, which is why the handler can use it unchecked.
  if (!imageBackgroundDay) return;
  _colorBackgroundDayStart = imageBackgroundDay->GetColor();
  Listen(&BoardDayNightAnimator::OnBoardAnimation);
}

void BoardDayNightAnimator::OnBoardAnimation(
    const ScheduledCommand<PlayBoardAnimationCommand>& command) {
  const bool night = command->animation == AnimBoardStartEnergizing;
  if (!night && command->animation != AnimBoardStopEnergizing) return;
  StopTweens(*imageBackgroundDay);
  TintTo(*imageBackgroundDay,
         night ? _colorBackgroundDayStart.WithAlpha(0) : _colorBackgroundDayStart,
         command.DurationS());
}

void DarkenOnDrag::Enabled() {
  Listen(&DarkenOnDrag::OnDrag);
  Listen(&DarkenOnDrag::OnDragOver);
  Listen(&DarkenOnDrag::OnBoardAnimation);
}

void DarkenOnDrag::OnDrag(const ShowPercentageOnCardDragged&) {
  StopTweens(*image);
  image->SetColor(_darkColor);
}

void DarkenOnDrag::OnDragOver(const HidePercentageOnCardDragged&) {
  // At night the scenery stays dark after a drag; the morning's animation clears it.
  if (_isNight) return;
  StopTweens(*image);
  image->SetColor(_transparentColor);
}

void DarkenOnDrag::OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command) {
  const bool night = command->animation == AnimBoardStartEnergizing;
  if (!night && command->animation != AnimBoardStopEnergizing) return;
  _isNight = night;
  StopTweens(*image);
  TintTo(*image, night ? _darkColor : _transparentColor, 1).Ease(Ease::InOutCubic);
}

void LifeRemaining::SetEnabledSprite(bool alive) {
  heartImage->SetEnabled(alive);
  lossImage->SetEnabled(!alive);
}
