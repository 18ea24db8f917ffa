/*
 * Publishes texts, art and flags for two mode panels to the elements bound to them. Each subject
 * follows its services and also publishes once by itself, since their data may have come already.
 * Publish may run before that data is there, and then stops early.
 */
#include "modes/ModeDataSubjects.h"

#include "data/game/GameModeDatabaseService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/modes/DailyChallengeService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(CentralCircuitDataSubject);
REGISTER_COMPONENT(DailyChallengeDataSubject);

namespace {
std::string RewardText(std::string_view rewardType) {
  static constexpr std::pair<std::string_view, std::string_view> icons[] = {
      {RewardType::Credits, "CreditsIcon"},   {RewardType::Tavos, "JuiceIcon"},
      {RewardType::Xp, "LifetimeTavosIcon"},  {RewardType::Tokens, "TokenIcon"},
      {RewardType::Activation, "TaviumIcon"}, {RewardType::WildBytes, "OmnibyteIcon"}};
  // Compares the type exactly: Credits puts CreditsIcon into the sentence, and a type that is not
  // in the table gives an empty text.
  for (const auto& [type, icon] : icons) {
    if (type == rewardType) return Texts::Say(R"(Earn <sprite name="{0}"> rewards!)", {icon});
  }
  return {};
}
}  // namespace

void CentralCircuitDataSubject::Started() {
  Follow<CentralCircuitService>(*this, &CentralCircuitDataSubject::Publish);
  Publish();
}

void CentralCircuitDataSubject::Publish() {
  const auto& run = *GetService<CentralCircuitService>();
  // Set before the check for loading, so this flag is published even while the rest has to wait.
  Set(BoolDataElement(run.HasClaimableReward()), "ClaimableRewards");
  if (!run.IsLoaded()) return;
  const std::string reward = RewardText(run.Status().RewardType);
  Set(TitleDataElement("1P CHALLENGE"));
  Set(StringDataElement("VAZAVIZ ARIRUVO"));
  Set(AssetKeyDataElement("Events/PvEChallenges/CentralCircuit-0.12-Button"));
  Set(StringDataElement(reward), "Reward");
  // False for a reward type without an icon, when the text above is empty.
  Set(BoolDataElement(!reward.empty()), "ParsedRewardSuccessfully");
}

void DailyChallengeDataSubject::Created() {
  // Follows both services, as the message comes from one and the time of the next reset from the
  // other.
  Follow<GameModeDatabaseService, DailyChallengeService>(*this,
                                                         &DailyChallengeDataSubject::Publish);
  Publish();
}

void DailyChallengeDataSubject::Publish() {
  const auto* modes = GetService<GameModeDatabaseService>();
  // Without the messages not even the fixed title is set; a later call from a followed service
  // makes up for it.
  if (!modes->CarouselMessages()) return;
  const CarouselMessage message = modes->GetCarouselMessage(GameMode::Scenario);
  Set(TitleDataElement("DAILY CHALLENGE"));
  Set(StringDataElement(message.Title));
  Set(AssetKeyDataElement(message.AssetKeyArt));
  Set(TimeDataElement(GetService<DailyChallengeService>()->NextReset()));
}
