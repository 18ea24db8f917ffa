#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Future.h"
#include "engine/device/Format.h"
#include "engine/scene/Event.h"

/// What the game says, in the player's language. Texts stand in tables, with a file for each
/// language: the asset "Texts/GameText.de" is the table "GameText" in German. What a language lacks
/// is shown in English, and what that lacks shows its key. A language that isn't finished has files
/// like "GameText.fr-draft": no phone takes it, unless "fr-draft" is what its preferences name.
///
///     _title->SetText(Texts::Get("game.loading"));
///     _rules->SetText(Texts::Get("menus.centralCircuit.splash", {wins, losses}));
///
/// A text without a key is a label: its English words are its key in the table "Labels". A `Text`
/// looks them up by itself; what is put together elsewhere is looked up piece by piece.
///
///     _data->Set(TitleDataElement(Texts::Say("Level {0} Rewards", {level})));
namespace Texts {

struct Language {
  std::string code;
  /// As its speakers call it.
  std::string name;
};

/// Finds the languages among the assets, and loads the one that the player chose last time, or else
/// the device's.
Future<void> Open();
void Close();

/// Whether texts are there; ends when they are.
Future<void> Ready();
const std::vector<Language>& Languages();
const Language& Selected();
/// Is remembered. One that the game doesn't speak changes nothing.
Future<void> Select(std::string_view code);
/// After an update of the assets: adds the texts whose keys are new, since the server may name them
/// already. The others stay as they are until the next start, like their pages.
Future<void> AddNewer();
/// After another language was selected and loaded, or texts with new keys have come.
Event<>& Changed();
/// Rises with each change, for code that looks now and then.
uint32_t Revision();

bool Has(std::string_view key, std::string_view table = "GameText");
std::string Get(std::string_view key, const std::vector<FormatValue>& values = {},
                std::string_view table = "GameText");

/// The player's words for a label, from the table "Labels"; null without any.
const std::string* Translation(std::string_view label);
/// The label in the player's words, or as it stands, with the values for its "{0}" and "{1}".
std::string Say(std::string_view label, const std::vector<FormatValue>& values = {});

/// Texts may name it in braces: "{PlayerName}".
void SetVariable(std::string name, std::function<std::string()> value);

}  // namespace Texts
