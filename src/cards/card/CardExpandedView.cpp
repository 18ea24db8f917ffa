/*
 * Shows a card enlarged, with boxes that explain its states and terms. The controller on the small
 * card spawns the view, copies the card's data into the view's own subject, has the boxes built
 * and then activates it. If status boxes are wanted, a task keeps copying the small card's data
 * until the view is hidden. Hiding starts the exit animation, and a view that is still there is
 * recycled at the next showing or when the small card is disabled.
 */
#include "cards/card/CardExpandedView.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardTextBoxes.h"
#include "cards/card/TooltipAnchor.h"
#include "core/StringExtensions.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/LocalizationUtilities.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(CardExpandedView);
REGISTER_COMPONENT(CardExpandedViewController);
REGISTER_COMPONENT(RaycastBackgroundTarget);

namespace {
// A missing element counts as false, 0 or an empty text, so callers needn't check for it. The
// value is returned as a copy, because the element may go when this returns.
template <class Element>
auto ValueOf(const DataSubject& card, std::string_view tag) {
  const auto element = card.Get<Element>(tag);
  return element ? element->Value() : std::decay_t<decltype(element->Value())>();
}

std::vector<std::string> StatusTerms(const DataSubject& card) {
  std::vector<std::string> terms;
  if (ValueOf<BoolDataElement>(card, "IsGlitched")) terms.push_back("Glitched");
  if (ValueOf<BoolDataElement>(card, "IsFractured")) terms.push_back("Fractured");
  if (ValueOf<IntDataElement>(card, "BloomCount") > 0) terms.push_back("Bloom");
  return terms;
}

/// Of an entry such as "Glitch: Blocks until end of Round", as the boxes for keywords have it.
std::string MeaningIn(std::string_view entry) {
  using namespace String_Extensions;
  // The styled term in front and the space after it are cut off, which leaves the wording that
  // UpdateJargon looks for at the end of the keyword texts.
  return Texts::Say(Trim(RemoveUpToAndIncluding(entry, "</style>")));
}

/// Where cards are translated the subject holds a key, which has no terms in it.
std::string DescriptionOf(const CardDataSubject& card) {
  const std::string text = ValueOf<StringDataElement>(card, "Description");
  // The check for a card has to come first, as GetCardDbRecord throws without one.
  const bool isKey =
      card.CardDataElement() &&
      text == LocalizationUtilities::GetCardDescriptionLocKey(card.GetCardDbRecord());
  return isKey ? card.GetCardDbRecord().description : text;
}
}  // namespace

CardDataSubject& CardExpandedView::CardDataSubject() const {
  return *Get<::CardDataSubject>();
}

void CardExpandedView::Enabled() {
  Seconds delay = 0;
  for (Object* box : _jargon->GetObject().Children()) {
    // Raised before its use, so with the default times the first box starts at 0.04 s and the
    // third at 0.12 s. As one takes 0.15 s to grow, they overlap.
    delay += _boxInterval;
    ScaleTo(box->GetRect(), 1, _boxGrowth).From(0.f).Delay(delay).Ease(Ease::OutCubic).Unscaled();
  }
}

void CardExpandedView::ToggleJargon(bool inState, bool inShowStatus) {
  _jargon->GetObject().SetActive(inState);
  if (inState) UpdateJargon(inShowStatus);
}

void CardExpandedView::UpdateJargon(bool showStatus) {
  // The boxes of the last call go first, as this also runs again on a view that is already
  // showing.
  RecycleAllWidgets();
  auto keywords = TextAutoStyler::Format(DescriptionOf(CardDataSubject())).jargonTooltips;
  for (const std::string& term :
       showStatus ? StatusTerms(CardDataSubject()) : std::vector<std::string>()) {
    const std::string entry = TextAutoStyler::GetJargonForTerm(term);
    Spawn(_statusTemplate, _jargon).Init(entry, term, TextAutoStyler::GetIconStyle(term));
    // The term may stand in the card's text, too: it is explained once.
    std::erase_if(keywords, [meaning = MeaningIn(entry)](const std::string& text) {
      // Compares the end only, since a keyword text has its term in front of the meaning.
      return text.ends_with(meaning);
    });
  }
  for (const std::string& text : keywords) Spawn(_keywordTemplate, _jargon).Init(text);
}

// Both setters come through here, so they work in either order and share one root.
UiRoot& CardExpandedView::SortedRoot() {
  UiRoot& root = GetObject().GetOrAdd<UiRoot>();
  root.SetOverrideSorting(true);
  return root;
}

