/*
 * Shows download progress from the bound game's event bus, and hides itself whenever a report
 * doesn't call for it.
 */
#include "ui/loading/AssetLoaderWidget.h"

#include "core/scenes/TrailerPlaying.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(AssetLoaderWidget);

void AssetLoaderWidget::Created() {
  GetObject().SetActive(false);
}

void AssetLoaderWidget::BindToGameInstance(const Component& container) {
  // Only the latest bus is remembered, so Unbind has to come before another binding.
  _bus = container.GetService<GameEventDispatcher>();
  _bus->AddListener(*this, &AssetLoaderWidget::OnProgress);
}

void AssetLoaderWidget::Unbind() {
  if (_bus) _bus->RemoveListenersWithContext(*this);
  _bus = nullptr;
  // No further report would hide it.
  GetObject().SetActive(false);
}

void AssetLoaderWidget::OnProgress(const AssetLoader::AssetLoadingProgressed& progress) {
  GetObject().SetActive(progress.DownloadedBytes < progress.TotalBytes && progress.Synchronous &&
                        TrailerPlaying);
  constexpr int64_t kMegabyte = 1'000'000;
  // Whole megabytes, rounded down: 12,900,000 bytes show as 12.
  _progress->SetText(fmt::format("{} / {}", progress.DownloadedBytes / kMegabyte,
                                 progress.TotalBytes / kMegabyte));
}
