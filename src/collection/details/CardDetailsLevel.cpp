#include "collection/details/CardDetailsLevel.h"

void CardDetailsLevel::OpenDetails(Component&, const CardDbRecord&, Rect*, CardDataSubject*,
                                   const DeckModel&) {}
void CardDetailsLevel::OpenDetailsShop(Component&, const CardDbRecord&, Rect*, CardDataSubject*,
                                       const DeckModel&) {}
void CardDetailsLevel::OpenDetailsDeckEditor(Component&, const CardDbRecord&, Rect*,
                                             CardDataSubject*, const DeckModel&) {}
