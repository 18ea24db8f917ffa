/*
 * Fills the cells of the road with what their milestones bring. DiscoveryRoadRewardGroup::Init
 * clears the old widgets, copies the record and publishes it on the group's subject. The two
 * derived groups call it first and then add their own part: the node spawns tiles and fits them to
 * the width, while the location switches fixed widgets on or off. Tiles take "Claimed" from the
 * record, and SetAchieved later overwrites what is shown without changing the record.
 */
#include "progression/road/RewardGroups.h"

#include "collection/decks/ShowCardsScreen.h"
#include "collection/pros/ProDetailsScreen.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/progression/JourneyService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/controls/Control.h"
#include "progression/packs/ResearcherRewards.h"
#include "progression/road/MilestoneSubjectData.h"
#include "progression/unlocks/WidgetNewGameMode.h"
#include "shop/packs/CardPackView.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/ways/Cutscenes.h"

REGISTER_COMPONENT(DiscoveryRoadMilestoneCardPack);
REGISTER_COMPONENT(DiscoveryRoadMilestoneCurrencyGroup);
REGISTER_COMPONENT(DiscoveryRoadRewardGroup);
REGISTER_COMPONENT(DiscoveryRoadRewardGroupNode);
REGISTER_COMPONENT(DiscoveryRoadRewardGroupLocation);
REGISTER_COMPONENT(DiscoveryRoadProBanner);
REGISTER_COMPONENT(DiscoveryRoadAchievedColorSetObserver);

namespace {
/// Of districts without a class, for which the palette has no colour.
constexpr Color kCompanyColor = Color::Hex(0xFFB01F);

// Reads the first location unchecked, so the milestone must open a place.
CardClass DistrictClassOf(const PlayerMilestone& milestone, const Component& context) {
  return context.GetService<JourneyService>()
      ->GetDistrictOfLocation(int32_t(milestone.Rewards.JourneyLocations.front()))
      .Class;
}
}  // namespace

// An empty result means that no place is opened. A place in a district without a class still has a
// colour, kCompanyColor.
std::optional<Color> LocationColorOf(const PlayerMilestone& milestone, const Component& context) {
  if (!milestone.HasJourneyLocationRewards()) return {};
  const CardClass district = DistrictClassOf(milestone, context);
  return district == CardClassNil ? kCompanyColor
                                  : ColorPalette::GetLegibleColorFromCardClass(district);
}

void DiscoveryRoadMilestoneCardPack::Init(const ResearchPack& pack) {
  _cardPackView->Initialize(pack, 1, false);
}

void DiscoveryRoadMilestoneCurrencyGroup::Init(const PlayerMilestone& milestone) {
  // Has to come before the tiles are made, since each copies the group's data, "Claimed" included,
  // when it is created.
  Get<DataSubject>()->Set(BoolDataElement(milestone.Achieved), "Claimed");
  const auto add = [&](Currency currency, int32_t amount, uint32_t cardId) {
    DataSubject& tile = Instantiate(_currencyTemplate, *this);
    tile.CopyData(Get<DataSubject>());
    tile.Set(CurrencyDataElement(currency, amount, int32_t(cardId)));
  };
  for (const GrantCurrency& grant : milestone.Rewards.GrantCurrencies) {
    const Currency currency = ParseCurrency(grant.CurrencyType);
    // A currency type that ParseCurrency doesn't know gets no tile.
    if (currency != Currency::Unknown) add(currency, grant.Amount, 0);
  }
  for (const GrantCardByte& grant : milestone.Rewards.GrantCardBytes) {
    add(Currency::CardByte, grant.Amount, grant.CardId);
  }
}

// Derived groups call this before anything else: recycling later would take away the tiles they
// have just spawned, and their helpers read Record() and the group's subject.
void DiscoveryRoadRewardGroup::Init(const PlayerMilestone& milestone) {
  RecycleAllWidgets();
  _record = milestone;
  DataSubjectExtensions::ParseMilestone(*_groupSubject, milestone, *this);
}

// Changes only what is shown. _record keeps its own Achieved, which is what decides whether a
// cutscene's button can be pressed.
void DiscoveryRoadRewardGroup::SetAchieved(bool achieved) {
  _groupSubject->Set(BoolDataElement(achieved), "Achieved");
  for (DataSubject* tile : GetObject().FindAll<DataSubject>(Search::All)) {
    // Only subjects that already have a "Claimed" are changed; the others don't gain one.
    if (tile->Get<BoolDataElement>("Claimed")) tile->Set(BoolDataElement(achieved), "Claimed");
  }
}

