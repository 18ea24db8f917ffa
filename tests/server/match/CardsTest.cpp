/*
 * Plays written positions through the match rules and compares the facts at the end with the
 * expected ones. PlayOut is the common path: it reads the text, makes the scripted moves and lists
 * the facts. Cards are tested by difference, with the same text played once by the real book and
 * once by a book in which the card does nothing, so that only the card's own effect remains. The
 * general rules are tested by looking for certain facts in the whole list. Two further tests ask
 * where Powers may be played and whether a wrong position is reported by its own words.
 */
#include <fmt/ranges.h>

#include <set>

#include "tests/server/match/RealCards.h"

namespace server::match {
namespace {

/// On the first map. Tonight all Lobbies light, and nothing else.
constexpr std::string_view kUsually =
    "coins 8; their coins 8; score 5; their score 5; deck Fil, Zip, Star, Zapper;"
    "their deck Skint, Skint; rolls 40 40 40 40;";

/// The facts after all moves of the position.
std::vector<std::string> PlayOut(const RuleBook& book, const std::string& text) {
  // A text that can't be read comes back as a list with the error as its only entry, and so does
  // an illegal move. Callers tell a failure from a played position by that length of one.
  std::string error;
  std::optional<Position> position = ReadPosition(book, text, error);
  if (!position) return {error};
  State& state = position->state;
  SetMap(state, RealCatalogue().Map(1));
  // Moves are queued for each player, and the queue of whoever has the turn decides. Play stops
  // when that queue is empty, even if the other player still has moves, or as soon as there is a
  // winner, which leaves the remaining moves unused.
  while (!state.winner && !position->moves[state.current].empty()) {
    // This is a copy because pop_front destroys the entry. The pop has to come before Apply, which
    // can hand the turn to the other player: state.current would then name the wrong queue.
    const ScriptedMove scripted = position->moves[state.current].front();
    position->moves[state.current].pop_front();
    const Move move = scripted.In(state);
    // In() turns the scripted card and room into a move for the state as it is now, and gives a
    // pass if that can't be done. A pass that was scripted as one names no card, so it goes
    // through. Without this check a forbidden move would quietly count as passing.
    if (scripted.card && move.IsPass()) return {"illegal"};
    Apply(state, move);
  }
  return Facts(state);
}

/// The same cards, but this one does nothing.
RuleBook BookWithBlank(std::string_view name) {
  // The card stays in the book with its price, type, floors and health, so the same moves remain
  // legal and cost the same in both runs. Taking it out altogether would change more than its
  // effect.
  std::vector<CardDbRecord> records;
  Abilities abilities;
  for (const PrintedCard& card : RealCatalogue().book.Cards()) {
    records.push_back({.card_template_id = card.Id(),
                       .active = card.record.active,
                       .name = card.record.name,
                       .card_type = card.record.card_type,
                       .card_class = card.record.card_class,
                       .cost = card.record.cost,
                       .health = card.record.health,
                       .PlayableTrackLevels = card.record.PlayableTrackLevels});
    // Abilities are kept by card id, and the named card simply gets no entry. The others keep
    // theirs, so what they do in answer to it happens in both runs and cancels out.
    if (card.record.name != name) abilities.Cards[card.Id()] = card.abilities;
  }
  return RuleBook(std::move(records), abilities, RealCatalogue().book.Settings());
}

// One line of the table below: a card, a way to bring it into action, and what then differs from a
// run in which it does nothing. A card may have several lines to mark a limit. Dust Ray has two:
// against a Skint with 3 the room falls open, against one with 4 only the drawn Fil remains. Super
// Zap has two as well: it takes 5 down to 2, but 2 only down to 0.
struct CardCase {
  // Has to be spelled as in the catalogue, since the name picks the card to blank, goes into the
  // text of the position and is ticked off at the end.
  const char* card;
  /// A room: it is played there. "night": the day ends. Empty: the position has its own moves.
  std::string_view what;
  // Comes after kUsually in the text, so a fact given here takes the place of the usual one:
  // "their score 2" counts and not the 5 from there. If it is empty, the usual facts are all there
  // is.
  const char* position;
  /// All facts that are true only because of what the card does, as a regular expression.
  const char* difference;
};

// clang-format off
constexpr CardCase kCardCases[] = {
    // Energy
    {"Spike", "", "L1 Spike; their passed; hand DC, Duke, Zapper; moves DC B3, Duke B1, Zapper L4", "L1 Spike 2"},
    {"Fil", "night", "L2 Fil; L3 Duke; their L1 Duke; B2 Duke; rolls 100", "L3 Duke 3; score 9"},
    {"Zip", "L1", "", "turn"},
    {"Volt", "L1", "B1 Duke; their M1 Duke; L2 Duke", "B1 Duke 3"},
    {"DC", "B2", "", "B2 overridden"},
    {"Fuse", "night", "L1 Fuse", "hand Fil, Zip"},
    {"Overheater", "L1", "their B1 Duke; their M1 Volt; P1 Duke; their L2 Duke", "B1 open; their M1 Volt 1"},
    {"Sunbeam", "L1", "B1 Duke; M4 Volt; their L2 Duke", "score 7"},
    {"Mini Boost", "L1", "L1 Duke", "L1 Duke 3; hand Fil"},
    {"Zapper", "L1", "", "hand Fil; their score 4"},
    {"Low Battery", "L1", "their L1 Volt", "their L1 Volt 1; hand Fil"},
    {"Light Switch", "P3", "", "P3 overridden; hand Fil"},
    {"Super Boost", "L1", "their L1 Duke", "their L1 Duke 5"},
    {"Pocket Sun", "L1", "coins 1", "hand Fil; coins 3"},
    {"To the Max", "L1", "L1 Duke 7", "L1 Duke 14"},
    {"Wake-Up Call", "M1", "M1 Volt", "M1 Volt 4; M1 overridden"},
    // Duvo
    {"Skint", "", "their L1 Skint; hand Evil Plan B; moves Evil Plan B L1", "their hand Skint"},
    {"Ratababy", "L1", "their B3 Volt; their B4 Volt; L2 Duke", "their B[34] Volt 2"},
    {"Duke", "L2", "their L1 Volt; L3 Volt; their L4 Volt; their M2 Volt", "their L1 Volt 1"},
    {"Dicey", "L1", "", "hand Fil(; coins [67])?"},
    {"Clipboard", "", "their passed; hand Clipboard, Evil Plan B; moves Clipboard L1, Evil Plan B L1", "hand Fil, Zip"},
    {"Toothy", "L2", "L1 Duke; their L3 Duke", "L1 Duke 1; hand Fil, Zip"},
    {"Bossy Bun", "", "B1 Bossy Bun; their L1 Duke 1; their L2 Volt 1; L3 Duke 1; hand Glitter Bomb; moves Glitter Bomb L1", "score 9"},
    {"Count Down", "night", "P1 Count Down; their L2 Volt; their B2 Duke 1; B3 Duke", "B2 open; their L2 Volt 2; their score 7"},
    {"Boss's Pet", "L2", "L1 Duke; L2 Duke; their L3 Duke", "L1 Duke 1; L2 Duke 5; their L3 Duke 1; hand Fil"},
    {"Rude Poke", "L1", "their L1 Noggin", "their L1 Noggin 3; hand Fil"},
    {"Double Dip", "L1", "", "hand Fil; score 6; their score 4"},
    {"Zapling Gun", "L1", "their L1 Duke", "their L1 Duke 1; their score 4"},
    {"Yar Har Har", "L1", "", "their score 3"},
    {"Trap Door", "L1", "their L1 Overheater", "their L1 Overheater 1"},
    {"Evil Plan B", "L1", "their L1 Noggin", "L1 open; their score 3"},
    {"Minion Crate", "L1", "", "hand Zapling Gun, Zapling Gun"},
    // Floral
    {"Bloom Kitten", "night", "L1 Bloom Kitten 2", "L1 Bloom Cat 3 bloom 2"},
    {"Fern", "L2", "L1 Duke; their L3 Duke", "L1 Duke 2 bloom 1; L2 Fern 2 bloom 1"},
    {"Drizzle", "night", "L1 Drizzle", "hand Magic Seeds, Fil"},
    {"Bloomer", "L1", "", "hand Bloomseed, Mezzagrowth"},
    {"Bloom Cat", "L1", "", "L1 Bloom Cat 3 bloom 2"},
    {"Bloom Queen", "L1", "B1 Bloom King; B2 Duke; their B3 Bloom King", "B1 Bloom King 7 bloom 3; B2 Duke 2 bloom 1"},
    {"Bloom King", "night", "B1 Bloom King; L1 Duke bloom 1; L2 Bloom Queen bloom 1; their L3 Duke bloom 1; L4 Duke", "B1 Bloom King 11"},
    {"Hedge Reg", "L1", "B1 Fern; B4 Fern; B2 Duke; their B3 Fern", "L1 Hedge Reg 9"},
    {"Surprise Pot", "L1", "L1 Duke", "L1 Duke 2 bloom 1; hand Bloom Kitten"},
    {"Mezzagrowth", "B1", "M2 Volt; their M3 Volt; L1 Volt", "M2 Volt 5; hand Fil"},
    {"Magic Seeds", "L1", "L1 Duke bloom 1", "L1 Duke 2 bloom 2; hand Fil"},
    {"Bloomseed", "L1", "L1 Duke", "L1 Duke 3 bloom 1"},
    {"Green Thumb", "L1", "L1 Duke", "L1 Duke 3 bloom 3"},
    {"Care Package", "L1", "", "hand Bloomseed, Bloomseed, Bloomseed"},
    {"Full Bloom", "L1", "L1 Duke; B2 Duke bloom 1; their L3 Duke bloom 1", "L1 Duke 4 bloom 2; B2 Duke 5 bloom 3"},
    {"Repotting", "L1", "their L1 Noggin", "their L1 Bloomer 3; their hand Bloomseed, Mezzagrowth"},
    // Moxie
    {"Momo", "night", "B1 Momo", "B1 open; [BLM][1-4] Momo 3"},
    {"Oinkome", "", "B1 Oinkome; their B2 Oinkome; their passed; hand Evil Plan B; moves Evil Plan B B2, pass", "coins 7; their hand Skint, Skint"},
    {"DJ Bump", "L1", "their L4 Duke; L2 Duke; their B1 Duke", "their L4 Duke 1; hand Fil"},
    {"Nana Pow", "", "L1 Nana Pow; L2 Nana Pow 1; their turn; their hand Hiccups, Noise Complaint; their moves Noise Complaint L1", "hand Fil"},
    {"Prima", "L1", "", "hand Fil"},
    {"Prima", "M1", "", "hand Fil, Zip"},
    {"Coach Ouch", "", "B1 Coach Ouch; their passed; hand Momo, Duke; moves Momo L3, Duke B4", "L3 Momo 4"},
    {"Crash Matt", "", "L1 Crash Matt; coins 1; hand Glitter Bomb; moves Glitter Bomb L1", "coins 3"},
    {"Amazing Greg", "night", "L1 Amazing Greg; L3 Duke; L4 Duke; their L2 Duke; B1 Duke", "score 16"},
    {"Pizza Party", "B1", "L2 Duke; their L3 Duke; B1 Duke", "L2 Duke 3; hand Fil"},
    {"Trampoline", "B1", "their B1 Duke", "B1 open; their [BL][1-4] Duke 2; hand Fil"},
    {"Makeover", "L1", "their L1 Duke 9 bloom 1", "their L1 Duke 2 bloom 1; hand Fil"},
    {"Campfire", "L1", "B2 Duke; their B3 Duke; L1 Duke", "B2 Duke 4; hand Fil"},
    {"Jazz Hands", "B3", "their B1 Volt; B2 Duke; their P1 Duke", "B1 open; their [LM][1-4] Volt 3; hand Fil"},
    {"Big Break", "L1", "L1 Duke", "L1 Duke 5; turn"},
    {"Standing Ovation", "L1", "L1 Duke; P4 Volt; their L2 Duke", "L1 Duke 4; P4 Volt 5"},
    {"Tip Jar", "L1", "coins 2", "coins 5"},
    // Cosmic
    {"Smidge", "night", "L1 Smidge; B2 Smidge", "L1 Smidge 2"},
    {"Star", "night", "L1 Star; L2 Star fractured", "score 8"},
    {"Nosy", "night", "L1 Nosy; coins 1", "coins 4"},
    {"Moolaxy", "L1", "their L2 Volt; their L4 Duke 1; L3 Duke; their B1 Duke", "L1 Moolaxy 5; their L2 Volt 2; L4 open"},
    {"Noggin", "L1", "", "hand Fil, Zip"},
    {"Sir Plus", "", "their passed; hand Sir Plus; moves Sir Plus B1, pass", "hand Fil, Zip; coins 6"},
    {"Black Hal", "L1", "their B3 Skint 2; their B4 Volt; B2 Duke 1", "B3 open"},
    {"Mother Moon", "night", "M1 Mother Moon; their L1 Duke", "score 11; their score 5"},
    {"Shower Thought", "L1", "", "hand Fil"},
    {"Shower Thought", "", "their passed; hand Backup Plan, Shower Thought; moves Backup Plan L1, Shower Thought L1", "hand Fil, Zip, Star; coins 7"},
    {"Dust Ray", "L1", "their L1 Skint 3", "L1 open; hand Fil"},
    {"Dust Ray", "L1", "their L1 Skint 4", "hand Fil"},
    {"Super Zap", "L1", "", "their score 2"},
    {"Super Zap", "L1", "their score 2", "their score 0"},
    {"Free Upgrade", "B2", "their B2 Duke", "B2 open; their P2 Duke 2"},
    {"Free Upgrade", "B2", "their B2 Duke; P2 Duke", ""},
    {"Lucky Star", "L4", "", "L4 overridden; coins 9"},
    {"Space Snacks", "L1", "L1 Duke; P1 Duke; their B1 Duke; L2 Duke", "L1 Duke 3; P1 Duke 3; hand Fil"},
    {"Big Crunch", "L1", "their L1 Popup", "L1 open"},
    {"Mail Comet", "L1", "", "hand Super Zap"},
    // Cyber
    {"Cookie", "", "B1 Cookie; their passed; hand Gasket, Duke; moves Gasket L3, Duke B4", "coins 3"},
    {"Pix", "L2", "their L1 Duke; L3 Duke", "their L1 Duke 2 glitched"},
    {"Popup", "", "their P1 Popup 3 bloom 1; hand Trap Door; moves Trap Door P1", "their [BLM][1-4] Popup 2"},
    {"Gasket", "night", "B1 Gasket 1; B2 Gasket 7", "B1 Gasket 4"},
    {"Dustin", "night", "P1 Dustin; B1 Duke; B2 Duke; B3 Duke; B4 Duke; their L1 Volt; L3 Duke; L4 Duke", "their L1 Volt 2; P1 open; L2 Dustin 5"},
    {"Nopebot", "L1", "", "L1 Nopebot 4 fractured; hand Fil, Zip"},
    {"Passw0rd", "L1", "their B3 Volt; their B4 Duke; B1 Skint", "B4 Duke 2"},
    {"Grandma 2.0", "L2", "their L1 Duke; their L3 Volt; their L4 Duke", "L1 Duke 2; L3 Volt 3"},
    {"Grandma 2.0", "L2", "L1 Duke", ""},
    {"Free Wifi", "L1", "L1 Duke", "L1 Duke 2 glitched; hand Fil"},
    {"Backup Plan", "L1", "", "hand Fil, Zip"},
    {"Drag to Bin", "L1", "their L1 Skint 9", "L1 open"},
    {"Guest Login", "L1", "their L1 Duke 4", "L1 Duke 4"},
    {"Guest Login", "L1", "their L1 Duke 5", ""},
    {"Iron Hug", "L2", "L1 Duke; L2 Duke; their L3 Duke", "L1 Duke 3; L2 Duke 4"},
    {"Captcha", "L1", "their L1 Duke; their L4 Duke; L2 Duke; their B1 Duke", "their L1 Duke 2 glitched; their L4 Duke 2 glitched; hand Fil"},
    {"Admin Rights", "L1", "their L1 Duke 9 bloom 2", "L1 Duke 9 bloom 2"},
    {"Factory Reset", "L1", "L1 Duke 9 bloom 2 glitched fractured", "L1 Duke 2"},
    // Magic
    {"Poof", "", "their L1 Poof 5; hand Trap Door; moves Trap Door L1", "L1 open; their hand Poof"},
    {"Nibble", "night", "L1 Nibble", "L1 (Poof|Just Brian|Me Neither|Hop It|Auntie Hex|Twice Bryce|Grand Gizzard) .*"},
    {"Just Brian", "", "B1 Just Brian; their passed; hand Zapper, Tip Jar, Duke; moves Zapper L1, Tip Jar L1, Duke L4", "B1 Just Brian 4"},
    {"Me Neither", "L2", "L1 Duke; their L3 Noggin 7 bloom 1; L4 Duke 9", "L2 Noggin 7 bloom 1"},
    {"Hop It", "L1", "L2 Skint; their L3 Volt; their L4 Duke; their B1 Skint", "L4 open; their hand Duke"},
    {"Auntie Hex", "", "B1 Auntie Hex; their passed; hand Hiccups, Hiccups; moves Hiccups L1, Hiccups L1", "hand Fil"},
    {"Twice Bryce", "L1", "", "hand Fil, Zapper"},
    {"Grand Gizzard", "L2", "their L1 Noggin; their L3 Noggin glitched", "their L1 Ratababy 1; L2 Grand Gizzard 5"},
    {"Grand Gizzard", "L2", "L1 Duke", ""},
    {"Bye-Bye Wand", "L1", "L1 Duke 9", "L1 open; hand Duke, Fil"},
    {"Switcheroo", "L1", "L1 Sunbeam", "L1 (Count Down 6|Mother Moon 6|Grand Gizzard 6|Orb 7); hand Fil"},
    {"Copycat", "", "hand Copycat; their turn; their hand Big Break, Duke, Tip Jar; their L1 Duke; their moves Big Break L1, Duke B1", "hand Duke"},
    {"Hot Wash", "L1", "their L1 Nana Pow", "their L1 Nana Pow 1"},
    {"Hat Trick", "L1", "", "hand Fil, Zip, Star"},
    {"Vanishing Act", "L1", "their L1 Duke 9", "L1 open; their hand Duke"},
    {"Rat Parade", "B1", "their B1 Noggin; their B4 Volt; their L1 Volt; B2 Duke 5", "their B1 Ratababy 1; B2 Duke 3; their B4 Ratababy 1"},
    {"Glitter Bomb", "L1", "L1 Duke; their P4 Duke", "L1 Duke 1; their P4 Duke 1; hand Fil, Zip"},
    // Distortion
    {"Glitchi", "L2", "L1 Duke; their L3 Duke; L4 Duke", "L1 Duke 2 glitched; their L3 Duke 2 glitched"},
    {"Blanche Mange", "", "B1 Blanche Mange; hand Glitter Bomb; moves Glitter Bomb L1", "B1 open; [BLM][1-4] Blanche Mange 2"},
    {"Tpyo", "L2", "L1 Duke; their L3 Duke", "their L3 Duke 2 fractured"},
    {"Monday", "L2", "", "column 2 suspended"},
    {"Deja Lou", "", "their L1 Deja Lou; hand Trap Door; moves Trap Door L1", "their hand Deja Lou"},
    {"Lift Kev", "night", "B1 Lift Kev; P2 Lift Kev; M3 Lift Kev; P3 Duke", "B1 open; L1 Lift Kev 5; B2 Lift Kev 6; P2 open"},
    {"Upside Don", "", "B1 Upside Don 1; L2 Upside Don 1; their passed; hand Lucky Star; moves Lucky Star B1, pass", "score 9"},
    {"Orb", "night", "L1 Orb; their L2 Duke; L4 Duke", "score 12; their score 5"},
    {"Noise Complaint", "L1", "their L1 Duke; their L4 Duke; L2 Duke", "their L1 Duke 1; their L4 Duke 1; hand Fil"},
    {"Out of Order", "P4", "", "column 4 suspended; hand Fil"},
    {"Buttery Paws", "L1", "their L1 Duke", "their L1 Duke 2 fractured"},
    {"Hiccups", "B2", "their B1 Duke; their L2 Duke; B3 Duke", "their B1 Duke 2 glitched"},
    {"Wrong Floor", "L1", "their B1 Volt; P1 Duke; their B2 Duke", "B1 open; their [LM][1-4] Volt 3"},
    {"Inside Joke", "L1", "L1 Duke; L2 Monday; their L3 Monday", "L1 Duke 3; L2 Monday 5"},
    {"Blackout", "", "L1 Duke; their L2 Star; their passed; hand Blackout; moves Blackout L1, pass", "their score 5"},
    {"Copy Error", "L1", "their L1 Noggin; L2 Duke", "their L1 Glitchi 1; L2 Duke 2 glitched"},
};
// clang-format on

TEST(Cards, EachDoesWhatItsTextSays) {
  // Names are gathered in a set because a card with several lines should count once.
  std::set<std::string> tested;
  for (const CardCase& each : kCardCases) {
    // An empty position leaves nothing between two semicolons, which ReadPosition has to accept.
    // The closing semicolon keeps the last fact apart from the words that are added below.
    std::string text = fmt::format("{} {};", kUsually, each.position);
    // The other player has already passed, so this one pass ends the day and brings on the night.
    // Nobody plays a card in between that could blur the result.
    if (each.what == "night") {
      text += "their passed; moves pass";
    } else if (!each.what.empty()) {
      // For Duke and L2 this adds "hand Duke; moves Duke L2". The card is the only one in hand, so
      // whatever the hand holds afterwards was gained by playing it. The script ends there, before
      // any night.
      text += fmt::format("hand {0}; moves {0} {1}", each.card, each.what);
    }
    // The blank book is a temporary that lives until this statement ends. That is long enough,
    // because PlayOut returns strings and nothing that points into the book.
    const std::vector<std::string> blank = PlayOut(BookWithBlank(each.card), text);
    // A single entry is an error or "illegal", which means that the position itself is wrong.
    // ASSERT stops the test here, as comparing such a list with the real run would only give a
    // confusing difference.
    ASSERT_GT(blank.size(), 1u) << each.card << ": " << blank[0];
    std::vector<std::string> facts = PlayOut(RealCatalogue().book, text);
    // Whatever is also true without the card's effect goes. With Super Zap both runs agree on most
    // facts, but "their score 2" is missing from the blank run, where it is still 5, and so it
    // stays. Only facts that are new show up: one that has vanished is seen through what replaces
    // it, such as "L1 open" for a Friend who is gone.
    std::erase_if(facts, [&](const std::string& fact) { return std::ranges::count(blank, fact); });
    // The pattern has to match the whole joined text, so an unexpected extra effect fails as well
    // as a missing one, and the table has to give facts in the order in which Facts lists them. An
    // empty difference becomes "()", which matches only if nothing is left, as with Guest Login
    // against a Duke with 5. Where chance picks the room the pattern leaves it open: [BLM][1-4]
    // takes any of twelve.
    EXPECT_THAT(fmt::format("{}", fmt::join(facts, "; ")),
                testing::MatchesRegex(fmt::format("(){}", each.difference)))
        << each.card;
    tested.insert(each.card);
  }
  // Goes through the catalogue and not the table, so a newly added card fails until it has a line.
  // EXPECT lets the loop go on and name all that are missing in one run.
  for (const PrintedCard& card : RealCatalogue().book.Cards()) {
    EXPECT_TRUE(tested.contains(card.record.name))
        << card.record.name << " needs a line in kCardCases that says what it does";
  }
}

TEST(Cards, APowerNeedsWhomItsTextNames) {
  std::string error;
  // One Duke on each side gives both kinds of target, and the other rooms are empty. Ten coins are
  // the most a player can have, so that the price is the least likely thing to rule a room out.
  State state =
      ReadPosition(RealCatalogue().book, "L1 Duke; their L2 Duke; coins 10", error)->state;
  const Room ally = RoomNamed("L1"), enemy = RoomNamed("L2");
  for (const PrintedCard& card : state.book->Cards()) {
    // Friends are left out because they follow another rule: they need an open room on one of
    // their floors, whatever their text says.
    if (card.IsFriend() || card.Has(When::InHand)) continue;
    // Looks for the exact words, capitals included. A text that puts its target differently counts
    // as naming nobody and is then expected to be playable in any room.
    const auto says = [&](const char* words) {
      return card.record.description.find(words) != std::string::npos;
    };
    const Rooms rooms = PlayableRooms(state, state.NewCard(card, 0));
    if (says("Enemy here") || says("Ally here") || says("Friend here")) {
      Rooms named;
      // Each word rules out the other side. "Ally here" leaves L1, "Enemy here" leaves L2, and
      // "Friend here" rules out neither and leaves both. A text with both of the first two would
      // leave no room at all. The comparison minds the order, so L1 has to be added before L2, as
      // PlayableRooms is expected to list them.
      if (!says("Enemy here")) named.push_back(ally);
      if (!says("Ally here")) named.push_back(enemy);
      EXPECT_EQ(rooms, named) << card.record.name;
    } else {
      // A Power that names nobody may be played anywhere, in empty and taken rooms alike, so
      // counting the rooms is enough.
      EXPECT_EQ(rooms.size(), size_t(kRooms)) << card.record.name;
    }
  }
}

TEST(Rules, AreThoseOfTheBook) {
  // These positions stand without kUsually, so whatever they don't mention is as ReadPosition
  // leaves it. The rule is only the message shown when a case fails.
  const struct {
    const char* rule;
    // The numbers are chosen so that the result tells which step was taken. In the first case 1,
    // 2, 4 and 8 stand in four rooms, and 7 can only be 1 + 2 + 4: roll 25 lit both rooms of
    // column 1, and 31 only the Lobby of column 2. In the second, of 7 coins 4 are kept and the
    // new day 3 adds 3, which makes 7 again, while the other player's 1 becomes 4. Day 9 with 4
    // coins would come to 14 and stops at 10.
    const char* position;
    // Only the facts that the rule is about. In the case of the full hand, nine cards and Hat
    // Trick make ten; playing it leaves nine, so the first draw fits and the others are lost. An
    // illegal move gives "illegal" as the whole list, which is found in the same way.
    std::vector<std::string> facts;
  } cases[] = {
      // clang-format off
      {"a roll lights Lobby and Mezzanine, the Lobby, or the Basement",
       "L1 Duke 1; M1 Duke 2; L2 Duke 4; M2 Duke 8; their B3 Duke 1; their L3 Duke 2; their P4 Duke 4;"
       "rolls 25 31 56 1; their passed; moves pass", {"score 7", "their score 1", "their P4 Duke 5"}},
      {"four coins are kept, the day's number is added, and the other one begins",
       "day 2; coins 7; their coins 1; their passed; moves pass", {"coins 7", "their coins 4", "their turn", "day 3"}},
      {"ten coins at most", "day 9; coins 4; their passed; moves pass", {"coins 10"}},
      {"who has passed is out for the day",
       "coins 2; hand Spike, Spike; moves Spike L1, Spike L2; their moves pass", {"turn", "L2 Spike 1"}},
      {"a Friend needs an open room", "coins 9; hand Duke; L1 Duke; moves Duke L1", {"illegal"}},
      {"on its floors", "coins 9; hand Duke; moves Duke M1", {"illegal"}},
      {"and its price", "coins 2; hand Duke; moves Duke L1", {"illegal"}},
      {"a Power needs whom it names", "coins 9; hand Rude Poke; L1 Duke; moves Rude Poke L1", {"illegal"}},
      {"the later word on the light counts",
       "L1 Duke; their passed; hand Out of Order, Lucky Star; coins 2;"
       "moves Out of Order B1, Lucky Star L1, pass; rolls 100 100 100", {"score 2"}},
      {"the glitched collect, but gain and do nothing until the morning",
       "L1 Smidge bloom 2 glitched; rolls 1; their passed; hand Super Boost; moves Super Boost L1, pass",
       {"score 1", "L1 Smidge 1 bloom 2"}},
      {"Health is collected before the Bloom", "L1 Duke bloom 3; rolls 1; their passed; moves pass", {"score 2", "L1 Duke 5 bloom 3"}},
      {"superpowers come with the opponent's Tavos",
       "superpowers Tip Jar, Blackout; their score 6; their superpowers Hat Trick; score 11; their passed; moves pass",
       {"hand Tip Jar", "their hand"}},
      {"not with those that he has lost by the morning",
       "superpowers Tip Jar, Blackout; their score 6; coins 3; hand Super Zap; their passed; moves Super Zap L1, pass",
       {"hand", "their score 3"}},
      {"an empty deck begins anew", "deck Fil; hand Hat Trick; moves Hat Trick L1", {"hand Fil, Fil, Fil"}},
      {"a full hand takes nothing",
       "deck Fil; hand 1, 1, 1, 1, 1, 1, 1, 1, 1, Hat Trick; moves Hat Trick L1",
       {"hand Spike, Spike, Spike, Spike, Spike, Spike, Spike, Spike, Spike, Fil"}},
      {"twenty win only when the night is over", "score 20; moves pass", {"their turn"}},
      {"of two the higher wins", "score 21; their score 22; their passed; moves pass", {"lost"}},
      {"level, they play on", "score 21; their score 21; their passed; moves pass", {"day 2"}},
      {"but not for ever", "day 30; score 3; their score 2; their passed; moves pass", {"won"}},
      {"nor without any light", "score 3; L1 Orb; their L2 Orb; moves pass, pass, pass, pass; their moves pass, pass, pass, pass",
       {"day 4", "won"}},
      // clang-format on
  };
  for (const auto& each : cases) {
    // Other facts may be there too, unlike in the test of the cards, so a case doesn't break when
    // something it isn't about changes. The order doesn't matter either.
    EXPECT_THAT(PlayOut(RealCatalogue().book, each.position), testing::IsSupersetOf(each.facts))
        << each.rule;
  }
}

TEST(Positions, SayWhichFactIsWrong) {
  // Each text breaks one fact in its own way: an unknown name, a column beyond the fourth, one
  // coin more than ten, a move without a room.
  for (const char* text : {"hand Spiky", "L5 Duke", "L1 Zapper", "coins 11", "moves Duke",
                           "rolls 0", "hand 1 1 1 1 1 1 1 1 1 1 1"}) {
    // Made anew for each text, so that a message left by an earlier one can't satisfy the check.
    std::string error;
    // "day 2" is right and comes first, so the reader has to get past a good fact and then blame
    // the second one. No position may come out of it, not even one without the wrong fact.
    EXPECT_FALSE(ReadPosition(RealCatalogue().book, fmt::format("day 2;{}", text), error));
    // The message has to repeat the wrong fact as it was written, which lets the writer of a long
    // position find it.
    EXPECT_THAT(error, testing::HasSubstr(text));
  }
}
}  // namespace
}  // namespace server::match
