#include "match/offers/MatchProfessionalSelector.h"

#include "collection/pros/ProfessionalSelectorList.h"
#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "net/NetworkedConnection.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/session/ConnectionEvents.h"

REGISTER_COMPONENT(MatchProfessionalSelector);

namespace {
constexpr Seconds kFade = 0.25;  // as the list's
}

void MatchProfessionalSelector::Created() {
  Listen(&MatchProfessionalSelector::OfferProfessionals);
  Listen(&MatchProfessionalSelector::ShowSelectedProfessionals);
  Listen(&MatchProfessionalSelector::OnConnection);
  Hide();
}

void MatchProfessionalSelector::Hide() {
  RemoveList();
  GetObject().SetActive(false);
}

void MatchProfessionalSelector::RemoveList() {
  _chosenPro.reset();
  if (_list) std::exchange(_list, {})->GetObject().Discard();
}

void MatchProfessionalSelector::OfferProfessionals(const OfferProfessionalsCommand& command) {
  RemoveList();
  _closing.Stop();
  GetObject().SetActive(true);
  // Spectators are offered none, and read what the players do.
  _selectedText->GetObject().SetActive(command.professionals.empty());
  if (command.professionals.empty()) {
    FadeTo(*_selectedText, 1, kFade).From(0);
    return;
  }
  std::set<int32_t> offered;
  for (const ProfessionalDbRecord& pro : command.professionals) offered.insert(pro.id);
  _list = Instantiate(_listTemplate, *this);
  _list->Initialize(
      -1, [this](int32_t proId) { Select(proId); }, offered, false);
}

/// What is left of the offer closes over the halves on which they meet.
void MatchProfessionalSelector::ShowSelectedProfessionals(const ShowSelectedProfessionalsCommand&) {
  _chosenPro.reset();
  // While the list is seen, one circle closes: nobody has begun to wait.
  if (_list && _list->IsActiveAndEnabled()) {
    _list->Close();
    _selectedText->GetObject().SetActive(false);
  }
  _closing = Sequence(this)
                 .Append(FadeTo(*_selectedText, 0, kFade))
                 .Unscaled()
                 .OnComplete(&MatchProfessionalSelector::Hide);
}

void MatchProfessionalSelector::Select(int32_t proId) {
  _chosenPro = proId;
  SendChoice();
  _selectedText->SetAlpha(1);
  _selectedText->GetObject().SetActive(true);
  _list->Close();
}

void MatchProfessionalSelector::OnConnection(const ConnectionStateChanged& event) {
  // The choice may have been lost with the line. Hearing it twice changes nothing.
  if (event.IsConnected && _chosenPro) SendChoice();
}

void MatchProfessionalSelector::SendChoice() {
  GetService<NetworkedConnection>()->SendCommand(
      SelectProfessionalCommand{.selected_professional = *_chosenPro});
}
