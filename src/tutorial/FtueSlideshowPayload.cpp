/*
 * Shows the slides of a hint side by side on a strip inside a pop-up, and moves the strip to leaf
 * through them. Open queues the pop-up; once that initializes, Populate builds the slides and
 * WireButtons waits for the two buttons to exist. From then on a tap goes through GoTo, which sets
 * the current slide, starts the movement and refreshes the counter, dots and buttons. The number
 * of dots serves as the number of slides throughout.
 */
#include "tutorial/FtueSlideshowPayload.h"

#include "core/ServiceLocator.h"
#include "core/ShowPopup.h"
#include "core/assets/AssetLoader.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/LocalizationUtilities.h"
#include "ui/popups/PopUpScreen.h"

REGISTER_COMPONENT(FtueSlide);
REGISTER_COMPONENT(FtueSlideshowPayload);

namespace {
// Used both as the button's text and as the name by which WireButtons finds it, so the two can't
// drift apart.
constexpr const char* kPreviousSlide = "Prev";
constexpr const char* kNextSlide = "Next";
}  // namespace

void FtueSlide::PopulateUI(const FtueSlideContent& content) {
  _subject->Set(StringDataElement(content.Text), "Description");
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_image, content.AssetKey);
}

void FtueSlideshowPayload::Open(const Component& requester, const FtueRecord& record,
                                std::function<void()> onClose) {
  auto popup = std::make_shared<Popup>();
  popup->Title = record.Title;
  popup->PayloadPrefabKey = "PopUpPayload/ShopSlideshowPayload";
  PopupData& data = popup->Data;
  data.IsHint = true;
  data.CloseButton = true;
  data.ColorScheme = PopupData::ColorSchemeOptions::Default;
  data.ButtonTexts = {kPreviousSlide, kNextSlide};
  data.ButtonActions = {{}, {}};  // without these the buttons would close the pop-up
  // Runs when the pop-up is set up, perhaps long after Open has returned; hence the copy of the
  // record.
  data.InitializeAction = [record](PopUp& popUp) {
    auto* slides = popUp.Find<FtueSlideshowPayload>();
    if (!slides) return;
    slides->Populate(record);
    slides->Run(slides->WireButtons(popUp));
  };
  data.CloseAction = WhenGone(std::move(onClose));
  ShowPopup(requester, std::move(popup));
}

void FtueSlideshowPayload::Populate(const FtueRecord& record) {
  RecycleAllWidgets();
  _progressDots.clear();
  for (int i = 0; i < int(record.Slides.size()); ++i) {
    FtueSlide& slide = Spawn(_slideTemplate, _slidesParent, false);
    slide.PopulateUI(
        {record.Slides[size_t(i)].AssetKey, LocalizationUtilities::GetFtueTextLocKey(record, i)});
    slide.GetObject().SetActive(true);
    // The anchors are in widths of the parent: slide 2 reaches from 2 to 3, two full widths to the
    // right of the first.
    slide.GetRect().SetAnchors({float(i), 0}, {float(i + 1), 1});
    _progressDots.emplace_back(Spawn(_progressDotTemplate, _progressText->GetObject().Parent()));
  }
  _progressText->GetObject().SetSiblingIndex(-1);
  // The buttons are usually not known yet; then this stops after the dots, and SetButtons calls it
  // again.
  ShowProgress();
}

Task FtueSlideshowPayload::WireButtons(Ref<PopUp> popUp) {
  // The pop-up names its buttons after their texts.
  const auto find = [popUp](const char* name) -> Button* {
    Object* button = popUp->GetObject().FindByName(name);
    return button ? button->Get<Button>() : nullptr;
  };
  co_await Until([find] { return find(kPreviousSlide) && find(kNextSlide); });
  SetButtons(*find(kPreviousSlide), *find(kNextSlide));
}

void FtueSlideshowPayload::SetButtons(Button& back, Button& next) {
  _backButton = back;
  _nextButton = next;
  back.clicked.Add(this, &FtueSlideshowPayload::PreviousSlide);
  next.clicked.Add(this, &FtueSlideshowPayload::OnNext);
  ShowProgress();
}

void FtueSlideshowPayload::OnNext() {
  if (!IsOnLastSlide()) return NextSlide();
  // GoTo makes the last slide current before it has moved in, so without this a second quick tap
  // would close the pop-up.
  if (_sliding.Running()) return;  // a double tap: the last slide is still to be seen
  if (auto* popUp = FindAbove<PopUp>()) popUp->OnClose();
}

void FtueSlideshowPayload::GoTo(int slide) {
  // Ignores a step before the first slide or past the last.
  if (slide < 0 || slide >= int(_progressDots.size())) return;
  // Set before the movement ends, so a tap during it counts from the slide that is coming. With a
  // parent 800 wide, slide 2 puts the strip at -1600.
  _currentSlide = slide;
  _sliding =
      MoveTo(*_slidesParent, {-_slidesParent->Width() * float(slide), 0}, _slideTransitionDuration)
          .Along(Axis::Horizontal);
  ShowProgress();
}

void FtueSlideshowPayload::ShowProgress() {
  _progressText->SetText(fmt::format("{}/{}", _currentSlide + 1, _progressDots.size()));
  for (size_t i = 0; i < _progressDots.size(); ++i) {
    // Dots up to and including the current one count as seen: on the second of four slides the
    // text is "2/4" and two dots are lit.
    _progressDots[i]->SetColor(int(i) <= _currentSlide ? _seenDotColor : _defaultDotColor);
  }
  if (!_backButton || !_nextButton) return;
  _backButton->GetObject().SetActive(_progressDots.size() > 1);
  _backButton->SetInteractable(_currentSlide > 0);
  // The label may change freely, since the buttons were looked up once and are kept by reference.
  _nextButton->Find<Text>()->SetText(IsOnLastSlide() ? "Got it!" : kNextSlide);
}

void FtueSlideshowPayload::Destroyed() {
  // The loader may already be gone when the game shuts down.
  if (auto* assets = GetService<AssetLoader>()) assets->ReleaseAnyContaining("FtueSlides");
  WidgetOwner::Destroyed();
}
