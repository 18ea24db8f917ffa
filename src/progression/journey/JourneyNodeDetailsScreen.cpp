/*
 * Shows how a journey match ended and decides what its one button does. Init must come before
 * Open, which reads the node and the result that it stores. Refresh sets the label and the close
 * button, and runs again when the nodes are updated; OnAction asks the service afresh instead of
 * going by the label. Going on chains the next steps by close actions: the location's screens,
 * then the map, then the main menu.
 */
#include "progression/journey/JourneyNodeDetailsScreen.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/progression/JourneyService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/rewards/RewardService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"
#include "progression/journey/JourneyMap.h"
#include "progression/journey/JourneyNodeDetails.h"
#include "progression/journey/JourneyScreensContainer.h"
#include "protocol/match/ProfessionalMoments.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/TogglePauseButton.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(JourneyNodeDetailsScreen);

namespace {
/// Over the finished match; closing it leads to the menu.
void ShowMapOnTheWayOut(ScreenManager& screens) {
  // Serves as the map's close action and as the answer when the map can't be had, so the player
  // reaches the menu either way.
  const auto leave = [presence = screens.GetService<PresenceManager>()] {
    presence->ExitToMainMenu({.inSendMatchQuitCommand = true});
  };
  screens.Get<JourneyMap>(
      [leave](JourneyMap& map) {
        map.GetObject().SetActive(true);
        map.SetOnClose(leave);
      },
      {.OnFailed = leave});
}
}  // namespace

void JourneyNodeDetailsScreen::Enabled() {
  ListenToAny<JourneyNodesUpdated>(*this, &JourneyNodeDetailsScreen::Refresh);
}

void JourneyNodeDetailsScreen::Init(int32_t nodeId, bool won) {
  _nodeId = nodeId;
  _won = won;
  const int32_t proId = GetService<DeckDatabaseService>()->SelectedDeck().ProfessionalId;
  const std::string& pro = GetService<ProfessionalDatabaseService>()->GetRecord(proId).Name;
  using namespace AssetLoaderExtensionMethods;
  if (!pro.empty()) {
    _subject->Set(
        AssetKeyDataElement(won ? GetProfessionalAssetKey(pro, false)
                                : GetPortraitAssetKey(pro, ProfessionalEmoteType::Lose, false)),
        "ProImage");
  }
  _subject->Set(BoolDataElement(won), "Won");
}

void JourneyNodeDetailsScreen::Refresh() {
  // Enabled already listens before Init has set a node, so an update can come while the id is
  // still 0.
  if (_nodeId == 0) return;
  _nodeDetailsScreen->UpdateData(GetService<JourneyService>()->GetNode(_nodeId));
  // While the journey is being read again, a win that the service doesn't know yet counts as
  // waiting rewards: HasUnclaimedRewards can't be relied on before the reply.
  const bool isBeingTold = IsWinUnheard() && IsAsking(*this, typeid(GetJourneyDataRequest));
  const bool rewardsWait =
      isBeingTold || (_won && GetService<JourneyService>()->HasUnclaimedRewards(_nodeId));
  _buttonText->SetText(rewardsWait ? "Claim All" : _won ? "Continue" : "Retry");
  // Only ever switched on, so a later refresh doesn't take the way out from the player again.
  if (!rewardsWait) _screen->SetCloseButtonActive(true);
}

bool JourneyNodeDetailsScreen::IsWinUnheard() const {
  return _won && !GetService<JourneyService>()->IsNodeComplete(_nodeId);
}

void JourneyNodeDetailsScreen::Open() {
  GetObject().SetActive(true);
  _screen->Open();
  // What the server has said of his win may have got lost with the line. As long as there is none,
  // to ask would only bring up the same alert again.
  if (IsWinUnheard() && !GetService<NetworkedConnection>()->HasAlerts()) {
    _button->While(GetService<JourneyService>()->ReadJourney()).Then(*this, [this](const auto&) {
      Refresh();
    });
  }
  // Doesn't wait for the reply: with the request just sent, this call can show the rewards as
  // waiting, and the one after the reply corrects it.
  Refresh();
}

void JourneyNodeDetailsScreen::Close() {
  // The close button's state also holds back calls that don't come from that button, such as the
  // one in Continue.
  if (!_screen->IsCloseButtonActive()) return;
  _screen->Close([this] {
    // The action is a member of this screen, so it has to run before the object is destroyed.
    if (_actionClosed) _actionClosed();
    GetObject().Destroy();
  });
}

void JourneyNodeDetailsScreen::OnAction() {
  if (!_won) return PlayJourneyNode(*this, GetService<JourneyService>()->GetNode(_nodeId));
  GetService<JourneyService>()->HasUnclaimedRewards(_nodeId) ? Claim() : Continue();
}

void JourneyNodeDetailsScreen::Claim() {
  const ClaimRewardsRequest claim = GetService<JourneyService>()->ClaimOf(_nodeId);
  _button->While(GetService<RewardService>()->ClaimRewards(claim.RewardEntries, claim.ClaimInfos))
      .Then(*this, [this](const auto& reply) {
        if (!reply) _screen->SetCloseButtonActive(true);
      });
}

void JourneyNodeDetailsScreen::Continue() {
  DispatchEvent(TogglePauseButton{.Active = false});
  auto* screens = GetService<ScreenManager>();
  const auto* journey = GetService<JourneyService>();
  // The callback holds the services and the location's id but not this screen, which the Close
  // below may destroy before the container arrives.
  screens->Get<JourneyScreensContainer>(
      [screens, journey,
       place = journey->GetNode(_nodeId).Location](JourneyScreensContainer& navigator) {
        navigator.GetObject().SetActive(true);
        // Must be set before ViewLocation, which closes the container at once if the location is
        // locked; the player would otherwise miss the way to the map.
        navigator.SetOnClose([screens] { ShowMapOnTheWayOut(*screens); });
        navigator.ViewLocation(journey->GetDistrictLocation(place));
      });
  Close();
}
