// Looking for faults that no story leads to, by touching at random.

#include "cards/card/CardTouchController.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/emotes/EmoteService.h"
#include "data/missions/EventMissionService.h"
#include "data/missions/MissionsService.h"
#include "data/modes/ArcadeService.h"
#include "data/modes/DailyChallengeService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/social/PlayerContactsService.h"
#include "engine/Random.h"
#include "engine/debug/DebugPanel.h"
#include "engine/device/Device.h"
#include "engine/reflect/EnumName.h"
#include "engine/ui/controls/Control.h"
#include "match/board/CardManager.h"
#include "match/hud/HudTooltip.h"
#include "server/Balances.h"
#include "server/GameServer.h"
#include "server/People.h"
#include "server/services/Cards.h"
#include "server/services/Missions.h"
#include "server/services/Modes.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Pupil.h"
#include "tests/harness/Sight.h"
#include "tests/harness/Trouble.h"
#include "tests/harness/verbs/Truth.h"
#include "tutorial/routines/PayloadBase.h"

namespace harness {
namespace {
/// Touches whatever there is, in no sensible order and mostly without waiting for it.
class Monkey {
 public:
  Monkey(Game& game, int seed) : _game(game), _phone(game.InHand()), _chance(uint64_t(seed)) {
    // The client logs these as errors, though a plain tap leads to them.
    game.AllowError("the account has one of this provider");  // linking a second time
    game.AllowError("Tried to insert card into deck");  // an empty place, while filters hide cards
    game.AllowError("LinkWithCredentialAsync failed");  // linking, cancelled
    game.AllowError("this needs a recent sign-in");     // deleting a linked account
  }

  void Touch() {
    TouchWithOtherHand();
    const int kind = _chance.Int(0, 20);
    if (kind >= 15 && IsInLesson()) {
      // By chance he would never make the drag that a lesson waits for.
      Pupil(_game, _phone).Follow();
    } else if (kind == 0) {
      _phone.Do(KeyPress{.key = KeyPress::Key::Escape});
    } else if (kind == 1) {
      _phone.Type("<b>é%{0}");
    } else if (kind < 6) {
      _phone.Press(kind < 4 ? AnyPixel() : AnyControl());
      _phone.MoveTo(AnyPixel(), _chance.Float(0.05f, 0.4f));
      _phone.Release();
    } else {
      const Vec2 pixel = kind < 8 ? AnyPixel() : AnyControl();
      Tap(pixel, kind == 8 ? 0.8 : 0);
      if (kind == 9) Tap(pixel);
    }
    _game.Play(_chance.Int(0, 4) == 0 ? 1 : _chance.Float(0, 0.2f));
  }

  /// Taps one thing and waits. Fails if it was a button and nothing has come of it.
  void TryOne() {
    if (IsInLesson()) return Pupil(_game, _phone).Follow();
    if (_chance.Int(0, 25) == 0) GoHome();
    // What moves by itself would pass for an answer.
    bool isQuiet = false;
    for (int tries = 0; tries < 4 && !isQuiet; ++tries) isQuiet = !ChangesFrom(View());
    const Sight sight(_phone.GetWorld());
    const auto controls = sight.Controls();
    if (controls.empty()) return Tap(AnyPixel());
    const auto& [object, pixel] = controls[size_t(_chance.Int(0, int(controls.size())))];
    const bool mustAnswer = isQuiet && LeadsSomewhere(*object, sight);
    const std::string name =
        fmt::format("{} \"{}\"", PathOf(*object), fmt::join(sight.Texts(object), " "));
    const auto before = View();
    _game.Server().received.clear();
    Tap(pixel);
    const bool answers = ChangesFrom(before) || HasAskedServer();
    if (mustAnswer && !answers) _game.Fail("nothing comes of a tap on " + name);
  }

