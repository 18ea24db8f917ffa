#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Event.h"
#include "protocol/collection/DeckModel.h"

class Button;
class CardDataSubject;
class Graphic;
class GroupFade;
class ScrollView;
struct CardDbRecord;

/// All about one card, over the screen: its text, its level and what the next ones bring, its
/// skins, field notes and missions. It grows out of the card that was tapped, and shrinks back into
/// it. Friends and powers have a template each for the collection, the shop and the deck editor.
class CardDetailsLevel : public Component, public ICoversMenu, public IFadesAway {
 public:
  // `parent` is the card that was tapped. Without a source the card is read from the catalogue;
  // without a deck (id 0) it wears what it wears everywhere.
  static void OpenDetails(Component& context, const CardDbRecord& cardRecord, Rect* parent,
                          ::CardDataSubject* sourceSubject, const DeckModel& deckModel);
  static void OpenDetailsShop(Component& context, const CardDbRecord& cardRecord, Rect* parent,
                              ::CardDataSubject* sourceSubject, const DeckModel& deckModel);
  static void OpenDetailsDeckEditor(Component& context, const CardDbRecord& cardRecord,
                                    Rect* parent, ::CardDataSubject* sourceSubject,
                                    const DeckModel& deckModel);

  /// Without an origin it grows from its own middle.
  void OpenAnimation(const Rect* originRect, std::function<void()> onOpenComplete = {});
  /// At its end comes `CardDetailsClosed`.
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  void OnClickClose() { Close(); }
  /// Whether the player may close it.
  void ToggleClose(bool closeEnabled);
  void ResetScrollPosition();
  void OnClickAdd();
  void OnClickRemove();
  void ShowTapEmoteFtue();

  // For the tutorial.
  ::CardDataSubject* CardDataSubject() const { return _cardDataSubject.Get(); }
  Object* AddButton() const { return _addButton.Get(); }
  Button* CloseButton() const { return _closeButton.Get(); }
  ScrollView* ScrollRect() const { return _scrollRect.Get(); }

  /// It has opened.
  Event<> onCompleteEvent;

  void Enabled() override;

 private:
  template <class Variant>
  static void OpenAs(Component& context, const CardDbRecord& card, Rect* parent,
                     ::CardDataSubject* source, const DeckModel& deck);
  void SetUp(int32_t cardId, const ::CardDataSubject* source, const DeckModel& deck);
  /// Whether it is in the deck, and the skin that it wears there: the one for everywhere if the
  /// deck has none for it.
  void ShowInDeck(const DeckModel& deck);
  void ShowLatestDeck();
  void ShowLatestPrice();
  void FindOrigin();
  void OnOpened();
  void OnCardShown();
  void OnClosed();

  // Set in the template.
  Ref<::CardDataSubject> _cardDataSubject;
  Ref<GroupFade> _animationRoot;
  /// Has the size of the tapped card at first.
  Ref<Rect> _backingRect;
  Ref<GroupFade> _bodyContent, _buttonsGroup;
  /// The card that it shrinks to, as wide as it is, and what darkens that.
  Ref<GroupFade> _asCard;
  Ref<Object> _veil;
  Ref<Graphic> _underlay;
  Ref<Object> _addButton = MayBeMissing;
  Ref<Button> _closeButton;
  Ref<ScrollView> _scrollRect;

  struct Rest {
    Vec2 position;
    float underlayAlpha = 0;
  };
  SelectedDeckInfo _deck;
  std::optional<Rest> _rest;             // as the template has it
  Ref<const Rect> _origin;               // the tapped card
  Ref<const ::CardDataSubject> _source;  // of it
  Vec2 _startAnchorPos;
  Vec2 _startScale;
  std::function<void()> _onOpenComplete;
  Sequence _motion;
  bool _isClosing = false;

  BOOST_DESCRIBE_CLASS(CardDetailsLevel, (Component),
                       (Close, OnClickClose, OnClickAdd, OnClickRemove, ShowTapEmoteFtue,
                        ResetScrollPosition, onCompleteEvent),
                       (),
                       (_cardDataSubject, _animationRoot, _backingRect, _bodyContent, _buttonsGroup,
                        _asCard, _veil, _underlay, _addButton, _closeButton, _scrollRect))
};

// The names of the other five templates. Each has its `CardDetailsLevel` beside it.
class CardDetailsLevelFriend : public Component {
  BOOST_DESCRIBE_CLASS(CardDetailsLevelFriend, (Component), (), (), ())
};
class CardDetailsShop : public Component {
  BOOST_DESCRIBE_CLASS(CardDetailsShop, (Component), (), (), ())
};
class CardDetailsFriendShop : public Component {
  BOOST_DESCRIBE_CLASS(CardDetailsFriendShop, (Component), (), (), ())
};
class CardDetailsDeckBuilder : public Component {
  BOOST_DESCRIBE_CLASS(CardDetailsDeckBuilder, (Component), (), (), ())
};
class CardDetailsDeckBuilderFriend : public Component {
  BOOST_DESCRIBE_CLASS(CardDetailsDeckBuilderFriend, (Component), (), (), ())
};
