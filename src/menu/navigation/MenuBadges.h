#pragma once

#include <vector>

#include "core/state/NewContent.h"
#include "engine/scene/Component.h"
#include "menu/navigation/MainMenuNavigation.h"

class Animator;
class Text;
struct ConnectionStateChanged;
struct DailyChallengeUpdated;
struct RewardEntry;
struct RewardEntryUpdated;

// Marks on tabs and buttons that tell the player that something waits behind them. Each sits on a
// node that stays on, and switches its mark.

/// New cards, skins and levels: on the collection's tab, and on the tabs inside it.
class WidgetUnseenCollectionItems : public Component {
 public:
  enum class UnseenAlertStyle { Count, Alert };

  void Enabled() override;

 private:
  void OnNewContent(const NewContentUpdatedEvent& event);
  Task UpdateAfterLoad();
  void Update();
  int CountUnseen(eNewContentType type) const;

  // Set in the template.
  Ref<Object> _notificationObject;
  Ref<Object> _exclamationObject = MayBeMissing;
  Ref<Object> _numberObject = MayBeMissing;
  Ref<Text> _count;
  UnseenAlertStyle _style = UnseenAlertStyle::Count;
  std::vector<eNewContentType> _types;

  BOOST_DESCRIBE_CLASS(WidgetUnseenCollectionItems, (Component), (), (),
                       (_notificationObject, _exclamationObject, _numberObject, _count, _style,
                        _types))
};

/// Articles that the player hasn't read.
class WidgetUnreadNews : public Component {
 public:
  void Started() override;

 private:
  void Refresh();

  Ref<Object> _unreadBubble;

  BOOST_DESCRIBE_CLASS(WidgetUnreadNews, (Component), (), (), (_unreadBubble))
};

/// A prize of a challenge or a run waits on the events page. Looking at the page takes the mark.
class WidgetUnclaimedEventReward : public Component {
 public:
  void Enabled() override;

 private:
  void OnTabChanged(const MainMenuNavigation::TabChangedEvent& event);
  void OnDailyChallenge(const DailyChallengeUpdated& event);
  void OnRewardEntry(const RewardEntryUpdated& event);
  void Check();
  void ShowIfUnclaimed(const RewardEntry& entry);

  Ref<Object> _alertGO;

  BOOST_DESCRIBE_CLASS(WidgetUnclaimedEventReward, (Component), (), (), (_alertGO))
};

/// Today's present waits in the shop. While the player is there, the mark isn't needed.
class WidgetUnclaimedDrip : public Component {
 public:
  void Enabled() override;

 private:
  void OnTabChanged(const MainMenuNavigation::TabChangedEvent& event);
  void Update();

  Ref<Object> _alertGO;

  BOOST_DESCRIBE_CLASS(WidgetUnclaimedDrip, (Component), (), (), (_alertGO))
};

/// Says that the connection is being made again, and fades once it is back.
class WidgetConnectionStatus : public Component {
 public:
  void Created() override;
  void Started() override;

 private:
  void OnConnection(const ConnectionStateChanged& state);

  // Set in the template.
  Ref<Animator> _waitingImage = MayBeMissing;  // "Reconnecting" and "Connected"
  Seconds _fadeTime = 0.6;

  BOOST_DESCRIBE_CLASS(WidgetConnectionStatus, (Component), (), (), (_waitingImage, _fadeTime))
};
