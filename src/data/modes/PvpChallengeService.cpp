/*
 * Keeps the list of active challenges and sends the player's entering and resetting of them.
 * Answers about a single challenge pass through `Update`, which writes the new status into the
 * list; the handler then tells the views with `PvpChallengeUpdated`. The list is optional: without
 * it, changes are ignored and readers see an empty one. Where the state held here is in doubt
 * after a failure, or rewards have been claimed, the list is read again.
 */
#include "data/modes/PvpChallengeService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "data/currency/CurrencyService.h"
#include "data/rewards/RewardService.h"
#include "data/shop/PurchaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Json.h"

REGISTER_DATABASE_SERVICE(PvpChallengeService);

namespace {
// Logs the error under the answer type's name, so that the handlers need only return.
template <class Answer>
bool IsError(const Answer& answer) {
  if (answer.Error.empty()) return false;
  LogError("[On{}] error received {}", TypeOf<Answer>().name, answer.Error);
  return true;
}
}  // namespace

void PvpChallengeService::Initialize() {
  Listen(&PvpChallengeService::OnChallenges);
  Listen(&PvpChallengeService::OnEntered);
  Listen(&PvpChallengeService::OnReset);
  Listen(&PvpChallengeService::OnProgress);
  Listen(&PvpChallengeService::OnRewardsClaimed);
}

void PvpChallengeService::Unload() {
  // Answers that arrive after this find no list, and `Update` drops them.
  _challenges.reset();
  DatabaseService::Unload();
}

const std::vector<PvpChallenge>& PvpChallengeService::ActivePvpChallenges() const {
  static const std::vector<PvpChallenge> none;
  return _challenges ? *_challenges : none;
}

// Null for an unknown id. The pointer leads into the list itself, so it must not be kept beyond
// the next change of the list.
const PvpChallenge* PvpChallengeService::GetPvpChallenge(uint32_t id) const {
  const auto& all = ActivePvpChallenges();
  const auto found = std::ranges::find(all, id, &PvpChallenge::Id);
  return found == all.end() ? nullptr : &*found;
}

std::string PvpChallengeService::Contents() const {
  return ToJson(_challenges);
}

std::vector<DateTime> PvpChallengeService::Ends() const {
  return EndsOf(ActivePvpChallenges(), &PvpChallenge::End);
}

void PvpChallengeService::OnChallenges(const GetActivePvpChallengesResponse& response) {
  // An error leaves the former list in place.
  if (IsError(response)) return;
  _challenges = response.Challenges;
  ExecuteLoad(PvpChallengesReceived{});
}

// Takes over only the status; the other fields, such as the entry cost, stay as the list brought
// them. Null means an error, no list or an unknown challenge, and the callers then send no event.
template <class Answer>
const PvpChallenge* PvpChallengeService::Update(const Answer& answer) {
  if (IsError(answer) || !_challenges) return nullptr;
  const auto found = std::ranges::find(*_challenges, answer.ChallengeId, &PvpChallenge::Id);
  if (found == _challenges->end()) return nullptr;
  found->Status = answer.Status;
  ExecuteLoad();
  return &*found;
}

Asked<EnterPvpChallengeResponse> PvpChallengeService::EnterChallenge(uint32_t challengeId) {
  // Looks the challenge up anew at each call instead of holding a pointer, since the list may have
  // been replaced between asking and checking.
  const auto hasEntered = [this, challengeId] {
    const PvpChallenge* challenge = GetPvpChallenge(challengeId);
    return challenge && challenge->Status.PaidToEnter;
  };
  const auto fail = [=, this](const auto& reply) {
    // Only a refusal is explained here, as only then is it certain that the server said no.
    if (reply.How != Ending::Refused) return;
    ReadAgain<PvpChallengeService, CurrencyService>(*this);  // he may be in it already
    const PvpChallenge* challenge = GetPvpChallenge(challengeId);
    // With a free entry left, the price can't have been the reason.
    if (!challenge || challenge->FreeEntriesLeft() > 0) return;
    // Copied, because the price is asked for later, when the challenge may no longer be in the
    // list.
    const EntryCost cost = challenge->EntryCost;
    // The price is a function, not a number: once the list read again shows that the player is in,
    // nothing is left to pay and it gives 0.
    GetService<PurchaseService>()->ExplainRefusal(cost.Type,
                                                  [=] { return hasEntered() ? 0 : cost.Amount; });
  };
  return Ask<EnterPvpChallengeResponse>(
      *this, EnterPvpChallengeRequest{.ChallengeId = challengeId},
      {.Pays = hasEntered,
       .IsMine =
           [challengeId](const auto& answer) { return IsAbout(answer.ChallengeId, challengeId); },
       .OnFailure = fail});
}

void PvpChallengeService::OnEntered(const EnterPvpChallengeResponse& response) {
  if (const PvpChallenge* challenge = Update(response)) {
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::TurboDraftStart);
    DispatchEvent(PvpChallengeUpdated{challenge->Id});
    // Entering may have cost something, so the balances are read again.
    GetService<CurrencyService>()->Request();
  }
}

Asked<ResetPvpChallengeResponse> PvpChallengeService::ResetChallenge(uint32_t challengeId) {
  return Ask<ResetPvpChallengeResponse>(*this, ResetPvpChallengeRequest{.ChallengeId = challengeId},
                                        {.OnFailure = [this](const auto& reply) {
                                          // The reset may have worked although no clear answer
                                          // came; after a plain refusal the list still holds.
                                          if (reply.IsUncertain()) Request();
                                        }});
}

// For callers who want to follow the outcome. The answer is of the type that `OnChallenges`
// listens to, and the list is replaced there.
Asked<GetActivePvpChallengesResponse> PvpChallengeService::ReadChallenges() {
  return Ask<GetActivePvpChallengesResponse>(*this, GetActivePvpChallengesRequest{});
}

void PvpChallengeService::OnReset(const ResetPvpChallengeResponse& response) {
  if (const PvpChallenge* challenge = Update(response)) {
    DispatchEvent(PvpChallengeUpdated{challenge->Id});
  }
}

void PvpChallengeService::OnProgress(const RecordPvpChallengeProgressResponse& response) {
  const PvpChallenge* challenge = Update(response);
  if (!challenge) return;
  // `Update` has already stored the new status, so this judges the state after the recorded match.
  if (challenge->IsCompleted()) {
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::TurboDraftEnd);
  }
  DispatchEvent(PvpChallengeUpdated{challenge->Id});
}

void PvpChallengeService::OnRewardsClaimed(const RewardsClaimed& event) {
  if (!_challenges) return;
  for (PvpChallenge& challenge : *_challenges) {
    bool isConcerned = false;
    // `|=` doesn't stop at the first hit, so each entry of the challenge gets settled, even when
    // an earlier one was already concerned.
    for (auto& [wins, entry] : challenge.Status.RewardEntries) isConcerned |= event.Settle(entry);
    if (!isConcerned) continue;
    ExecuteLoad();
    DispatchEvent(PvpChallengeUpdated{challenge.Id});
    // The loop ends with the first challenge concerned; the list that is now read again brings the
    // state of the others.
    return Request();
  }
}
