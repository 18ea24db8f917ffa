/*
 * Fills the templates in which articles are read. Whoever has instantiated one calls Initialize,
 * which sets the title and then the fields of the article's own kind, fetched by DataOfArticle. A
 * balance article goes on in steps: the payload spawns a card for each changed card, and that card
 * spawns a line for each change. Both hand back their earlier widgets first, so they can be filled
 * again.
 */
#include "menu/news/ArticlePayloads.h"

#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/Log.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "protocol/menu/Articles.h"

REGISTER_RECORD(ArticleCategory::BannerStyle);
REGISTER_RECORD(BalanceChangesPayload::Section);
REGISTER_COMPONENT(ArticleCategory);
REGISTER_COMPONENT(NewsArticlePayload);
REGISTER_COMPONENT(BalanceChangesCard);
REGISTER_COMPONENT(BalanceChangesPayload);

namespace {
/// The server chooses an article's template, and may choose one for another kind: that shows what
/// all articles have.
template <class Kind>
decltype(Kind::Data) DataOfArticle(const ArticleBase& article) {
  // The cast of a pointer gives null for another kind instead of throwing, which leads to the log
  // and the empty data below.
  if (const auto* known = dynamic_cast<const Kind*>(&article)) return known->Data;
  LogError("[News] article {} \"{}\" doesn't fit its template {}", article.Id, article.Title,
           article.PayloadPrefabKey);
  return {};
}
}  // namespace

// The day is that of the player's local time, so it can differ between time zones.
std::string ArticleDate(DateTime start) {
  return Format::Date(start.ToLocal(), Texts::Say("MMMM dd, yyyy"));
}

// A category without a style still shows its name, but leaves the colours and the icon as they
// are.
void ArticleCategory::Show(const std::string& category) {
  const auto style = std::ranges::find(_categoryStyles, category, &BannerStyle::Category);
  const bool hasStyle = style != _categoryStyles.end();
  for (const Ref<Graphic>& frame : _frames) {
    if (hasStyle) frame->SetColor(style->FrameColor);
  }
  // The icon and the text belong to the backing, so this one check stands for all three.
  if (!_categoryBacking) return;
  _categoryBacking->GetObject().SetActive(!category.empty());
  _categoryText->Say(category, {});
  if (!hasStyle) return;
  _categoryBacking->SetColor(style->Color);
  _categoryIcon->SetSprite(style->Icon);
}

void NewsArticlePayload::Initialize(const ArticleBase& article) {
  _category->Show(article.Category);
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_bannerImage, article.AssetKey);
  _titleText->Say(article.Title, {});
  _postDateText->SetText(ArticleDate(article.Start));
  _bodyText->SetText(DataOfArticle<NewsArticle>(article).BodyText);
}

void BalanceChangesCard::NetworkInjectData(const CardBalanceChangeData& change,
                                           Color sectionColor) {
  RecycleAllWidgets();
  const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(change.CardID);
  _titleText->SetText(card.name);
  // A record without a name isn't asked for the path of its picture.
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_cardArt,
                                              card.name.empty() ? "" : card.GetSpriteAssetPath());
  _bodyText->GetObject().SetActive(!change.BodyText.empty());
  _bodyText->SetText(change.BodyText);
  for (const CardBalanceChangeLineItem& line : change.Changes) {
    // Whatever is neither a buff nor a nerf takes the look of a rework.
    const Template<Text>& look = line.Type == BalanceChangeType::Buff   ? _buffTemplate
                                 : line.Type == BalanceChangeType::Nerf ? _nerfTemplate
                                                                        : _reworkTemplate;
    Spawn(look, _changeLines).SetText(line.Text);
  }
  for (const Ref<Graphic>& graphic : _sectionColored) graphic->SetColor(sectionColor);
}

void BalanceChangesPayload::Initialize(const ArticleBase& article) {
  // Must come before the three sections, which only add cards: done inside ShowSection, it would
  // take away those of the section before.
  RecycleAllWidgets();
  const BalanceChangeData data = DataOfArticle<BalanceChange>(article);
  _titleText->Say(article.Title, {});
  _subtitleText->SetText(data.Subtitle);
  _bodyText->SetText(data.BodyText);
  ShowSection(_reworks, data.Reworks);
  ShowSection(_buffs, data.Buffs);
  ShowSection(_nerfs, data.Nerfs);
}

// An empty section loses its header as well as its root, so no title stands above nothing.
void BalanceChangesPayload::ShowSection(const Section& section,
                                        const std::vector<CardBalanceChangeData>& cards) {
  section.header->SetActive(!cards.empty());
  section.root->SetActive(!cards.empty());
  for (const CardBalanceChangeData& card : cards)
    Spawn(_cardTemplate, section.root).NetworkInjectData(card, section.color);
}