  /// Now and then the server goes wrong in some way, for the next few touches.
  void Trouble() {
    if (_chance.Int(0, 12) != 0) return;
    Calm();
    server::GameServer& server = _game.Server();
    const int kind = _chance.Int(0, 12);
    if (kind == 0) server.CutSockets();
    if (kind == 1) server.losesAnswers = true;
    if (kind == 6) _phone.GetDevice().assumedReachability = Reachability::None;
    if (kind == 7 || kind == 8) _phone.StayAway(_chance.Float(2, 60));
    if (kind == 9) _phone.identityLine = {.delay = _chance.Float(0.2f, 20)};
    if (kind == 10) _phone.identityLine = {.isSilent = true};
    if (kind == 11) _phone.identityLine = {.isBroken = true};
    // Of all that this player has ever asked for, a third.
    for (const auto& message : server.received) _requests.insert(message.name);
    for (const std::string& name : _requests) {
      if (!name.ends_with("Request") || name == "SessionStartRequest" || _chance.Int(0, 3) != 0)
        continue;
      using enum server::GameServer::Reply;
      if (kind == 2) server.replies[name] = Failure;
      if (kind == 3) server.replies[name] = Error;
      if (kind == 4) server.replies[name] = None;
      if (kind == 5) server.delays[name] = TimeSpan::FromSeconds(_chance.Float(0.2f, 12));
    }
  }

  void Calm() {
    server::GameServer& server = _game.Server();
    _phone.GetDevice().assumedReachability = Reachability::LocalNetwork;
    _phone.identityLine = {};
    // A line that has lost something is never whole again, nor one that led to no match. Balances
    // and cards that couldn't be read are asked for again only after a while, or by the next
    // session.
    if (std::exchange(server.losesAnswers, false) ||
        server.replies.contains("MatchRejoinRequest") ||
        server.replies.contains("PlayerBalanceRequest") ||
        server.replies.contains("GetClientCardsRequest")) {
      server.CutSockets();
    }
    server.replies.clear();
    server.delays.clear();
  }

  /// What the client holds that isn't as the server has it. Empty: nothing.
  std::string Difference() {
    const server::Player& player = _phone.OnServer();
    using enum Currency;
    for (const Currency currency : {Tavo, Premium, Token, WildByte}) {
      const int32_t shown = _phone.Service<CurrencyService>().GetCurrencyBalance(currency);
      const int32_t real = server::Balance(player, currency);
      if (shown != real) return fmt::format("{} {}, not {}", shown, EnumName(currency), real);
    }
    if (ToJson(_phone.Service<CardDatabaseService>().PlayerCards()) !=
        ToJson(server::CardsOf(player).PlayerCards)) {
      return "other cards";
    }
    const auto decks = player.Get<GetPlayerDecksResponse>();
    for (const DeckModel& deck : *decks.Decks) {
      const DeckModel held = _phone.Service<DeckDatabaseService>().GetDeck(deck.DeckType, deck.Id);
      if (held.CardIds != deck.CardIds || held.Name != deck.Name) return "another " + deck.Name;
    }
    const std::string things = DifferentThings(player);
    return things.empty() ? DifferentProgress(player) : things;
  }

  /// As a lost player would: by what looks like a way out, or else by anything.
  void GoHome() {
    LiftOtherHand();
    constexpr int kMostTries = 300;
    for (int tries = 0; tries < kMostTries; ++tries) {
      Pupil(_game, _phone).FollowUntil("the lesson's end", [this] { return !IsInLesson(); });
      _game.Play(0.7);
      const Sight sight(_phone.GetWorld());
      if (const auto home = sight.Reach("HomeTab").pixel) return Tap(*home);
      std::vector<Vec2> exits;
      for (const char* name :
           {"*Close*", "Back*", "OK", "*Cancel", "*Continue", "Skip", "Retry", "Yes", "Pause*",
            "Resign", "Leave*", "Exit*", "Main Menu", "PlayAsGuest"}) {
        if (const auto pixel = sight.Reach(name).pixel) exits.push_back(*pixel);
      }
      const bool takesExit = !exits.empty() && _chance.Int(0, 4) > 0;
      Tap(takesExit ? exits[size_t(_chance.Int(0, int(exits.size())))] : AnyControl());
    }
    _game.Fail("the monkey finds no way back to the dashboard");
  }

