/*
 * Opens a card's details in one of six templates, keeps them current while they are shown, and
 * moves them out of the tapped card and back. The static functions choose the template by the
 * card's type; once it is there, SetUp fills the card subject and OpenAnimation starts the motion.
 * That order matters, as FindOrigin compares the subject's card with the source's. Changes in the
 * card, shop and deck services are written into the same subject. Closing runs the motion
 * backwards and ends in OnClosed, which tells the others and destroys the object.
 */
#include "collection/details/CardDetailsLevel.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardDetails.h"
#include "cards/card/CardSubjectData.h"
#include "collection/decks/DeckEditingEvents.h"
#include "core/GameEventDispatcher.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "protocol/collection/DeckModel.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/CardDetailsClosed.h"
#include "ui/ways/Explain.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(CardDetailsLevel);
REGISTER_COMPONENT(CardDetailsLevelFriend);
REGISTER_COMPONENT(CardDetailsShop);
REGISTER_COMPONENT(CardDetailsFriendShop);
REGISTER_COMPONENT(CardDetailsDeckBuilder);
REGISTER_COMPONENT(CardDetailsDeckBuilderFriend);

namespace {
constexpr Seconds kFlight = 0.1;
constexpr float kBlockedCloseAlpha = 0.15f;

// The assignment is what counts: it hands the three functions to CardDetails when static objects
// are initialised. The comma operator merely gives the constant a value.
const bool areKnown =
    (CardDetails::screens = {CardDetailsLevel::OpenDetails, CardDetailsLevel::OpenDetailsShop,
                             CardDetailsLevel::OpenDetailsDeckEditor},
     true);
}  // namespace

// Variant serves only to name the template. The callback may run after the caller has returned, so
// it holds the id, a copy of the deck and Refs, not the caller's references.
template <class Variant>
void CardDetailsLevel::OpenAs(Component& context, const CardDbRecord& card, Rect* parent,
                              ::CardDataSubject* source, const DeckModel& deck) {
  const int32_t cardId = card.card_template_id;
  context.GetService<ScreenManager>()->Get<Variant>(
      [cardId, deck, origin = Ref<Rect>(parent),
       source = Ref<::CardDataSubject>(source)](Component& screen) {
        auto& details = *screen.Get<CardDetailsLevel>();
        // The cell of a list may show another card by the time the screen is loaded.
        const bool isSourceGood = source && source->CardTemplateId() == cardId;
        // A source that now shows another card is dropped, and SetUp reads the card by its id
        // instead. The origin is still passed on.
        details.SetUp(cardId, isSourceGood ? source.Get() : nullptr, deck);
        details.OpenAnimation(origin.Get());
      });
}

void CardDetailsLevel::OpenDetails(Component& context, const CardDbRecord& cardRecord, Rect* parent,
                                   ::CardDataSubject* sourceSubject, const DeckModel& deckModel) {
  // Both instances have the same signature, so one pointer can hold either. Every type other than
  // Friend takes the second.
  const auto open = cardRecord.card_type == CardType::Friend ? OpenAs<CardDetailsLevelFriend>
                                                             : OpenAs<CardDetailsLevel>;
  open(context, cardRecord, parent, sourceSubject, deckModel);
}

void CardDetailsLevel::OpenDetailsShop(Component& context, const CardDbRecord& cardRecord,
                                       Rect* parent, ::CardDataSubject* sourceSubject,
                                       const DeckModel& deckModel) {
  const auto open = cardRecord.card_type == CardType::Friend ? OpenAs<CardDetailsFriendShop>
                                                             : OpenAs<CardDetailsShop>;
  open(context, cardRecord, parent, sourceSubject, deckModel);
}

void CardDetailsLevel::OpenDetailsDeckEditor(Component& context, const CardDbRecord& cardRecord,
                                             Rect* parent, ::CardDataSubject* sourceSubject,
                                             const DeckModel& deckModel) {
  context.DispatchEvent(TutorialCheckpoint{"OpenCardDetailsDeck"});
  const auto open = cardRecord.card_type == CardType::Friend ? OpenAs<CardDetailsDeckBuilderFriend>
                                                             : OpenAs<CardDetailsDeckBuilder>;
  open(context, cardRecord, parent, sourceSubject, deckModel);
}

void CardDetailsLevel::SetUp(int32_t cardId, const ::CardDataSubject* source,
                             const DeckModel& deck) {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlocked Cosmetic Appear");
  ::CardDataSubject& card = *_cardDataSubject;
  _source = source;
  if (source) {
    card.CopyData(source);
  } else {
    DataSubjectExtensions::ParseCardDataToSubjectByCardId(card, cardId, *this);
  }
  card.Set(BoolDataElement(deck.Id == 0), "globalInventory");
  // Only the id and type are kept; ShowLatestDeck asks the service for the current cards and
  // skins.
  _deck = {deck.Id, deck.DeckType};
  // Comes after the subject has been filled, because ShowInDeck reads the card's id from it.
  ShowInDeck(deck);
  GetObject().SetActive(true);
}

