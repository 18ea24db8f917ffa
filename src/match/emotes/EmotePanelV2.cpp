/*
 * Runs the emote panel of a match: the menu with its pages and tap buttons, the muting, and the
 * emotes that fly over the board. Opening shows the menu at once, while closing starts a short
 * fade whose end recycles the buttons and clears the open flag. Muting is kept in AppState, where
 * the slots read it too, and it drops incoming emotes before a copy is made. Copies in flight are
 * kept per player, which bounds how many one player can have on the screen.
 */
#include "match/emotes/EmotePanelV2.h"

#include "cards/CardViewBoard.h"
#include "cards/EmotePanelEvents.h"
#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/emotes/EmoteService.h"
#include "engine/Random.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/PageScrollView.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/emotes/EmotePanelPage.h"
#include "match/emotes/TapEmoteButtons.h"
#include "net/playback/Player.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/ProsAndColors.h"
#include "ui/kit/animation/SlideInBehavior.h"
#include "ui/kit/followers/Followers.h"

REGISTER_COMPONENT(EmotePanelV2);

namespace {
constexpr int kSwarmSize = 13;
/// Of one player: he can talk as fast as he can tap, but can't hold up the other's game.
constexpr size_t kMostInTheAir = 3 * kSwarmSize;
constexpr Seconds kEmoteFade = 0.3;
}  // namespace

void EmotePanelV2::Created() {
  _background->SetColor(_background->GetColor().WithAlpha(0));
  _menus->SetActive(false);
}

void EmotePanelV2::Enabled() {
  Listen(&EmotePanelV2::OnVisible);
  Listen(&EmotePanelV2::OnPros);
  Listen(&EmotePanelV2::OnPlayEmote);
  ListenToAny<EmotesReceived>(*this, &EmotePanelV2::Refresh);
  ListenToAny<PlayerEndsTurn, GameOverCommandV2>(*this, &EmotePanelV2::OnClickClose);
  Refresh();
}

// Builds the pages anew each time that emotes arrive. While the service has none, the pages stay
// as they are and only the muted icon follows.
void EmotePanelV2::Refresh() {
  _openButtonMutedIcon->SetActive(IsMuted());
  const auto* emotes = GetService<EmoteService>();
  if (emotes->Emotes().empty()) return;
  const std::vector<int> used = EmotePanelPage::UsedPages(*emotes);
  _pages->DestroyPages();
  _pages->SetShowsBullets(used.size() > 1);
  for (const int index : used) {
    EmotePanelPage& page = Instantiate(_pageTemplate, _pages->GetObject());
    page.Initialize(index);
    _pages->AddPage(page.GetObject());
  }
}

void EmotePanelV2::OnVisible(const SetEmotePanelVisible& event) {
  // Otherwise the friends that it has lifted would stand above what hides it.
  if (!event.isVisible) OnClickClose();
  _root->SetActive(event.isVisible);
}

void EmotePanelV2::OnPros(const SetPlayerProfessionalsAndColor& pros) {
  _tapEmoteButtonPro->GetObject().SetActive(CanProTapEmote(*this, pros.playerPro.id));
}

// The menu.

void EmotePanelV2::Open() {
  // It would lie between the card in his hand and the room.
  if (GetService<CardManager>()->GetCardWhere(CardManager::IsDragging)) return;
  _open = true;
  // The event carries a question instead of a list: whoever hears it can ask, card by card, which
  // ones have a trick. The lambda holds the card service, not this panel.
  DispatchEvent(EmotePanelOpened{[cards = GetService<CardManager>()](const CardData& card) {
    return cards->CanTapEmote(card);
  }});
  GetService<AudioManagerService>()->PlaySfxUI("Emote Menu Open");
  _menus->SetActive(true);
  if (GetService<Player>()->currentId != PlayerId::Spectator) PlaceTapEmoteButtons();
  _emoteMenu->Show();
  FadeTo(*_background, _dimming, 0.4).Ease(Ease::OutQuad);
  // The slots refresh on the event that this sends, and can be clicked again.
  if (IsMuted()) SetMuted(false);
}

void EmotePanelV2::PlaceTapEmoteButtons() {
  const auto* cards = GetService<CardManager>();
  for (const CardSlot* room : cards->TrackSlots()) {
    auto* view = room->GetObject().Find<CardViewBoard>();
    if (!view || !cards->CanTapEmote(view->GetCardData())) continue;
    TapEmoteButtonBoardView& button = Spawn(_tapEmoteButtonTemplate, _tapEmoteButtons);
    button.Get<RectTransformParenting>()->MatchTargetPosition(room->GetRect());
    // Started lets the balloon enter only when it has a view, so the view is set right after the
    // spawn.
    button.SetCardViewBoard(*view);
  }
}

// Does nothing unless the menu is open and not yet closing, so the end of a turn, the end of the
// game and a click may all call it. As _open stays true during the fade, a click on the open
// button in those 0.1 seconds lands here too and is ignored.
void EmotePanelV2::OnClickClose() {
  if (!_open || _closing.Running()) return;
  DispatchEvent(EmotePanelClosed{});
  GetService<AudioManagerService>()->PlaySfxUI("Emote Menu Close");
  for (TapEmoteButton* button : GetWidgets(_tapEmoteButtonTemplate)) button->Hide();
  _tapEmoteButtonPro->Hide();
  _emoteMenu->Hide();
  // The fade of the opening takes 0.4 seconds and may still be running; it would work against the
  // one that starts here.
  StopTweens(*_background);
  _closing = FadeTo(*_background, 0, 0.1).Ease(Ease::InQuad).OnEnd(this, &EmotePanelV2::OnClosed);
}

