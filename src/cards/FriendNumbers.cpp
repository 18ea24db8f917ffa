/*
 * Writes a friend's Health, Bloom and daily limit onto its badges and animates them. `Show` brings
 * the values in; the gains and losses only move and tint what is there, so the new number has to
 * come through `Show`. Each animation first stops the one before it on the same element.
 */
#include "cards/FriendNumbers.h"

#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "protocol/board/BoardCards.h"

REGISTER_COMPONENT(FriendNumbers);

namespace {
constexpr Color kPlain{1, 1, 1, 1};
}

void FriendNumbers::Enabled() {
  for (const auto& overlay :
       {healthIconOverlayEnergized, healthIconOverlayOverbright, bloomIconOverlayOverbright}) {
    overlay->GetObject().SetActive(false);
  }
}

void FriendNumbers::Show(const CardData& card) {
  healthIcon->SetEnabled(true);
  healthText->SetEnabled(true);
  healthText->SetText(std::to_string(card.current_health));
  // The whole badge goes when the count is 0, not just its number.
  bloomText->GetObject().Parent()->SetActive(card.bloomify_count > 0);
  bloomText->SetText(std::to_string(card.bloomify_count));
  ShowDailyLimit(card);
}

void FriendNumbers::ShowDailyLimit(const CardData& card) {
  dailyLimitRootImage->SetActive(card.is_limited);
  const bool on = !card.has_been_triggered;
  // The lamp only moves on a change. It counts as lit from the start, so a card that hasn't been
  // triggered yet shows it without a fade.
  if (std::exchange(_lampIsOn, on) == on) return;
  Image& lamp = *dailyLimitOnImage;
  // A fade to dark that still ran would switch the lamp off at its end, even after it was lit
  // again.
  StopTweens(lamp);
  lamp.GetObject().SetActive(true);
  if (on) {
    FadeTo(lamp, 1, 0.4).Ease(Ease::Flash, 5);
  } else {
    FadeTo(lamp, 0, 0.3).Ease(Ease::Flash, 3).OnEnd(&lamp, [&lamp] {
      lamp.GetObject().SetActive(false);
    });
  }
}

Tween FriendNumbers::FadeOut() {
  return FadeTo(*Get<GroupFade>(), 0, 0.25);
}

Tween FriendNumbers::FadeIn() {
  return FadeTo(*Get<GroupFade>(), 1, 0.25);
}

void FriendNumbers::Pulse(Text& number, float scale, Color color, Seconds time) {
  Rect& badge = number.GetObject().Parent()->GetRect();
  StopTweens(number);
  const auto rest = [&number, &badge] {
    number.SetColor(kPlain);
    badge.SetScale(1);
  };
  // Back to scale 1 and plain first, or a pulse cut off halfway would become the resting size of
  // the next.
  rest();
  Sequence(number)
      .Append(ScaleTo(badge, scale, time).Ease(Ease::InOutCubic).Loops(2, Loop::Yoyo))
      .Join(TintTo(number, color, time).Loops(2, Loop::Yoyo))
      .OnEnd(rest);
}

void FriendNumbers::GainHealth(bool isBlooming) {
  Pulse(*healthText, 1.2f, {0.5f, 1, 0.5f, 1}, 0.25);

  Image& glare = *bloomIconOverlayOverbright;
  StopTweens(glare);
  if (!isBlooming) return;
  glare.GetObject().SetActive(true);
  glare.SetColor(kPlain);
  bloomText->SetFontMaterial(bloomEnergizedFontMaterial);
  // Full for 0.3 seconds, gone at 0.425.
  FadeTo(glare, 0, 0.125).Delay(0.3).OnEnd(this, [this] {
    bloomIconOverlayOverbright->GetObject().SetActive(false);
    bloomText->SetFontMaterial(bloomDefaultFontMaterial);
  });
}

void FriendNumbers::LoseHealth() {
  Pulse(*healthText, 0.8f, {1, 0.5f, 0.5f, 1}, 0.5);
}

void FriendNumbers::GainBloom() {
  Pulse(*bloomText, 1.2f, {0, 1, 0, 1}, 0.25);
}

Sequence FriendNumbers::LightHeart(Color color, Seconds afterglow) {
  StopTweens(*healthIcon);
  const auto show = [this](bool shown) {
    healthIconOverlayOverbright->GetObject().SetActive(shown);
    healthIconOverlayEnergized->GetObject().SetActive(shown);
  };
  show(true);
  healthIconOverlayOverbright->SetColor(color);
  healthIconOverlayEnergized->SetColor(color);
  // An afterglow of 1.5 ends at 2.1 seconds, as its fade starts at 0.6.
  return Sequence(*healthIcon)
      .Insert(0.3, FadeTo(*healthIconOverlayOverbright, 0, 0.15))
      .Insert(0.6, FadeTo(*healthIconOverlayEnergized, 0, afterglow).Ease(Ease::InQuad))
      .OnEnd([show] { show(false); });
}

Vec3 FriendNumbers::HeartPosition() const {
  return healthIcon->GetRect().WorldPosition();
}
