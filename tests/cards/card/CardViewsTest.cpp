/*
 * Builds card views from their templates inside a running game and checks what they show after
 * being given data, replaced in the middle of loading, tapped or told of a purchase. Make() loads
 * a template and hangs the view on the top safe area; a test then feeds it records from the real
 * catalogue and lets frames pass, because pictures, characters and effects arrive later than the
 * data. Calling AfterFrame() by hand takes up a change without playing on, which is how the
 * moments in between are caught. The last two tests need no game and check plain parsing and
 * counting.
 */
#include "cards/card/CardDataSubject.h"
#include "cards/card/CardExpandedView.h"
#include "cards/card/CardRegularView.h"
#include "cards/card/CardSubjectData.h"
#include "cards/card/CardTextBoxes.h"
#include "cards/card/CardTouchController.h"
#include "cards/card/DynamicCardCosmeticContainer.h"
#include "cards/card/TooltipAnchor.h"
#include "cards/character/SpineAnimEventHandler.h"
#include "cards/character/SpineCardDataObserver.h"
#include "cards/character/SpineCharacter.h"
#include "cards/skins/CardCosmeticDataSubject.h"
#include "cards/skins/WidgetCosmetic.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/motion/Particles.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "progression/road/MilestoneSubjectData.h"
#include "tests/harness/Game.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/layout/SafeArea.h"

namespace {
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// At the size that it has shrunk to: inside its box, and no word cut or broken.
bool Fits(Text& text) {
  // A copy of the style, with the size the text really has now, so the measuring below doesn't
  // touch what is drawn.
  TextStyle style = FindTextStyle(text.Style());
  style.size = text.FontSize();
  TextLayout layout;
  layout.SetStyle(style);
  layout.SetText(text.GetText());
  // One unit of slack in each direction, so that rounding doesn't count as overflow.
  const Vec2 box = text.GetRect().Size() + Vec2{1, 1};
  // A text of several lines is measured wrapped to the width of its box, a single line without
  // limit, so that it can't seem to fit by being wrapped.
  if (layout.PreferredSize(text.LineCount() > 1 ? box.x : INFINITY).y > box.y) return false;
  if (text.LineCount() == 1) return layout.PreferredSize().x <= box.x;
  // Tags may hold blanks and hyphens themselves, and splitting there would tear them apart, so
  // marked-up texts are judged by their height alone.
  if (text.GetText().find('<') != std::string::npos) return true;
  std::string words = text.GetText();
  // Each word gets a line of its own, so the preferred width becomes that of the longest:
  // "Double-Trouble Max" is measured as three lines. If that is wider than the box, a word would
  // have to be broken.
  std::ranges::replace_if(
      words, [](char sign) { return sign == ' ' || sign == '-'; }, '\n');
  layout.SetText(words);
  return layout.PreferredSize().x <= box.x;
}

/// Views of cards above the dashboard, with the real catalogue.
class CardViewsTest : public testing::Test {
 protected:
  // Waits until the template is loaded, then makes the view a child of the screen. T has to be the
  // component at the template's root.
  template <class T = CardDataSubject>
  T& Make(const std::string& key) {
    const auto load = Assets::Load<TemplateFile>(key);
    game.WaitFor(key, [&] { return load.Done(); });
    return Instantiate(Template<T>(load.Result()), screen);
  }
  // Looks for the canonical name, not the translated one, and ends the test with a message if
  // there is none.
  CardData Card(std::string_view name) {
    const auto found = std::ranges::find(cards.Cards(), name, &CardDbRecord::canonical_name);
    if (found == cards.Cards().end()) game.Fail(fmt::format("there is no card {}", name));
    return {.card_db_record = *found};
  }
  // The name has to exist below the view, as the result is used at once.
  static Object& Node(const Component& view, std::string_view name) {
    return *view.GetObject().FindByName(name);
  }

