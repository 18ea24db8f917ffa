#pragma once

#include "protocol/collection/CardDbRecord.h"

/// The four bars that tell what a deck is good at: what the designers think of its cards, on
/// average, as a share of `denom`. 0 without cards.
namespace CardStatsCalculator {
inline constexpr float RATING_MAX = 500;

float GetCollectionRating(const CardList& cards, float denom);
float GetDamageRating(const CardList& cards, float denom);
float GetDrawRating(const CardList& cards, float denom);
float GetWtfRating(const CardList& cards, float denom);
}  // namespace CardStatsCalculator
