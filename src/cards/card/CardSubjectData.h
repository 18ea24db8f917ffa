#pragma once

#include <cstdint>
#include <string>

class Component;
class DataSubject;
struct CardData;
struct ProfessionalDbRecord;

/// Publishes cards and pros on a subject, under the tags that the observers of all card views know.
/// Services are found through the context, mostly the view.
namespace DataSubjectExtensions {
/// All that is known of the card, with how far the player has got with it.
void ParseCardDataToSubject(DataSubject& subject, const CardData& data, const Component& context);
/// Only what is the same for all players.
void ParseBaseCardDataToSubject(DataSubject& subject, const CardData& data,
                                const Component& context);
/// The card as it stands in the catalogue.
void ParseCardDataToSubjectByCardId(DataSubject& subject, int32_t cardTemplateId,
                                    const Component& context);

/// Whether the player has this superpower, and if not, which level of its class brings it.
void AddSuperpowerDataToSubject(DataSubject& subject, int32_t superpowerId,
                                const Component& context);
void ParseProDataToSubject(DataSubject& subject, const ProfessionalDbRecord& record,
                           const Component& context);

/// Costs from 99 on, and below 0, are the game's secret: "?".
std::string CostText(int32_t cost);
}  // namespace DataSubjectExtensions
