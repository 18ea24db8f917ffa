#pragma once

#include <functional>
#include <span>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/collection/DeckModel.h"

class CardDataSubject;
class CardSubjectGroup;
class DataSubject;
class PageScrollView;

/// The deck editor's page of pros: the player leafs through them, makes one the deck's, and swaps
/// its superpowers. It works on a copy of the deck, and hands that back at each choice: a match may
/// begin while it is open. It takes back a choice that couldn't be saved.
class ProSelectScreen : public Component, public ICoversMenu {
 public:
  using OnChoice = std::function<void(const DeckModel&)>;

  void Enabled() override;
  void Initialize(const DeckModel& deck, OnChoice onChoice);
  void ChangePro(int pageIndex);
  /// The pro on the page joins the deck, with his first three superpowers.
  void OnSelect();
  /// Asks which superpower of the same tier this one is to change places with.
  void OnOpenSuperpowerSwap(int32_t superpowerId);
  void ReplaceSuperpowerInDeck(int32_t cardToReplace, int32_t replacement);
  void Close() override;
  const DeckModel& EditedDeck() const { return _editDeck; }

 private:
  void ShowPros();
  DataSubject& Page(int index) const;
  void ShowLatest();
  void ShowSuperpowers();
  void MarkEquipped();
  void Inspect(CardDataSubject& superpower);
  void LightPages(int pageIndex, bool isPurchased);
  void SetProStats(std::span<const int32_t> cardIds);
  std::vector<int32_t> SwapCandidates(int32_t superpowerId) const;
  bool IsEquipped(int32_t superpowerId) const;
  bool ShowsDecksPro() const { return _currentPro == _editDeck.ProfessionalId; }

  // Set in the template.
  Ref<CardSubjectGroup> _superpowers;
  Ref<PageScrollView> _scrollSnap;
  Ref<DataSubject> _screenSubject;
  Ref<Object> _about;  // all that is said about the pro
  Template<DataSubject> _pageTemplate;

  OnChoice _onChoice;
  int32_t _currentPro = 0;
  DeckModel _editDeck;

  BOOST_DESCRIBE_CLASS(ProSelectScreen, (Component), (ChangePro, OnSelect, Close), (),
                       (_superpowers, _scrollSnap, _screenSubject, _about, _pageTemplate))
};
