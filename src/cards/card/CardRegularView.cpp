/*
 * Changes the look of a card template. CardRegularView darkens, selects or disables it on request,
 * at once or over its fade time. CardFaceObserver follows the bound card: it first switches the
 * nodes that fit its type, then asks for the pictures by key, and stops after the nodes if the
 * face is unknown.
 */
#include "cards/card/CardRegularView.h"

#include "engine/device/Format.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(CardRegularView);
REGISTER_COMPONENT(CardFaceObserver);

namespace {
void Switch(const Ref<Object>& part, bool on) {
  if (part) part->SetActive(on);
}
}  // namespace

void CardRegularView::ToggleDarken(bool inState) {
  GroupFade& face = (_face ? *_face : GetObject()).GetOrAdd<GroupFade>();
  const Color tint = inState ? _darkTint : Color{};
  if (_fadeTime == 0) return face.SetTint(tint);
  TintTo(face, tint, _fadeTime);
}

void CardRegularView::ToggleSelected(bool inState) {
  // With a fade time the overlay must exist and have a GroupFade; without one it may be missing.
  if (_fadeTime == 0) return Switch(_selectedOverlay, inState);
  FadeTo(*_selectedOverlay->Get<GroupFade>(), inState ? 1 : 0, _fadeTime);
}

void CardRegularView::ToggleDisabled(bool inState) {
  Switch(_disabledOverlay, inState);
}

void CardFaceObserver::UpdateState() {
  const CardData& card = TypedData()->CardData();
  const CardDbRecord& record = card.card_db_record;
  const bool hasFace = !card.IsHidden() && record.card_class != CardClassNil;
  const bool isSuperpower = record.card_type == CardType::Superpower;
  const bool isFriend = record.card_type == CardType::Friend;
  Switch(_friend, hasFace && isFriend);
  Switch(_power, hasFace && !isFriend);
  Switch(_back, !hasFace);
  Switch(_star, hasFace && record.is_legendary);
  Switch(_health, hasFace && isFriend);
  Switch(_cost, hasFace && !isSuperpower);
  Switch(_bolt, hasFace && isSuperpower);
  if (!hasFace) return;

  // Moves the name only when the kind changes, since the offsets are shifted from where they
  // stand. With a heart room of (10, 20), a first non-friend moves the left edge by -10 and the
  // right by 20, a second one changes nothing, and the next friend takes both back.
  if (_name && std::exchange(_nameIsWide, !isFriend) == isFriend) {
    const Vec2 growth = isFriend ? -_heartRoom : _heartRoom;
    _name->SetOffsets(_name->OffsetMin() - Vec2{growth.x, 0},
                      _name->OffsetMax() + Vec2{growth.y, 0});
  }

  const std::string cardClass = record.GetCanonicalClassName();
  // A legendary superpower gets the legendary frame.
  const std::string frame = record.is_legendary ? "Legendary"
                            : isSuperpower      ? "Superpower"
                                                : cardClass;
  const bool hasOwnArt = isSuperpower && !_superpowerArt.empty();
  Show(_artPicture, _art, hasOwnArt ? _superpowerArt : Format::Text(_artKey, {cardClass}));
  Show(_framePicture, _frame, Format::Text(_frameKey, {frame}));
  Show(_emblemPicture, _emblem, "ClassIcons[" + cardClass + "]");
}

void CardFaceObserver::Show(PictureLoad& picture, const Ref<Image>& image, const std::string& key) {
  if (!image || picture.Key() == key) return;
  picture.Show(*this, *image, key, [image](bool shown) { image->SetEnabled(shown); });
  // Hides the former picture until the callback reports the new one, unless that is there already.
  image->SetEnabled(picture.IsShown());
}
