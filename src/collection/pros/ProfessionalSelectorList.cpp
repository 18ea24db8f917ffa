/*
 * Fills an overlay with one tile per pro and reports the tapped pro's id through a callback; a
 * choice doesn't close the list. Initialize stores its arguments before it draws, because ShowPros
 * reads them again when a service that Enabled follows calls for a redraw. Each tile is drawn
 * first and then given its callback, and a tap on one of its superpowers counts as a tap on the
 * tile.
 */
#include "collection/pros/ProfessionalSelectorList.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/game/FeatureService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/DragRouting.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ProfessionalSelectorItem);
REGISTER_COMPONENT(ProfessionalSelectorList);

void ProfessionalSelectorItem::Initialize(const ProfessionalDbRecord& record, bool selected,
                                          bool discovered, bool onlyDefaultSuperpowers) {
  _proId = record.id;
  _imageIsSelected->SetActive(selected);
  _nameTextMesh->SetText(record.DisplayName);
  _lockImage->SetActive(!discovered);
  const int level = GetService<MilestoneService>()->GetLevelForProUnlock(record.id);
  // A locked pro whose level is 0 gets the lock without the text, so no tile says "LVL 0".
  _lockedTextMesh->GetObject().SetActive(!discovered && level > 0);
  _classImage->GetObject().SetActive(discovered);
  ShowWhenLoaded(_portrait, *_professionalImage,
                 AssetLoaderExtensionMethods::GetDeckPortraitAssetKey(record.Name));
  // Stays empty for an undiscovered pro, so SpawnEach below has no superpowers to show for him.
  // Both branches set both colours, so a tile that is initialized again keeps neither from its
  // former state.
  CardList superpowers;
  if (discovered) {
    _professionalImage->SetColor({1, 1, 1, 1});
    _backgroundImage->SetColor(ColorPalette::GetColorFromCardClass(record.CardClass));
    ShowWhenLoaded(_emblem, *_classImage,
                   "ClassIcons[" + CardUtilities::GetNameFromCardClass(record.CardClass) + "]");
    const auto& pros = *GetService<ProfessionalDatabaseService>();
    superpowers = onlyDefaultSuperpowers ? pros.GetDefaultSuperpowers(record)
                                         : pros.GetSortedSuperpowers(record);
  } else {
    _professionalImage->SetColor({0, 0, 0, 0.3f});
    _backgroundImage->SetColor({0.33f, 0.33f, 0.33f, 1});
    _lockedTextMesh->Say("UNLOCKS AT <style=LifetimeTavoCost><size=0.6em>LVL</size>{0}</style>",
                         {level});
  }
  SpawnEach(_superpowerTemplate, _superpowerParent, superpowers, &CardDbRecord::card_template_id,
            [this](CardDataSubject& card, const CardDbRecord* superpower) {
              ShowSuperpower(card, *superpower);
            });
}

void ProfessionalSelectorItem::ShowWhenLoaded(PictureLoad& picture, Image& image,
                                              const std::string& key) {
  // The callback holds the image by reference, so the image must live as long as the load. Here
  // both belong to the same tile.
  picture.Show(*this, image, key, [&image](bool shown) { image.SetEnabled(shown); });
}

void ProfessionalSelectorItem::ShowSuperpower(CardDataSubject& card,
                                              const CardDbRecord& superpower) {
  CardData data{.card_db_record = superpower};
  data.card_slot.location_type = CardLocationType::InDeckDisplayPlayer0;
  card.ParseCardData(data);
  auto& touch = *card.Get<CardTouchController>();
  touch.SetupDefault(nullptr, "SelectProfessionalScreen");
  // The card handles its own touches, so a short press is passed on to the tile.
  touch.OnShortPress = [this] { OnClick(); };
}

void ProfessionalSelectorItem::SetButtonCallback(OnSelect callback, bool interactable) {
  _onSelectPro = std::move(callback);
  _button->SetInteractable(interactable);
}

void ProfessionalSelectorItem::OnClick() {
  // Superpower cards call this directly instead of going through the button, so the button is
  // asked here too. Otherwise a tap on a card could choose a pro whose button was set not to be
  // interactable.
  if (!_button->Responds()) return;
  LogInfo("ProfessionalSelectorItem : Pro changed");
  if (_onSelectPro) _onSelectPro(_proId);
}

void ProfessionalSelectorList::Initialize(int32_t currentSelection,
                                          ProfessionalSelectorItem::OnSelect onSelect,
                                          const std::set<int32_t>& forcedProIds,
                                          bool showBackButton) {
  _currentSelection = currentSelection;
  _onSelect = std::move(onSelect);
  _forcedProIds = forcedProIds;
  _showBackButton = showBackButton;
  // The fields come first: Enabled registers ShowPros, which reads them.
  GetObject().SetActive(true);
  _backButton->SetActive(showBackButton);
  ShowPros();
  _screen->Open();
}

void ProfessionalSelectorList::Enabled() {
  Follow<ProfessionalDatabaseService, CardDatabaseService, MilestoneService>(
      *this, &ProfessionalSelectorList::ShowPros);
}

void ProfessionalSelectorList::ShowPros() {
  const auto& pros = *GetService<ProfessionalDatabaseService>();
  const bool isForced = !_forcedProIds.empty();
  // Forced pros skip the discovery check. With {4, 7} just those two are listed, both open to
  // choice; with an empty set all are listed, and the undiscovered ones are locked only if the
  // feature is on.
  const bool needsDiscovery =
      !isForced && GetService<FeatureService>()->FeatureEnabled(MilestoneService::LeverName);
  std::vector<ProfessionalDbRecord> shown = pros.Professionals();
  // Shortens the local list. A forced id that the database doesn't know adds no tile.
  std::erase_if(shown, [&](const ProfessionalDbRecord& pro) {
    return isForced && !_forcedProIds.contains(pro.id);
  });
  SpawnEach(
      _itemTemplate, _items, shown, &ProfessionalDbRecord::id,
      [&](ProfessionalSelectorItem& item, const ProfessionalDbRecord& pro) {
        const bool discovered = !needsDiscovery || pros.IsDiscovered(pro.id);
        item.Initialize(pro, pro.id == _currentSelection, discovered, true);
        item.SetButtonCallback(_onSelect, discovered);
        // Lets a drag that begins on a tile scroll the list. GetOrAdd keeps a redraw from adding a
        // second forwarder to the same tile.
        item.GetObject().GetOrAdd<ForwardDragsToScrollRect>().SetScrollRect(Find<ScrollView>());
      });
}

void ProfessionalSelectorList::OnClickBackButton() {
  if (!_showBackButton) return;
  LogInfo("ProfessionalSelectorList : OnClickBackButton");
  Close();
}

void ProfessionalSelectorList::Close() {
  // Destruction waits for the end of the closing, which itself waits for the end of the opening.
  _screen->OnceOpen([this] { _screen->Close([this] { GetObject().Destroy(); }); });
}
