/*
 * Fills the screen for one pro and holds its opening animation back until the hero picture and two
 * effects have each loaded or failed. Show clears the earlier run, starts the loads and then
 * Reveal, which polls the counter they share before it triggers the animator. Skip and
 * OnClickContinue pass on triggers, and DestroySelf reports the screen closed and removes the
 * object.
 */
#include "progression/unlocks/WidgetNewProfessional.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTouchController.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/assets/Assets.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/LookElements.h"

REGISTER_COMPONENT(WidgetNewProfessional);

void WidgetNewProfessional::Show(int32_t proId) {
  GetObject().SetActive(true);
  // Comes before the counter is reset, or a LoadEffect from an earlier Show could add to the new
  // count.
  StopTasks();
  RecycleAllWidgets();
  _skipRequested = false;
  _itemsLoaded = 0;

  const ProfessionalDbRecord pro = GetService<ProfessionalDatabaseService>()->GetRecord(proId);
  const std::string className = CardUtilities::GetNameFromCardClass(pro.CardClass);
  _textName->SetText(pro.DisplayName);
  _subject->Set(ColorDataElement(ColorPalette::GetColorFromCardClass(pro.CardClass)), "ClassColor");
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_imageClassIcon, "ClassIcons[" + className + "]");
  LoadHero(pro);
  Run(LoadEffect("VFX/FX_Pro_Unlocked_Ups_" + className, _particleUpsRoot));
  Run(LoadEffect("VFX/FX_Pro_Unlocked_Absorb_" + className, _particleAbsorbRoot));
  ShowSuperpowers(pro);
  Run(Reveal());
}

void WidgetNewProfessional::LoadHero(const ProfessionalDbRecord& pro) {
  // Hidden until its sprite arrives. After a failure it stays hidden but is counted all the same.
  _imageHero->SetEnabled(false);
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      *_imageHero, "Professionals/heroImage" + pro.Name, [this] { ++_itemsLoaded; },
      [this](const Sprite&) {
        _imageHero->SetEnabled(true);
        ++_itemsLoaded;
      });
}

// The key is taken by value because the caller's string is a temporary, gone while this still
// waits.
Task WidgetNewProfessional::LoadEffect(std::string key, Ref<Rect> root) {
  if (Assets::Exists(key)) {
    const AssetHandle<TemplateFile> load = Assets::Load<TemplateFile>(key);
    co_await Until([&] { return load.Done(); });
    if (load.Result()) Instantiate(Template<>(load.Result()), root);
  }
  // Reached for a missing asset and an empty result too; otherwise Reveal would wait forever.
  ++_itemsLoaded;
}

void WidgetNewProfessional::ShowSuperpowers(const ProfessionalDbRecord& pro) {
  // The shorter list decides: 3 templates and 2 parents give 2 cards.
  const size_t count = std::min(pro.superpower_card_templates.size(), _superpowerParents.size());
  for (size_t i = 0; i < count; ++i) {
    CardData data{.card_db_record = GetService<CardDatabaseService>()->GetRecord(
                      pro.superpower_card_templates[i])};
    data.card_slot.location_type = CardLocationType::InDeckDisplayPlayer0;
    CardDataSubject& card = Spawn(_superpowerTemplate, _superpowerParents[i]);
    card.ParseCardData(data);
    card.Get<CardTouchController>()->SetupDefault();
  }
}

Task WidgetNewProfessional::Reveal() {
  // One count for the hero and one for each effect. Another load to wait for must raise
  // NumItemsToLoad and count itself once.
  co_await Until([this] { return _itemsLoaded >= NumItemsToLoad; });
  GetService<AudioManagerService>()->PlaySfxUI("Pro Unlock");
  _animator->Trigger("LoadComplete");
}

void WidgetNewProfessional::Skip() {
  // Works once per Show, and not before all three loads have ended.
  if (_skipRequested || _itemsLoaded < NumItemsToLoad) return;
  _skipRequested = true;
  _animator->Trigger("Skip");
}

void WidgetNewProfessional::OnClickContinue() {
  _animator->Trigger("Close");
}

void WidgetNewProfessional::DestroySelf() {
  DispatchEvent(ScreenClosedEvent{GetObject()});
  GetObject().Destroy();
}
