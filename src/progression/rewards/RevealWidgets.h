#pragma once

#include "engine/scene/Component.h"
#include "protocol/collection/PlayerCardData.h"
#include "ui/binding/DataSubject.h"

class Animator;
class CardDataSubject;

struct CardLeveled;
struct CardPurchased;

/// A prize that is unwrapped before the player's eyes. Code starts that with `Reveal`; the tile's
/// own animation calls the `On...` steps when it gets there.
class RevealWidget : public Component {
 public:
  DataSubject& Subject() const;
  bool IsAnimating() const { return _isAnimating; }

  /// Ends when its prize is out.
  virtual Task Reveal();
  virtual void OnPrepare() {}
  /// A bag is torn open.
  void OnOpen();
  virtual void OnReveal() {}
  virtual void OnRevealComplete() {}
  /// It has got its place among the prizes.
  virtual void OnMoveToSummary() {}
  void Skip();

 protected:
  void StartReveal();
  void PlaySound(const char* name) const;

  Ref<Animator> _anim;
  bool _isAnimating = false;

 private:
  Ref<DataSubject> _subject;

  BOOST_DESCRIBE_CLASS(RevealWidget, (Component),
                       (OnPrepare, OnOpen, OnReveal, OnRevealComplete, Skip), (_anim), (_subject))
};

/// An amount of a currency, which flies into its counter.
class CurrencyRevealWidget : public RevealWidget {
 public:
  void OnRevealComplete() override { _isAnimating = false; }

  BOOST_DESCRIBE_CLASS(CurrencyRevealWidget, (RevealWidget), (), (), ())
};

/// A bag that tips and pours its bytes into the bar of their card.
class CardByteRevealWidget : public RevealWidget {
 public:
  /// `simulateTotal`: the player's card is as it was before, and the tile adds the bytes.
  void Initialize(uint32_t cardId, int32_t amount, const PlayerCardData& playerCard,
                  bool simulateTotal);
  /// The card service knows by now what the card has with these bytes: the tile ends on that.
  void ShowTotal();

  /// Ends at once.
  Task Reveal() override;
  void OnPrepare() override;
  void OnReveal() override;
  void OnRevealComplete() override;
  void OnMoveToSummary() override;

  void Created() override;

 private:
  void ShowPlayerCard(const PlayerCardData& playerCard);
  void OnCardPurchased(const CardPurchased& event);
  void OnCardLeveled(const CardLeveled& event);
  void Refresh(uint32_t cardId);

  Ref<DataSubject> _byteSubject;
  Ref<CardDataSubject> _cardDataSubject;

  uint32_t _cardId = 0;  // 0: it shows none
  int32_t _amount = 0;
  PlayerCardData _playerCard;
  bool _simulateTotal = false;

  BOOST_DESCRIBE_CLASS(CardByteRevealWidget, (RevealWidget), (), (),
                       (_byteSubject, _cardDataSubject))
};

/// Bytes that their card no longer needs: its bag is poured into one of omnibytes.
class WildByteRevealWidget : public RevealWidget {
 public:
  void Initialize(uint32_t cardId, int32_t amount);

  void OnReveal() override;
  void OnMoveToSummary() override;

 private:
  Ref<DataSubject> _cardByteSubject;
  Ref<DataSubject> _currencyDataSubject;

  uint32_t _cardId = 0;
  int32_t _bytesAmount = 0;

  BOOST_DESCRIBE_CLASS(WildByteRevealWidget, (RevealWidget), (), (),
                       (_cardByteSubject, _currencyDataSubject))
};