  // The order of these members matters: the phone comes from the game, and the rest from the
  // phone.
  harness::Game game;
  harness::Phone& phone = game.Begin();
  CardDatabaseService& cards = phone.Service<CardDatabaseService>();
  Object& screen = phone.GetWorld().FindAll<SafeArea>().back()->GetObject();
};

TEST_F(CardViewsTest, EveryNameAndTextFitsAtEverySizeInBothLanguages) {
  auto& large = Make("Cards/ExpandedCard");
  const std::vector views{&large, &Make("Cards/Card"), &Make("Cards/HandCard")};
  // Only texts are looked at: characters needn't be loaded.
  large.GetObject().Find<SpineCardDataObserver>(Search::All)->Destroy();
  std::vector<std::string> tooLong;
  for (const char* language : {"en", "de"}) {
    const auto selected = Texts::Select(language);
    // Texts of the language before would be measured if this didn't wait.
    game.WaitFor(language, [&] { return selected.Ended(); });
    for (const CardDbRecord& card : cards.Cards()) {
      for (CardDataSubject* view : views) view->ParseCardData({.card_db_record = card});
      // Two frames let the new texts be laid out and shrunk before they are measured.
      game.Frame();
      game.Frame();
      for (CardDataSubject* view : views) {
        for (Text* text : view->GetObject().FindAll<Text>()) {
          // A text that still starts with "card." is a key for which no translation was found.
          if (!Fits(*text) || text->GetText().starts_with("card.")) {
            // Collected instead of failing at the first, so one run names all that don't fit.
            tooLong.push_back(view->GetObject().Name() + ": " + text->GetText());
          }
        }
      }
    }
  }
  EXPECT_THAT(tooLong, IsEmpty());
}

// First shows a card with everything on it, then two more in quick succession, and last a hidden
// one. Picture, effects, star and back must each follow the latest card.
TEST_F(CardViewsTest, AViewThatIsUsedAgainKeepsNothingOfTheCardBefore) {
  auto& view = Make("Cards/CollectionCard");
  CardData golden = Card("Sunbeam");
  golden.CardFXLevel = 5;
  view.ParseCardData(golden);
  view.Set(BoolDataElement(true), "New");
  game.Play(0.3);
  EXPECT_EQ(view.GetObject().FindAll<Particles>().size(), 2u);
  Image& picture = *Node(view, "Friend").Get<Image>();
  ASSERT_TRUE(picture.IsEnabled());

  // Two more within one frame, whose pictures and effects are all still to be read.
  CardData passing = Card("Pix");
  passing.CardFXLevel = 3;
  for (const CardData& card : {passing, Card("Duke")}) {
    view.ParseCardData(card);
    view.Set(BoolDataElement(card.CardFXLevel > 0), "New");
    // Takes the card up within the same frame, before its picture can have been read.
    view.AfterFrame();
    // The dashboard may have one of them in memory.
    const auto own = Assets::Find<Sprite>(card.card_db_record.GetSpriteAssetPath());
    // Until its own picture is there the view shows none; the one of the card before would be
    // wrong.
    EXPECT_TRUE(!picture.IsEnabled() || (own && picture.GetSprite().texture == own->texture));
  }
  game.Play(0.3);
  EXPECT_TRUE(picture.IsEnabled());
  EXPECT_EQ(picture.GetSprite().texture, Assets::Find<Sprite>("CardSprites/Duke")->texture);
  const auto classmate = Assets::Load<Sprite>("CardSprites/BossyBun");
  game.WaitFor("a classmate", [&] { return classmate.Done(); });
  // The same texture for both would mean that one card's picture brings others into memory with
  // it.
  EXPECT_NE(picture.GetSprite().texture, classmate.Result()->texture) << "its class came along";
  EXPECT_THAT(view.GetObject().FindAll<Particles>(), IsEmpty());
  EXPECT_FALSE(Node(view, "Star").IsActive());

  view.ParseCardData({.card_db_record = {.card_template_id = CardDbRecord::kHiddenId}});
  game.Play(0.1);
  EXPECT_TRUE(Node(view, "Back").IsActive());
  EXPECT_FALSE(picture.IsEnabled());
}

TEST_F(CardViewsTest, OnlyTheLatestCharacterAppearsAndThenIdlesUntilItDies) {
  auto& view = Make("Cards/ExpandedCard");
  view.ParseCardData(Card("Pix"));
  game.Play(0.5);
  // The Ref turns false when the component is gone, which the last line of the test waits for.
  const Ref<SpineCardDataObserver> living = view.GetObject().Find<SpineCardDataObserver>();
  SpineCharacter& character = *view.GetObject().Find<SpineCharacter>();
  for (const char* name : {"Negatron", "Minerva"}) {
    view.ParseCardData(Card(name));
    view.AfterFrame();
    const auto& shown = character.SkeletonGraphic()->Data();
    // Right after a change there are two valid states: the new character is already shown, or
    // nothing is ready. The old one under the new card's name is neither.
    EXPECT_TRUE(shown ? shown->name == name : !living->IsReady());
  }
  game.WaitFor("the friend", [&] { return living->IsReady(); });
  EXPECT_EQ(character.SkeletonGraphic()->Data()->name, "Minerva");
  // A character lands once and only then idles; the order is part of what is checked.
  EXPECT_EQ(character.GetCurrentAnimationName(), "land");
  game.WaitFor("an idle", [&] { return character.GetCurrentAnimationName() == "idle"; });
  view.SetHealth(1);
  game.WaitFor("its pain", [&] { return character.IsAnimating("hurt"); });

  EXPECT_TRUE(living->AnimateTapEmote());
  game.WaitFor(
      "the emote's sparkles", [&] { return view.GetObject().Find<Particles>() != nullptr; }, 1);
  // The emote interrupts the pain, which has to come back afterwards because health is still 1.
  game.WaitFor("its pain after the emote", [&] { return character.IsAnimating("hurt"); });
  living->AnimateCharacter("destroy", {.FlagAsDeathAnim = true});
  living->AnimateCharacter("win");
  // After an animation flagged as its death, "win" is ignored. Otherwise the character would get
  // up again and the object might never go.
  EXPECT_EQ(character.GetCurrentAnimationName(), "destroy");
  game.WaitFor("its end", [&] { return !living; });
}

TEST_F(CardViewsTest, LastingEffectsOfAnAnimationRunOnceAndStopEvenBeforeTheyArrive) {
  auto& view = Make("Cards/ExpandedCard");
  view.ParseCardData(Card("Duke"));
  game.WaitFor("the friend",
               [&] { return view.GetObject().Find<SpineCardDataObserver>()->IsReady(); });
  // Raises the event that an animation would raise at this moment, so the test needn't play one
  // through.
  const auto tell = [&](const char* name, const char* text) {
    view.GetObject().Find<Skeleton>()->happened.Raise({.name = name, .text = text});
  };
  // Start and stop come before the effect can have been loaded. When it arrives there must be
  // nothing left to start.
  tell("glow", "*FX_Cosmetic_Unlockable");
  tell("Stop glow", "*FX_Cosmetic_Unlockable");
  game.Play(0.3);
  EXPECT_FALSE(view.GetObject().Find<Particles>());

  // Told twice, as by an animation that repeats, the same effect still runs once.
  for (int i = 0; i < 2; ++i) tell("glow", "*Glitter body @under");
  game.Play(0.3);
  ASSERT_EQ(Node(view, "Under").ChildCount(), 1);
  const Ref<Particles> glitter = view.GetObject().Find<Particles>();
  EXPECT_TRUE(glitter->Get<BoneFollower>());
  // Without its bone and layer this names a different effect, so the running one goes on. Only the
  // full text, as it was started, stops it.
  tell("stop", "*Glitter");
  EXPECT_TRUE(glitter->IsEmitting());
  tell("stop", "*Glitter body @under");
  // Stopping ends the emission; the object goes when its last particle has.
  game.WaitFor("the last sparkle", [&] { return !glitter; });
}

TEST_F(CardViewsTest, TheLargeCardStaysOnTheScreenAndExplainsItsStatesAndTerms) {
  auto& card = Make("Cards/HandCard");
  CardData data = Card("Duke");
  card.ParseCardData(data);
  card.Set(StringDataElement("Glitches an Enemy, then Hacks it"), "Description");
  card.Set(BoolDataElement(true), "IsGlitched");
  // The large card must not take over this half size, which the comparison of the world scales
  // checks.
  card.GetRect().SetScale(0.5f);
  auto& controller = *card.Get<CardExpandedViewController>();

  const Box room = screen.GetRect().LocalBox();
  // The four corners and the middle. With a room 1000 wide the card is moved by 420, so a large
  // card centred on it would stick out.
  for (const Vec2 side : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{-1, 1}, Vec2{1, 1}, Vec2{0, 0}}) {
    card.GetRect().SetAnchoredPosition(side * room.Size() * 0.42f);
    CardExpandedView& large = controller.ShowExpandedView(nullptr, true);
    game.Play(0.4);
    for (const Rect* part : {&large.GetRect(), &large.JargonLayoutGroup().GetRect()}) {
      for (const Vec3 corner : part->WorldCorners()) {
        // Drawn in by a thousandth, so that a corner exactly on the edge counts as inside.
        EXPECT_TRUE(room.Contains(screen.GetRect().ToLocal(corner).Flat() * 0.999f));
      }
    }
    EXPECT_NEAR(large.GetRect().WorldScale().x, screen.GetRect().WorldScale().x, 1e-4);
    // Over a card in the lower half or the middle the large one stands higher, over one in the
    // upper half lower, so that the two aren't at the same height.
    EXPECT_EQ(large.GetRect().WorldPosition().y > card.GetRect().WorldPosition().y, side.y <= 0);
    EXPECT_EQ(large.Get<UiRoot>()->Layer(), "CardExpanded");
  }

