#pragma once

#include <map>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Template.h"
#include "protocol/match/PlayerId.h"
#include "ui/screens/WidgetOwner.h"

class EmotePanelPage;
class PageScrollView;
class SlideInBehavior;
class TapEmoteButtonBoardView;
class TapEmoteButtonPro;
struct Emote;
struct PlayEmote;
struct SetEmotePanelVisible;
struct SetPlayerProfessionalsAndColor;

/// What players say to each other. A button opens the emotes that the player has taken along, and
/// puts a balloon on each of his friends that knows a trick. What anybody says flies over the board
/// as a swarm from that player's edge; a spectator's word comes alone, from the side.
class EmotePanelV2 : public WidgetOwner {
 public:
  void Created() override;
  void Enabled() override;

  /// Opening it also ends the muting.
  void OnClickOpen() { _open ? OnClickClose() : Open(); }
  void OnClickClose();
  void OnClickMute();

 private:
  void OnVisible(const SetEmotePanelVisible& event);
  void OnPros(const SetPlayerProfessionalsAndColor& pros);
  void OnPlayEmote(const PlayEmote& event);

  void Refresh();
  void Open();
  void OnClosed();
  void PlaceTapEmoteButtons();
  bool IsMuted() const;
  void SetMuted(bool muted);
  /// Places are shares of the screen, from its lower left.
  Image& Fly(const Emote& emote, Vec2 from, float toX, float size);

  // Set in the template.
  Ref<Object> _root;
  Ref<Object> _menus;
  Ref<SlideInBehavior> _emoteMenu;
  Ref<Image> _background;
  float _dimming = 0.2f;
  Ref<Object> _openButtonMutedIcon;
  Ref<PageScrollView> _pages;
  Template<EmotePanelPage> _pageTemplate;
  Ref<Rect> _tapEmoteButtons;
  Template<TapEmoteButtonBoardView> _tapEmoteButtonTemplate;
  Ref<TapEmoteButtonPro> _tapEmoteButtonPro;
  Ref<Rect> _swarm;
  Template<Image> _emoteTemplate;

  /// Until it has closed altogether.
  bool _open = false;
  Tween _closing;
  /// What each player has said just now.
  std::map<PlayerId, std::vector<Ref<Image>>> _inTheAir;

  BOOST_DESCRIBE_CLASS(EmotePanelV2, (WidgetOwner), (OnClickOpen, OnClickClose, OnClickMute), (),
                       (_root, _menus, _emoteMenu, _background, _dimming, _openButtonMutedIcon,
                        _pages, _pageTemplate, _tapEmoteButtons, _tapEmoteButtonTemplate,
                        _tapEmoteButtonPro, _swarm, _emoteTemplate))
};
