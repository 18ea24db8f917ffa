#pragma once

class CardDataSubject;
class Component;
class Rect;
struct CardDbRecord;
struct DeckModel;

/// The screens with all about one card. They belong to the collection, which says here how to open
/// them.
namespace CardDetails {
using Open = void (*)(Component& context, const CardDbRecord& card, Rect* parent,
                      CardDataSubject* source, const DeckModel& deck);

/// From the collection, the shop and the deck editor.
struct Screens {
  Open viewable, shop, deckEditor;
};
inline Screens screens;
}  // namespace CardDetails
