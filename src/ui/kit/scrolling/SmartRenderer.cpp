/*
 * Turns the service's verdict into an alpha of 0 or 1 and into events, which are raised only when
 * the verdict changes.
 */
#include "ui/kit/scrolling/SmartRenderer.h"

#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "ui/kit/scrolling/SmartRenderService.h"

REGISTER_COMPONENT(SmartRenderer);

void SmartRenderer::Created() {
  _canvas = GetObject().GetOrAdd<GroupFade>();
}

void SmartRenderer::Started() {
  _service = GetService<SmartRenderService>();
  if (_service) _service->Register(*this);
}

void SmartRenderer::Destroyed() {
  if (_service) _service->Unregister(*this);
}

void SmartRenderer::SetRenderEnabled(bool pEnable) {
  // The first verdict passes even if it is "hidden", which `_renderOn` already says; otherwise the
  // alpha would never be set to 0.
  if (_firstPassComplete && _renderOn == pEnable) return;
  _renderOn = pEnable;
  _firstPassComplete = true;
  if (_canvas) _canvas->SetAlpha(pEnable ? 1 : 0);
  if (!pEnable) return onSmartDisable.Raise();
  onFirstRenderActions.Raise();
  onFirstRenderActions.RemoveAll();
  onSmartEnable.Raise();
}

void SmartRenderer::RegisterRenderAction(Component* owner, std::function<void()> action) {
  // An object that is already shown doesn't call the action until it comes back.
  onSmartEnable.Add(owner, std::move(action));
}
