/*
 * Slides a row of researched cards through the middle of a band, one stop per card. Initialize has
 * to come first: it builds the cards and parks the row beyond the right edge. ShowToastAndCards
 * then moves the row, reveals the card that has stopped and waits until its IsAnimating turns
 * false, either a second after its animation or at once through Skip. _currentCard is the link
 * between that task and the player's tap.
 */
#include "progression/packs/CardsDiscoveredToast.h"

#include "cards/card/CardDataSubject.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Skeleton.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "protocol/menu/ScreenEvents.h"
#include "ui/binding/LookElements.h"

REGISTER_COMPONENT(CardDiscoveredWidget);
REGISTER_COMPONENT(CardsDiscoveredToast);

namespace {
constexpr float kDiscoveredRowHeight = 10;
}

void CardDiscoveredWidget::Initialize(int32_t cardId) {
  const CardDbRecord& record = GetService<CardDatabaseService>()->GetRecord(cardId);
  _card->ParseCardData({.card_db_record = record});
  _card->Set(AssetKeyDataElement(record.GetSpriteAssetPath()), "Outline");
  // Exactly one of the two looks is active, so PlayParticles can fade in both without asking which
  // kind of card this is.
  _friend->GetObject().SetActive(record.card_type == CardType::Friend);
  _power->GetObject().SetActive(record.card_type != CardType::Friend);
}

const std::string& CardDiscoveredWidget::CardName() const {
  return _card->GetCardDbRecord().name;
}

void CardDiscoveredWidget::Reveal() {
  _anim->Trigger("Reveal");
  GetService<AudioManagerService>()->PlaySfxUI("Card Spotted");
  // Set within the call itself, because ShowToastAndCards starts to wait on it soon after and
  // would otherwise go straight on.
  _isAnimating = true;
  DispatchEvent(NamedEvent{kOnRevealEvent, this});
}

void CardDiscoveredWidget::PlayParticles() {
  // Both the animation and RequestSkip come here; whichever is second finds the particles active
  // and changes nothing.
  if (_particle->GetObject().IsActive()) return;
  _particle->GetObject().SetActive(true);
  for (const Ref<GroupFade>& look : {_friend, _power}) FadeTo(*look, 1, 1.0 / 6);
  if (auto* character = _friend->GetObject().Find<Skeleton>()) {
    character->Play("idle_var");
    character->Queue("idle", Skeleton::Repeat::Yes);
  }
}

void CardDiscoveredWidget::OnAnimationComplete() {
  Run(Linger());
}

Task CardDiscoveredWidget::Linger() {
  co_await Pause(1);
  _isAnimating = false;
}

void CardDiscoveredWidget::RequestSkip() {
  _anim->Trigger("Skip");
  // Brings out the card's full look even if the skip comes before the animation has called for it.
  PlayParticles();
  _isAnimating = false;
}

void CardsDiscoveredToast::Initialize(const std::vector<int32_t>& cardIds) {
  GetObject().SetActive(true);
  _buttonFullscreen->SetActive(false);
  // The row hangs by its left end from the middle of the toast. With a width of 400 and a padding
  // of 30 it starts at 230, which is 30 beyond the right edge at 200.
  _rootDiscoveredCards->SetAnchoredPosition(
      {GetRect().Width() / 2 + _offScreenPadding, kDiscoveredRowHeight});
  const bool areSeveral = cardIds.size() > 1;
  _numCardsText->SetText(areSeveral ? std::to_string(cardIds.size()) : "");
  _numCardsText->GetObject().Parent()->SetActive(areSeveral);
  _spottedText->SetText(areSeveral ? "CARDS RESEARCHED" : "CARD RESEARCHED");
  _namePlateRoot->SetScale(0);
  // Cards of an earlier call are discarded, and the list is emptied before that begins.
  for (const auto& old : std::exchange(_cardsDiscovered, {})) old->GetObject().Discard();
  for (int32_t id : cardIds) {
    _cardsDiscovered.emplace_back(Instantiate(_cardTemplate, _rootDiscoveredCards))->Initialize(id);
  }
}

Task CardsDiscoveredToast::ShowToastAndCards() {
  _buttonFullscreen->SetActive(true);
  _toastAnim->Trigger("Open");
  co_await Pause(1);
  const float spacing = _rootDiscoveredCards->Get<Row>()->Spacing();
  for (size_t i = 0; i < _cardsDiscovered.size(); ++i) {
    const Ref<CardDiscoveredWidget> card = _cardsDiscovered[i];
    const float width = card->GetRect().Width();
    // Brings the middle of card i to the middle of the toast. With cards 100 wide and a spacing of
    // 20, the stops are -50, -170 and -290. The cards must be equally wide, as this one's width
    // stands for those before it.
    const Vec2 stop{-(width + spacing) * float(i) - width / 2, kDiscoveredRowHeight};
    co_await MoveTo(*_rootDiscoveredCards, stop, i == 0 ? 1 : 0.4).Ease(Ease::OutCirc);
    // From here on a tap counts for this card, after it has come to rest.
    _currentCard = card;
    card->Reveal();
    _nameplateText->SetText(card->CardName());
    const Tween naming = ScaleTo(*_namePlateRoot, 1, 0.5).Delay(0.15).Ease(Ease::OutBack);
    co_await Until([&] { return !card->IsAnimating(); });
    // A skip can end the wait before the 0.65 seconds of this tween are over, and it would then
    // pull against the shrinking below.
    naming.Stop();
    ScaleTo(*_namePlateRoot, 0, 0.2).Ease(Ease::InCubic);
  }
  co_await Pause(1);
  // With a width of 400, a row of 340 and a padding of 30 this is -570, which puts the row's right
  // end at -230, 30 beyond the left edge. The move isn't awaited, so the task ends while the row
  // is still leaving.
  const float gone = -GetRect().Width() / 2 - _rootDiscoveredCards->Width() - _offScreenPadding;
  MoveTo(*_rootDiscoveredCards, {gone, kDiscoveredRowHeight}, 0.3);
  _toastAnim->Trigger("Close");
  _buttonFullscreen->SetActive(false);
}

void CardsDiscoveredToast::Skip() {
  if (_currentCard) _currentCard->RequestSkip();
}
