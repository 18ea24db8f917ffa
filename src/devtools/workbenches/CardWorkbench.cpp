/*
 * Sets up a bench with one friend for each of two players, lists ability effects for the first
 * player's friend and remembers two export toggles on the device. SetUp has to get through its
 * waits before the rest works: it fills the friend list, gives the animation tester its slots and
 * actions, and calls Rebuild. Rebuild replaces both friends with the one chosen in the list and
 * hands the new card to the effects tester. The list's options and the stored friend ids run in
 * parallel, so a position in one is valid in the other.
 */
#include "devtools/workbenches/CardWorkbench.h"

#include "cards/CardViewBoard.h"
#include "cards/card/CardDataSubject.h"
#include "core/assets/AssetLoader.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "devtools/editors/CardEditorMetadataService.h"
#include "devtools/editors/DeveloperTool.h"
#include "devtools/workbenches/CardAnimTester.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/Toggle.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "net/playback/Player.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/MatchPlayers.h"

REGISTER_COMPONENT(CardAbilityVFXTester);
REGISTER_COMPONENT(CardExporter);
REGISTER_COMPONENT(CardWorkbench);

namespace {
/// A friend has the id of its room.
CardSlotData BenchRoomOf(PlayerId owner) {
  // P0 gets column 1 and the other player column 2. SetUp and Rebuild both take their rooms from
  // here, so they mean the same slots.
  const int32_t column = owner == PlayerId::P0 ? 1 : 2;
  return {column, CardLocationType::InTrack, TrackLevelLobby, column, 50};
}
}  // namespace

void CardAbilityVFXTester::CreateControls(CardDataSubject* card) {
  // The old buttons go first in every case. Null therefore leaves the list empty, hides the
  // collapse button and asks for nothing.
  for (Object* entry : _abilityButtonParent->Children()) entry->Destroy();
  _currentCard = card;
  _collapseButton->SetActive(card != nullptr);
  if (!card) return;

  _prompt->SetText("Fetching abilities...");
  const int32_t id = card->CardTemplateId();
  GetService<CardEditorMetadataService>()->RequestCardData(id, *this, [this, id] {
    // The answer comes later, when the controls may be collapsed or show another friend; its
    // buttons would then be wrong. The template id is compared because a rebuild makes a new card
    // object of the same friend.
    if (!_currentCard || _currentCard->CardTemplateId() != id) return;
    const std::string& name = _currentCard->GetCardName();
    _prompt->SetText(name);
    // Cleared a second time because Refresh can leave two requests open for one friend. Both
    // answers pass the test above, and without this the buttons would appear twice.
    for (Object* entry : _abilityButtonParent->Children()) entry->Destroy();
    for (const auto& key :
         GetService<AssetLoader>()->GetInitializedKeysWithPrefix("VFX/Ability/" + name)) {
      Instantiate(_abilityButtonTemplate, _abilityButtonParent).SetText(key);
    }
  });
}

void CardAbilityVFXTester::Refresh() {
  if (_currentCard) CreateControls(_currentCard.Get());
}

void CardAbilityVFXTester::Collapse() {
  CreateControls(nullptr);
  // Set after the call, since with null CreateControls returns before it touches the prompt.
  _prompt->SetText("VFX");
}

void CardExporter::Started() {
  Remember(*_toggleNameTag, ExportWithNameTagKey);
  Remember(*_toggleExpandedView, ExportExpandedViewKey);
}

void CardExporter::Remember(Toggle& toggle, const char* key) {
  // A missing preference counts as 1, so a toggle begins switched on. It is set silently so that
  // restoring it isn't taken for a change by the user. Later changes are stored as 1 or 0, which
  // fits this test.
  toggle.SetOnSilently(Device::Current().preferences.GetInt(key, 1) == 1);
  toggle.changed.Add(this, [key](bool on) { Device::Current().preferences.SetInt(key, on); });
}

Task CardWorkbench::SetUp() {
  co_await Until([this] { return DeveloperTool::IsReady(*this); });
  // The friends' sounds, until the next scene.
  auto* audio = GetService<AudioManagerService>();
  audio->LoadBanks({AudioManagerService::MatchBank});
  co_await Until([audio] { return !audio->IsAnyBankLoading(); });

  const auto& pros = GetService<ProfessionalDatabaseService>()->Professionals();
  // Each side needs a professional. With fewer than two the set-up ends here, the id list stays
  // empty and Rebuild does nothing.
  if (pros.size() < 2) co_return;
  GetService<Player>();  // as a scene of its own, nobody has made it yet
  DispatchEvent(SetCurrentPlayerIdCommand{.value = PlayerId::P0});
  DispatchEvent(ShowSelectedProfessionalsCommand{.selected_professionals = {pros[0], pros[1]}});

  std::vector<std::string> names;
  for (const CardDbRecord& card : GetService<CardDatabaseService>()->Cards()) {
    // Cards of other types are skipped for names and ids alike. If the database holds a friend,
    // another type and a friend, the two friends get positions 0 and 1 in both lists.
    if (card.card_type != CardType::Friend) continue;
    names.push_back(card.name);
    _friendIds.push_back(card.card_template_id);
  }
  _friendList->SetOptions(names);

  std::vector<Ref<CardSlot>> slots;
  for (const PlayerId owner : {PlayerId::P0, PlayerId::P1}) {
    slots.emplace_back(Get<CardManager>()->GetMatchingCardSlot(BenchRoomOf(owner)));
    // The slot receives its room's data before Rebuild looks it up by that same data.
    slots.back()->NetworkInjectData(BenchRoomOf(owner));
  }
  _animTester->SetSlotList(std::move(slots));
  _animTester->SetActions(
      [](CardDataSubject& card) {
        card.GetObject().Get<CardMatchController>()->BoardView()->AnimateSpawn(0);
      },
      [this] { Rebuild(); });
  Rebuild();
}

void CardWorkbench::Rebuild() {
  // Without friends there is no valid position to read below.
  if (_friendIds.empty()) return;
  CardManager& cards = *Get<CardManager>();
  const CardDbRecord& record =
      GetService<CardDatabaseService>()->GetRecord(_friendIds[size_t(_friendList->Value())]);
  for (const PlayerId owner : {PlayerId::P1, PlayerId::P0}) {
    const CardSlotData room = BenchRoomOf(owner);
    CardSlot& slot = *cards.GetCardSlot(room);
    // The old friend has to go first, because the new one takes the same id and the same slot.
    if (auto* before = slot.Find<CardDataSubject>()) before->GetObject().Discard();
    CardDataSubject& card = cards.AddCard(
        slot, {.id = room.id, .card_db_record = record, .card_slot = room, .owner_id = owner});
    // The tester still refers to the card just discarded, so it needs the new one after each
    // rebuild.
    if (owner == PlayerId::P0) _vfxTester->CreateControls(&card);
  }
}
