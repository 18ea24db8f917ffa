#pragma once

#include "engine/scene/Template.h"

class SmartScrollRect;

/// A page of the gallery: every card or skin that the server has sent, in one kind of cell. The
/// cell is a dynamic container of either, a `WidgetCosmetic`, or has subjects of cards below it.
class GalleryCatalogue : public Component {
 public:
  void Enabled() override;

 private:
  Task Fill();
  void ShowCard(int index, Rect& cell) const;
  void ShowSkin(int index, Rect& cell) const;

  Ref<SmartScrollRect> _list;
  Ref<Object> _offline;  // says what is missing
  Template<> _cell;
  bool _skins = false;

  BOOST_DESCRIBE_CLASS(GalleryCatalogue, (Component), (), (), (_list, _offline, _cell, _skins))
};
