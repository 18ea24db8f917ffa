/*
 * Publishes cards, superpowers and pros as tagged elements on a subject, from which the observers
 * of a view read them. A card given by its id is wrapped in a CardData and takes the same path as
 * any other: first the base part, then the player's own progress, prices and missions. Superpower
 * and pro data are added by separate calls. Nothing is kept here, so a later change in a service
 * shows only after parsing again.
 */
#include "cards/card/CardSubjectData.h"

#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "data/currency/CurrencyService.h"
#include "data/missions/MissionsService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "net/playback/Player.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/LocalizationUtilities.h"
#include "ui/text/TextAutoStyler.h"

namespace {
PurchaseParams PriceOf(const CardDbRecord& record, const CardDatabaseService& cards) {
  const auto id = uint32_t(record.card_template_id);
  // Discovery is asked first: a card that isn't discovered is NotPurchasable even if it counts as
  // purchased.
  return {.PurchaseId = record.card_template_id,
          .State = !cards.IsCardDiscovered(id) ? PurchaseState::NotPurchasable
                   : cards.IsCardPurchased(id) ? PurchaseState::Owned
                                               : PurchaseState::Purchasable,
          .CurrencyType = Currency::Token,
          .FullPrice = AsPrice(record.ActivationCost)};
}
}  // namespace

std::string DataSubjectExtensions::CostText(int32_t cost) {
  // The cast covers both ends with one comparison: -1 becomes 4294967295 and gives a question mark
  // like 99 does, while 98 is still written out.
  return uint32_t(cost) < 99 ? std::to_string(cost) : "?";
}

void DataSubjectExtensions::ParseBaseCardDataToSubject(DataSubject& subject, const CardData& data,
                                                       const Component& context) {
  CardData card = data;  // the getters fill it
  const CardDbRecord& record = data.card_db_record;
  // A card whose face is hidden has neither a picture nor texts to look up.
  const bool isKnown = !record.canonical_name.empty();
  const std::string picture = isKnown ? record.GetSpriteAssetPath() : "";
  const int32_t cost = card.GetCurrentCoinCost();

  subject.Set(IntDataElement(record.card_template_id), "CardTemplateID");
  subject.Set(CardDataElement(data));
  subject.Set(AssetKeyDataElement(picture));
  // The flag tells whether the card carries a temporary record, recognized by a template id other
  // than 0.
  subject.Set(MainImageDataElement(picture, data.temp_card_db_record.card_template_id != 0));
  using namespace LocalizationUtilities;
  subject.Set(StringDataElement(KeyOrOwnText(context, GetCardNameLocKey(record), record.name)),
              "Name");
  subject.Set(StringDataElement(
                  KeyOrOwnText(context, GetCardDescriptionLocKey(record), record.description)),
              "Description");
  subject.Set(StringDataElement(TextAutoStyler::Format(record.GetCanonicalClassName()).description),
              "Class");
  subject.Set(ClassDataElement(record.card_class));
  // Health and Cost come from the getters of this card, BaseHealth and BaseCost straight from its
  // record, so that a view can tell a changed value from the printed one.
  subject.Set(IntDataElement(card.GetCurrentHealth()), "Health");
  subject.Set(IntDataElement(record.health), "BaseHealth");
  subject.Set(ColorDataElement(ColorPalette::GetColorFromCardClass(record.card_class)),
              "ClassColor");
  subject.Set(IntDataElement(data.id), "InstanceID");
  subject.Set(CardSlotDataElement(data.card_slot));
  // Number and text share a tag, as observers are typed by the element they read. For a cost of 99
  // the number is 99, but the text is a question mark.
  subject.Set(IntDataElement(cost), "Cost");
  subject.Set(StringDataElement(CostText(cost)), "Cost");
  subject.Set(IntDataElement(record.cost), "BaseCost");
  subject.Set(StringDataElement(CostText(record.cost)), "BaseCost");
}

void DataSubjectExtensions::ParseCardDataToSubject(DataSubject& subject, const CardData& data,
                                                   const Component& context) {
  ParseBaseCardDataToSubject(subject, data, context);
  const CardDbRecord& record = data.card_db_record;
  const auto id = record.card_template_id;
  const auto& cards = *context.GetService<CardDatabaseService>();
  const auto& players = *context.GetService<Player>();
  // One snapshot serves the elements below, so level, activation, research and emote belong to the
  // same state of the card.
  const PlayerCardData copy = cards.GetPlayerCardData(uint32_t(id));

  subject.Set(ColorDataElement(players.GetColor(data.owner_id, true)), "Primary");
  subject.Set(ColorDataElement(players.GetColor(data.owner_id, false)), "Secondary");
  // Not yet a level: CardDetailActivationRequirement works that out from the milestones.
  subject.Set(IntDataElement(cards.GetResearchRequirement(id)), "ResearchRequirement");
  subject.Set(
      BoolDataElement(
          context.GetService<MilestoneService>()->ReachedPackResearchRequirementForCard(id)),
      "ReachedPackRequirement");
  // The balance goes in as it is now; when the player gains or spends bytes, this element has to
  // be set again.
  subject.Set(
      PlayerCardDataElement(copy, context.GetService<CurrencyService>()->WildByteBalance(), false));
  subject.Set(BoolDataElement(copy.Activated), "Activated");
  subject.Set(BoolDataElement(copy.Researched), "Researched");
  subject.Set(BoolDataElement(copy.Unlocks.TapEmote), "TapEmote");
  subject.Set(FlavorTextDataElement(FlavorTextDataElement::Type::Card,
                                    {record.FlavorText1, record.FlavorText2}));
  subject.Set(StringDataElement(record.Tagline), "Tagline");
  subject.Set(MissionsDataElement(context.GetService<MissionsService>()->GetCardMissions(id)));
  subject.Set(ProductPriceDataElement(PriceOf(record, cards)));
}