// The balloons are recycled only at the end of the fade, which leaves them that long to play their
// hiding.
void EmotePanelV2::OnClosed() {
  RecycleWidgets(_tapEmoteButtonTemplate);
  _menus->SetActive(false);
  _open = false;
}

bool EmotePanelV2::IsMuted() const {
  return GetService<AppState>()->GetStateVariable(StateKeys::kEmotesMuted, false);
}

void EmotePanelV2::SetMuted(bool muted) {
  // Stored before the event goes out, because the slots read the state when they hear it.
  GetService<AppState>()->SetStateVariable(StateKeys::kEmotesMuted, muted);
  DispatchEvent(EmotesMuted{});
  _openButtonMutedIcon->SetActive(muted);
}

void EmotePanelV2::OnClickMute() {
  SetMuted(!IsMuted());
  if (!IsMuted()) return;
  StopTweens(_swarm->GetObject());  // with its flight each copy ends
  OnClickClose();
}

// What is said.

void EmotePanelV2::OnPlayEmote(const PlayEmote& event) {
  const auto& emotes = GetService<EmoteService>()->Emotes();
  const auto found = emotes.find(event.Id);
  if (IsMuted() || found == emotes.end()) return;
  std::vector<Ref<Image>>& inTheAir = _inTheAir[event.PlayerId];
  // A copy destroys itself at the end of its flight and leaves an empty reference. With those
  // swept out, the size is the number still flying.
  std::erase_if(inTheAir, [](const Ref<Image>& each) { return !each; });
  // Checked before the launch and not per copy: with 38 in the air a whole swarm still starts,
  // which makes 51, and from 39 on nothing does.
  if (inTheAir.size() >= kMostInTheAir) return;
  const Emote& emote = found->second;
  Random& chance = Random::Current();
  if (event.PlayerId == PlayerId::Spectator) {
    // Starts beyond the right edge, at 1.08 to 1.18 of the width. The one random number shifts
    // both coordinates, so the starts lie on a diagonal. It returns before the sound, so a
    // spectator's emote is silent.
    const float along = chance.Float(0, 0.1f);
    return inTheAir.push_back(Fly(emote, {1.08f + along, 0.8f + along}, 0.5f, 0.7f));
  }
  const bool isNear = event.PlayerId == GetService<Player>()->GetIdFromOwner(PlayerSide::Player);
  for (int i = 0; i < kSwarmSize; ++i) {
    // Just outside the screen: below the lower edge for the near player, above the upper one for
    // the other.
    const Vec2 from{chance.Float(0.1f, 0.9f), isNear ? -0.05f : 1.05f};
    inTheAir.push_back(Fly(emote, from, from.x + chance.Float(-0.1f, 0.1f), 1));
  }
  GetService<AudioManagerService>()->PlaySfxUI(emote.AudioKey);
}

// Launches one copy and returns it. The copy ends itself when its sequence does, so a caller that
// keeps it needs a reference that can turn empty.
Image& EmotePanelV2::Fly(const Emote& emote, Vec2 from, float toX, float size) {
  Random& chance = Random::Current();
  Image& copy = Instantiate(_emoteTemplate, *_swarm);
  AssetLoaderExtensionMethods::ShowWhenLoaded(copy, emote.AssetKey);

  const Camera* camera = UiRoot::Of(GetObject())->GetCamera();
  const auto inWorld = [&](Vec2 share) {
    const Vec3 point = camera->ViewportToWorld(share);
    // Only x and y come from the camera; the copy keeps its own depth.
    return Vec3{point.x, point.y, copy.GetRect().WorldPosition().z};
  };
  const Vec3 start = inWorld(from);
  // The height is drawn to 0.4 of its distance from the middle: a start at -0.05 ends at -0.55 *
  // 0.4 + 0.5 = 0.28, one at 1.05 ends at 0.72. Each swarm thus stays on its speaker's half.
  const Vec3 target = inWorld({toX, (from.y - 0.5f) * 0.4f + 0.5f});
  const Vec3 way = target - start;
  // Halfway, pushed aside by up to a tenth of the way's length: (way.y, -way.x) is at right angles
  // to the way.
  const Vec3 bend = start + way * 0.5f + Vec3{way.y, -way.x, 0} * chance.Float(-0.1f, 0.1f);
  copy.GetRect().SetWorldPosition(start);
  copy.GetRect().SetScale(0);

  // From 1.4 to 2.6 seconds, which is longer than the fade, so the fade's start below can't be
  // negative.
  const Seconds flight = 2 * chance.Float(0.7f, 1.3f);
  Sequence(copy)
      .Insert(0, ScaleTo(copy, size * chance.Float(0.7f, 1.3f), 0.4).Ease(Ease::InQuad))
      .Insert(0, MoveAlong(copy, Path::Smooth({bend, target}), flight).Ease(Ease::InQuad))
      .Insert(flight - kEmoteFade, FadeTo(copy, 0, kEmoteFade))
      .OnEnd([&copy] { copy.GetObject().Destroy(); });
  return copy;
}
