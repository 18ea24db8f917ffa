/*
 * Turns counts into pips. `PipGraphWidget` looks up the columns below it on each call and gives
 * them the entries in order. A column makes pips when it runs short and afterwards only switches
 * them on and off, while a rating row just recolours the images it has.
 */
#include "collection/decks/PipGraphs.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(PipGraphWidgetColumn);
REGISTER_COMPONENT(PipGraphWidget);
REGISTER_COMPONENT(PipRatingsGraphWidgetRow);

void PipGraphWidgetColumn::InjectData(const PipGraphColumnData& data) {
  const int count = data.Type1Pips + data.Type2Pips + data.Type3Pips;
  while (int(_pipImages.size()) < count) {
    Image& pip = Instantiate(_pipTemplate, _pips);
    // Each new pip goes before its siblings, so the first one made stays at the bottom. It starts
    // switched off, by which the loop below knows it as new.
    pip.GetObject().SetSiblingIndex(0);
    pip.GetObject().SetActive(false);
    _pipImages.emplace_back(pip);
  }
  int added = 0;
  for (int i = 0; i < int(_pipImages.size()); ++i) {
    Image& pip = *_pipImages[size_t(i)];
    pip.SetColor(i < data.Type1Pips                    ? _pipType1Color
                 : i < data.Type1Pips + data.Type2Pips ? _pipType2Color
                                                       : _pipType3Color);
    // Has to be asked before `SetActive` below. Going from 2 pips to 5, only the three new ones
    // grow, after 0, 0.03 and 0.06 seconds.
    if (i < count && !pip.GetObject().IsActive()) {
      ScaleTo(pip, 1.f, 0.15).From(0.f).Ease(Ease::OutBack).Delay(_stackInterval * added++);
    }
    pip.GetObject().SetActive(i < count);
  }
}

void PipGraphWidget::DisplayCardData(std::span<const PipGraphColumnData> columns) {
  size_t i = 0;
  for (auto* column : GetObject().FindAll<PipGraphWidgetColumn>(Search::All)) {
    column->InjectData(i < columns.size() ? columns[i] : PipGraphColumnData());
    ++i;
  }
}

int PipGraphWidget::GetNumCategories() const {
  return int(GetObject().FindAll<PipGraphWidgetColumn>(Search::All).size());
}

void PipRatingsGraphWidgetRow::InjectData(const PipGraphColumnData& data) {
  int i = 0;
  for (Image* pip : _pips->FindAll<Image>(Search::All)) {
    pip->SetColor(_color.WithAlpha(i++ < data.Type1Pips ? 1 : 0.2f));
  }
}
