/*
 * Declares components that feed gallery widgets with sample data, plus one that opens reward and
 * shortage displays from buttons. ExampleReward, ExampleMission and ExamplePrice keep their
 * samples in described fields and act in Started. GalleryCelebrations instead does its work when
 * one of its public methods is called, with the skin and wild byte displays written as coroutines.
 */
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Mission.h"
#include "protocol/shop/PurchaseParams.h"

class CosmeticRevealWidget;
class WidgetCosmetic;
class WidgetItemUnlocked;
class WildByteRevealWidget;

// They fill the widget beside them, as its screen would.

class ExampleReward : public Component {
 public:
  void Started() override;

 private:
  Reward _reward;
  RewardEntry _entry;

  BOOST_DESCRIBE_CLASS(ExampleReward, (Component), (), (), (_reward, _entry))
};

class ExampleMission : public Component {
 public:
  void Started() override;

 private:
  Mission _mission;
  bool _showGroup = false;

  BOOST_DESCRIBE_CLASS(ExampleMission, (Component), (), (), (_mission, _showGroup))
};

/// For the data subject beside it, and the buy buttons below.
class ExamplePrice : public Component {
 public:
  void Started() override;

 private:
  PurchaseParams _price;

  BOOST_DESCRIBE_CLASS(ExamplePrice, (Component), (), (), (_price))
};

/// Buttons that open what is shown when the player lacks something, or has won it.
class GalleryCelebrations : public Component {
 public:
  void LackJuice();
  void LackBytes();
  void LackTokens();
  void Collect();
  void Reveal();
  void Toast();
  void UnlockCard();
  void UnlockSkin();
  void UnlockEmote();
  void RevealSkin(bool isNew);
  // Run starts the coroutine, so the button gets a method that returns void and needn't deal with
  // a Task.
  void PourBytes() { Run(ShowWildBytes()); }

 private:
  Task ShowSkin(bool isNew);
  Task ShowWildBytes();

  Ref<WidgetItemUnlocked> _itemUnlocked;
  Ref<WidgetCosmetic> _skin;
  Ref<Object> _night;
  Template<CosmeticRevealWidget> _skinReveal;
  Template<WildByteRevealWidget> _wildByteReveal;
  int32_t _cardId = 0;
  int32_t _skinId = 0;
  std::vector<Reward> _rewards;
  std::vector<Reward> _prizes;

  // Boost.Describe knows just what is named here: a new button method or template field that is
  // left out can't be found by reflection.
  BOOST_DESCRIBE_CLASS(GalleryCelebrations, (Component),
                       (LackJuice, LackBytes, LackTokens, Collect, Reveal, Toast, UnlockCard,
                        UnlockSkin, UnlockEmote, RevealSkin, PourBytes),
                       (),
                       (_itemUnlocked, _skin, _night, _skinReveal, _wildByteReveal, _cardId,
                        _skinId, _rewards, _prizes))
};