void CardDetailsLevel::ShowLatestDeck() {
  const DeckModel deck = GetService<DeckDatabaseService>()->EditedDeck(_deck);
  // An id of 0 means that there is no such deck, and what is shown stays.
  if (deck.Id != 0) ShowInDeck(deck);
}

void CardDetailsLevel::ShowInDeck(const DeckModel& deck) {
  const int32_t cardId = _cardDataSubject->CardTemplateId();
  const bool isInDeck = std::ranges::count(deck.CardIds, cardId) > 0;
  _cardDataSubject->Set(BoolDataElement(isInDeck), "InDeck");
  // The flag given with the skin is false for the deck's own and true for the one worn everywhere.
  if (const DeckCosmetic skin = deck.GetDeckCosmetic(cardId); skin.IsValid()) {
    _cardDataSubject->SetCosmeticId(skin.CosmeticId, false);
  } else {
    const auto& skins = *GetService<CosmeticDatabaseService>();
    _cardDataSubject->SetCosmeticId(
        skins.GetGloballyEquippedCosmeticForCard(cardId).Record.CosmeticId, true);
  }
}

void CardDetailsLevel::ShowLatestPrice() {
  const auto shown = _cardDataSubject->Get<ProductPriceDataElement>();
  if (!shown) return;
  PurchaseParams price = shown->PurchaseParams();
  // The purchase id of the price is used as the card's id here.
  uint32_t cost = GetService<CardDatabaseService>()->GetRecord(price.PurchaseId).ActivationCost;
  // A player who has come from the shop pays what that asks.
  if (const auto offer = _cardDataSubject->Get<ShopProductDataElement>()) {
    // If the service has no newer offer, the product already in the subject gives the cost. With
    // an activation cost of 100 and an offer at 80, the price becomes 80.
    const auto latest = GetService<ShopDatabaseService>()->Latest(*offer->Product());
    cost = (latest ? latest : offer->Product())->Cost;
  }
  // Only the full price is replaced; the other purchase parameters are carried over from the shown
  // element.
  price.FullPrice = AsPrice(cost);
  _cardDataSubject->Set(ProductPriceDataElement(price));
}

void CardDetailsLevel::Enabled() {
  Follow<CardDatabaseService, ShopDatabaseService>(*this, &CardDetailsLevel::ShowLatestPrice);
  Follow<DeckDatabaseService>(*this, &CardDetailsLevel::ShowLatestDeck);
  // A change to the deck's cards closes the details, even while ToggleClose keeps the player from
  // doing so.
  ListenToAny<DeckCardsModified>(*this, &CardDetailsLevel::Close);
}

void CardDetailsLevel::OpenAnimation(const Rect* originRect, std::function<void()> onOpenComplete) {
  _motion.Stop();
  _onOpenComplete = std::move(onOpenComplete);
  Rect& root = _animationRoot->GetRect();
  // Taken once, before the first motion. Taken again later, it could record a place or an alpha
  // from the middle of a motion as the resting one.
  if (!_rest) _rest = Rest{root.AnchoredPosition(), _underlay->Alpha()};
  _origin = originRect;
  // These are the values for a missing origin, growth from a twentieth of the size on the spot.
  // They must be set before FindOrigin, which overwrites them only if the origin is there.
  _startAnchorPos = _rest->position;
  _startScale = {0.05f, 0.05f};
  FindOrigin();

  // Makes the card as wide as the sheet: with a sheet of 600 and a card of 300, the scale is 2.
  _asCard->GetRect().SetScale(_backingRect->Width() / _asCard->GetRect().Width());
  _asCard->SetAlpha(0);
  _animationRoot->SetBlocksTouches(true);
  // The underlay fades for 0.2 seconds and the sheet moves for 0.1, so OnOpened comes after the
  // longer of the two.
  _motion =
      Sequence(this)
          .Insert(0, FadeTo(*_underlay, _rest->underlayAlpha, 2 * kFlight).From(0.f))
          .Insert(0, ScaleTo(root, 1, kFlight).From(_startScale).Ease(Ease::OutCirc))
          .Insert(0,
                  MoveTo(root, _rest->position, kFlight).From(_startAnchorPos).Ease(Ease::OutCirc))
          .OnComplete(&CardDetailsLevel::OnOpened)
          .Unscaled();
}

