#pragma once

#include <optional>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class GroupFade;
class ProfessionalSelectorList;
struct ConnectionStateChanged;
struct OfferProfessionalsCommand;
struct ShowSelectedProfessionalsCommand;

/// The player picks one of the pros that the server offers for this match, and then waits until
/// both pros are shown.
class MatchProfessionalSelector : public Component {
 public:
  void Created() override;
  void Hide();

 private:
  void OfferProfessionals(const OfferProfessionalsCommand& command);
  void Select(int32_t proId);
  void OnConnection(const ConnectionStateChanged& event);
  void SendChoice();
  void ShowSelectedProfessionals(const ShowSelectedProfessionalsCommand&);
  void RemoveList();

  // Set in the template.
  Template<ProfessionalSelectorList> _listTemplate;
  Ref<GroupFade> _selectedText;

  Ref<ProfessionalSelectorList> _list;
  std::optional<int32_t> _chosenPro;  // while the player waits
  Sequence _closing;

  BOOST_DESCRIBE_CLASS(MatchProfessionalSelector, (Component), (), (),
                       (_listTemplate, _selectedText))
};