void DiscoveryRoadRewardGroup::Celebrate() {
  SetAchieved(true);
  _arrivalEffect->SetActive(true);
}

// The first connection is the way in and the last the way out, so a group with a single connection
// gives the same point for both. Without connections both are the group's middle.
Vec2 DiscoveryRoadRewardGroup::NodeIn() const {
  return _nodeConnections.empty() ? Vec2() : _nodeConnections.front()->LocalPosition().Flat();
}

Vec2 DiscoveryRoadRewardGroup::NodeOut() const {
  return _nodeConnections.empty() ? Vec2() : _nodeConnections.back()->LocalPosition().Flat();
}

bool DiscoveryRoadRewardGroup::HasCutscene(uint32_t cutsceneId) const {
  return FindCutscene(*this, cutsceneId).Id != 0;
}

void DiscoveryRoadRewardGroup::ShowCutscene(DataSubject& tile, uint32_t cutsceneId) const {
  const CutsceneMetadata about = FindCutscene(*this, cutsceneId).Metadata;
  tile.Set(IntDataElement(cutsceneId), "Id");
  tile.Set(StringDataElement(about.Title), "Title");
  tile.Set(AssetKeyDataElement(about.Thumbnail), "Thumbnail");
  // Copied at this moment, so the group's colour must be final by now; a later change to it
  // doesn't reach the tile.
  tile.Set(*_groupSubject->Get<ColorDataElement>("LocationColor"), "LocationColor");
  if (auto* button = tile.GetObject().Find<Button>(Search::All))
    button->SetInteractable(_record.Achieved);
}

void DiscoveryRoadRewardGroupNode::Init(const PlayerMilestone& milestone) {
  DiscoveryRoadRewardGroup::Init(milestone);
  const MilestoneRewards& rewards = milestone.Rewards;
  ShowCards();
  // A cutscene that isn't known gets no tile.
  for (uint32_t id : rewards.CutsceneRewards) {
    if (HasCutscene(id)) ShowCutscene(Spawn(_cutsceneTemplate, _rewardsRoot), id);
  }
  // A free milestone gets no banners for its game types, even if it grants some.
  if (!milestone.IsFreeMilestone()) {
    for (GameType type : rewards.GrantGameTypes) {
      Spawn(_gameModeBannerTemplate, _rewardsRoot).Init(type);
    }
  }
  if (milestone.HasCurrencyRewards()) {
    Spawn(_currencyGroupTemplate, _currencyRewardContainer).Init(milestone);
  }
  for (const BackgroundReward& each : rewards.BackgroundRewards) {
    AddPictureTile(_backgroundTemplate, each.Name, each.Thumbnail);
  }
  for (const ArcadeReward& each : rewards.ArcadeRewards) {
    AddPictureTile(_arcadeTemplate, each.Name, each.Thumbnail);
  }
  if (milestone.HasRandomResearcherReward()) AddResearcherTile();
  // Comes last because it counts and measures the tiles spawned above.
  FitTiles();
}

void DiscoveryRoadRewardGroupNode::ShowCards() {
  for (const ResearchPack& pack : Record().Rewards.ResearchPacks) {
    Spawn(_cardPackTemplate, _cardRewardsRoot).Init(pack);
  }
}

void DiscoveryRoadRewardGroupNode::AddPictureTile(const Template<DataSubject>& tile,
                                                  const std::string& name,
                                                  const std::string& thumbnail) {
  DataSubject& subject = Spawn(tile, _rewardsRoot);
  subject.Set(BoolDataElement(Record().Achieved), "Claimed");
  subject.Set(AssetKeyDataElement(thumbnail), "Thumbnail");
  subject.Set(StringDataElement(name), "Name");
}

void DiscoveryRoadRewardGroupNode::AddResearcherTile() {
  const ResearcherReward gift{.Pool = Record().Rewards.RandomRewardPool};
  DataSubject& tile = Spawn(_researcherTemplate, _rewardsRoot);
  // The copy goes first so that the tile's own values, set after it, are not overwritten by the
  // group's.
  tile.CopyData(&GroupSubject());
  tile.Set(BoolDataElement(Record().Achieved), "Claimed");
  DescribeResearcherReward(tile, gift);
  tile.Get<RandomResearcherReward>()->SetReward(gift);
}