  CardExpandedView& large = *card.GetObject().Find<CardExpandedView>();
  // The boxes are looked at one frame later, when they have been made.
  large.ToggleJargon(true, true);
  game.Frame();
  std::vector<std::string> boxes;
  for (Object* box : large.JargonLayoutGroup().GetObject().Children()) {
    boxes.push_back(box->FindByName("Text")->Get<Text>()->GetText());
  }
  // The state says what glitching is; the text's own term doesn't say it again.
  EXPECT_THAT(boxes, ElementsAre(testing::StartsWith("Blocks until"), HasSubstr("<b>Hack</b>")));

  // Darkening is for the small card alone, and leaves no trace.
  const auto drawn = [&](const Object& part) {
    const DrawOrder& order = DrawOrder::Now(screen.GetWorld());
    const auto* graphic = part.Get<Graphic>();
    return order.Tint(*std::ranges::find(order.Items(), graphic, &DrawOrder::Item::graphic),
                      graphic->GetColor());
  };
  const Object &name = *Node(card, "Face").FindByName("Name"), &frame = Node(large, "Frame");
  const Color ink = drawn(name);
  card.Get<CardRegularView>()->ToggleDarken(true);
  EXPECT_NE(drawn(name), ink);
  EXPECT_EQ(drawn(frame), Color{});
  card.Get<CardRegularView>()->ToggleDarken(false);
  EXPECT_EQ(drawn(name), ink);

