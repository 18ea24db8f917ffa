#pragma once

#include <optional>
#include <span>

#include "data/DatabaseService.h"
#include "protocol/collection/ProfessionalCommands.h"

struct RewardsClaimed;

/// The pros have been replaced.
struct ProsReceived {};

/// All pros: who they are, which of them the player has, what their levels bring, and what they
/// have unlocked. A pro who isn't there is the default record, with id 0. References are good until
/// the next `ProsReceived`.
class ProfessionalDatabaseService : public DatabaseService {
 public:
  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override {
    return {GetProfessionalDatabaseRequest{}};
  }
  bool IsLoaded() const override { return _pros.has_value(); }
  void Unload() override;

  const std::vector<ProfessionalDbRecord>& Professionals() const;
  const ProfessionalDbRecord& GetRecord(int32_t proId) const;
  bool HasRecord(int32_t proId) const;
  /// The ids of those that there are.
  std::vector<int32_t> FilterActive(std::span<const int32_t> proIds) const;
  const ProfessionalDbRecord& GetOwningPro(int32_t superpowerCardId) const;
  const ProfessionalDbRecord& GetProForClass(CardClass cardClass) const;

  // A pro's superpowers as cards, the legendary ones first: all, and those of a new deck.
  CardList GetSortedSuperpowers(const ProfessionalDbRecord& pro) const;
  CardList GetDefaultSuperpowers(const ProfessionalDbRecord& pro) const;

  // Until the server has said so, nobody is locked.
  bool IsDiscovered(int32_t proId) const;
  bool IsPurchased(int32_t proId) const;
  const std::vector<int32_t>& UnlockedPros() const { return Known().Purchased; }

  const std::vector<ProfessionalLevel>& GetLevels(int32_t proId) const;
  const std::map<int32_t, std::vector<ProfessionalLevel>>& ProfessionalLevels() const {
    return Known().ProfessionalLevels;
  }
  const std::map<int32_t, ::ProfessionalUnlocks>& ProfessionalUnlocks() const {
    return Known().ProfessionalUnlocks;
  }
  /// The class level that brings this superpower; 0 when none does.
  uint32_t GetSuperPowerUnlockLevel(int32_t superpowerCardId) const;
  /// How many level rewards wait for the player: of one pro, or of all.
  int GetUnclaimedLevelRewardsCount(std::optional<int32_t> proId = {}) const;

 private:
  void OnPros(const GetProfessionalDatabaseResponse& response);
  void OnRewardsClaimed(const RewardsClaimed& event);
  const GetProfessionalDatabaseResponse& Known() const;

  std::optional<GetProfessionalDatabaseResponse> _pros;  // the latest word
};
