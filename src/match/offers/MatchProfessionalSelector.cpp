#include "match/offers/MatchProfessionalSelector.h"

#include "collection/pros/ProfessionalSelectorList.h"
#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "net/NetworkedConnection.h"
#include "protocol/lobby/ProfessionalOffer.h"

REGISTER_COMPONENT(MatchProfessionalSelector);

void MatchProfessionalSelector::Created() {
  Listen(&MatchProfessionalSelector::OfferProfessionals);
  Listen(&MatchProfessionalSelector::ShowSelectedProfessionals);
  Hide();
}

void MatchProfessionalSelector::Hide() {
  RemoveList();
  GetObject().SetActive(false);
}

void MatchProfessionalSelector::RemoveList() {
  if (_list) std::exchange(_list, {})->GetObject().Discard();
}

void MatchProfessionalSelector::OfferProfessionals(const OfferProfessionalsCommand& command) {
  RemoveList();
  GetObject().SetActive(true);
  _selectedText->SetActive(false);
  std::set<int32_t> offered;
  for (const ProfessionalDbRecord& pro : command.professionals) offered.insert(pro.id);
  _list = Instantiate(_listTemplate, *this);
  _list->Initialize(
      -1, [this](int32_t proId) { Select(proId); }, offered, false);
}

void MatchProfessionalSelector::Select(int32_t proId) {
  GetService<NetworkedConnection>()->SendCommand(
      SelectProfessionalCommand{.selected_professional = proId});
  _selectedText->SetActive(true);
  _list->Close();
}
