/*
 * Steps through UTF-8 text by characters or words with ICU's break iterators, and counts
 * characters. Positions are byte offsets, and a step ends between 0 and the size of the text. The
 * steps share one iterator for each thread and kind, which is given its text anew at each call, so
 * none may build on where an earlier one left it.
 */
#include "engine/draw/text/TextSteps.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/draw/text/TextLayout.h"

UBreakIterator* TextBreaks(UBreakIteratorType type) {
  struct Owner {
    UBreakIterator* iterators[3] = {};
    ~Owner() {
      for (UBreakIterator* each : iterators) ubrk_close(each);
    }
  };
  thread_local Owner owner;
  // A reference into the array, so that an iterator opened below is kept for later calls. Its
  // three places cover characters, words and lines; UBRK_SENTENCE would lie beyond them.
  UBreakIterator*& iterator = owner.iterators[type];
  if (!iterator) {
    UErrorCode error = U_ZERO_ERROR;
    iterator = ubrk_open(type, "", nullptr, 0, &error);
    if (U_FAILURE(error)) LogError("ICU can't tell where texts may break: {}", u_errorName(error));
  }
  return iterator;
}

namespace {
/// Calls `use` with an iterator over UTF-8 text; positions are bytes.
template <class Use>
size_t WithBreaks(UBreakIteratorType type, std::string_view text, size_t otherwise, Use use) {
  UBreakIterator* iterator = TextBreaks(type);
  if (!iterator) return otherwise;
  UErrorCode error = U_ZERO_ERROR;
  UText* opened = utext_openUTF8(nullptr, text.data(), int64_t(text.size()), &error);
  // ICU does nothing when the error is already set, so the one check below also covers a failed
  // opening.
  ubrk_setUText(iterator, opened, &error);
  const size_t result = U_SUCCESS(error) ? use(iterator) : otherwise;
  utext_close(opened);
  return result;
}

size_t Next(UBreakIteratorType type, std::string_view text, size_t position) {
  if (position >= text.size()) return text.size();
  return WithBreaks(type, text, position + 1, [&](UBreakIterator* iterator) {
    const int32_t next = ubrk_following(iterator, int32_t(position));
    return next == UBRK_DONE ? text.size() : size_t(next);
  });
}

size_t Previous(UBreakIteratorType type, std::string_view text, size_t position) {
  position = std::min(position, text.size());
  if (position == 0) return 0;
  return WithBreaks(type, text, position - 1, [&](UBreakIterator* iterator) {
    const int32_t previous = ubrk_preceding(iterator, int32_t(position));
    return previous == UBRK_DONE ? 0 : size_t(previous);
  });
}

bool BeginsWithBlank(std::string_view text, size_t position) {
  return position < text.size() && (text[position] == ' ' || text[position] == '\n');
}
}  // namespace

size_t NextCharacter(std::string_view text, size_t position) {
  return Next(UBRK_CHARACTER, text, position);
}

size_t PreviousCharacter(std::string_view text, size_t position) {
  return Previous(UBRK_CHARACTER, text, position);
}

size_t NextWord(std::string_view text, size_t position) {
  // Passes boundaries that stand before a blank: in "one two" the step from 0 finds 3, a space,
  // and goes on to 4.
  do position = Next(UBRK_WORD, text, position);
  while (BeginsWithBlank(text, position));
  return position;
}

size_t PreviousWord(std::string_view text, size_t position) {
  do position = Previous(UBRK_WORD, text, position);
  while (position > 0 && BeginsWithBlank(text, position));
  return position;
}

int CountCharacters(std::string_view text) {
  return int(WithBreaks(UBRK_CHARACTER, text, text.size(), [&](UBreakIterator* iterator) {
    size_t count = 0;
    // The first boundary is the start and ends no character, so it isn't counted.
    ubrk_first(iterator);
    while (ubrk_next(iterator) != UBRK_DONE) ++count;
    return count;
  }));
}
