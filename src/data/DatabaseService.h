#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/GameEventDispatcher.h"
#include "data/IDatabaseService.h"
#include "engine/device/DateTime.h"
#include "engine/scene/Event.h"
#include "net/Ask.h"

/// The base of the data services. One of them says what it asks the server for, keeps what comes,
/// and says when that is enough:
///
///     void Initialize() override { Listen(&TipsService::OnTips); }
///     std::vector<AnyCommand> GetStartupCommands() override { return {GetGameTipsRequest{}}; }
///     bool IsLoaded() const override { return _tips.has_value(); }
///     void Unload() override { _tips.reset(); DatabaseService::Unload(); }
///
///     void TipsService::OnTips(const GetGameTipsResponse& response) {
///       if (!response.Tips) return;  // the server has trouble
///       _tips = response.Tips;
///       ExecuteLoad(TipsUpdated{});
///     }
///     // in the .cpp, so that the start loads it
///     REGISTER_DATABASE_SERVICE(TipsService);
///
/// What has an end says so in `Ends`, and is read again when that has passed.
class DatabaseService : public Component, public IContainerService, public IDatabaseService {
 public:
  /// Asks for what `GetStartupCommands` gives.
  virtual void Request();
  void Request(std::function<void()> onResponse) override;
  Future<bool> Load() override;
  void Unload() override;
  /// When the first of what it holds ends; `DateTime::Max()`: nothing does.
  DateTime GetExpiration() const { return DateTime::FirstAfter(DateTime::Min(), Ends()); }
  /// As the log calls that.
  virtual std::string_view WhatExpires() const { return "data"; }

  /// What it holds is new, whatever the reason. Views ask with `Follow`.
  Event<> changed;

 protected:
  /// Asks for some of it; the answer comes to the service's listeners. If none does, it asks again
  /// after a while: nobody else might, and what the player sees would stay old.
  void Read(const AnyCommand& question);
  /// For a service that has asked by itself and got no answer.
  void ReadLater(const AnyCommand& question);
  /// For a service that asks several questions at once whose answers are of the same type.
  virtual bool IsAnswered(const AnyCommand& question, const void* answer) const { return true; }
  /// When each thing that it holds ends. What has no date stays.
  virtual std::vector<DateTime> Ends() const { return {}; }
  /// As in `EndsOf(_offers, &Offer::End)`.
  template <class Things, class End>
  static std::vector<DateTime> EndsOf(const Things& things, End end) {
    std::vector<DateTime> ends;
    for (const auto& each : things) ends.push_back(std::invoke(end, each));
    return ends;
  }
  /// All that it holds, as JSON. A service that gives this is often told what it knows already, and
  /// raises `changed` only for what is new.
  virtual std::string Contents() const { return {}; }
  /// Whoever has filled a part of the data calls it: those who wait go on once all of it is there,
  /// and views draw anew.
  void ExecuteLoad();
  /// The same for data whose news has an event of its own, which then follows.
  template <class News>
  void ExecuteLoad(const News& news) {
    ExecuteLoad();
    DispatchEvent(news);
  }

  /// The player changes something of it. A wish shows at once, until it fails.
  template <Command Answer>
  Asked<Answer> Change(const AnyCommand& request, AskOptions<Answer> options) {
    options.OnFailure = [this, tell = std::move(options.OnFailure)](const Reply<Answer>& reply) {
      if (tell) tell(reply);
      ShowWishes();
      if (reply.How != Ending::NotSent) Request();
    };
    const auto asked = Ask<Answer>(*this, request, std::move(options));
    ShowWishes();
    return asked;
  }
  /// Shows the server's last word with the player's `Wishes` on top.
  virtual void ShowWishes() {}

  /// An answer without the data, such as comes when the server has trouble, takes nothing away.
  template <class T>
  static void Receive(std::optional<T>& data, const std::optional<T>& received) {
    if (received) data = received;
  }
  /// The answer to a deed may name only what that has changed: each takes the place of the one with
  /// the same id, and the rest stays. What else has come of the deed is to be read again.
  template <class T, class Id>
  static void Replace(std::vector<T>& all, const std::vector<T>& changed, Id id) {
    for (const T& each : changed) {
      const auto known = std::ranges::find(all, std::invoke(id, each), id);
      known != all.end() ? void(*known = each) : all.push_back(each);
    }
  }

 private:
  void WatchExpiration();
  Task ReadWhenExpired();
  Task ReadMissed();

  Promise<bool> _tcs;
  std::string _toldContents;
  TaskHandle _expiring;  ///< waits for the next end, if there is one
  DateTime _readAt;      ///< when it then asks
  DateTime _toldAt;      ///< when the server last spoke of it, or was asked
  /// What it hasn't answered, by the question's text.
  std::map<std::string, AnyCommand> _missed;
  TaskHandle _readingMissed;
  Seconds _untilReadAgain = 0;  ///< longer each time, until it answers
};

/// Has these services ask the server anew, in this order, after something that has changed their
/// data: `ReadAgain<CurrencyService, CardDatabaseService>(*this);`
template <class... Services>
void ReadAgain(const Component& context) {
  (context.GetService<Services>()->Request(), ...);
}

/// Draws a view anew whenever one of these has new data: `Follow<CardDatabaseService>(*this,
/// &Deck::Show);`. It lasts as long as `Listen` would.
template <class... Services, class View>
void Follow(View& view, void (View::*refresh)()) {
  (view.template GetService<Services>()->changed.Add(&view, refresh), ...);
}

namespace DatabaseSeviceMethods {
Task CallWhenLoaded(Component& context, const IDatabaseService& service,
                    std::function<void()> callback);

/// Calls as soon as the service has its data, if the context is still on then; within this call
/// when it has them already. A context that is switched off is called at once, whatever there is.
template <class S>
void WhenLoaded(S& service, Component& context,
                std::function<void(std::type_identity_t<S>&)> callback) {
  if (!context.IsActiveAndEnabled()) return callback(service);
  context.Run(CallWhenLoaded(context, service,
                             [&service, callback = std::move(callback)] { callback(service); }));
}
}  // namespace DatabaseSeviceMethods

/// The services that the start loads.
namespace DataServices {
bool Add(std::string_view name, const ServiceType& type);
/// In the order in which their data are asked for.
std::vector<const ServiceType*> All();
}  // namespace DataServices

#define REGISTER_DATABASE_SERVICE(Type) \
  static const bool registeredDataService##Type = DataServices::Add(#Type, ServiceType::Of<Type>())
