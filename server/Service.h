#pragma once

#include <functional>
#include <map>
#include <string>
#include <typeindex>
#include <vector>

#include "protocol/Command.h"
#include "server/Player.h"

namespace server {

/// One service of the game: its data, and the functions that answer its requests. To add one, put
/// its file into `data` and a file like this into `services`; nothing else has to know.
///
///     DeleteDeckResponse DeleteDeck(Player& player, const DeleteDeckRequest& request) { ... }
///
///     const Service decks{DataFile{"decks.json", "GetPlayerDecksResponse"}, DeleteDeck};
///
/// A request without a function gets the data of its answer: `GetPlayerDecksRequest` needs none. A
/// function that returns nothing answers by itself, with `Player::Send`, or not at all.
///
/// What happens without a request is a function of the player alone. It is called several times a
/// second for everybody who is connected.

/// Holds the fields of this answer; without one, several answers, each under its name.
struct DataFile {
  std::string file;
  std::string answer = {};
};

/// The data are a map of answers, and this field of the request tells which one: a currency's name,
/// an id. Under "" is the one for all others; without it they get the whole.
struct ChosenBy {
  std::string answer;
  std::string field;
};

/// First among a service's parts: its functions answer only on a server that was started for
/// development, and there in place of any others for the same requests.
struct ForDevelopers {};

class Service {
 public:
  template <class... Parts>
  explicit Service(Parts... parts) {
    (Add(std::move(parts)), ...);
  }

  using Handler = std::function<void(Player& player, const AnyCommand& request)>;

  /// Null: no function answers it.
  static const Handler* Find(const TypeInfo& request, bool inDevelopment);

  // What all services together have brought.
  static std::vector<DataFile>& Files();
  static std::vector<ChosenBy>& Choices();
  static std::map<std::type_index, Handler>& Handlers();
  static std::map<std::type_index, Handler>& DevelopersHandlers();
  static std::vector<void (*)(Player&)>& Happenings();

 private:
  void Add(ForDevelopers) { _handlers = &DevelopersHandlers(); }
  static void Add(DataFile file) { Files().push_back(std::move(file)); }
  static void Add(ChosenBy choice) { Choices().push_back(std::move(choice)); }
  static void Add(void (*happening)(Player&)) { Happenings().push_back(happening); }

  template <class Answer, Command Request>
  void Add(Answer (*function)(Player&, const Request&)) {
    (*_handlers)[typeid(Request)] = [function](Player& player, const AnyCommand& request) {
      if constexpr (std::is_void_v<Answer>) {
        function(player, *request.As<Request>());
      } else {
        player.Send(function(player, *request.As<Request>()));
      }
    };
  }

  std::map<std::type_index, Handler>* _handlers = &Handlers();
};

}  // namespace server
