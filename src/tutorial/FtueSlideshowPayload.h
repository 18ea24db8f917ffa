#pragma once

#include <functional>
#include <vector>

#include "engine/motion/Tween.h"
#include "protocol/tutorial/FtueRecord.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class DataSubject;
class Image;
class PopUp;
class Text;

/// One picture of a hint, with its words.
class FtueSlide : public Component {
 public:
  /// The content's text is a key.
  void PopulateUI(const FtueSlideContent& content);

 private:
  // Set in the template.
  Ref<Image> _image;
  Ref<DataSubject> _subject;

  BOOST_DESCRIBE_CLASS(FtueSlide, (Component), (), (), (_image, _subject))
};

/// A hint of several pictures to leaf through, inside a pop-up. Its button "Next" becomes "Got it!"
/// on the last one, and closes it.
class FtueSlideshowPayload : public WidgetOwner {
 public:
  /// Queues its pop-up. `onClose` is called however that goes.
  static void Open(const Component& requester, const FtueRecord& record,
                   std::function<void()> onClose);

  void Populate(const FtueRecord& record);
  void SetButtons(Button& back, Button& next);
  void NextSlide() { GoTo(_currentSlide + 1); }
  void PreviousSlide() { GoTo(_currentSlide - 1); }

  void Destroyed() override;

 private:
  Task WireButtons(Ref<PopUp> popUp);
  void OnNext();
  void GoTo(int slide);
  void ShowProgress();
  bool IsOnLastSlide() const { return _currentSlide + 1 >= int(_progressDots.size()); }

  // Set in the template.
  Ref<Rect> _slidesParent;
  Template<FtueSlide> _slideTemplate;
  Ref<Text> _progressText;  // the dots stand before it
  Template<Image> _progressDotTemplate;
  Color _seenDotColor, _defaultDotColor;
  Seconds _slideTransitionDuration = 0.25;

  std::vector<Ref<Image>> _progressDots;  // one for each slide
  int _currentSlide = 0;
  Tween _sliding;
  Ref<Button> _backButton, _nextButton;

  BOOST_DESCRIBE_CLASS(FtueSlideshowPayload, (WidgetOwner), (), (),
                       (_slidesParent, _slideTemplate, _progressText, _progressDotTemplate,
                        _seenDotColor, _defaultDotColor, _slideTransitionDuration))
};