  phone.Tap("540,2000");
  game.Play(0.2);
  EXPECT_FALSE(card.GetObject().Find<CardExpandedView>());

  // One that is still leaving doesn't come back with the small card.
  controller.ShowExpandedView(nullptr, true);
  controller.HideExpandedView();
  card.GetObject().SetActive(false);
  card.GetObject().SetActive(true);
  game.Play(0.2);
  EXPECT_FALSE(card.GetObject().Find<CardExpandedView>());
}

TEST_F(CardViewsTest, ALargeCardsPicturesAreLoadedWhileTheFingerMayStillLeave) {
  auto& card = Make("Cards/HandCard");
  card.ParseCardData(Card("DoubleTrouble"));
  auto& controller = *card.Get<CardExpandedViewController>();
  const auto isLoaded = [&] {
    // Time passes before the look, for loading as well as for letting go. Find() only sees what is
    // in memory and doesn't load.
    game.Play(0.2);
    return Assets::Find<SkeletonData>("CardCharacters/DoubleTrouble_SkeletonData") != nullptr;
  };
  EXPECT_FALSE(isLoaded());
  PointerEvent finger;
  controller.OnPointerDown(finger);
  EXPECT_TRUE(isLoaded());
  // Lifting the finger gives the character up again, so a short touch doesn't keep it in memory.
  controller.OnPointerUp(finger);
  EXPECT_FALSE(isLoaded());
}

