// What the server has of the player, what it tells him, and what goes wrong with it.

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "core/GameEventDispatcher.h"
#include "data/DatabaseLoader.h"
#include "engine/net/DirectListener.h"
#include "server/Balances.h"
#include "tests/harness/Flow.h"
#include "tests/harness/verbs/Records.h"

namespace json = boost::json;

namespace harness {
namespace {
using Reply = server::GameServer::Reply;

// Takes the next word as a record's name. A misspelt request fails here at once, where it would
// otherwise be set for a request that never comes.
std::string ReadName(Step& step) {
  const std::string name = step.Word();
  if (!FindRecord(name)) throw Failure("the protocol has no " + name);
  return name;
}

// The reply is a template argument, so each verb below gets a plain function of its own. A later
// reply for the same request replaces the earlier one.
template <Reply how>
void SetReply(Flow& flow, Step& step) {
  flow.GetGame().Server().replies[ReadName(step)] = how;
}

const Verb refuses("server refuses", "REQUEST", "answers with an error", SetReply<Reply::Error>);
const Verb fails("server fails", "REQUEST", "says that it can't", SetReply<Reply::Failure>);
const Verb ignores("server ignores", "REQUEST", "never answers", SetReply<Reply::None>);

const Verb delays("server delays", "REQUEST SECONDS", "answers late", [](Flow& flow, Step& step) {
  const std::string name = ReadName(step);
  flow.GetGame().Server().delays[name] = TimeSpan::FromSeconds(step.Number());
});

// Clears both maps, whichever of the verbs above had set something; erasing a name that isn't
// there does nothing.
const Verb answers("server answers", "REQUEST", "as it should again", [](Flow& flow, Step& step) {
  const std::string name = ReadName(step);
  flow.GetGame().Server().replies.erase(name);
  flow.GetGame().Server().delays.erase(name);
});

const Verb refusesSessions("server refuses sessions", "\"TEXT\"", "with \"\" it takes them again",
                           [](Flow& flow, Step& step) {
                             flow.GetGame().Server().refusal = step.Word();
                           });

const Verb cuts("server cuts", "", "all sockets, without a goodbye", [](Flow& flow, Step&) {
  flow.GetGame().Server().CutSockets();
  flow.GetGame().Play(0.1);
});
const Verb holds(
    "line holds", "",
    "back what the phones send, though their sockets have taken it, and new connections",
    [](Flow&, Step&) { DirectListener::Hold(true); });
const Verb goesOn("line goes on", "", "with what it has held back",
                  [](Flow&, Step&) { DirectListener::Hold(false); });
const Verb carries("line carries", "KILOBYTES",
                   "a second to the phones, of what the server says and the web gives",
                   [](Flow& flow, Step& step) {
                     // A kilobyte is 1000 bytes here: `line carries 50` gives 50,000 bytes a
                     // second.
                     flow.GetGame().line.bytesPerSecond = step.Number() * 1000;
                   });
const Verb stops("server stops", "", "as if it were killed",
                 [](Flow& flow, Step&) { flow.GetGame().StopServer(); });
const Verb starts("server starts", "[afresh]", "with what its players had; afresh: without them",
                  [](Flow& flow, Step& step) {
                    Game& game = flow.GetGame();
                    if (step.Accept("afresh"))
                      std::filesystem::remove(game.Folder() / "players.json");
                    game.StartServer();
                  });

const Verb web("web gives", "MEGABYTES",
               "so much of its content a second, where all pictures are newer; 0: it is silent",
               [](Flow& flow, Step& step) {
                 auto& web = flow.GetGame().web;
                 // Made at the first use and kept: a later `web gives` changes only the rate, so
                 // what `web has` put in stays. 2.5 gives 2,500,000 bytes a second.
                 if (!web) web.emplace(flow.GetGame().line);
                 web->bytesPerSecond = step.Number() * 1'000'000;
               });

const Verb webHas(
    "web has", "[no] KEY [JSON]",
    "a page or a table of texts with these members in place of its own, or a new page",
    [](Flow& flow, Step& step) {
      auto& web = flow.GetGame().web;
      if (!web) throw Failure("first say how much the `web gives`");
      if (step.Accept("no")) return web->Drop(step.Word());
      const std::string key = step.Word();
      web->Change(key, step.Rest());
    });

const Verb sends("server sends", "COMMAND [JSON]", "any command, to this phone",
                 [](Flow& flow, Step& step) {
                   server::GameServer& server = flow.GetGame().Server();
                   const bool terse = std::exchange(server.terse, false);
                   // Word() takes the command's name before ReadCommand runs, and step goes by
                   // reference, so the rest that is read there starts after the name.
                   flow.GetPhone().OnServer().Send(ReadCommand(flow, step.Word(), step));
                   server.terse = terse;
                   flow.GetGame().Frame();
                 });

const Verb plays("server plays", "COMMAND [for SECONDS] [JSON]",
                 "the next command of a match, which takes so long", [](Flow& flow, Step& step) {
                   const std::string name = step.Word();
                   const Seconds length = step.Accept("for") ? step.Number() : 0;
                   // The length goes in whole milliseconds, rounded and not cut off: `for 1.2346`
                   // gives 1235. Without `for` it is 0.
                   flow.GetPhone().OnServer().Play(ReadCommand(flow, name, step),
                                                   int(std::lround(length * 1000)));
                 });

/// Objects may have more members than the pattern. What has its default isn't on the wire.
bool Fits(const json::value& value, const json::value& pattern) {
  // Anything but two objects must be equal as a whole, so a list in the pattern needs the same
  // length and order, and objects inside it get no leniency.
  if (!pattern.is_object() || !value.is_object()) return value == pattern;
  return std::ranges::all_of(pattern.get_object(), [&](const auto& member) {
    const json::value* there = value.get_object().if_contains(member.key());
    const json::value& wanted = member.value();
    // The pattern {"Id": 7, "Count": 0} fits {"Id": 7, "Name": "x"}, as a missing Count passes for
    // 0. With "Count": 2 there it doesn't fit, and a missing member that is wanted as null, a list
    // or an object fails too.
    return there ? Fits(*there, wanted) : wanted == 0 || wanted == false || wanted == "";
  });
}

const Verb got("server got", "REQUEST [times NUMBER] [JSON]",
               "waits until it has come with these fields, or exactly so often",
               [](Flow& flow, Step& step) {
                 const std::string name = ReadName(step);
                 // -1 stands for no number given, when one fitting request is enough.
                 const int times = step.Accept("times") ? step.Integer() : -1;
                 // Without JSON this is an empty object, which fits each request whose data is an
                 // object, so they are counted by name alone.
                 const json::value pattern = ParseJson(step.Rest());
                 Game& game = flow.GetGame();
                 std::vector<std::string> came;
                 const bool isSo = game.PlayUntil([&] {
                   // Taken anew at each check, outside the lambda, so that the failure below can
                   // list what had come by the last one.
                   came = game.Received(name);
                   const auto fitting = std::ranges::count_if(came, [&](const std::string& text) {
                     return Fits(json::parse(text).at("command_data"), pattern);
                   });
                   return times < 0 ? fitting > 0 : fitting == times;
                 });
                 if (!isSo)
                   game.Fail(fmt::format("{} came: {}", came.size(), fmt::join(came, "\n")));
               });

const Verb balance("balance", "CURRENCY AMOUNT", "on the server; the client reads it at its start",
                   [](Flow& flow, Step& step) {
                     const std::string name = step.Word();
                     Currency currency = Currency::Unknown;
                     // FromJson reads JSON text, so the bare word gets its quotes first.
                     FromJson('"' + name + '"', currency);
                     server::Player& player = flow.GetPhone().OnServer();
                     const int amount = step.Integer();
                     // Earn takes a difference: with 300 there and 100 wanted, it is -200. The
                     // balance is then read back, to fail for a currency that didn't take it.
                     server::Earn(player, currency, amount - server::Balance(player, currency));
                     if (server::Balance(player, currency) != amount) {
                       throw Failure("there is no such balance of " + name);
                     }
                   });

/// "Decks/0/Name" below `value`. A last step that isn't there is added; "+" adds to a list.
json::value& Follow(json::value& value, std::string_view path) {
  if (path.empty()) return value;
  const std::string first(path.substr(0, path.find('/')));
  // For "Decks/0/Name" first is "Decks" and rest "0/Name". At the last step, "Name", there is no
  // slash to skip, and min keeps substr from starting past the end, which would throw.
  const std::string_view rest = path.substr(std::min(path.size(), first.size() + 1));
  if (json::array* list = value.if_array()) {
    if (first == "+") return list->emplace_back(nullptr);
    const size_t index = size_t(std::atoi(first.c_str()));
    // atoi gives 0 for text, so the number is written out again and compared: "x" or "01" isn't
    // taken for an index.
    if (std::to_string(index) == first && index < list->size()) return Follow((*list)[index], rest);
  } else if (json::object* object = value.if_object()) {
    // Here [] adds a null member for a last step that is missing; a missing step on the way falls
    // through to the failure.
    if (rest.empty() || object->contains(first)) return Follow((*object)[first], rest);
  }
  throw Failure(fmt::format("there is no {} in {:.300}", first, json::serialize(value)));
}

const Verb data("data", "ANSWER[/FIELD/0/FIELD] [JSON]",
                "sets what the server has of the player; without JSON prints it",
                [](Flow& flow, Step& step) {
                  const std::string path = step.Word(), answer = path.substr(0, path.find('/'));
                  server::Player& player = flow.GetPhone().OnServer();
                  const json::value* found = player.Find(answer);
                  if (!found && !FindRecord(answer)) throw Failure("the server has no " + answer);
                  // A copy: what Follow adds to it reaches the player only through Set, so
                  // printing a path changes nothing.
                  json::value whole = found ? *found : json::object();
                  json::value& part =
                      Follow(whole, path.substr(std::min(path.size(), answer.size() + 1)));
                  if (step.AtEnd()) return fmt::print("{}\n", json::serialize(part));
                  // The added slash makes the list itself match too, not just what is in it. The
                  // check comes after the printing, so the cards can still be looked at.
                  if ((path + '/').starts_with("GetClientCardsResponse/Cards/"))
                    throw Failure("every phone gets the cards as server/data has them");
                  part = ParseJson(step.Rest());
                  player.Set(answer, whole);
                });

const Verb readAgain("read again", "", "the client asks anew for all that it reads at its start",
                     [](Flow& flow, Step&) {
                       flow.GetPhone().Service<DatabaseLoader>().RequestDatabases();
                       flow.GetGame().Play(3);
                     });
}  // namespace
}  // namespace harness
