#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "protocol/players/PlayerInfoAndStats.h"

class BusyGroup;
class Button;
class Image;
class LocalizedText;

/// What the player can do with somebody, and what that one is doing: ask for friendship, answer or
/// take back a request, challenge or watch a friend, or end the friendship.
class ContactInteractions : public Component {
 public:
  /// A protected card offers neither to make friends nor to part.
  void Initialize(const PlayerInfoAndStats& player, bool protectCardInfo);
  /// The key of the line that says what a friend is doing.
  static std::string StatusKey(const PlayerContactPresence& presence);

  void Started() override;

 private:
  void OnNews();
  void RefreshData();
  void ShowFriend();
  void ShowStatus(const std::string& key, const Sprite& sprite);
  void ShowContactObjects(bool shown);
  /// A card may be given somebody else meanwhile.
  void WaitWhileDeciding();
  void Challenge();
  void Spectate();

  // Set in the template.
  Ref<Button> _challengeButton, _spectateButton, _contactRequestButton, _acceptButton, _denyButton,
      _cancelButton;
  Ref<Button> _unfriendButton = MayBeMissing;
  Ref<BusyGroup> _buttons;  // around them all
  Ref<Object> _unfriendContainer = MayBeMissing;
  Ref<Image> _statusBacking = MayBeMissing;
  Sprite _requestedSprite, _offlineSprite, _onlineSprite, _busySprite;
  Ref<LocalizedText> _statusLabel = MayBeMissing;
  std::vector<Ref<Object>> _contactObjects;  // what strangers don't show
  Ref<Object> _offlineShade = MayBeMissing;  // over a friend who is away
  Ref<Object> _buttonRow = MayBeMissing;     // goes when it has no button to show

  std::optional<PlayerInfoAndStats> _player;
  bool _protectedCard = false;

  BOOST_DESCRIBE_CLASS(ContactInteractions, (Component), (), (),
                       (_challengeButton, _spectateButton, _contactRequestButton, _acceptButton,
                        _denyButton, _cancelButton, _unfriendButton, _buttons, _unfriendContainer,
                        _statusBacking, _requestedSprite, _offlineSprite, _onlineSprite,
                        _busySprite, _statusLabel, _contactObjects, _offlineShade, _buttonRow))
};
