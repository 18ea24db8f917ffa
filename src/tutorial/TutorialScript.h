#pragma once

#include <string_view>
#include <vector>

#include "protocol/match/SpeechBubbleCommands.h"
#include "protocol/menu/Articles.h"

/// Every line of the two tutorials, in the order in which they are heard. The words are the texts
/// "tutorial.text.NAME". A bubble waits for a tap, and hides itself.
namespace TutorialScript {
using Speech = SpeechBubbleCommand;
using Dialogue = std::vector<DialogLine>;

namespace Match {
extern const Dialogue DialogIntro, DialogSuperpowers;
extern const Speech PlayAsMax, SpeechTavosToWin, SpeechProIntroMax, SpeechProIntroDuvo,
    SpeechIncome, SpeechIncomePre, SpeechDragSpike, SpeechEnergize, SpeechTavoCollection,
    SpeechActivation, SpeechPipsPre, SpeechPips, SpeechLobby, SpeechPlayMiniBoost, SpeechAbility,
    SpeechTavosToSuperpower, SpeechPlayAsPro, SpeechMySuperPower, SpeechSuperBoost, SpeechNoCoins,
    SpeechEndMax, SpeechEndDuvo;
/// For a card that is dropped into the wrong room.
extern const Speech DiscourageBestOdds, DiscourageMiniBoost, DiscourageDC, DiscourageSuperBoost,
    DiscourageOverheater;
}  // namespace Match

namespace Dashboard {
extern const Dialogue DialogExplainRewards, DialogResearchRoad, DialogName;
extern const Speech SpeechLevelUp, SpeechLevelRewards, SpeechAddCardsToDeck, SpeechPlay;
// These are said to a player who has a name, though they don't use it.
Speech SpecialSpeechExplore(std::string_view name);
Speech SpeechHaveFun(std::string_view name);
}  // namespace Dashboard
}  // namespace TutorialScript
