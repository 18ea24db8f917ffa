#pragma once

class Object;

// Layers take turns in one place: the new one comes from a side and pushes the old one out. `side`:
// 1 for the right, -1 for the left; with 0 the change is there at once.

/// A layer that is still on its way out turns round.
void SlideIn(Object& layer, float side);
/// `side`: where the new one comes from. Once it is out it is switched off.
void SlideOut(Object& layer, float side);
