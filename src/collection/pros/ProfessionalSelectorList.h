#pragma once

#include <functional>
#include <set>

#include "ui/binding/PictureLoad.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class CardDataSubject;
class Image;
class OverlayScreen;
class Text;
struct CardDbRecord;
struct ProfessionalDbRecord;

/// One pro in a list, with his superpowers; a shadow until he is discovered.
class ProfessionalSelectorItem : public WidgetOwner {
 public:
  using OnSelect = std::function<void(int32_t proId)>;

  void Initialize(const ProfessionalDbRecord& record, bool selected, bool discovered,
                  bool onlyDefaultSuperpowers);
  void SetButtonCallback(OnSelect callback, bool interactable);
  void OnClick();

 private:
  void ShowWhenLoaded(PictureLoad& picture, Image& image, const std::string& key);
  void ShowSuperpower(CardDataSubject& card, const CardDbRecord& superpower);

  // Set in the template.
  Ref<Image> _classImage, _professionalImage, _backgroundImage;
  Ref<Text> _nameTextMesh, _lockedTextMesh;
  Ref<Object> _imageIsSelected, _lockImage;
  Ref<Button> _button;
  Ref<Rect> _superpowerParent;
  Template<CardDataSubject> _superpowerTemplate;

  int32_t _proId = 0;
  OnSelect _onSelectPro;
  PictureLoad _portrait, _emblem;

  BOOST_DESCRIBE_CLASS(ProfessionalSelectorItem, (WidgetOwner), (OnClick), (),
                       (_classImage, _professionalImage, _backgroundImage, _nameTextMesh,
                        _lockedTextMesh, _imageIsSelected, _lockImage, _button, _superpowerParent,
                        _superpowerTemplate))
};

/// Pros to choose from, over the screen. It tells which one was tapped, and stays until it is
/// closed.
class ProfessionalSelectorList : public WidgetOwner {
 public:
  /// `forcedProIds`: only these, whether the player has discovered them or not. Empty: all.
  void Initialize(int32_t currentSelection, ProfessionalSelectorItem::OnSelect onSelect,
                  const std::set<int32_t>& forcedProIds, bool showBackButton);
  void OnClickBackButton();
  /// Even without a back button, and while it is still opening.
  void Close();

  void Enabled() override;

 private:
  void ShowPros();

  // Set in the template.
  Template<ProfessionalSelectorItem> _itemTemplate;
  Ref<Rect> _items;
  Ref<Object> _backButton;
  Ref<OverlayScreen> _screen;

  int32_t _currentSelection = 0;
  ProfessionalSelectorItem::OnSelect _onSelect;
  std::set<int32_t> _forcedProIds;
  bool _showBackButton = false;

  BOOST_DESCRIBE_CLASS(ProfessionalSelectorList, (WidgetOwner), (OnClickBackButton), (),
                       (_itemTemplate, _items, _backButton, _screen))
};