TEST_F(CardViewsTest, ATooltipManagerKeepsOneCardAtATimeOnTheScreen) {
  // The manager is turned by 9 degrees and sits at the top left, so the tooltip has to stand
  // upright all the same and go to the root at the bottom.
  auto& manager = Instantiate(TemplateFrom<CardTooltipManager>(R"({
      "rect": { "at": "top left", "size": [100, 100], "rotation": 9 }, "CardTooltipManager": { "jargonLayoutGroup": "@Terms" },
      "children": [
        { "name": "TopRoot", "rect": { "at": "top", "size": [0, 0] } },
        { "name": "BottomRoot", "rect": { "at": "bottom", "size": [0, 0] } },
        { "name": "First", "rect": { "size": [500, 800] }, "children": [ { "name": "Terms", "Column": {} } ] },
        { "name": "Second" } ] })"),
                              screen);
  Rect &first = Node(manager, "First").GetRect(), &second = Node(manager, "Second").GetRect();
  EXPECT_FALSE(manager.AddTooltip(nullptr));
  EXPECT_TRUE(manager.AddTooltip(&first));
  // The first still holds the place, so the second is refused rather than queued.
  EXPECT_FALSE(manager.AddTooltip(&second));
  game.Play(0.1);
  EXPECT_EQ(first.GetObject().Parent()->Name(), "BottomRoot");
  const Rect& room = screen.GetRect();
  // Upright, however the small one lies.
  EXPECT_NEAR(room.ToLocal(first.WorldCorners()[0]).x, room.LocalBox().x, 0.1);
  // Both left corners lie on the room's left edge, which is possible only if the card isn't
  // turned.
  EXPECT_NEAR(room.ToLocal(first.WorldCorners()[1]).x, room.LocalBox().x, 0.1);

  // A tooltip that is destroyed frees the place without being taken off by hand; the second is let
  // in below once the manager is active again.
  first.GetObject().Destroy();
  game.Play(0.1);
  manager.SetActive(false);
  EXPECT_FALSE(manager.AddTooltip(&second));
  manager.SetActive(true);
  EXPECT_TRUE(manager.AddTooltip(&second));
}

TEST_F(CardViewsTest, ASkinsCellKeepsItsTileAndHidesItWhenThereIsNothingToShow) {
  auto& cell = Make<DynamicCardCosmeticContainer>("Cards/SkinCell");
  const auto skins = phone.Service<CosmeticDatabaseService>().GetAllCosmetics();
  // A record with no more than a card's number is no skin to show, so no tile is made and the
  // version stays 0.
  cell.SetSubjectData({.Record = {.CardId = 7}});
  EXPECT_EQ(cell.Version(), 0);
  cell.SetSubjectData(skins[0]);
  ASSERT_EQ(cell.Version(), 1);
  auto& tile = *cell.CardSubject()->As<CardCosmeticDataSubject>();
  // Empty data hides the tile but doesn't remove it. The next skin gets the same one, so the
  // version is still 1 at the end.
  cell.SetSubjectData({});
  EXPECT_FALSE(tile.IsActiveAndEnabled());
  cell.SetSubjectData(skins[1]);
  EXPECT_TRUE(tile.IsActiveAndEnabled());
  EXPECT_EQ(tile.CosmeticID(), skins[1].Record.CosmeticId);
  EXPECT_EQ(cell.Version(), 1);
}

TEST_F(CardViewsTest, FieldNotesNameTheLevelThatOpensThem) {
  // Loaded beforehand and held until the end, so the observer finds the template at hand when it
  // makes its notes.
  const auto note = Assets::Load<TemplateFile>("Cards/FieldNote");
  game.WaitFor("the note", [&] { return note.Done(); });
  auto& view = Instantiate(TemplateFrom<CardDataSubject>(R"({ "CardDataSubject": {},
      "FlavorTextObserver": { "flavorTemplate": "Cards/FieldNote" } })"),
                           screen);
  const auto locks = [&](std::string_view card) {
    view.ParseCardData(Card(card));
    game.Play(0.1);
    std::vector<std::string> texts;
    for (FlavorText* note : view.GetObject().FindAll<FlavorText>()) {
      texts.push_back(note->GetObject().Find<Text>()->GetText());
    }
    return texts;
  };
  EXPECT_THAT(locks("Sunbeam"),
              ElementsAre(HasSubstr("tint=1> Unlock at Level "), HasSubstr("Unlock at Level 9")));
  // The first note of this card is open and shows its own text, while the second still names its
  // level.
  EXPECT_THAT(locks("Spike"),
              ElementsAre(cards.GetRecord("Spike").FlavorText1, HasSubstr("Unlock at Level 9")));
}

