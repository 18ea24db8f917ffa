/*
 * Opens the match screen on a phone and lets a test play the server's part by sending single
 * commands. The constructor brings the screen past its start, with the players known and the board
 * revealed. After that, Tell is the way in: the other helpers build slots, cards and phases as
 * commands and pass them through it. Node and Below are the way back, finding objects and
 * components by name to compare with what was told.
 */
#pragma once

#include <gmock/gmock.h>

#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/scene/World.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/BoardCards.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/MatchPlayers.h"
#include "protocol/match/MatchScene.h"
#include "protocol/match/Turns.h"
#include "protocol/session/ChangeScene.h"
#include "server/Player.h"
#include "tests/harness/Game.h"

/// The match screen without a match: a test tells it what a server would, as `P0`.
class HudTest : public testing::Test {
 protected:
  static constexpr PlayerId kMe = PlayerId::P0, kThem = PlayerId::P1;
  static constexpr int kSpike = 1, kZip = 2, kSuperBoost = 75;

  // The order matters: the scene must be there before commands have a listener, and the local
  // player is set before the pros are shown. Waiting for the start screen to go keeps it from
  // covering what a test looks at.
  HudTest() {
    phone.OnServer().Send(ChangeSceneCommand{.Scene = {.Scene = "GameSceneContainer"},
                                             .Reason = ChangeSceneReason::DefaultToMenu});
    game.WaitFor("the match screen", [this] { return phone.GetWorld().FindByName("PlayerSide"); });
    phone.Arrive();
    const auto& pros = phone.Service<ProfessionalDatabaseService>().Professionals();
    Tell(SetCurrentPlayerIdCommand{.value = kMe});
    Tell(ShowSelectedProfessionalsCommand{.selected_professionals = {pros[0], pros[1]}});
    Tell(RevealBoardCommand{});
    phone.DontSee("MatchStartScreen");
  }

  /// As the queue does, but without waiting for what came before.
  template <class T>
  void Tell(const T& command, int durationMs = 0) {
    // Sent twice, since a listener may take either the bare command or the scheduled one with its
    // duration. DueAt is set to now, so an animation starts at this moment and lasts durationMs.
    phone.Container().DispatchEvent(command);
    ScheduledCommand<T> scheduled(command, durationMs);
    scheduled.DueAt = phone.GetWorld().Time().realNow;
    phone.Container().DispatchEvent(scheduled);
  }
  void TellPhase(const char* phase, PlayerId player = kMe) {
    Tell(SetMatchPhaseCommand{.Phase = phase, .CurrentPlayerId = player});
  }
  CardSlotData MakeSlot(CardSlotData slot) {
    Tell(PopulateOrInstantiateCardSlotCommand{.card_slot_data = slot});
    return slot;
  }
  CardSlotData MakeHandSlot(int id, PlayerId whose = kMe) {
    using enum CardLocationType;
    // The id is used for the slot's place too, so hand slots with rising ids also lie in that
    // order.
    return MakeSlot({id, whose == kMe ? InInventoryPlayer0 : InInventoryPlayer1, {}, id});
  }
  CardSlotData MakeRoom(int id, TrackLevelType level, int chance = 0) {
    return MakeSlot({id, CardLocationType::InTrack, level, 0, chance});
  }
  // The id is this card's own in the match, while printed picks its database record. Many cards
  // can thus share one record, as the default Spike does.
  void MakeCard(int id, const CardSlotData& slot, PlayerId owner = kMe, int printed = kSpike) {
    const CardDbRecord& record = phone.Service<CardDatabaseService>().GetRecord(printed);
    Tell(InstantiateCardCommand{
        .card_data = {.id = id, .card_db_record = record, .card_slot = slot, .owner_id = owner}});
  }

  Object& Node(std::string_view name) { return *phone.GetWorld().FindByName(name); }
  template <class T>
  T& Below(std::string_view name) {
    return *Node(name).Find<T>(Search::All);
  }

  harness::Game game;
  // Begins the game that is declared just above it, so these two must keep their order.
  harness::Phone& phone = game.Begin();
};
