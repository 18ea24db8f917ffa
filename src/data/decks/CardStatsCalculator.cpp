/*
 * Averages one rating over a deck's cards as a share of denom, then scales it by the factor of its
 * bar.
 */
#include "data/decks/CardStatsCalculator.h"

namespace {
// Ratings of 100 and 300 with a denom of 500 give 0.2 and 0.6, so 0.4. Nothing is clamped, and
// denom must not be 0.
float Mean(const CardList& cards, int32_t CardDbRecord::*rating, float denom) {
  float sum = 0;
  for (const CardDbRecord* card : cards) sum += float(card->*rating) / denom;
  return cards.empty() ? 0 : sum / float(cards.size());
}
}  // namespace

// The factors make up for what few cards can do.
float CardStatsCalculator::GetCollectionRating(const CardList& cards, float denom) {
  return Mean(cards, &CardDbRecord::rating_collection, denom) * 0.8f;
}
float CardStatsCalculator::GetDamageRating(const CardList& cards, float denom) {
  return Mean(cards, &CardDbRecord::rating_damage, denom) * 1.6f;
}
float CardStatsCalculator::GetDrawRating(const CardList& cards, float denom) {
  return Mean(cards, &CardDbRecord::rating_draw, denom) * 4;
}
float CardStatsCalculator::GetWtfRating(const CardList& cards, float denom) {
  return Mean(cards, &CardDbRecord::rating_wtf, denom) * 2;
}
