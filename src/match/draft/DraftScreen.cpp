/*
 * Holds what the drafts share: icons, timer and the way of a picked card. A tap and the server's
 * move both go through Pick, which checks that the card belongs to this draft and then asks the
 * derived screen through OnPicked. Accepted taps stay in _wishes until the server moves or removes
 * the card, and are sent again after a broken connection.
 */
#include "match/draft/DraftScreen.h"

#include "cards/card/CardDataSubject.h"
#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "engine/motion/Tween.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "net/NetworkedConnection.h"
#include "protocol/lobby/Draft.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/ProsAndColors.h"
#include "protocol/session/ConnectionEvents.h"
#include "ui/kit/UI.h"

namespace {
constexpr Seconds kLeftoverFades = 0.2;
}  // namespace

void DraftScreen::Created() {
  Listen(&DraftScreen::OnGameModeSelected);
  Listen(&DraftScreen::OnPros);
  Listen(&DraftScreen::OnTimer);
  Listen(&DraftScreen::OnCardDrafted);
  Listen(&DraftScreen::OnCardMoved);
  Listen(&DraftScreen::OnCardRemoved);
  Listen(&DraftScreen::OnConnection);
  _waitingForOpponentBanner->SetActive(false);
  HideTimer();
}

void DraftScreen::OnGameModeSelected(const GameModeSelectedCommand& command) {
  SetMode(command.game_mode_selected.id);
}

void DraftScreen::OnPros(const SetPlayerProfessionalsAndColor& pros) {
  _playerIconLoad.Show(*this, *_playerProIcon,
                       AssetLoaderExtensionMethods::GetProIconAssetKey(pros.playerPro.Name));
  _opponentIconLoad.Show(*this, *_opponentProIcon,
                         AssetLoaderExtensionMethods::GetProIconAssetKey(pros.opponentPro.Name));
  playerPro = pros.playerPro.id;
}

void DraftScreen::OnTimer(const ScheduledCommand<SetDraftTimerCommand>& timer) {
  // A screen that isn't shown ignores the timer, and a duration of zero or less leaves a running
  // one as it is.
  if (!GetObject().IsActiveInHierarchy() || timer->TimerDuration <= 0) return;
  _regionTimeRemaining->SetActive(true);
  // The old countdown has to stop first, or two of them would write into the same text.
  _timer.Stop();
  _timer = Run(UI::TimerTickDownTask(
      *_textTimeRemaining, timer.TimeLeft(timer->TimerDuration, GetWorld().Time().realNow)));
}

void DraftScreen::HideTimer() {
  _timer.Stop();
  _regionTimeRemaining->SetActive(false);
}

void DraftScreen::OnCardDrafted(const CardManager::CardDrafted& event) {
  // Only an accepted tap is remembered, so one that belongs to another draft is never sent again
  // from here.
  if (Pick(event.CardId, event.OriginSlotId)) _wishes.push_back(event.CardId);
}

void DraftScreen::OnConnection(const ConnectionStateChanged& event) {
  // What is tapped from now on waits for the line by itself.
  if (!event.IsConnected) return void(_areWishesLost = !_wishes.empty());
  // The flag is cleared as it is read, so each break leads to one round of sending. The wishes
  // themselves stay until the server answers, and a second break sends them again.
  if (!std::exchange(_areWishesLost, false)) return;
  // Also the later ones, which count only after a lost one. Those that have arrived change nothing.
  for (const int32_t cardId : _wishes) {
    GetService<NetworkedConnection>()->SendCommand(SelectCardCommand{{}, cardId});
  }
}

void DraftScreen::OnCardMoved(const MoveCardCommand& command) {
  std::erase(_wishes, command.card_id);
  // A move back into the same slot takes nothing away, though it does settle the wish.
  if (command.slot_id != command.origin_slot_id) Pick(command.card_id, command.origin_slot_id);
}

/// The board only forgets what a draft has left over; the views are the draft's to clear away.
void DraftScreen::OnCardRemoved(const RemoveCardCommand& command) {
  std::erase(_wishes, command.card_id);
  const CardManager& cards = *GetService<CardManager>();
  // Other reasons for a removal aren't handled here. HasCard has to come before the controller is
  // fetched, which is dereferenced without a check.
  if (command.RemoveReason != RemoveCardReason::DeckBuilding || !cards.HasCard(command.card_id)) {
    return;
  }
  CardMatchController& card = *cards.GetCardMCById(command.card_id);
  // A card that no longer hangs below this screen isn't its to destroy.
  if (!card.GetObject().IsBelow(GetObject())) return;
  // Without this the card could still be touched during the 0.2 s in which it fades.
  card.Fade().SetBlocksTouches(false);
  FadeTo(card.Fade(), 0, kLeftoverFades).OnEnd(&card, [&card] { card.GetObject().Destroy(); });
}

bool DraftScreen::Pick(int32_t cardId, int32_t originSlotId) {
  const CardManager& cards = *GetService<CardManager>();
  CardSlot* origin = cards.GetCardSlotById(originSlotId);
  // A slot of the other draft, or of the other side, isn't below this screen.
  if (!origin || !origin->GetObject().IsBelow(GetObject()) || !cards.HasCard(cardId) ||
      !DraftSlots::IsInOwnDraft(*this, origin->GetCardSlotData())) {
    return false;
  }
  // The derived screen has the last word: if it returns false, a tap doesn't become a wish.
  return OnPicked(cardId, *origin);
}
