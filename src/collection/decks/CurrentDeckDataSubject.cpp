/*
 * Turns the selected deck into data elements for the widgets bound to it. Publish reads the deck
 * and its pro anew and sets each element again, so a change in either service, the start and a
 * change of language can all call it alike, in no particular order.
 */
#include "collection/decks/CurrentDeckDataSubject.h"

#include "collection/decks/Deck.h"
#include "core/StringExtensions.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(CurrentDeckDataSubject);

void CurrentDeckDataSubject::Created() {
  Follow<DeckDatabaseService, ProfessionalDatabaseService>(*this, &CurrentDeckDataSubject::Publish);
}

void CurrentDeckDataSubject::Publish() {
  const DeckModel deck = GetService<DeckDatabaseService>()->SelectedDeck();
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(deck.ProfessionalId);
  Set(BoolDataElement(deck.IsValid));
  // The portrait's key is built from the pro's name, so an empty name, or one of blanks alone,
  // takes the default key instead.
  Set(AssetKeyDataElement(String_Extensions::Trim(pro.Name).empty()
                              ? DefaultCharacterSpriteKey
                              : AssetLoaderExtensionMethods::GetDeckPortraitAssetKey(pro.Name)));
  Set(ColorDataElement(Deck::ColorBehind(pro)));
  Set(TitleDataElement(GetService<DeckDatabaseService>()->ShownName(deck)));
  // A deck type other than Pro or Default gets an empty sprite, which also clears the icon of the
  // deck before.
  Set(SpriteDataElement(deck.DeckType == DeckType::Pro       ? _spritePreview
                        : deck.DeckType == DeckType::Default ? _spriteEdit
                                                             : Sprite()),
      "CurrentDeckIcon");
}
