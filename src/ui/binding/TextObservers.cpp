/*
 * Puts strings, card texts, titles, names, times and counts into text components, some of which
 * are hidden when there is nothing to show. Card descriptions take two steps: the base class
 * writes the bare words, then `Format` styles them, at once on enabling and a little later on
 * other updates. `_textNeedsFormatting` links the two steps, so that each text is styled once.
 */
#include "ui/binding/TextObservers.h"

#include "core/DateTimeExtensions.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Text.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(StringDataObserver);
REGISTER_COMPONENT(CardDescriptionDataObserver);
REGISTER_COMPONENT(CardClassDataObserver);
REGISTER_COMPONENT(TitleDataObserver);
REGISTER_COMPONENT(PlayerNameDataObserver);
REGISTER_COMPONENT(TimeDataObserver);
REGISTER_COMPONENT(MilestoneCardsDataObserver);
REGISTER_ENUM(TimeObserverFormat, Display, TimeUntil);

void StringDataObserver::UpdateState() {
  const std::string& value = TypedData()->Value();
  // With a localizer at work, the value is the key of an entry in the table, not the words to
  // show.
  if (HasTarget(_stringLocalizer) && _stringLocalizer->IsEnabled()) {
    _stringLocalizer->SetEntry(value, _localizationTable);
  } else if (_formatString.empty()) {
    Target(_text).SetText(value);
  } else {
    Target(_text).Say(_formatString, {value});
  }
}

void CardDescriptionDataObserver::UpdateState() {
  StringDataObserver::UpdateState();
  // The flag is raised here, and a task starts only if it was down. Further updates before that
  // task gets to run share it.
  if (!std::exchange(_textNeedsFormatting, true)) Run(FormatText());
}

// The flag is lowered first so that the redraw counts as new text. A task the redraw starts finds
// the flag down again after `Format` and does nothing.
void CardDescriptionDataObserver::ObserverOnEnable() {
  // The text beside it may have gone back to the bare words.
  _textNeedsFormatting = false;
  Redraw();
  Format();  // what comes into view is finished
}

// The condition fails when first asked and holds the second time, which is what makes the task
// wait.
Task CardDescriptionDataObserver::FormatText() {
  // What a touch has opened gets this far before it is drawn.
  co_await Until([asked = false]() mutable { return std::exchange(asked, true); });
  Format();
}

void CardDescriptionDataObserver::Format() {
  // Whoever comes first lowers the flag, so text that is already styled isn't run through the
  // styler again.
  if (!std::exchange(_textNeedsFormatting, false)) return;
  Text& text = Target(_text);
  text.SetText(TextAutoStyler::Format(text.GetText()).description);
}

void CardClassDataObserver::UpdateState() {
  Target(_text).SetText(TextAutoStyler::Format(TypedData()->Value()).description);
}

void TitleDataObserver::UpdateState() {
  Text& text = Target(_tmpText);
  const std::string& title = TypedData()->Title();
  if (!title.empty()) text.SetText(title);
  // An empty title leaves the old words in place, but hidden.
  text.GetObject().SetActive(!title.empty());
}

void PlayerNameDataObserver::UpdateState() {
  const PlayerNameAndHash& name = TypedData()->NameAndHash();
  Text& text = Target(_text);
  if (_showHash) {
    name.SetFullNameWithFormatting(text);
  } else {
    // As a value, because a player's name may be the same as a label.
    text.Say("{0}", {EscapeMarkup(name.GetDisplayName())});
  }
}

void TimeDataObserver::UpdateState() {
  Text& text = Target(_text);
  const DateTime time = TypedData()->Time();
  // `DateTime::Max()` counts as no time at all, so it hides the text just as a time gone by does.
  const bool isAhead = time > DateTime::UtcNow() && time != DateTime::Max();
  text.GetObject().SetActive(isAhead);
  if (_plate) _plate->SetActive(isAhead);
  if (!isAhead) return;
  text.SetText(_format == TimeObserverFormat::Display
                   ? Format::Date(time, "d")
                   : DateTimeExtensions::ToTimeRemainingString(time, false));
}

Task TimeDataObserver::CountDown() {
  // Draws at once, then every second for as long as the task lives. This also hides the text once
  // the time has passed, without new data.
  for (;; co_await Pause(1, Pause::Clock::Real)) {
    // The task may run before there is data, and `UpdateState` needs some.
    if (TypedData()) UpdateState();
  }
}

void MilestoneCardsDataObserver::UpdateState() {
  const size_t count = TypedData()->CardsIDs().size();
  Target(_countText).SetText(std::to_string(count));
  // The count is written even when it is 0, but then the observer's own object goes off.
  GetObject().SetActive(count > 0);
}
