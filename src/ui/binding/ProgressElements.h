/*
 * Carries reward, milestone and mission data from whoever makes it to the observers that show it.
 * None of these elements has a setter, so a new state or another list needs a new element. Lists
 * are held as `SharedList`, so copying one shares its items, and a maker who kept the pointer can
 * still change them under an existing element.
 */
#pragma once

#include "protocol/lobby/GameModes.h"
#include "protocol/progression/Mission.h"
#include "protocol/shop/Currency.h"
#include "ui/binding/DataElement.h"
#include "ui/binding/SharedList.h"

// Rewards, missions, and what a milestone unlocks.

/// A reward's picture: its own, or that of a currency.
class RewardAssetDataElement : public DataElementOf<RewardAssetDataElement> {
 public:
  // Explicit, so that a plain string never turns into a reward by itself. With the key alone, the
  // currency is `Unknown` and the subtype 0.
  explicit RewardAssetDataElement(std::string assetKey, Currency currencyType = Currency::Unknown,
                                  int32_t subtypeIdentifier = 0)
      : _assetKey(std::move(assetKey)),
        _currencyType(currencyType),
        _subtypeId(subtypeIdentifier) {}
  // Hands over to the constructor above, so both ways fill the same three fields. The subtype has
  // no default here and must be given.
  RewardAssetDataElement(Currency currencyType, int32_t subtypeIdentifier)
      : RewardAssetDataElement("", currencyType, subtypeIdentifier) {}
  const std::string& AssetKey() const { return _assetKey; }
  Currency CurrencyType() const { return _currencyType; }
  int32_t SubtypeId() const { return _subtypeId; }

 private:
  std::string DataToString() const override;
  std::string _assetKey;
  Currency _currencyType;
  int32_t _subtypeId;
};

class RewardStateDataElement : public DataElementOf<RewardStateDataElement> {
 public:
  // `RewardStateObserver` has one event for each of these; a new state needs a case there and a
  // name in `REGISTER_ENUM`.
  enum class RewardState : int32_t { NotGranted, NotClaimed, Claimed };

  explicit RewardStateDataElement(RewardState state) : _state(state) {}
  RewardState State() const { return _state; }

 private:
  std::string DataToString() const override;
  RewardState _state;
};

class MilestoneCardsDataElement : public DataElementOf<MilestoneCardsDataElement> {
 public:
  explicit MilestoneCardsDataElement(SharedList<uint32_t> cardIDs)
      : _cardsIDs(std::move(cardIDs)) {}
  // The reference lives only as long as the element; copy the `SharedList` to keep the items
  // longer, which costs no copy of them.
  const SharedList<uint32_t>& CardsIDs() const { return _cardsIDs; }

 private:
  std::string DataToString() const override;
  SharedList<uint32_t> _cardsIDs;
};

class MilestoneGameModeDataElement : public DataElementOf<MilestoneGameModeDataElement> {
 public:
  explicit MilestoneGameModeDataElement(SharedList<GameType> gameType)
      : _gameMode(std::move(gameType)) {}
  const SharedList<GameType>& GameMode() const { return _gameMode; }

 private:
  std::string DataToString() const override;
  SharedList<GameType> _gameMode;
};

class MilestoneProsDataElement : public DataElementOf<MilestoneProsDataElement> {
 public:
  explicit MilestoneProsDataElement(SharedList<int32_t> proIDs) : _proIDs(std::move(proIDs)) {}
  // May be empty, so test that before taking the first, as `ProMilestoneObserver` does.
  const SharedList<int32_t>& ProIDs() const { return _proIDs; }

 private:
  std::string DataToString() const override;
  SharedList<int32_t> _proIDs;
};

class MissionsDataElement : public DataElementOf<MissionsDataElement> {
 public:
  explicit MissionsDataElement(SharedList<Mission> missions) : _missions(std::move(missions)) {}
  const SharedList<Mission>& Missions() const { return _missions; }

 private:
  std::string DataToString() const override;
  SharedList<Mission> _missions;
};
