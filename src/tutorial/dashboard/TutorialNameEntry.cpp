/*
 * Shows the name panel, sends the name that the player types and closes when he has one.
 * AskForName only waits: a click or the return key sends the request, and OnReply either raises
 * _nameEntryAccepted or opens the form again. Typing turns the button on and off, and _isWaiting
 * keeps a second request from going out while one is under way.
 */
#include "tutorial/dashboard/TutorialNameEntry.h"

#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/InputField.h"
#include "menu/account/LoginScreen.h"
#include "net/Ask.h"
#include "net/NetworkedConnection.h"
#include "protocol/players/PlayerNameAndHash.h"
#include "protocol/session/PlayerAccount.h"
#include "ui/kit/animation/TavoSpinner.h"

REGISTER_COMPONENT(TutorialNameEntry);

namespace {
constexpr Seconds kPanelFade = 0.33;
}

void TutorialNameEntry::Created() {
  const auto remember = [](Graphic& graphic) {
    const Rect& rect = graphic.GetRect();
    return Outline{graphic, rect.OffsetMin(), rect.OffsetMax(), graphic.GetColor()};
  };
  // The order counts, as CheckLetsRockInteractable uses hasName as the index: 0 is the field, 1
  // the button. The template's values must be taken before that first check, which hides one
  // outline and sets the other moving.
  _outlines = {remember(*imageInputFieldNameOutline), remember(*imageButtonOutline)};
  // Forced, because the button may already be in the state that fits the text, and the check would
  // then leave both outlines showing and still.
  CheckLetsRockInteractable(true);
}

Task TutorialNameEntry::AskForName() {
  GetObject().SetActive(true);
  FadeTo(*_panel, 1, kPanelFade).From(0.f);
  inputFieldName->BeginEditing();
  const auto* players = GetService<PlayerInfoService>();
  // Either is enough: a good reply raises the flag, and after a bad one fresh player info may show
  // that the name went through after all.
  co_await Until([=, this] { return _nameEntryAccepted || !players->LocalPlayerInfo().Anonymous; });
  // A good reply leaves the spinner turning, since OnReply calls SetWaiting(false) only after a
  // failure.
  _spinner->Hide();
  co_await FadeTo(*_panel, 0, kPanelFade);
  GetObject().SetActive(false);
}

void TutorialNameEntry::CheckLetsRockInteractable(bool force) {
  const bool hasName = !inputFieldName->GetText().empty();
  // Goes on only when the text turns from empty to filled or back, so that the pulse doesn't start
  // afresh with each letter.
  if (buttonLetsRock->IsInteractable() == hasName && !force) return;
  buttonLetsRock->SetInteractable(hasName);
  const Outline& next = _outlines[hasName];
  for (const Outline& outline : _outlines) {
    // A pulse can be stopped halfway, so the template's offsets are put back before a new one
    // starts from them.
    StopTweens(outline.graphic->GetRect());
    outline.graphic->GetRect().SetOffsets(outline.offsetMin, outline.offsetMax);
    outline.graphic->SetColor(&outline == &next ? outline.color : Color{0, 0, 0, 0});
  }
  // A factor of 1.5 would take offsets of -10 and 10 to -15 and 15 and back; at 0 or less the
  // outline stands still.
  if (outlineTweenScaleFactor <= 0) return;
  TweenOutline(next.graphic->GetRect(), next.offsetMin * outlineTweenScaleFactor,
               next.offsetMax * outlineTweenScaleFactor);
}

void TutorialNameEntry::TweenOutline(Rect& target, Vec2 offsetMin, Vec2 offsetMax) {
  OffsetsTo(target, offsetMin, offsetMax, outlineTweenPeriod)
      .Ease(outlineEasing)
      .Loops(Forever, Loop::Yoyo);
}

void TutorialNameEntry::OnClickLetsRock() {
  using Answer = PlayerConvertAnonymousResponse;
  // The return key comes here too, whatever the button's state.
  if (!buttonLetsRock->IsInteractable() || _isWaiting) return;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "tutorial_dashboard_2_click_lets_rock");
  const std::string name = inputFieldName->GetText();
  // The button being on proves only that the text isn't empty.
  if (PlayerNameAndHash::IsBlank(name) || LoginScreen::IsNameInappropriate(name)) {
    return TellUnavailable(name);
  }

  SetWaiting(true);
  GetService<NetworkedConnection>()->SetClientUserName(name);
  Ask<Answer>(*this, PlayerConvertAnonymousRequest{.Name = name})
      .Then(*this, [this, name](const auto& reply) { OnReply(reply, name); });
}

void TutorialNameEntry::OnReply(const Reply<PlayerConvertAnonymousResponse>& reply,
                                const std::string& name) {
  // The form stays locked after a good reply, so nothing more can be sent while the panel fades.
  if (reply) {
    _nameEntryAccepted = true;
    return GetService<PlayerInfoService>()->Request();
  }
  SetWaiting(false);
  if (reply.How == Ending::NotSent) return;
  // He may have his name all the same: then it is no use asking on.
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
  // Without an answer nobody has judged the name, so he may try the same one again. An answer that
  // refuses is put down to the name, whatever its error says.
  if (!reply.HasAnswer) {
    return Tell("Something Went Wrong", {.BodyText = "Please try again.", .ButtonTexts = {"OK"}});
  }
  LogError("[Tutorial] Failed to convert anonymous player to a proper Tavo Divudaer! Error: {}",
           reply.Answer.Error);
  TellUnavailable(name);
}

void TutorialNameEntry::SetWaiting(bool waits) {
  _isWaiting = waits;
  waits ? _spinner->Show() : _spinner->Hide();
  _loginArea->SetInteractable(!waits);
  // A quick failure may come while the area still fades out; two fades would pull at the same
  // alpha.
  StopTweens(*_loginArea);
  FadeTo(*_loginArea, waits ? 0 : 1, kPanelFade);
}

void TutorialNameEntry::TellUnavailable(const std::string& name) {
  Tell("Name Unavailable",
       {.BodyText =
            Texts::Say("Sorry, <b>{0}</b> is not available. Please enter a new name to continue.",
                       {EscapeMarkup(name)}),
        .CloseButton = true});
}

void TutorialNameEntry::Tell(std::string title, PopupData why) {
  why.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  // The popup may outlast the panel, hence a Ref that is tested first. The answer turns to no once
  // AskForName has switched the panel off.
  why.IsCurrent = [self = Ref<TutorialNameEntry>(*this)] {
    return self && self->GetObject().IsActive();
  };
  ShowPopup(*this, std::move(title), std::move(why));
}