TEST_F(CardViewsTest, ASkinsTileDropsTheCardsNameAndKnowsItsPrice) {
  auto& tile = Make<CardCosmeticDataSubject>("Cards/SkinTile");
  CosmeticPlayerInfo skin = phone.Service<CosmeticDatabaseService>().GetAllCosmetics().front();
  const std::string card = cards.GetRecord(skin.Record.CardId).name;
  skin.Record.CosmeticId = 99999;  // not in the shop
  skin.Record.CanBePurchasedDirectly = true;
  skin.IsUnlocked = false;
  skin.PremiumCurrencyCost = 1500;
  // "Golden" before the card's name leaves "Golden". A skin called just like its card keeps the
  // name, or nothing would be left.
  for (const auto& [name, title] :
       {std::pair{"Golden " + card, std::string("Golden")}, {card, card}}) {
    skin.Record.Name = name;
    tile.ParseData(skin);
    EXPECT_EQ(tile.Name(), title);
  }
  EXPECT_EQ(tile.Get<StringDataElement>("Price")->Value(), "<style=CreditsCost>1,500</style>");
  EXPECT_TRUE(tile.Get<BoolDataElement>("ShowPrice")->Value());
  game.Play(0.2);
  EXPECT_TRUE(Node(tile, "Lock").IsActive());

  skin.IsUnlocked = true;
  // The event carries the skin with its new state, and the tile takes lock and price from it
  // without being given data again.
  tile.DispatchEvent(CosmeticPurchased{skin});
  game.Frame();
  EXPECT_FALSE(Node(tile, "Lock").IsActive());
  EXPECT_FALSE(tile.Get<BoolDataElement>("ShowPrice")->Value());
}

TEST_F(CardViewsTest, ASkinIsDarkUntilItIsBoughtAndShowsOnlyItsOwnPicture) {
  auto& widget = Make<WidgetCosmetic>("Cards/Skin");
  const auto all = phone.Service<CosmeticDatabaseService>().GetAllCosmetics();
  CosmeticPlayerInfo skin = all.back();
  skin.IsUnlocked = false;
  skin.Record.Name = "Space " + cards.GetRecord(skin.Record.CardId).name;
  const auto text = [&](const char* node) { return Node(widget, node).Get<Text>()->GetText(); };
  const Image& picture = *Node(widget, "Picture").Get<Image>();

  // Another skin with its effect started is replaced before a frame has passed, so that neither
  // its picture nor its sparkles may turn up later.
  widget.NetworkInjectData(all.front(), true, false);
  widget.StartUnlockableFX();
  widget.NetworkInjectData(skin, true, false);
  widget.DisplayPrice(1500, Currency::Premium);
  game.Play(0.2);
  EXPECT_FALSE(widget.Find<Particles>());
  EXPECT_EQ(
      picture.GetSprite().texture,
      Assets::Find<Sprite>("CosmeticCharacterStills[" + skin.Record.AssetName + "]")->texture);
  EXPECT_EQ(text("NameText"), "Space");
  EXPECT_EQ(picture.GetColor().r, 0.3f);

  // Without pieces in its data there is nothing to add to, and the call says so.
  EXPECT_FALSE(widget.AddFragment(false, 0, false));
  skin.NumFragments = 1;
  skin.Record.MaxFragments = 2;
  widget.NetworkInjectData(skin, true, true);
  widget.ShowFragments();
  // One of two pieces is there, so this is the last: the text turns to "MAX", and the next call is
  // refused.
  EXPECT_TRUE(widget.AddFragment(true, 0, true));
  EXPECT_EQ(text("PiecesText"), "MAX");
  EXPECT_FALSE(widget.AddFragment(false, 0, false));

  // The purchase of a different skin goes to the same widget and must leave this one locked.
  widget.DispatchEvent(CosmeticPurchased{all.front()});
  EXPECT_TRUE(Node(widget, "Lock").IsActive());
  skin.IsUnlocked = true;
  widget.DispatchEvent(CosmeticPurchased{skin});
  EXPECT_FALSE(Node(widget, "Lock").IsActive());
  EXPECT_EQ(text("PriceText"), "SOLD OUT");
  game.WaitFor("the character", [&] { return widget.Find<Skeleton>()->IsValid(); });
  EXPECT_EQ(widget.Find<Skeleton>()->Skin(), skin.Record.AssetName);

  // Empty data takes the whole widget out of sight.
  widget.NetworkInjectData({}, true, false);
  EXPECT_FALSE(widget.GetObject().IsActive());
}

