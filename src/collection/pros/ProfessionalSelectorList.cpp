#include "collection/pros/ProfessionalSelectorList.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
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
  _pro = record;
  _imageIsSelected->SetActive(selected);
  _nameTextMesh->SetText(record.DisplayName);
  _lockImage->SetActive(!discovered);
  _lockedTextMesh->GetObject().SetActive(!discovered);
  _classImage->GetObject().SetActive(discovered);
  ShowWhenLoaded(_portrait, *_professionalImage,
                 AssetLoaderExtensionMethods::GetDeckPortraitAssetKey(record.Name));
  RecycleAllWidgets();
  discovered ? ShowDiscovered(onlyDefaultSuperpowers) : ShowUndiscovered();
}

void ProfessionalSelectorItem::ShowWhenLoaded(PictureLoad& picture, Image& image,
                                              const std::string& key) {
  image.SetEnabled(false);
  picture.Show(*this, image, key, [&image](bool shown) { image.SetEnabled(shown); });
}

void ProfessionalSelectorItem::ShowDiscovered(bool onlyDefaultSuperpowers) {
  _professionalImage->SetColor({1, 1, 1, 1});
  _backgroundImage->SetColor(ColorPalette::GetColorFromCardClass(_pro.CardClass));
  ShowWhenLoaded(_emblem, *_classImage,
                 "ClassIcons[" + CardUtilities::GetNameFromCardClass(_pro.CardClass) + "]");

  const auto& pros = *GetService<ProfessionalDatabaseService>();
  for (const CardDbRecord* superpower : onlyDefaultSuperpowers ? pros.GetDefaultSuperpowers(_pro)
                                                               : pros.GetSortedSuperpowers(_pro)) {
    CardDataSubject& card = Spawn(_superpowerTemplate, _superpowerParent);
    CardData data{.card_db_record = *superpower};
    data.card_slot.location_type = CardLocationType::InDeckDisplayPlayer0;
    card.ParseCardData(data);
    auto& touch = *card.Get<CardTouchController>();
    touch.SetupDefault(nullptr, "SelectProfessionalScreen");
    touch.OnShortPress = [this] { OnClick(); };
  }
}

void ProfessionalSelectorItem::ShowUndiscovered() {
  _professionalImage->SetColor({0, 0, 0, 0.3f});
  _backgroundImage->SetColor({0.33f, 0.33f, 0.33f, 1});
  _lockedTextMesh->Say("UNLOCKS AT <style=LifetimeTavoCost><size=0.6em>LVL</size>{0}</style>",
                       {GetService<MilestoneService>()->GetLevelForProUnlock(_pro.id)});
}

void ProfessionalSelectorItem::SetButtonCallback(OnSelect callback, bool interactable) {
  _onSelectPro = std::move(callback);
  _button->SetInteractable(interactable);
}

void ProfessionalSelectorItem::OnClick() {
  if (!_button->Responds()) return;
  LogInfo("ProfessionalSelectorItem : Pro changed");
  if (_onSelectPro) _onSelectPro(_pro.id);
}

void ProfessionalSelectorList::Initialize(int32_t currentSelection,
                                          ProfessionalSelectorItem::OnSelect onSelect,
                                          const std::set<int32_t>& forcedProIds,
                                          bool showBackButton) {
  GetObject().SetActive(true);
  _showBackButton = showBackButton;
  _backButton->SetActive(showBackButton);
  RecycleAllWidgets();
  _screen->Open();

  const auto& pros = *GetService<ProfessionalDatabaseService>();
  const bool isForced = !forcedProIds.empty();
  const bool needsDiscovery =
      !isForced && GetService<FeatureService>()->FeatureEnabled(MilestoneService::LeverName);
  ScrollView* list = Find<ScrollView>();
  for (const ProfessionalDbRecord& pro : pros.Professionals()) {
    if (isForced && !forcedProIds.contains(pro.id)) continue;
    const bool discovered = !needsDiscovery || pros.IsDiscovered(pro.id);
    ProfessionalSelectorItem& item = Spawn(_itemTemplate, _items);
    item.Initialize(pro, pro.id == currentSelection, discovered, true);
    item.SetButtonCallback(onSelect, discovered);
    if (list) item.GetObject().GetOrAdd<ForwardDragsToScrollRect>().SetScrollRect(list);
  }
}

void ProfessionalSelectorList::OnClickBackButton() {
  if (!_showBackButton) return;
  LogInfo("ProfessionalSelectorList : OnClickBackButton");
  Close();
}

void ProfessionalSelectorList::Close() {
  _screen->OnceOpen([this] { _screen->Close([this] { GetObject().Destroy(); }); });
}