 private:
  /// It comes down, moves and goes up while the first one does something else.
  void TouchWithOtherHand() {
    const auto touch = [this](::Touch::Phase phase) {
      _phone.Do(::Touch{.finger = 7, .phase = phase, .position = _otherHand});
    };
    const int kind = _chance.Int(0, 6);
    if (!_isOtherHandDown && kind == 0) {
      _otherHand = _chance.Int(0, 2) == 0 ? AnyControl() : AnyPixel();
      _isOtherHandDown = true;
      touch(::Touch::Phase::Began);
    } else if (_isOtherHandDown && kind < 4) {
      _otherHand = AnyPixel();
      touch(::Touch::Phase::Moved);
    } else if (kind == 4) {
      LiftOtherHand();
    }
  }
  void LiftOtherHand() {
    if (!std::exchange(_isOtherHandDown, false)) return;
    _phone.Do(::Touch{.finger = 7, .phase = ::Touch::Phase::Ended, .position = _otherHand});
  }

  /// The same for skins, emotes and people.
  std::string DifferentThings(const server::Player& player) {
    const auto skinsOf = [](const CardCosmeticDatabase& all) {
      std::set<int32_t> ids;
      for (const auto& skin : all.GetOwnedCosmetics()) ids.insert(skin.Record.CosmeticId);
      for (const int32_t worn : all.GlobalCardCosmetics) ids.insert(-worn);
      return ids;
    };
    if (skinsOf(_phone.Service<CosmeticDatabaseService>().Cosmetics()) !=
        skinsOf(*player.Get<GetAllCardCosmeticsResponse>().Cosmetics)) {
      return "other skins";
    }

    const auto emotesOf = [](const auto& emotes, const auto& slots) {
      std::set<std::pair<uint32_t, uint32_t>> ids;
      for (const auto& [id, emote] : emotes) {
        if (emote.Owned) ids.insert({0, id});
      }
      for (const auto& [id, slot] : slots) {
        if (slot.EmoteId != 0) ids.insert({id, slot.EmoteId});
      }
      return ids;
    };
    const auto emotes = player.Get<GetEmotesResponse>();
    const auto& held = _phone.Service<EmoteService>();
    if (emotesOf(held.Emotes(), held.EmoteSlots()) != emotesOf(emotes.Emotes, emotes.EmoteSlots)) {
      return "other emotes";
    }

    const auto& people = _phone.Service<PlayerContactsService>();
    if (!people.IsLoaded()) return {};
    const auto circle = player.Get<server::Circle>();
    for (const auto& [id, other] : server::Others(player)) {
      if (people.IsFriend(id) != server::Has(circle.Friends, id) ||
          people.IsIncoming(id) != server::Has(circle.PendingReceived, id) ||
          people.IsOutgoing(id) != server::Has(circle.PendingSent, id)) {
        return "another relation to " + other.NameAndHash.Name;
      }
    }
    return {};
  }

  /// The same for his progress, and for the prizes that are left.
  std::string DifferentProgress(const server::Player& player) {
    const auto differ = [](const auto& held, const auto& real) {
      return ToJson(held) != ToJson(real);
    };
    auto arcade = player.Get<GetArcadeMachinesResponse>();
    static_cast<ArcadeMachines&>(arcade) = _phone.Service<ArcadeService>().Machines();
    if (differ(arcade, player.Get<GetArcadeMachinesResponse>())) return "other machines";
    if (differ(_phone.Service<MissionsService>().Missions(), server::MissionsOf(player).Missions))
      return "other missions";
    if (differ(_phone.Service<EventMissionService>().EventMissions(),
               player.Get<GetActiveEventMissionsResponse>().EventMissions)) {
      return "other event missions";
    }
    if (differ(_phone.Service<PvpChallengeService>().ActivePvpChallenges(),
               player.Get<GetActivePvpChallengesResponse>().Challenges)) {
      return "other challenges";
    }
    if (differ(_phone.Service<DailyChallengeService>().Data(), server::DailyChallengesOf(player)))
      return "another daily challenge";
    return {};
  }

