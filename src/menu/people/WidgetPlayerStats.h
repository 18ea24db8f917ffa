#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "protocol/players/PlayerInfoAndStats.h"

class PlayerProfileDataSubject;
class Text;
class WidgetRanking;

/// Puts "Ada#1234" on the clipboard. The confirmation, if there is one, plays when it is switched
/// on.
void CopyHandle(const PlayerNameAndHash& player, const Ref<Object>& confirmation);

/// A player's card: name and title on the chosen theme, and the rank's badge. It follows the player
/// and friends when their profiles change; their handles can be copied.
class WidgetPlayerStats : public Component {
 public:
  /// For nobody it hides.
  void Initialize(const PlayerInfoAndStats& playerInfoAndStats, bool hideExtraStats);
  void Show(bool instant) { Fade(true, instant); }
  void Hide(bool instant) { Fade(false, instant); }
  void CopyPlayerIDToClipboard();

  void Enabled() override;

 protected:
  virtual void InitStats(const PlayerInfoAndStats& playerInfo);
  /// Without a value the text is hidden.
  static void SetTextAndActiveState(const Ref<Text>& inText, const std::string& inValue);

 private:
  void Fade(bool shows, bool instant);
  bool IsLocalPlayer() const;
  Task OfferCopying();
  void FollowFriend();
  void FollowLocalPlayer();

  // Set in the template.
  Ref<PlayerProfileDataSubject> _playerData;
  Ref<WidgetRanking> _rankBadge;
  Ref<Object> _copyIDButton = MayBeMissing;
  Ref<Object> _IDCopiedConfirmation = MayBeMissing;
  Ref<Object> _rankedWinsRoot = MayBeMissing;
  Ref<Object> _skinsCollectedRoot = MayBeMissing;
  Ref<Object> _tavosRoot = MayBeMissing;
  Seconds _fadeTime = 0.2;

  std::optional<PlayerInfoAndStats> _playerInfo;
  TaskHandle _offeringCopy;

  BOOST_DESCRIBE_CLASS(WidgetPlayerStats, (Component), (CopyPlayerIDToClipboard), (),
                       (_playerData, _rankBadge, _copyIDButton, _IDCopiedConfirmation,
                        _rankedWinsRoot, _skinsCollectedRoot, _tavosRoot, _fadeTime))
};

/// The card with the player's figures.
class WidgetPlayerStatsExtended : public WidgetPlayerStats {
  void InitStats(const PlayerInfoAndStats& playerInfo) override;

  // Set in the template.
  Ref<Text> _textWinsAndLosses = MayBeMissing;
  Ref<Text> _textTavos = MayBeMissing;
  Ref<Text> _textTavosToday = MayBeMissing;
  Ref<Text> _textSkinsCollected = MayBeMissing;

  BOOST_DESCRIBE_CLASS(WidgetPlayerStatsExtended, (WidgetPlayerStats), (), (),
                       (_textWinsAndLosses, _textTavos, _textTavosToday, _textSkinsCollected))
};