// Tries one row, then a column if the row is wider than the parent, and shrinks what still doesn't
// fit. With room for 600, a row of 800 becomes a column. If that is 500 wide, it moves by 100 and
// keeps scale 1; if it is 750 wide, it stays at 0 and is scaled to 600 / 750 = 0.8.
void DiscoveryRoadRewardGroupNode::FitTiles() {
  for (const Ref<Rect>& part : {_rewardsRoot, _cardRewardsRoot, _currencyRewardContainer}) {
    // Containers without children are switched off before the width is measured.
    part->GetObject().SetActive(part->GetObject().ChildCount() > 0);
  }
  const float room = _tiles->GetObject().Parent()->GetRect().Width();
  const auto arrange = [this](bool inOneRow) {
    _tiles->Get<Row>()->SetEnabled(inOneRow);
    _tiles->Get<Column>()->SetEnabled(!inOneRow);
  };
  // Starts from the row each time, as an earlier milestone may have left this group in a column.
  arrange(true);
  const bool isTooWide = _tiles->Width() > room;
  if (isTooWide) arrange(false);
  // Rows above each other reach up and down the line, where the player's marker rests.
  _tiles->SetAnchoredPosition({isTooWide ? std::max(room - _tiles->Width(), 0.f) : 0, 0});
  // The divisor is at least the room, so tiles are only ever made smaller: 400 in a room of 600
  // keeps scale 1.
  _tiles->SetScale(room / std::max(_tiles->Width(), room));
}

void DiscoveryRoadRewardGroupNode::PlayPulseEffect() {
  // Goes to 0.9 and back without end; a group without an Image does nothing.
  if (auto* image = Get<Image>()) FadeTo(*image, 0.9f, 1).Loops(Forever, Loop::Yoyo);
}

void DiscoveryRoadProBanner::OpenProDetails() {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlocked Cosmetic Appear");
  ProDetailsScreen::Show(*this, _proId);
}

// Needs a milestone that opens a place, because the district is looked up from its first location.
void DiscoveryRoadRewardGroupLocation::Init(const PlayerMilestone& milestone) {
  DiscoveryRoadRewardGroup::Init(milestone);
  const MilestoneRewards& rewards = milestone.Rewards;
  if (const CardClass district = DistrictClassOf(milestone, *this); district != CardClassNil) {
    GroupSubject().Set(
        AssetKeyDataElement(
            fmt::format("ClassIconTile/{}_Color", CardUtilities::GetNameFromCardClass(district))),
        "InfoBlockBacking");
  } else {
    // Replaces the colour and icon that the base Init published for a class. It has to stand
    // between that call and ShowCutscene, which copies "LocationColor" to the story's tile.
    GroupSubject().Set(ColorDataElement(kCompanyColor), "LocationColor");
    GroupSubject().Set(AssetKeyDataElement("Journey/DistrictIcons[Journey_Icons_Central]"),
                       "LocationIcon");
  }

  // The widgets for pro, deck and story are part of the template and are reused, so each is
  // switched on or off for every milestone. Only the first reward of each kind is shown.
  _proWidget->GetObject().SetActive(milestone.HasProRewards());
  if (milestone.HasProRewards()) _proWidget->SetProfessional(rewards.GrantPros.front());

  _deckWidget->GetObject().SetActive(milestone.HasProDeckRewards());
  if (milestone.HasProDeckRewards()) {
    const DeckModel deck =
        GetService<DeckDatabaseService>()->GetDeck(DeckType::Pro, rewards.ProDeckIds.front());
    _deckWidget->Set(StringDataElement(GetService<DeckDatabaseService>()->ShownName(deck)), "Name");
  }

  // The first test guards front(), which must not be called on an empty list.
  const bool hasStory =
      milestone.HasCutsceneRewards() && HasCutscene(rewards.CutsceneRewards.front());
  _cutsceneSubject->GetObject().SetActive(hasStory);
  if (hasStory) ShowCutscene(*_cutsceneSubject, rewards.CutsceneRewards.front());
}

// Reads the first deck id unchecked, so it may only be called when the milestone has a pro deck;
// for others Init hides the deck widget.
void DiscoveryRoadRewardGroupLocation::OpenDeck() {
  const DeckModel deck = GetService<DeckDatabaseService>()->GetDeck(
      DeckType::Pro, Record().Rewards.ProDeckIds.front());
  // The deck is captured by value, so the callback doesn't depend on this method still running.
  GetService<ScreenManager>()->Get<ShowCardsScreen>(
      [deck](ShowCardsScreen& preview) { preview.Initialize(deck, false); });
}

// Takes the place's colour only if the value is true and the subject has a "LocationColor";
// otherwise the unclaimed colour is used.
void DiscoveryRoadAchievedColorSetObserver::UpdateState() {
  const auto location = GetDataSubject()->Get<ColorDataElement>("LocationColor");
  const Color color = TypedData()->Value() && location ? location->Color() : _unclaimedColor;
  for (const Ref<Graphic>& graphic : _colorableGraphics) graphic->SetColor(color);
}