TEST_F(CardViewsTest, AMilestoneShowsItsProWithAsManySuperpowersAsThereAre) {
  const auto small = Assets::Load<TemplateFile>("Cards/SmallCard");
  game.WaitFor("the card", [&] { return small.Done(); });
  auto& stop = Instantiate(TemplateFrom<DataSubject>(R"({ "DataSubject": {},
      "ProSuperPowersGroupObserver": { "dataTag": "ID", "maxDisplay": 9, "cardTemplate": "Cards/SmallCard" },
      "Image": {}, "ProIconDataObserver": "ID" })"),
                           screen);
  const auto& road = phone.Service<MilestoneService>().OrderedMilestones();
  // The first stop on the road that grants a pro; the test reads what to expect from the same
  // records.
  const auto milestone = std::ranges::find_if(road, &PlayerMilestone::HasProRewards);
  ASSERT_NE(milestone, road.end());
  DataSubjectExtensions::ParseMilestone(stop, *milestone, stop);
  game.Play(0.2);

  const auto& pro =
      phone.Service<ProfessionalDatabaseService>().GetRecord(milestone->Rewards.GrantPros.front());
  // Levels count from 1: the milestone at index 4 is level 5.
  EXPECT_EQ(stop.Get<IntDataElement>("Level")->Value(), milestone - road.begin() + 1);
  EXPECT_EQ(stop.Get<ColorDataElement>("ColorA")->Color(),
            ColorPalette::GetLegibleColorFromCardClass(pro.CardClass));
  EXPECT_TRUE(stop.Get<Image>()->GetSprite());
  std::vector<int32_t> shown;
  for (auto* card : stop.GetObject().FindAll<CardDataSubject>())
    shown.push_back(card->CardTemplateId());
  // Compares cards and order. Room for 9 must not produce empty cards when the pro has fewer.
  EXPECT_EQ(shown, pro.superpower_card_templates);
}

TEST(ParticleEvents, AreSplitAtEveryBlankAndComma) {
  // A later bone or layer replaces an earlier one, as in the fifth case. In the fourth, comma and
  // blank are two separators, and the empty piece between them takes the place of "hand". Without
  // an effect the layer is dropped too.
  const struct {
    const char *text, *effect, *bone, *layer;
  } cases[] = {{" Glow ", "Glow", "", ""},
               {"Glow,hand", "Glow", "hand", ""},
               {"Glow hand @over", "Glow", "hand", "over"},
               {"Glow hand, @over", "Glow", "", "over"},
               {"Glow @top a @under b", "Glow", "b", "under"},
               {" @over", "", "", ""}};
  for (const auto& each : cases) {
    const auto event = SpineAnimEventHandler::ParticleEvent::Parse(each.text);
    // The parsed strings stand on the left, so the comparison goes by letters and not by address.
    EXPECT_EQ(std::tie(event.effect, event.bone, event.layer),
              std::tie(each.effect, each.bone, each.layer))
        << each.text;
  }
}

TEST(IdleCycle, VariesAfterItsCountWhichPainDoesNotTouch) {
  IdleCycle idles;
  idles.SetIdlesUntilVar(2);
  std::vector<std::string> played;
  // With a count of 2, the first and third calls are the two plain idles, the wounded one between
  // them isn't counted, the fourth call is the variation, and the fifth starts over.
  for (const bool wounded : {false, true, false, false, false})
    played.push_back(idles.Next(wounded));
  EXPECT_THAT(played, ElementsAre("idle", "idle_hurt", "idle", "idle_var", "idle"));
}
}  // namespace
