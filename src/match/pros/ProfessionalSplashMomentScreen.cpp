/*
 * Stages a played superpower for as long as its command lasts. The handler fills in the words and
 * looks for a picture: if there is one, Slide runs once it has loaded; if not, the moment is sent
 * on as a Superpower emote with the same duration. Slide switches the object on and its sequence
 * switches it off again.
 */
#include "match/pros/ProfessionalSplashMomentScreen.h"

#include "cards/card/CardDataSubject.h"
#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoader.h"
#include "core/audio/AudioManagerService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/board/CardManager.h"
#include "net/playback/Player.h"
#include "protocol/match/ProfessionalMoments.h"
#include "ui/binding/LookElements.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(ProfessionalSplashMomentScreen);

void ProfessionalSplashMomentScreen::Created() {
  // Set up here and not on enabling, since the object is off between moments and is switched on by
  // the command itself.
  Listen(&ProfessionalSplashMomentScreen::OnProfessionalSplashMomentCommand);
  _imageMain->SetEnabled(false);
  GetObject().SetActive(false);
}

void ProfessionalSplashMomentScreen::OnProfessionalSplashMomentCommand(
    const ScheduledCommand<ProfessionalSplashMomentCommand>& moment) {
  _textTitle->SetText(moment->title);
  _textDescription->SetText(TextAutoStyler::Format(Texts::Say(moment->description)).description);
  _picture.Forget();
  if (GetService<AssetLoader>()->DoesKeyExist(moment->resource_name)) {
    const auto* player = GetService<Player>();
    _colors->Set(ColorDataElement(player->GetColor(moment->player_id, true)), "Primary");
    _colors->Set(ColorDataElement(player->GetColor(moment->player_id, false)), "Secondary");
    // The length is copied, because the command may be gone when the picture arrives. Without a
    // picture or a length there is nothing to time, and the screen stays off.
    _picture.Show(*this, *_imageMain, moment->resource_name,
                  [this, length = moment.DurationS()](bool shown) {
                    if (shown && length > 0) Slide(length);
                  });
  } else {
    const ProfessionalEmoteCommand emote{.emote = ProfessionalEmoteType::Superpower,
                                         .player_id = moment->player_id,
                                         .title = moment->title,
                                         .description = moment->description,
                                         .card_id = moment->card_id};
    DispatchEvent(ScheduledCommand<ProfessionalEmoteCommand>(emote, moment.DurationMs));
  }
  const auto* cards = GetService<CardManager>();
  if (!cards->HasCard(moment->card_id)) return;
  GetService<AudioManagerService>()->PlaySfxSuperpower(
      cards->GetCardById(moment->card_id)->GetCardName());
}

void ProfessionalSplashMomentScreen::Slide(Seconds length) {
  // A sequence left over from the last moment would switch the object off in the middle of this
  // one.
  _slide.Stop();
  GetObject().SetActive(true);
  _imageMain->SetEnabled(true);
  _imageFade->SetColor(_imageFade->GetColor().WithAlpha(0));
  _words->SetAlpha(0);
  _band->SetScale({1, 0, 1});
  // Half a picture's width is added at both ends of the run: at a width of 800 he starts 400
  // before the first marker and stops 400 past the second.
  const Vec3 half{_imageMain->GetRect().Width() / 2, 0, 0};
  _mover->SetLocalPosition(_moveBegin->LocalPosition() - half);

  // The board is to be free again a fade's time before the next command.
  const Seconds end = std::max(length - _fadeTime, 2 * _fadeTime);
  const Seconds closing = _fadeTime / 2;
  // The times count from the start, so the steps overlap. In 3 seconds the band opens at 0.22, he
  // runs from 0.33 to 2.67, the words come at 0.6 and begin to go at 2.4, and the band closes from
  // about 2.5.
  _slide =
      Sequence(this)
          .Insert(0, FadeTo(*_imageFade, _darkness, _fadeTime))
          // Just before he comes: it is never seen without him.
          .Insert(_fadeTime * 2 / 3, ScaleTo(*_band, 1, _fadeTime / 2).Ease(Ease::OutBack))
          .Insert(0.2 * length, FadeTo(*_words, 1, _fadeTime))
          .Insert(_fadeTime, MoveLocalTo(*_mover, _moveEnd->LocalPosition() + half, end - _fadeTime)
                                 .Ease(_curvePosition))
          .Insert(0.8 * length, FadeTo(*_words, 0, _fadeTime))
          .Insert(end - closing, ScaleTo(*_band, Vec2{1, 0}, closing).Ease(Ease::InQuad))
          .Insert(end - closing, FadeTo(*_imageFade, 0, closing))
          .CallAt(end, [this] { GetObject().SetActive(false); });
}
