#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/ui/touch/Pointer.h"

class CardDataSubject;
class ScrollView;
class UiRoot;
struct CardDbRecord;
struct DeckModel;

/// What a finger does on a card, wherever that lies: a tap, a long press that shows the card large
/// until the finger leaves, or a drag that scrolls the list around it. A screen says what it wants:
///
///     card.Get<CardTouchController>()->SetupDetailsViewable(card);   // a tap opens its details
///     touch.OnShortPress = [this] { Choose(); };                     // or anything else
class CardTouchController : public Component,
                            public PressHandler,
                            public HoverHandler,
                            public DragHandler {
 public:
  enum class eInteractionType { ShortPress, LongPressBegin, LongPressEnd };
  using DeckGetter = std::function<DeckModel()>;

  /// A long press shows the expanded card, a tap does nothing; a card that has no expanded view
  /// stays as it is. Without a root or a scroll view the nearest ones count; without a layer or an
  /// order (-1) the card lies just above the root.
  void SetupDefault(UiRoot* root = nullptr, std::string sortingLayerOverride = {},
                    int sortingOrderOverride = -1, ScrollView* scroll = nullptr);
  // The same, and a tap opens the details of the card that the subject shows then.
  void SetupDetailsViewable(CardDataSubject& card, UiRoot* root = nullptr,
                            ScrollView* scroll = nullptr, DeckGetter deck = {});
  void SetupDetailsShop(CardDataSubject& card, UiRoot* root = nullptr,
                        ScrollView* scroll = nullptr);
  void SetupDetailsDeck(DeckGetter deck, CardDataSubject& card, UiRoot* root = nullptr,
                        ScrollView* scroll = nullptr);
  /// Nothing happens any more.
  void Reset();

  /// As if the player had done it.
  void InvokeAction(eInteractionType type);
  void Log(std::string_view message) const;

  bool IsDragging() const { return _isDragging; }
  /// What answers the drags may find that the finger only slips.
  void SetIsDragging(bool dragging) { _isDragging = dragging; }
  bool IsLongPressActive() const { return _isLongPressActive; }

  std::function<void()> OnShortPress, OnLongPressBegin, OnLongPressEnd, OnDragBegin;
  /// Gets the drags.
  Ref<ScrollView> ScrollRect;
  /// Off: it can't be moved, so a finger that slips on it goes on holding it.
  bool IsLoose = true;

  void Created() override;
  void EachFrame() override { Evaluate(); }
  void Disabled() override;
  void OnPointerEnter(PointerEvent& event) override;
  void OnPointerExit(PointerEvent& event) override;
  void OnPointerDown(PointerEvent& event) override;
  void OnPointerUp(PointerEvent& event) override;
  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;

 private:
  using OpenDetails = void (*)(Component&, const CardDbRecord&, Rect*, CardDataSubject*,
                               const DeckModel&);

  void SetupDetails(OpenDetails open, CardDataSubject& card, UiRoot* root, ScrollView* scroll,
                    DeckGetter deck);
  void Evaluate();

  // Set in the template.
  Seconds _longPressDurationThreshold = 0.2;
  /// It begins with `SetupDefault`, for screens that want no more.
  bool _expandsByItself = false;

  std::optional<Seconds> _pointerDownTime;  // of a press that is neither short nor long yet
  eInteractionType _lastInteractionType = eInteractionType::ShortPress;
  bool _isPointerDown = false;
  bool _isPointerOverCard = false;
  bool _isDragging = false;
  bool _isLongPressActive = false;

  BOOST_DESCRIBE_CLASS(CardTouchController, (Component), (), (),
                       (_longPressDurationThreshold, _expandsByItself))
};
