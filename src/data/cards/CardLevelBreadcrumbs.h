#pragma once

#include <cstdint>
#include <vector>

/// Tells the player that a card has enough bytes for its next level.
struct CardLevelBreadcrumb {
  uint32_t CardId = 0;
  uint32_t Level = 0;  ///< that the card had then
  bool Seen = false;
};

/// The markers of all cards, one each at most. A marker that was seen rises again only at a higher
/// level.
struct CardLevelBreadcrumbs {
  std::vector<CardLevelBreadcrumb> Crumbs;

  bool HasCrumb(uint32_t cardId) const { return GetCrumb(cardId) != nullptr; }
  /// Null when there is none.
  const CardLevelBreadcrumb* GetCrumb(uint32_t cardId) const;
  bool IsUnseen(uint32_t cardId) const;
  void SetUnseen(uint32_t cardId, uint32_t level);
  void MarkSeen(uint32_t cardId);
  /// The cards' ids, in the order in which the markers were first made.
  std::vector<uint32_t> GetUnseen() const;
  int UnseenCount() const { return int(GetUnseen().size()); }
};
