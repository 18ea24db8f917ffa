/*
 * Publishes made-up values to a data subject so that the widgets bound to it have something to
 * show. Each map in a set of values becomes elements of one class, one for each tag; plain values
 * go through SetAll, the others are first turned into what their elements take. Created publishes
 * the first set and adds the subject if it is missing, and the task that Enabled starts relies on
 * finding it there.
 */
#include "devtools/ExampleData.h"

#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

BOOST_DESCRIBE_STRUCT(ExampleProgress, (), (Progress, Max))
REGISTER_RECORD(ExampleProgress);
BOOST_DESCRIBE_STRUCT(ExampleImage, (), (AssetKey, IsReflection))
REGISTER_RECORD(ExampleImage);
BOOST_DESCRIBE_STRUCT(ExampleValues, (),
                      (Bool, Int, String, Title, PlayerName, HoursUntil, Progress, Vector3,
                       Quaternion, Color, MaterialColors, MaterialShader, AssetKey, MainImage,
                       Sprite, Class, CardOfClass, RewardState, MilestoneCards, MilestoneGameMode))
REGISTER_RECORD(ExampleValues);
REGISTER_COMPONENT(ExampleData);

namespace {
template <class Element, class T>
void SetAll(DataSubject& subject, const std::map<std::string, T>& values) {
  for (const auto& [tag, value] : values) subject.Set(Element(value), tag);
}
}  // namespace

void ExampleValues::Publish(DataSubject& subject) const {
  SetAll<BoolDataElement>(subject, Bool);
  SetAll<IntDataElement>(subject, Int);
  SetAll<StringDataElement>(subject, String);
  SetAll<TitleDataElement>(subject, Title);
  SetAll<Vector3DataElement>(subject, Vector3);
  SetAll<QuaternionDataElement>(subject, Quaternion);
  SetAll<ColorDataElement>(subject, Color);
  SetAll<MaterialColorsDataElement>(subject, MaterialColors);
  SetAll<AssetKeyDataElement>(subject, AssetKey);
  SetAll<SpriteDataElement>(subject, Sprite);
  SetAll<ClassDataElement>(subject, Class);
  SetAll<RewardStateDataElement>(subject, RewardState);
  SetAll<MilestoneCardsDataElement>(subject, MilestoneCards);
  SetAll<MilestoneGameModeDataElement>(subject, MilestoneGameMode);
  for (const auto& [tag, name] : PlayerName) {
    // A name that can't be parsed is still published, as a default PlayerNameAndHash.
    subject.Set(PlayerNameDataElement(PlayerNameAndHash::Parse(name).value_or(PlayerNameAndHash())),
                tag);
  }
  for (const auto& [tag, hours] : HoursUntil) {
    // Counted from the moment of publishing: 1.5 hours gives a time 5400 seconds ahead, and it is
    // set anew whenever its set comes round.
    subject.Set(TimeDataElement(DateTime::UtcNow() + TimeSpan::FromSeconds(hours * 3600)), tag);
  }
  for (const auto& [tag, value] : Progress) {
    subject.Set(ProgressDataElement(value.Progress, value.Max), tag);
  }
  for (const auto& [tag, shader] : MaterialShader) {
    subject.Set(MaterialDataElement(std::make_shared<Material>(shader)), tag);
  }
  for (const auto& [tag, value] : MainImage) {
    subject.Set(MainImageDataElement(value.AssetKey, value.IsReflection), tag);
  }
  for (const auto& [tag, cardClass] : CardOfClass) {
    subject.Set(CardDataElement({.card_db_record = {.card_class = cardClass}}), tag);
  }
}

void ExampleData::Created() {
  if (!_steps.empty()) _steps.front().Publish(GetObject().GetOrAdd<DataSubject>());
}

void ExampleData::Enabled() {
  // One set has nothing to take turns with, and with none the remainder in ShowAll would divide by
  // zero.
  if (_steps.size() > 1) Run(ShowAll());
}

Task ExampleData::ShowAll() {
  // Starts at 1 because Created has already shown set 0; three sets follow as 1, 2, 0, 1.
  // Publishing removes nothing, so a tag that the next set lacks keeps its old value.
  for (size_t step = 1;; ++step) {
    co_await ::Pause(_pause);
    _steps[step % _steps.size()].Publish(*Get<DataSubject>());
  }
}