void DataSubjectExtensions::ParseCardDataToSubjectByCardId(DataSubject& subject,
                                                           int32_t cardTemplateId,
                                                           const Component& context) {
  // Apart from the record everything keeps its default, so owner, slot and instance id on the
  // subject don't stand for a card in a match.
  CardData card;
  card.card_db_record = context.GetService<CardDatabaseService>()->GetRecord(cardTemplateId);
  ParseCardDataToSubject(subject, card, context);
}

void DataSubjectExtensions::AddSuperpowerDataToSubject(DataSubject& subject, int32_t superpowerId,
                                                       const Component& context) {
  const auto& cards = *context.GetService<CardDatabaseService>();
  // Activation of the superpower's own card decides, not the class level.
  const bool unlocked = cards.GetPlayerCardData(uint32_t(superpowerId)).Activated;
  subject.Set(BoolDataElement(unlocked), "Unlocked");
  // Every call sets this back to false, so a caller that wants the button must set it afterwards.
  subject.Set(BoolDataElement(false), "ShowEquipButton");
  // Locked texts from an earlier call are not cleared, so a view has to go by Unlocked before it
  // shows them.
  if (unlocked) return;

  const auto& pros = *context.GetService<ProfessionalDatabaseService>();
  // Three outcomes for a locked superpower at class level 6: unlock level 0 says that it comes
  // with the pro, 4 that it is ready to claim, and 8 names LVL8 of the class.
  const uint32_t level = pros.GetSuperPowerUnlockLevel(superpowerId);
  const ProfessionalDbRecord& pro = pros.GetOwningPro(superpowerId);
  if (level <= cards.GetCardClassLevel(pro.CardClass)) {
    // No level is missing: it comes with the pro, or waits among the rewards of his levels.
    const StringDataElement how(level == 0 ? Texts::Say("Unlocks with {0}", {pro.DisplayName})
                                           : Texts::Say("Ready to claim"));
    subject.Set(how, "LockedText");
    return subject.Set(how, "LockedTextDark");
  }
  const std::string cardClass = pro.GetCanonicalClassName();
  subject.Set(
      StringDataElement(Texts::Say("Unlocks at <sprite name={0}Icon>LVL{1}", {cardClass, level})),
      "LockedText");
  // The same words for the second tag, with the icon in dark grey. The texts above have no icon,
  // so there one element serves both tags.
  subject.Set(
      StringDataElement(Texts::Say(R"(Unlocks at <sprite name="{0}Icon" color="#333333">LVL{1})",
                                   {cardClass, level})),
      "LockedTextDark");
}

void DataSubjectExtensions::ParseProDataToSubject(DataSubject& subject,
                                                  const ProfessionalDbRecord& record,
                                                  const Component& context) {
  const std::string cardClass = record.GetCanonicalClassName();
  const auto& cards = *context.GetService<CardDatabaseService>();
  subject.Set(IntDataElement(record.id), "ID");
  // Name is part of the asset key, while DisplayName is what players read; the two can't be
  // swapped.
  subject.Set(AssetKeyDataElement("Professionals/heroImage" + record.Name), "ProImage");
  subject.Set(StringDataElement(record.DisplayName), "Name");
  subject.Set(StringDataElement(record.description), "Description");
  // The bare class name, whereas a card's Class holds the description that TextAutoStyler makes of
  // it.
  subject.Set(StringDataElement(cardClass), "Class");
  subject.Set(IntDataElement(int32_t(record.CardClass)), "ClassId");
  subject.Set(AssetKeyDataElement("ClassIcons[" + cardClass + "]"), "ClassIcon");
  subject.Set(AssetKeyDataElement("ClassIconsAltColor[" + cardClass + "]"), "ClassIconAltColor");
  subject.Set(AssetKeyDataElement("ClassIconTile/" + cardClass), "ClassIconTileKey");
  subject.Set(FlavorTextDataElement(FlavorTextDataElement::Type::Pro,
                                    {record.FlavorText1, record.FlavorText2}));
  subject.Set(ColorDataElement(record.GetColor(true, true)), "ColorA");
  subject.Set(ColorDataElement(record.GetColor(true, false)), "ColorB");
  // Belongs to the class, not to this pro: all pros of one class show the same level.
  subject.Set(IntDataElement(cards.GetCardClassLevel(record.CardClass)), "ClassLevel");
}
