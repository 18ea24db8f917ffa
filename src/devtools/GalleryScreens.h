/*
 * Declares the gallery's opener of popups, toasts and an overlay, and the counter that it shows as
 * a toast. GalleryScreens makes counters from its _toast template and gives each a gain through
 * SetGain; the toast routines then show the amount rising to it.
 */
#pragma once

#include <memory>
#include <string>

#include "engine/scene/Template.h"
#include "protocol/menu/Popup.h"
#include "ui/screens/Toastable.h"

class OverlayScreen;
class Text;
class ToastScreen;

/// A counter among the toasts of the gallery.
class GalleryToast : public Component, public IToastable {
 public:
  void SetGain(int gain) { _gain = gain; }

  bool SlidesIn() const override { return true; }
  Task PrepareRoutine() override;
  Task PresentRoutine() override;
  Object* ViewObject() override { return &GetObject(); }

 private:
  void ShowAmount(int amount);

  int _gain = 0;
  Ref<Text> _label;

  // _gain isn't described, since SetGain supplies it at run time; reflection reaches just the
  // label.
  BOOST_DESCRIBE_CLASS(GalleryToast, (Component), (), (), (_label))
};

/// Opens, for the gallery, what lies over other screens.
class GalleryScreens : public Component {
 public:
  void Created() override;

  void ShowPopUp();
  void ShowPicture();
  void ShowWarning();
  void ShowLongText();
  void ShowThree();
  void ShowToasts() { Run(OpenToasts()); }
  void OpenOverlay();
  void CloseOverlay();

 private:
  Until ContentIsThere();
  Task Show(std::shared_ptr<Popup> popup);
  Task OpenToasts();
  void FillToasts(ToastScreen& toasts);

  Ref<OverlayScreen> _overlay;
  Template<GalleryToast> _toast;

  BOOST_DESCRIBE_CLASS(GalleryScreens, (Component),
                       (ShowPopUp, ShowPicture, ShowWarning, ShowLongText, ShowThree, ShowToasts,
                        OpenOverlay, CloseOverlay),
                       (), (_overlay, _toast))
};
