/*
 * Plays a match through one phone's screen and checks that screen against the state held by the
 * server. A move is looked up in the server's hand, carried out with the finger as a drag or a
 * tap, and counts as done once the server's turn has changed or the match is over. For a check,
 * each fact is read twice, from the phone's scene and from the server, and each pair that differs
 * as text becomes one line of the result. Waiting for the phone to catch up comes before both,
 * since its scene runs behind the server.
 */
#include "tests/harness/Board.h"

#include <fmt/ranges.h>

#include "cards/CardViewBoard.h"
#include "cards/character/SpineCharacter.h"
#include "engine/device/Alphabet.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/TurnTracker.h"
#include "match/board/cards/CardDragDrop.h"
#include "match/board/cards/CardMatchController.h"
#include "match/hud/player/CoinSlot.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandScheduler.h"
#include "server/Matches.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "server/match/Slots.h"
#include "server/match/rules/Position.h"
#include "tests/harness/Sight.h"

namespace harness {
using namespace server::match;

namespace {
bool IsShown(const Object& object) {
  // An active object with an alpha of 0.5 or less counts as hidden, so the answer changes halfway
  // through a fade.
  return object.IsActiveInHierarchy() && GroupFade::AlphaOf(object) > 0.5f;
}

/// Empty while it isn't shown.
std::string Written(const Object& below, std::string_view name) {
  // A missing node and a hidden one give the same empty text. A node that is shown must have a
  // Text, because what Get returns is used unchecked.
  const Object* node = below.FindByName(name);
  return node && IsShown(*node) ? node->Get<Text>()->GetText() : "";
}

/// A card in a full hand has no room to show it, and writes it only once there is.
std::string NameOn(const CardDataSubject& card) {
  const Object& face = *card.GetObject().FindByName("NormalView");
  // With its face hidden a card is nameless, so it can't match the server's hand. With only the
  // label inactive, the name comes from the card's own record.
  if (!IsShown(face)) return "";
  const Object& name = *face.FindByName("Name");
  return name.IsActive() ? name.Get<Text>()->GetText() : card.GetCardDbRecord().name;
}

/// In its slot, upright and of its size.
bool IsAtRest(const Component& card) {
  const Rect& rect = card.GetRect();
  // The remainder brings full turns back to 0: a rotation of 359.95 leaves -0.05 and is upright,
  // while 180 stays far outside the tolerance.
  return rect.AnchoredPosition().Length() < 1 && std::abs(rect.Scale().x - 1) < 0.01f &&
         std::abs(std::remainder(rect.Rotation().z, 360.0f)) < 0.1f;
}

// The texts for a card in the air or without a drag handler match nothing that CompareHand builds
// from the server's state, so such a card counts as a difference until it has settled.
std::string HandCardShownBy(const CardDataSubject& card) {
  const CardMatchController& controller = *card.MatchController();
  const CardDragDrop* drag = controller.DragDrop();
  if (!drag) return "a card from a room or a draft";
  if (!IsAtRest(controller) || !card.FindAbove<CardSlot>()) return "a card in the air";
  return NameOn(card) + (drag->Draggable() ? ", playable" : "");
}

// Both the screen's and the server's account of a card are put together here, so that they can
// differ only in their values. The lamp brings its own comma: "own spike, health 3, bloom ,
// glitched, ready" has an empty bloom and a lamp of ", ready".
std::string Friend(std::string_view name, bool own, std::string_view health, std::string_view bloom,
                   bool glitched, bool fractured, std::string_view lamp) {
  return fmt::format("{} {}, health {}, bloom {}{}{}{}", own ? "own" : "their", name, health, bloom,
                     glitched ? ", glitched" : "", fractured ? ", fractured" : "", lamp);
}

std::string FriendShownBy(const CardMatchController& card) {
  const CardViewBoard* view = card.BoardView();
  if (!view || !IsAtRest(card)) return "a card in the air";
  const Object& root = view->GetObject();
  const SpineCharacter& character = *view->Find<SpineCharacter>();
  // The owner is read from the stand's tint: more red than blue is the near side, anything else
  // the other.
  const Color stand = root.FindByName("Stand")->Get<Graphic>()->GetColor();
  // The suffix loses its first character, and the rest must equal the canonical name in lower case
  // that CompareRoom expects. A character that is showing therefore needs a suffix that isn't
  // empty.
  return Friend(character.IsShowing() ? character.CardCharSuffix().substr(1) : "nobody",
                stand.r > stand.b, Written(root, "HealthText"), Written(root, "BloomText"),
                view->ShowsGlitch(), view->ShowsCracks(),
                !IsShown(*root.FindByName("DailyLimitRootImage")) ? ""
                : IsShown(*root.FindByName("DailyLimitOnImage"))  ? ", ready"
                                                                  : ", spent");
}
}  // namespace

struct Board::Comparison {
  // Both values become text before they are compared, so a label can be held against a number:
  // "12" equals a true 12, while the empty text of a hidden label doesn't.
  template <class Shown, class True>
  void Expect(std::string_view what, const Shown& shown, const True& truth) {
    const std::string seen = fmt::format("{}", shown), known = fmt::format("{}", truth);
    if (seen != known) lies.push_back(fmt::format("{}: shown {}, true {}", what, seen, known));
  }
  std::vector<std::string> lies;
};

void Board::From(const std::string& position) {
  const std::string error = server::BeginMatchFrom(_phone.OnServer(), position);
  if (!error.empty()) _game.Fail(error);
  AwaitTurn();
}

// Looks the match up anew on each call, after waiting for there to be one, since the player may
// have moved on to another.
Match& Board::OnServer() {
  server::Player& player = _phone.OnServer();
  _game.WaitFor("a match", [&] { return player.GetHall().MatchOf(player); });
  return *player.GetHall().MatchOf(player);
}

const State& Board::TrueState() {
  return OnServer().TrueState();
}

Side Board::NearSide() {
  // Near isn't the same as own: whatever Find gives other than P1 leads to side 0. Where ownership
  // matters, the comparisons ask Find about the side itself.
  return OnServer().Find(_phone.OnServer()) == PlayerId::P1 ? 1 : 0;
}

bool Board::IsUpToDate() {
  const auto& connection = _phone.Service<NetworkedConnection>();
  const server::Player& player = _phone.OnServer();
  // The queue alone proves nothing while the server has sent more than the phone has received, so
  // the last sync id is checked first. Outside a match there is nothing to miss.
  if (player.InMatch() && player.MissedSince(connection.LastSyncId) != 0) return false;
  const auto& queue = _phone.Service<CommandScheduler>();
  return connection.isReady() && queue.CanSchedule() && queue.IsEmpty();
}

bool Board::AwaitTurn() {
  // Each poll sets this again, and the condition can hold only while it isn't null, so the last
  // line asks the match that ended the wait.
  const Match* match = &OnServer();
  const auto isShown = [&] {
    server::Player& player = _phone.OnServer();
    match = player.GetHall().MatchOf(player);  // he may be on his way to another one
    const auto* turn = _phone.GetWorld().Find<TurnTracker>();
    if (!match || !turn || !IsUpToDate()) return false;
    // The server may already wait for the player while the phone still shows the turn before, so
    // the two turn numbers must agree as well.
    const bool waits = match->WaitsFor(player) && turn->TurnIndex == match->TrueState().turn;
    return waits || match->IsOver();
  };
  _game.WaitFor("the player's turn, or the results", isShown, 180);
  return !match->IsOver();
}

void Board::PlayOut() {
  // Without this first stretch, a queue that the latest commands haven't reached yet would pass
  // for one that is finished.
  _game.Play(0.2);
  const auto isEmpty = [&] { return _phone.Service<CommandScheduler>().IsEmpty(); };
  _game.WaitFor("the queue's end", isEmpty, 600);
  _game.Play(2);
}

Object& Board::Node(std::initializer_list<std::string_view> path) {
  auto* cards = _phone.GetWorld().Find<CardManager>();
  Object* node = cards ? &cards->GetObject() : nullptr;
  // Each name is looked for below the node found before it, and after a miss the rest stays null.
  // An empty path gives the CardManager's own object. Fail must not return, since the node is
  // dereferenced after it.
  for (const std::string_view name : path) node = node ? node->FindByName(name) : nullptr;
  if (!node) _game.Fail(fmt::format("the match has no {}", fmt::join(path, " > ")));
  return *node;
}

Vec2 Board::MiddleOf(const Object& object) {
  return Sight(_phone.GetWorld()).BoxOf(object).Center();
}

// Playing.

Move Board::MoveOf(std::string_view name, std::string_view room) {
  if (RoomNamed(room) == kNoRoom) _game.Fail(fmt::format("there is no room {}", room));
  // The hand is the server's, not the screen's. If several cards match the name, the first one is
  // taken.
  for (const Card& card : TrueState().sides[NearSide()].hand) {
    if (Matches(card.printed->record.name, name)) return {card.id, RoomNamed(room)};
  }
  _game.Fail(fmt::format("there is no {} in the hand", name));
}

Move Board::GoodMove() {
  return ChooseMove(TrueState(), Difficulty::Normal, _dice);
}

void Board::Hold(Move move) {
  const auto& cards = *Node({}).Get<CardManager>();
  std::optional<Vec2> place;
  // The card's view may not exist yet, so HasCard has to come before the lookup in each poll. A
  // card still on its way would leave the place before the finger comes down, hence the check for
  // rest. The wait ends only with a place, which is why it can be dereferenced afterwards.
  _game.WaitFor("the card to be draggable", [&] {
    if (!cards.HasCard(move.cardId)) return false;
    const CardMatchController& card = *cards.GetCardMCById(move.cardId);
    if (!card.DragDrop()->Draggable() || !IsAtRest(card)) return false;
    place = Sight(_phone.GetWorld()).Reach(card.GetObject()).pixel;
    return place.has_value();
  });
  _phone.Press(*place);
  // The finger stays down over the room; Play lifts it.
  _phone.MoveTo(MiddleOf(Node({NameOf(move.room), "Scenery"})));
}

void Board::Play(Move move) {
  // Read before the gesture, because the server may have taken the move by the time the wait
  // begins.
  const int turn = TrueState().turn;
  if (move.IsPass()) {
    _phone.Tap("EndTurn");
  } else {
    Hold(move);
    _phone.Release();
  }
  // A move that ends the match may bring no new turn, so the end of the match counts, too.
  _game.WaitFor("the server to take the move",
                [&] { return TrueState().turn != turn || OnServer().IsOver(); });
}

void Board::Play(std::string_view card, std::string_view room) {
  // The wait comes first because MoveOf looks only at the hand as it is at that moment.
  AwaitTurn();
  Play(MoveOf(card, room));
}

// The truth.

void Board::CompareRoom(Comparison& facts, Room room) {
  const std::string name = NameOf(room);
  Object& node = Node({"House", name});
  // The truth has one entry or none. The shown list takes in each card view found in the room, so
  // a second view left there makes the lists differ.
  std::vector<std::string> shown, truth;
  for (const auto* card : node.FindAll<CardMatchController>())
    shown.push_back(FriendShownBy(*card));
  if (const Card& card = TrueState().rooms[room]) {
    // A bloom of 0 is expected as empty text, which is what Written gives for a label that isn't
    // shown.
    truth.push_back(Friend(Alphabet::ToLower(card.printed->record.canonical_name),
                           card.owner == NearSide(), std::to_string(card.health),
                           card.bloom ? std::to_string(card.bloom) : "", card.glitched,
                           card.fractured,
                           !IsLimited(card) ? ""
                           : card.usedToday ? ", spent"
                                            : ", ready"));
  }
  facts.Expect(name, shown, truth);
  // What is compared is whether it can be seen: enabled and more than half opaque exactly when the
  // room holds a card.
  const Graphic& dots = *node.FindByName("ImageOwnerBackground")->Get<Graphic>();
  facts.Expect(name + " in its owner's colour", dots.IsEnabled() && dots.Alpha() > 0.5f,
               !truth.empty());

  // A light belongs to a column, so the rooms of a column share it. Overridden applies only on the
  // light's own floor; Suspended applies to the whole column, and its effect is looked for below
  // the room's parent.
  const Light light = TrueState().lights[ColumnOf(room)];
  facts.Expect(name + " overridden", node.FindByName("FX_Distortion_Result_Box_UI") != nullptr,
               light.kind == Light::Kind::Overridden && light.floor == FloorOf(room));
  facts.Expect(name + " suspended",
               node.Parent()->FindByName("FX_Distortion_FreezeBusiness_UI") != nullptr,
               light.kind == Light::Kind::Suspended);
  // At rest none of these may be visible, whatever the state. Each node must exist, as it is
  // dereferenced unchecked.
  for (const char* mark :
       {"DarkenLayer", "LightenLayer", "Night", "Lit", "Select", "Buffed", "Hit"}) {
    facts.Expect(name + " " + mark, IsShown(*node.FindByName(mark)), false);
  }
}

void Board::CompareHand(Comparison& facts, Side side) {
  const auto& cards = *Node({}).Get<CardManager>();
  const bool isOwn = OnServer().Find(_phone.OnServer()) == PlayerId(side);
  const bool isHisTurn = TrueState().current == side;
  std::vector<std::string> shown, truth;
  // In a hand that isn't the player's own, only the number of cards and their being hidden are
  // compared. A template id of 0 or more gives "open", which never occurs in the truth.
  for (const CardDataSubject* card : cards.GetCardsInPlayerInventory(PlayerId(side))) {
    shown.push_back(isOwn                        ? HandCardShownBy(*card)
                    : card->CardTemplateId() < 0 ? "hidden"
                                                 : "open");
  }
  for (const Card& card : TrueState().sides[side].hand) {
    // A card is playable only in its side's turn, and with at least one room that takes it.
    const bool playable = isHisTurn && !PlayableRooms(TrueState(), card).empty();
    truth.push_back(isOwn ? card.printed->record.name + (playable ? ", playable" : "") : "hidden");
  }
  // The order in the hand doesn't matter. Equal cards remain separate entries, so a missing
  // duplicate is still noticed.
  std::ranges::sort(shown);
  std::ranges::sort(truth);
  facts.Expect(fmt::format("hand {}", side), shown, truth);
}

void Board::CompareNumbers(Comparison& facts, Side side) {
  const Holdings& own = TrueState().sides[side];
  const std::string who = side == NearSide() ? "Player" : "Opponent";
  facts.Expect(who + "'s score", Written(Node({who + "Score"}), "Points"), own.score);
  // Any text in the flag counts as playing; its wording isn't compared.
  facts.Expect(who + " is playing", !Written(Node({who + "Flag"}), "Playing").empty(),
               TrueState().current == side);
  const bool isOwn = OnServer().Find(_phone.OnServer()) == PlayerId(side);
  // A pack that is used up counts as whole: it is shuffled anew when the next card is due.
  facts.Expect(who + "'s pack", Written(Node({who + "Pack"}), "Left"),
               own.deck.empty() ? own.pack.size() : own.deck.size());
  if (!isOwn) {
    facts.Expect(who + "'s cards", Written(Node({who + "Tray"}), "CardCount"), own.hand.size());
    facts.Expect(who + "'s coins", Written(Node({who + "Tray"}), "CoinCount"), own.coins);
    return;
  }
  const auto coins = Node({"Desk", "Coins"}).FindAll<CoinSlot>();
  // Own coins are pictures, not a number: with 3 coins, exactly 3 slots must show their icon.
  const auto hasCoin = [](CoinSlot* slot) {
    return IsShown(*slot->GetObject().FindByName("CoinIcon"));
  };
  facts.Expect("own coins", std::ranges::count_if(coins, hasCoin), own.coins);
}

std::vector<std::string> Board::Lies() {
  // Without this early answer, Node would fail the test at once instead of letting ExpectTruth
  // look again later.
  if (!_phone.GetWorld().Find<CardManager>()) return {"there is no board"};
  Comparison facts;
  size_t cards = 0;
  for (Room room = 0; room < kRooms; ++room) {
    CompareRoom(facts, room);
    cards += bool(TrueState().rooms[room]);
  }
  for (const Side side : kSides) {
    CompareHand(facts, side);
    CompareNumbers(facts, side);
    cards += TrueState().sides[side].hand.size();
  }
  // Inactive views are counted as well, so one that outlives its card is found: 2 cards in rooms
  // and hands of 3 and 4 allow exactly 9 views.
  facts.Expect("views of cards", Node({}).FindAll<CardMatchController>(Search::All).size(), cards);
  facts.Expect("day", Written(Node({"Roof"}), "RoundText"), TrueState().day);
  facts.Expect("dusk", Node({"Dusk"}).Get<Graphic>()->Alpha(), 0);
  return facts.lies;
}

void Board::ExpectTruth() {
  constexpr Seconds kGlance = 0.25, kLongestAnimation = 5;
  // Looks at most 20 times, 5 / 0.25, and one look without differences is enough, so an animation
  // under way isn't taken for a lie.
  for (Seconds waited = 0; waited < kLongestAnimation; waited += kGlance) {
    if (Lies().empty()) return;
    _game.Play(kGlance);
  }
  _game.Fail(fmt::format("the screen lies:\n  {}", fmt::join(Lies(), "\n  ")));
}

}  // namespace harness