// Finds the place and scale at which the sheet covers the tapped card, for both the opening and
// the closing. If the origin is gone, hidden or shows another card, the earlier values stay.
void CardDetailsLevel::FindOrigin() {
  // A card that has left the deck, or its cell in a list, shrinks to where it was tapped.
  const bool isThere =
      _origin && _origin->GetObject().IsActiveInHierarchy() &&
      (!_source || _source->CardTemplateId() == _cardDataSubject->CardTemplateId());
  // Where a card is locked, a list may show it dark.
  const Object* veil = isThere ? _origin->GetObject().FindByName("Veil") : nullptr;
  _veil->SetActive(veil && veil->IsActive());
  if (!isThere) return;
  const Rect& root = _animationRoot->GetRect();
  const Rect& screen = root.GetObject().Parent()->GetRect();
  const auto corners = _origin->WorldCorners();
  const Vec2 low = screen.ToLocal(corners[0]).Flat(), high = screen.ToLocal(corners[2]).Flat();
  // The offset between local and anchored positions. With the root at local (0, 50) and anchored
  // (0, 0), a card whose middle is at (100, -200) gives a start of (100, -250).
  const Vec2 anchor = root.LocalPosition().Flat() - root.AnchoredPosition();
  _startAnchorPos = (low + high) * 0.5f - anchor;
  // A tapped card 120 wide before a sheet of 600 gives 0.2.
  _startScale = {(high.x - low.x) / _backingRect->Width(),
                 (high.y - low.y) / _backingRect->Height()};
}

void CardDetailsLevel::OnOpened() {
  // Emptied before the call, so the callback runs once even if it opens the animation again.
  if (const auto tell = std::exchange(_onOpenComplete, {})) tell();
  onCompleteEvent.Raise();
}

void CardDetailsLevel::Close() {
  // The close button, the deck event and others can all ask for it; only the first call starts the
  // motion.
  if (std::exchange(_isClosing, true)) return;
  _motion.Stop();
  _animationRoot->SetBlocksTouches(false);
  FindOrigin();  // it may have moved, as in a resized window
  // Within the first hundredth of a second the card's face replaces the text and buttons, and the
  // rest of the flight shows only that face. The scale uses the width's factor for both axes, so
  // the face keeps its proportions.
  _motion = Sequence(this)
                .Insert(0, FadeTo(*_underlay, 0, kFlight))
                .Insert(0, ScaleTo(*_animationRoot, _startScale.x, kFlight).Ease(Ease::InOutQuad))
                .Insert(0, MoveTo(*_animationRoot, _startAnchorPos, kFlight).Ease(Ease::InOutQuad))
                .Insert(0, FadeTo(*_asCard, 1, kFlight / 10))
                .Insert(0, FadeTo(*_bodyContent, 0, kFlight / 10))
                .Insert(0, FadeTo(*_buttonsGroup, 0, kFlight / 10))
                .CallAt(kFlight / 10, &CardDetailsLevel::OnCardShown)
                .OnComplete(&CardDetailsLevel::OnClosed)
                .Unscaled();
}

void CardDetailsLevel::OnCardShown() {
  // Its corners are rounder than those of the sheet behind it.
  _animationRoot->Get<Graphic>()->SetEnabled(false);
  // Switched off only now, when the fades of the content have run their time.
  _scrollRect->GetObject().SetActive(false);
  _closeButton->GetObject().SetActive(false);
}

void CardDetailsLevel::OnClosed() {
  // Sent before Destroy, while the subject can still give the card's id.
  DispatchEvent(CardDetailsClosed{_cardDataSubject->CardTemplateId()});
  GetObject().Destroy();
}

// Blocks both the button and a tap beside the sheet. Close itself doesn't look at this, so code
// can still close the details.
void CardDetailsLevel::ToggleClose(bool closeEnabled) {
  _closeButton->SetInteractable(closeEnabled);
  _closeButton->GetObject().GetOrAdd<GroupFade>().SetAlpha(closeEnabled ? 1 : kBlockedCloseAlpha);
  _underlay->Get<Button>()->SetInteractable(closeEnabled);
}

void CardDetailsLevel::ResetScrollPosition() {
  // Stopped first, or the remaining speed of a swipe would carry the list away from the top again.
  _scrollRect->StopMovement();
  _scrollRect->Content()->SetAnchoredPosition({0, 0});
}

void CardDetailsLevel::OnClickAdd() {
  // Without card data there is nothing to add. The deck isn't changed here: the event asks for it.
  if (!_cardDataSubject->CardDataElement()) return;
  DispatchEvent(AddToDeck{_cardDataSubject->CardTemplateId()});
  DispatchEvent(TutorialCheckpoint{"CardDetailsLevelAdd"});
}

void CardDetailsLevel::OnClickRemove() {
  if (!_cardDataSubject->CardDataElement()) return;
  DispatchEvent(RemoveFromDeck{_cardDataSubject->CardTemplateId()});
}

void CardDetailsLevel::ShowTapEmoteFtue() {
  const auto cardId = uint32_t(_cardDataSubject->CardTemplateId());
  // Explained only once the player's own copy of the card has the emote unlocked.
  if (!GetService<CardDatabaseService>()->GetPlayerCardData(cardId).Unlocks.TapEmote) return;
  Explain(*this, "FtueTapEmotePopup");
}
