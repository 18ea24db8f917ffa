#pragma once

#include <cstdint>
#include <functional>
#include <string>

class Component;
struct CardDbRecord;
struct FtueRecord;
struct Mission;

/// The keys under which the texts of cards, missions and hints are found, for `Texts::Get`.
namespace LocalizationUtilities {
/// Calls back with the text: at once, or as soon as the player's language is loaded.
void Localize(const std::string& key, std::function<void(const std::string&)> onLocalize);

/// "card.name.CardClassDuvo.Spike"
std::string GetCardNameLocKey(const CardDbRecord& cardRecord);
std::string GetCardDescriptionLocKey(const CardDbRecord& cardRecord);
std::string GetMissionDescriptionLocKey(const Mission& mission);
std::string GetJourneyNodeDescriptionLocKey(int32_t nodeId);
/// Slides count from 0; below 0 it is the title's.
std::string GetFtueTextLocKey(const FtueRecord& record, int slideIndex);

/// What a view gets for a text that the server sends and the tables may translate: the key, where
/// they have the same words. The server's words themselves where they are newer than the tables,
/// and while its lever for translations is off.
std::string KeyOrOwnText(const Component& context, const std::string& key, const std::string& text);
}  // namespace LocalizationUtilities
