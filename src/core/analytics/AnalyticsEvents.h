/*
 * Holds the names of analytics events as compile-time constants, which need no object. Some are
 * whole names, others are pieces to be joined with a number, a tag or another name. They are plain
 * character pointers, so joining two takes a std::string on one side.
 */
#pragma once

/// The names of analytics events. What ends in an underscore is followed by a number or a name.
struct AnalyticsEvents {
  using Name = const char*;

  static constexpr Name BootstrapStart = "bootstrap_start";
  static constexpr Name SessionStartRequest = "session_start_request";
  static constexpr Name SessionStartResponse = "session_start_response";
  static constexpr Name TrailerStart = "trailer_start";
  static constexpr Name TrailerFinish = "trailer_finish";
  static constexpr Name TrailerSkip = "trailer_skip";

  static constexpr Name TutorialBegin = "tutorial_begin";
  // The 1 and 2 in these names are fixed parts, not appended numbers; start and finish of a step
  // share theirs.
  static constexpr Name TutorialStartMatch1 = "tutorial_start_match_1";
  static constexpr Name TutorialFinishMatch1 = "tutorial_finish_match_1";
  static constexpr Name TutorialStartDashboard2 = "tutorial_start_dashboard_2";
  static constexpr Name TutorialFinishDashboard2 = "tutorial_finish_dashboard_2";
  static constexpr Name TutorialComplete = "tutorial_complete";

  // With 5 appended it reads "research_road_level_5".
  static constexpr Name ResearchRoadLevelUp = "research_road_level_";
  // The only value here with a capital letter. Another spelling would be another name.
  static constexpr Name MatchBeginPrefix = "matchBegin_";
  // A whole name among beginnings: no underscore at its end, so nothing follows.
  static constexpr Name CardUnlocked = "card_unlocked";
  static constexpr Name CardsLeveled = "cards_leveled_";
  static constexpr Name CardsOwned = "cards_owned_";
  static constexpr Name SkinsOwned = "skins_owned_";
  static constexpr Name EmotesOwned = "emotes_owned_";
  static constexpr Name ProfilesOwned = "profiles_owned_";
  // The value says "pulls" where the constant says Pull, so search for both spellings.
  static constexpr Name ArcadeMachinePull = "arcade_machine_pulls_";
  static constexpr Name JourneyChallengesCompleted = "journey_challenges_completed_";
  static constexpr Name MissionsCompleted = "missions_completed_";
  static constexpr Name EventMissionsCompleted = "event_missions_completed_";
  static constexpr Name CosmeticsEquipped = "cosmetic_equipped_";
  /// After a dialogue's tag: "rr_watched_cutscene_to_end_1".
  static constexpr Name CutsceneWatchedToEnd = "_watched_cutscene_to_end_";
  // Unlike its counterpart above it has no underscore at either end and is a whole name.
  static constexpr Name CutsceneSkipped = "skipped_cutscene";

  static constexpr Name CosmeticSkinPurchase = "cosmetic_skin_purchase";
  static constexpr Name CosmeticPackPurchase = "cosmetic_pack_purchase";
  static constexpr Name CurrencyExchangePurchase = "currency_exchange_purchase";
  static constexpr Name EmotePurchase = "emote_purchase";
  // Start and end share a stem, here and for the turbo draft, so rename them together.
  static constexpr Name CentralCircuitRunStart = "central_circuit_run_start";
  static constexpr Name CentralCircuitRunEnd = "central_circuit_run_end";
  static constexpr Name TurboDraftStart = "turbo_draft_start";
  static constexpr Name TurboDraftEnd = "turbo_draft_end";
  static constexpr Name CreateNewDeck = "create_new_deck";
  static constexpr Name EditProfile = "edit_profile";

  /// Before an event's name: its first time on this device.
  static constexpr Name FTUEPrefix = "unique_";
};
