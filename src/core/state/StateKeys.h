#pragma once

#include <array>
#include <string_view>

/// The names under which `AppState` remembers things; beside them, what they mean and what holds
/// when nothing was stored.
namespace StateKeys {
using Key = std::string_view;

constexpr Key ServerKey = "serverLocation";  ///< eServerLocation: the device's default
constexpr Key kClientNameKey = "ClientName";
constexpr Key kLastTutorialRoutine = "LastTutorialRoutine";
/// The dashboard tutorial's routines that have run, with commas between.
constexpr Key kTutorialDashboardRoutines = "TutorialDashboardRoutines";
/// For the whole device. Set at log-out: the landing scene then offers the sign-in choices.
constexpr Key kLoadIntoLoginScreen = "LoadIntoLoginScreen";
/// The id of the match that the two after it are about.
constexpr Key kLoggedMatch = "LoggedMatch";
constexpr Key kLoggedMatchBeginAnalytics = "LoggedMatchBeginAnalytics";
constexpr Key kLoggedMatchFinishAnalytics = "LoggedMatchFinishAnalytics";

// The mode's button has shown its unlock.
constexpr Key kDailyChallengeUnlocked = "DailyChallengeUnlocked";
constexpr Key kTeamBuilderUnlocked = "TeamBuilderUnlocked";
constexpr Key kCentralCircuitUnlocked = "CentralCircuitUnlocked";
constexpr Key kPvpChallengeUnlocked = "PvpChallengeUnlocked";

/// What the road still has to show the player: `RoadRewards` as JSON.
constexpr Key kRoadRewards = "RoadRewards";
/// Decks with changes that the server hasn't got yet, as JSON: for each, its `DeckModel`s from the
/// saved one to the newest.
constexpr Key kUnsavedDecks = "UnsavedDecks";
/// The same for the deck that is selected, as `SelectedDeckInfo`s.
constexpr Key kUnsavedSelection = "UnsavedSelection";

/// The last invitation to a friend match: its Uuid, a blank, and when the player has sent or got
/// it, in Unix seconds.
constexpr Key kInvitation = "Invitation";

constexpr Key kEmotesMuted = "EmotesMuted";
constexpr Key kPlayedFirstMatch = "PlayedFirstMatch";

constexpr Key kMatchOptionsGameMode = "MatchOptionsGameMode";  ///< GameMode: Constructed
constexpr Key kMatchOptionsTimer = "MatchOptionsTimer";
constexpr Key kPracticeOptionsGameMode = "PracticeOptionsGameMode";  ///< GameMode: Constructed
constexpr Key kPracticeOptionsTimer = "PracticeOptionsTimer";
constexpr Key kPracticeOptionsPro = "PracticeOptionsPro";  ///< 3
constexpr Key kPracticeOptionsDifficulty = "PracticeOptionsDifficulty";

constexpr Key kDEBUGReturnToLoginScreen = "DEBUGReturnToLogin";
constexpr Key kDEBUGImpersonateUserId = "DEBUGImpersonateUserId";

constexpr Key ShowRowLabels = "ShowRowLabels";  ///< true
constexpr Key kTutorialsEnabled = "TutorialsEnabled";
/// For the whole device, through `PrefsExtended`.
constexpr Key kHasSeenTrailer = "HasSeenTrailer";

constexpr Key kArcadeMachinePulls = "ArcadeMachinePulls";
constexpr Key kLastArcadeExpirationSeen = "LastArcadeExpirationSeen";
constexpr Key kLastArcadeCountSeen = "LastArcadeCountSeen";

// Counts that number analytics events.
constexpr Key kCardsLeveled = "CardLeveled";
constexpr Key kCutscenesWatchedToCompletion = "CutscenesWatched";  ///< after a dialogue's own tag
constexpr Key kJourneyNodesUnlocked = "JourneyNodesUnlocked";
constexpr Key kMissionsCompleted = "MissionsCompleted";
constexpr Key kEventMissionsCompleted = "EventMissionsCompleted";
constexpr Key kCosmeticsEquipped = "CosmeticsEquipped";

constexpr Key kSkipProDeckDuplicationWarning = "SkipProDeckDuplicationWarning";
constexpr Key KOnlineToggleState = "OnlineToggleOn";  ///< true; false: invisible
constexpr Key kPopUpsActiveTimestamp = "PopUpsActiveTimestamp";
constexpr Key kLastEventMissionExpirationSeen = "LastEventMissionExpirationSeen";
/// In memory only: what runs once the next scene has loaded.
constexpr Key PostSceneLoadRoutine = "PostSceneLoadRoutine";

// First-time hints: true once their hint was shown. "Show the hints again" leaves these alone:
constexpr Key kFtueShopCosmeticInfo = "FtueShopCosmeticInfo";
constexpr Key kFtueCardActivatorInfo = "FtueCardActivatorInfo";
constexpr Key kFtueDivudaExchangeInfo = "FtueDivudaExchangeInfo";
constexpr Key kFtueUnlockByteZone = "FtueUnlockByteZone";
constexpr Key kFtueOpenByteZoneMysteryMachine = "FtueOpenByteZoneMysteryMachine";
constexpr Key kFtueOpenByteZoneVendingMachine = "FtueOpenByteZoneVendingMachine";
constexpr Key kFtueOpenByteZoneVisibleRandomMachine = "FtueOpenByteZoneVisibleRandomMachine";

// ... and resets these:
constexpr Key kFtueShopPopup = "FtueShopPopup";
constexpr Key kFtueResearchRoadPopup = "FtueResearchRoadPopup";
constexpr Key kFtueTapEmotePopup = "FtueTapEmotePopup";
constexpr Key kFtueOpenMissions = "FtueOpenMissions";
constexpr Key kFtueCompleteMission = "FtueCompleteMission";
constexpr Key kFtueOpenByteZone = "FtueOpenByteZone";
constexpr Key kFtueOpenByteZoneClassMachine = "FtueOpenByteZoneClassMachine";
constexpr Key kFtueOpenByteZoneBuyoutMachine = "FtueOpenByteZoneBuyoutMachine";
constexpr Key kFtueRRLeveledUp = "FtueRRLeveledUp";
constexpr Key kFtueSpectateScreen = "FtueSpectateScreen";
constexpr Key kFtueEventsScreen = "FtueEventsScreen";
constexpr Key kFtueEventsScreenUnlocked = "FtueEventsScreenUnlocked";
constexpr Key kFtueFirstCredits = "FtueFirstCredits";
constexpr Key kFtueFirstTavium = "FtueFirstTavium";
constexpr Key kFtueAddOmniBytes = "FtueAddOmniBytes";
constexpr Key kFtuePlayerProfile = "FtuePlayerProfile";
constexpr Key kFtueContacts = "FtueContacts";
constexpr Key kFtueNews = "FtueNews";
constexpr Key kFtueMyStuff = "FtueMyStuff";
constexpr Key kFtueEditDeck = "FtueEditDeck";
constexpr Key kFtuePreviewDeck = "FtuePreviewDeck";
constexpr Key kFtueCollectionCards = "FtueCollectionCards";
constexpr Key kFtueCollectionEmotes = "FtueCollectionEmotes";
constexpr Key kFtueCollectionSkins = "FtueCollectionSkins";
constexpr Key kFtueCollectionPros = "FtueCollectionPros";
constexpr Key kFtueCollectionProLevel = "FtueCollectionProLevel";
constexpr Key kFtueCollectionProUnlockedAltSuperpower = "FtueCollectionProUnlockedAltSuperpower";
constexpr Key kFtueRankUp = "FtueRankUp";
constexpr Key kFtueProDeck = "FtueProDeck";
constexpr Key kFtueResearchedCard = "FtueResearchedCard";
constexpr Key kFtueByteZoneLocked = "FtueByteZoneLocked";

constexpr std::array kHintsShownAgain = {
    kFtueShopPopup,
    kFtueResearchRoadPopup,
    kFtueTapEmotePopup,
    kFtueOpenMissions,
    kFtueCompleteMission,
    kFtueOpenByteZone,
    kFtueOpenByteZoneClassMachine,
    kFtueOpenByteZoneBuyoutMachine,
    kFtueRRLeveledUp,
    kFtueSpectateScreen,
    kFtueEventsScreen,
    kFtueEventsScreenUnlocked,
    kFtueFirstCredits,
    kFtueFirstTavium,
    kFtueAddOmniBytes,
    kFtuePlayerProfile,
    kFtueContacts,
    kFtueNews,
    kFtueMyStuff,
    kFtueEditDeck,
    kFtuePreviewDeck,
    kFtueCollectionCards,
    kFtueCollectionEmotes,
    kFtueCollectionSkins,
    kFtueCollectionPros,
    kFtueCollectionProLevel,
    kFtueCollectionProUnlockedAltSuperpower,
    kFtueRankUp,
    kFtueProDeck,
    kFtueResearchedCard,
    kFtueByteZoneLocked,
};
static_assert(kHintsShownAgain.size() == 31);
}  // namespace StateKeys