  /// The texts, and what can be touched.
  std::multiset<std::string> View() {
    const Sight sight(_phone.GetWorld());
    const std::vector<std::string> texts = sight.Texts();
    std::multiset<std::string> view(texts.begin(), texts.end());
    for (const auto& [object, pixel] : sight.Controls()) {
      view.insert(fmt::format("{} {:.0f} {:.0f}", PathOf(*object), pixel.x / 12, pixel.y / 12));
    }
    return view;
  }
  /// Within as much time as any answer takes.
  bool ChangesFrom(const std::multiset<std::string>& view) {
    for (int i = 0; i < 8; ++i) {
      _game.Play(0.25);
      if (View() != view) return true;
    }
    return false;
  }
  bool HasAskedServer() {
    return std::ranges::any_of(_game.Server().received, [](const auto& message) {
      return message.name != "HeartbeatRequest" && message.name.find("Metric") == std::string::npos;
    });
  }
  /// Others only look different afterwards, as a switch does, or say once more what they say. A
  /// button that fills the screen skips what is being shown there.
  bool LeadsSomewhere(const Object& object, const Sight& sight) {
    constexpr std::string_view kChoices[] = {
        "Modes", "DifficultyToggle", "Opponents", "Tabs", "Choices", "Slots", "Emotes"};
    for (const Object* each = &object; each; each = each->Parent()) {
      if (std::ranges::count(kChoices, each->Name()) > 0) return false;
    }
    if (object.Name() == "ButtonJoinCommunity") return false;  // to the browser
    if (object.Find<HudTooltip>(Search::All)) return false;
    const auto* card = object.Get<CardTouchController>();
    if (card) return card->OnShortPress && !_phone.GetWorld().Find<CardManager>();
    const auto* button = object.Get<Button>();
    return button && button->IsActiveAndEnabled() &&
           sight.BoxOf(object).width < _game.options.size.x - 1;
  }

  bool IsInLesson() { return _phone.GetWorld().Find<PayloadBase>() != nullptr; }
  void Tap(Vec2 pixel, Seconds length = 0) {
    _phone.Press(pixel);
    _game.Play(length);
    _phone.Release();
    // The sheet for a bug report would take all further touches, and the monkey can't see it.
    DebugPanel::Of(_phone.GetWorld()).Close();
  }
  Vec2 AnyPixel() {
    return {_chance.Float(0, _game.options.size.x - 1), _chance.Float(0, _game.options.size.y - 1)};
  }
  Vec2 AnyControl() {
    const auto controls = Sight(_phone.GetWorld()).Controls();
    if (controls.empty()) return AnyPixel();
    const auto& [object, pixel] = controls[size_t(_chance.Int(0, int(controls.size())))];
    LogInfo("the monkey touches {}", PathOf(*object));
    return pixel;
  }

  Game& _game;
  Phone& _phone;
  Random _chance;
  Vec2 _otherHand;
  bool _isOtherHandDown = false;
  std::set<std::string> _requests;
};

const Verb wander("wander", "TAPS [seed NUMBER]",
                  "taps one thing after another, and fails where nothing comes of it",
                  [](Flow& flow, Step& step) {
                    const int taps = step.Integer();
                    Monkey monkey(flow.GetGame(), step.Accept("seed") ? step.Integer() : 1);
                    for (int i = 0; i < taps; ++i) monkey.TryOne();
                  });

const Verb monkey("monkey", "TOUCHES [seed NUMBER] [troubled]",
                  "at random, maybe with a server that goes wrong; then he must get home and have "
                  "what the server has",
                  [](Flow& flow, Step& step) {
                    Game& game = flow.GetGame();
                    const int touches = step.Integer();
                    Monkey monkey(game, step.Accept("seed") ? step.Integer() : 1);
                    const bool isTroubled = step.Accept("troubled");
                    if (isTroubled) AllowErrorsOfTrouble(game);
                    for (int i = 0; i < touches; ++i) {
                      if (isTroubled) monkey.Trouble();
                      monkey.Touch();
                      const std::string old = i % 20 == 19 ? OldView(flow.GetPhone()) : "";
                      if (!old.empty()) game.Fail(old);
                    }
                    monkey.Calm();
                    monkey.GoHome();
                    if (!game.PlayUntil([&] { return monkey.Difference().empty(); }, 90)) {
                      game.Fail("the client has " + monkey.Difference());
                    }
                  });
}  // namespace
}  // namespace harness
