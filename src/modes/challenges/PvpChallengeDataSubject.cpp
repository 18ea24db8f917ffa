/*
 * Copies one challenge from the service into the values its button is bound to, each time the
 * button is enabled or initialized while active. If the service no longer has the challenge, the
 * button destroys itself.
 */
#include "modes/challenges/PvpChallengeDataSubject.h"

#include "cards/rewards/RewardWidget.h"
#include "data/modes/PvpChallengeService.h"
#include "engine/reflect/Register.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(PvpChallengeDataSubject);

void PvpChallengeDataSubject::Initialize(uint32_t id) {
  _challengeId = id;
  // While inactive only the id is kept; Enabled does the refresh later.
  if (IsActiveAndEnabled()) Refresh();
}

void PvpChallengeDataSubject::Refresh() {
  if (_challengeId == 0) return;
  const PvpChallenge* challenge = GetService<PvpChallengeService>()->GetPvpChallenge(_challengeId);
  if (!challenge) return GetObject().Destroy();
  Set(TitleDataElement("PVP CHALLENGE"));
  Set(StringDataElement(challenge->Metadata.Title));
  Set(AssetKeyDataElement(challenge->Metadata.ButtonKeyArt), "ButtonAsset");
  Set(BoolDataElement(challenge->Status.HasClaimableRewards()), "ClaimableRewards");
  Set(TimeDataElement(challenge->End), "TimeRemaining");
  // An end a year or more away counts as none: 30 days from now gives true, 400 days false.
  Set(BoolDataElement(challenge->End < DateTime::UtcNow() + TimeSpan::FromDays(365)),
      "HasExpiration");

  const auto prize = std::ranges::find_if(
      challenge->Rewards, [](const auto& each) { return each.second.Metadata.IsGrandPrize; });
  const bool hasPrize = prize != challenge->Rewards.end();
  _rewardWidget->GetObject().SetActive(hasPrize);
  if (!hasPrize) return;
  _rewardWidget->Initialize(prize->second);
  Rect& tile = _rewardWidget->GetRect();
  // Remembered only once, before the first move. Otherwise each refresh would lift the tile again.
  if (!_restingPlace) _restingPlace = tile.AnchoredPosition();
  tile.SetAnchoredPosition(*_restingPlace + Vec2{0, prize->second.Amount > 1 ? _roomForAmount : 0});
}