void CardExpandedView::SetSortingLayer(std::string_view layer) {
  SortedRoot().SetLayer(layer);
}

void CardExpandedView::SetSortingOrder(int order) {
  SortedRoot().SetOrder(order);
}

void CardExpandedView::OnOutOfBoundsTap(std::function<void()> action) {
  _onOutOfBoundsTap = std::move(action);
  _outOfBoundsRaycastCapture->GetObject().SetActive(true);
}

// Presses on the large card end here too, and don't reach the small one that it hangs on.
void CardExpandedView::OnPointerDown(PointerEvent& event) {
  const bool isBeside = event.over == &_outOfBoundsRaycastCapture->GetObject();
  if (isBeside && _onOutOfBoundsTap) _onOutOfBoundsTap();
}

void CardExpandedViewController::Created() {
  // A large view may have been shown already; its anchor must then stay on.
  if (GetWidgets(_viewTemplate).empty()) Get<TooltipAnchor>()->SetEnabled(false);
}

void CardExpandedViewController::Disabled() {
  RecycleWidgets(_viewTemplate);
  if (_pictures) _pictures->Destroy();
}

void CardExpandedViewController::OnPointerDown(PointerEvent&) {
  // Nothing here resets _pictures after Destroy, so this check relies on the Ref being empty once
  // its object is gone.
  if (!_pictures) _pictures = Instantiate(_picturesTemplate, *this);
}

void CardExpandedViewController::OnPointerUp(PointerEvent&) {
  if (_pictures) _pictures->Destroy();
}

CardExpandedView& CardExpandedViewController::ShowExpandedView(std::string_view sortingLayer,
                                                               int sortingOrder,
                                                               bool tapOutsideToClose) {
  // Hiding ends the old task and lets the old view play its exit; recycling then removes that view
  // at once, so that two are not seen together. Hiding also turns the anchor off, which is why it
  // is enabled after this.
  HideExpandedView();
  RecycleWidgets(_viewTemplate);
  TooltipAnchor& anchor = *Get<TooltipAnchor>();
  anchor.SetEnabled(true);
  CardExpandedView& view = Spawn(_viewTemplate, anchor.TopRoot(), false);
  const auto* card = FindAbove<CardDataSubject>();
  view.CardDataSubject().CopyData(card);
  view.SetSortingLayer(sortingLayer);
  view.SetSortingOrder(sortingOrder);
  view.ToggleJargon(true, _showStatusJargon);
  if (tapOutsideToClose) view.OnOutOfBoundsTap([this] { HideExpandedView(); });
  // Comes after ToggleJargon, because Enabled animates the boxes that exist at that moment.
  view.GetObject().SetActive(true);
  anchor.AddTooltip(view);
  if (card && _showStatusJargon) _following = Run(FollowCard(view, *card));
  return view;
}

Task CardExpandedViewController::FollowCard(CardExpandedView& view, const DataSubject& card) {
  const CardDataSubject& large = view.CardDataSubject();
  for (;;) {
    // Noted before the wait, to compare with after the copy. A change of health alone raises no
    // new term, so the boxes stay; a card that becomes glitched has them rebuilt.
    const auto explained = std::pair(StatusTerms(large), DescriptionOf(large));
    // The revision is captured once, when the wait begins. If it was 7, the task sleeps until the
    // card reports another number.
    co_await Until([&card, shown = card.Revision()] { return card.Revision() != shown; });
    view.CardDataSubject().CopyData(&card);
    if (explained != std::pair(StatusTerms(large), DescriptionOf(large))) {
      view.ToggleJargon(true, _showStatusJargon);
    }
  }
}

CardExpandedView& CardExpandedViewController::ShowExpandedView(const UiRoot* root,
                                                               bool tapOutsideToClose) {
  if (!root) return ShowExpandedView(CardExpandedView::kSortingLayer, 0, tapOutsideToClose);
  // One above the root's order: a root at 5 puts the view at 6 on the same layer.
  return ShowExpandedView(root->Layer(), root->Order() + 1, tapOutsideToClose);
}

void CardExpandedViewController::HideExpandedView() {
  // Stopped first, so that a view on its way out no longer changes its text or boxes.
  _following.Stop();
  Get<TooltipAnchor>()->SetEnabled(false);
  for (CardExpandedView* view : GetWidgets(_viewTemplate)) view->Get<Animator>()->Trigger("Out");
}
