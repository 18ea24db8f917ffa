/*
 * Defines the speeches and dialogues of the match and dashboard tutorials as ready-made values.
 * Says builds a bubble with one line, Tells a dialogue with one picture and line; both turn a
 * short name into a localization key through KeyOf. The values are built during static
 * initialization, so static initializers in other source files can't rely on them being ready.
 */
#include "tutorial/TutorialScript.h"

namespace TutorialScript {
namespace {
constexpr const char* kZora = "Zora";
constexpr const char* kMax = "Max";
constexpr const char* kDevi = "Du. Devi";
constexpr const char* kNobody = "";
// Both pictures of her share one path and differ in the part in brackets.
constexpr const char* kEureka = "Journey/Character_Zora[Journey_HostCharacter_Zora_Eureka]";
constexpr const char* kLaugh = "Journey/Character_Zora[Journey_HostCharacter_Zora_Laugh]";

// "SpeechPips" becomes "tutorial.text.SpeechPips". The argument decides which text is looked up,
// not the name of the constant, so a new name in the code needs no new text, but a changed string
// does.
std::string KeyOf(const char* line) {
  return std::string("tutorial.text.") + line;
}

// `voice` goes into the line's audio key; most speeches leave it at the default and are told by
// text alone.
Speech Says(const char* speaker, const char* line, const char* voice = "") {
  return {.CharacterName = speaker,
          .Lines = {{.Text = KeyOf(line), .AudioKey = voice}},
          .Localize = true};
}

// The speaker is fixed to Zora. The outer braces make the list, the inner ones its single line.
Dialogue Tells(const char* picture, const char* line) {
  return {{.ImageKey = picture, .Name = kZora, .Text = KeyOf(line), .Localize = true}};
}
}  // namespace

namespace Match {
// The header's `extern` declarations give these constants external linkage; a const at namespace
// scope would otherwise be private to this source file.
const Dialogue DialogIntro = Tells(kEureka, "DialogIntro");
const Dialogue DialogSuperpowers = Tells("DialogSprites/ProSuperpowers", "DialogSuperpowers");

const Speech PlayAsMax = Says(kZora, "PlayAsMax");
const Speech SpeechTavosToWin = Says(kZora, "SpeechTavosToWin");
// The third argument is the path of a sound event, with the character's own folder in it.
const Speech SpeechProIntroMax =
    Says(kMax, "SpeechProIntroMax", "event:/VO/Max/Match/Max VO Victory");
const Speech SpeechProIntroDuvo =
    Says(kDevi, "SpeechProIntroDuvo", "event:/VO/Du. Devi/Match/Dr Duvo VO Yar Har Har");
const Speech SpeechIncome = Says(kZora, "SpeechIncome");
const Speech SpeechIncomePre = Says(kZora, "SpeechIncomePre");
const Speech SpeechDragSpike = Says(kMax, "SpeechDragSpike");
const Speech SpeechEnergize = Says(kZora, "SpeechEnergize");
const Speech SpeechTavoCollection = Says(kZora, "SpeechTavoCollection");
const Speech SpeechActivation = Says(kZora, "SpeechActivation");
const Speech SpeechPipsPre = Says(kZora, "SpeechPipsPre");
const Speech SpeechPips = Says(kZora, "SpeechPips");
const Speech SpeechLobby = Says(kZora, "SpeechLobby");
const Speech SpeechPlayMiniBoost = Says(kMax, "SpeechPlayMiniBoost");
const Speech SpeechAbility = Says(kZora, "SpeechAbility");
const Speech SpeechTavosToSuperpower = Says(kZora, "SpeechTavosToSuperpower");
const Speech SpeechPlayAsPro = Says(kZora, "SpeechPlayAsPro");
const Speech SpeechMySuperPower = Says(kMax, "SpeechMySuperPower");
const Speech SpeechSuperBoost =
    Says(kMax, "SpeechSuperBoost", "event:/VO/Max/Match/Max VO To The Max");
const Speech SpeechNoCoins = Says(kZora, "SpeechNoCoins");
const Speech SpeechEndMax = Says(kMax, "SpeechEndMax", "event:/VO/Max/Match/Max VO Chuckle");
const Speech SpeechEndDuvo =
    Says(kDevi, "SpeechEndDuvo", "event:/VO/Du. Devi/Match/Dr Duvo VO Argh");
// The one line here that is given to kNobody instead of a character.
const Speech DiscourageBestOdds = Says(kNobody, "DiscourageBestOdds");
const Speech DiscourageMiniBoost = Says(kZora, "DiscourageMiniBoost");
const Speech DiscourageDC = Says(kZora, "DiscourageDC");
const Speech DiscourageSuperBoost = Says(kZora, "DiscourageSuperBoost");
const Speech DiscourageOverheater = Says(kZora, "DiscourageOverheater");
}  // namespace Match

namespace Dashboard {
const Dialogue DialogExplainRewards = Tells(kEureka, "DialogExplainRewards");
const Dialogue DialogResearchRoad = Tells(kEureka, "DialogResearchRoad");
const Dialogue DialogName = Tells(kLaugh, "DialogName");

const Speech SpeechLevelUp = Says(kZora, "SpeechLevelUp");
const Speech SpeechLevelRewards = Says(kZora, "SpeechLevelRewards");
const Speech SpeechAddCardsToDeck = Says(kZora, "SpeechAddCardsToDeck");
const Speech SpeechPlay = Says(kZora, "SpeechPlay");

// Builds a fresh speech for each call, so the caller owns the result and may move it on;
// JourneyRoutine hands it straight to Introduce.
Speech SpecialSpeechExplore(std::string_view) {
  return Says(kZora, "SpecialSpeechExplore");
}

// Takes the name like its neighbour, so ByteZoneRoutine can call both in the same way.
Speech SpeechHaveFun(std::string_view) {
  return Says(kZora, "SpeechHaveFun");
}
}  // namespace Dashboard
}  // namespace TutorialScript
