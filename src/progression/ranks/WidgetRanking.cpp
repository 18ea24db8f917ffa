/*
 * Turns a rating or a rank into the badge picture, number and colour that a data subject hands to
 * the template. ShowTier writes what depends on the rank and UpdateRating the rating. A rating
 * given to ShowRating is remembered, so that its rank is worked out again when the rank service
 * changes.
 */
#include "progression/ranks/WidgetRanking.h"

#include "data/cards/ColorPalette.h"
#include "data/progression/RankService.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "protocol/progression/Rank.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_ENUM(WidgetRanking::DisplayType, flag, badge);
REGISTER_COMPONENT(WidgetRanking);
REGISTER_COMPONENT(RankTierView);

void WidgetRanking::Enabled() {
  Follow<RankService>(*this, &WidgetRanking::Refresh);
  Refresh();
}

void WidgetRanking::ShowRating(int rating) {
  // Initialize forgets the remembered rating, so it is stored afterwards; the other way round,
  // Refresh would have nothing to show.
  Initialize(GetService<RankService>()->GetStepForValue(rating).Step, rating);
  _rating = rating;
}

void WidgetRanking::Refresh() {
  if (_rating) ShowRating(*_rating);
}

void WidgetRanking::Initialize(const RankStep& inRankStep, int inRating) {
  // A step given by the caller must not be replaced by one that Refresh works out from an older
  // rating.
  _rating.reset();
  ShowTier(inRankStep.Rank);
  UpdateRating(inRating);
}

void WidgetRanking::Initialize(const ClientRank& rank) {
  ShowTier(int(rank.BadgeIndex));
  UpdateRating(int(rank.Rating));
}

void WidgetRanking::TransitionRanks(int inNewRank) {
  // The old number has to be read before ShowTier overwrites it. From 3 to 2 is a fall; an equal
  // rank, or no earlier number, counts as a rise.
  const auto before = _dataSubject->Get<IntDataElement>("rank");
  const bool falls = before && inNewRank < before->Value();
  ShowTier(inNewRank);
  const auto show = [](const Ref<Particles>& effect, bool plays) {
    if (!effect) return;
    effect->GetObject().SetActive(plays);
    if (plays) effect->Play();
  };
  show(_particleFX, !falls);
  show(_badParticleFX, falls);
}

void WidgetRanking::UpdateRating(int newRating) {
  _dataSubject->Set(IntDataElement(newRating), "rating");
}

void WidgetRanking::ShowTier(int tier) {
  const char* shape = _type == DisplayType::badge ? "badge" : "flag";
  // Tier 3 as a badge gives "RankedBadges[badge_3star]". The picture and the number below share
  // the name "rank" and differ by element type; TransitionRanks reads the number.
  _dataSubject->Set(AssetKeyDataElement(fmt::format("RankedBadges[{}_{}star]", shape, tier)),
                    "rank");
  _dataSubject->Set(ColorDataElement(ColorPalette::RankedTierColor(tier)));
  _dataSubject->Set(IntDataElement(tier), "rank");
}

void RankTierView::ToggleOnOff(bool on) {
  _bg->SetSprite(on ? _spriteOn : _spriteOff);
  _label->SetColor(on ? _colorOn : _colorOff);
}
