/*
 * Fills a picture and a text from an article. The pop-up's Initialize only checks that there is a
 * current pop-up and passes it on to the article's, which does the work for both; the picture
 * appears later, when its sprite has loaded.
 */
#include "ui/popups/PopUpImagePayload.h"

#include "core/assets/AssetLoader.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "engine/Log.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/popups/PopUpScreen.h"

REGISTER_COMPONENT(PopUpImagePayload);

void PopUpImagePayload::Initialize(PopUp& popUp) {
  if (!popUp.CurrentPopup()) {
    return LogError(
        "No recorded ShowPopUpCommand when trying to show PopUpImagePayload. Can't show image; "
        "aborting.");
  }
  Initialize(*popUp.CurrentPopup());
}

void PopUpImagePayload::Initialize(const ArticleBase& article) {
  // Only a Popup has a body text; for other articles the subject is left as it is.
  if (const auto* popup = dynamic_cast<const Popup*>(&article)) {
    _dataSubject->Set(StringDataElement(popup->Data.BodyText), "Body");
  }
  _image->SetEnabled(false);
  const std::string key =
      GetService<AssetLoader>()->TryToGetValidAssetKeyForSprite(article.AssetKey);
  // The callback holds its own copy of the image reference and doesn't need this component.
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(*_image, key, {}, [image = _image](auto&) {
    image->SetEnabled(true);
    image->SetKeepAspect(true);
    FadeTo(*image, 1, 0.15).From(0.f).Unscaled();
  });
}
