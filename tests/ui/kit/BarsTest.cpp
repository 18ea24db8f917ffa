/*
 * Runs a threshold fill bar and a countdown timer on a stage whose time is stepped by hand, and
 * compares what they tell and show. BarStage builds the bar from a template and writes threshold
 * and finish callbacks into one string, so the order of events is checked as text. Told() empties
 * that string, which makes an expectation cover just what came after the previous one. The timer
 * is checked through its text and a count of rings.
 */
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "tests/engine/ui/Stage.h"
#include "ui/kit/bars/WidgetFillTimer.h"
#include "ui/kit/bars/WidgetThresholdFillBar.h"

namespace {
/// A bar of 400 up to 10, with markers at 3, 5 and 7; the one at 5 was reached long ago.
struct BarStage : Stage {
  WidgetThresholdFillBar& bar;
  std::string story;

  // The settings are pasted between two JSON members, so a string that isn't empty has to end with
  // a comma.
  explicit BarStage(const char* settings = "")
      : bar(Instantiate(TemplateFrom<WidgetThresholdFillBar>(std::string(R"({
          "WidgetThresholdFillBar": { "imageFill": "@Fill", "maxValue": 10, )") +
                                                             settings + R"(
            "thresholds": [[3, "@Low"], { "Value": 5, "Marker": "@Passed", "Reached": true }, [7, "@High"]] },
          "children": [
            { "name": "Fill", "rect": { "size": [400, 20] }, "Image": { "fillMethod": "Horizontal", "fillAmount": 0 } },
            { "name": "Markers", "children": [ { "name": "Low", "ThresholdWidget": {} },
              { "name": "Passed", "ThresholdWidget": {} }, { "name": "High", "ThresholdWidget": {} } ] } ] })"),
                        root)) {
    bar.onThreshold.Add(&bar, [this](const FillBarThreshold& threshold) {
      story += std::to_string(threshold.Value) + " ";
    });
    bar.onFinish.Add(&bar, [this] { story += "end "; });
  }
  std::string Told() { return std::exchange(story, {}); }
  float Filled() { return bar.Find<Image>()->FillAmount(); }
  float MarkerAt(const char* name) {
    // The bar is 400 wide around the middle, so adding 200 puts 0 at its left end.
    return world.FindByName(name)->GetRect().WorldPosition().x + 200;
  }
};

TEST(FillBarTest, TellsWhatItPasses) {
  BarStage stage;
  // Halfway through the second the value is 4: 3 is passed and 7 is not. The marker at 5 is
  // already reached and stays silent in both directions.
  stage.bar.FillTo(1, 8, Ease::Linear);
  stage.Run(0.5);
  EXPECT_EQ(stage.Told(), "3 ");
  stage.Run(0.6);
  EXPECT_EQ(stage.Told(), "7 end ");
  EXPECT_FLOAT_EQ(stage.Filled(), 0.8f);
  stage.bar.FillTo(1, 2);
  stage.Run(1.1);
  EXPECT_EQ(stage.Told(), "7 3 end ");

  stage.bar.CompleteFill(7);  // up to a marker, exactly
  stage.Frame();
  EXPECT_EQ(stage.Told(), "3 7 end ");
  // Filling starts at 7, which was told on landing there and isn't told again; 300 is cut to a
  // full bar.
  stage.bar.CompleteFill(300);
  stage.Frame();
  EXPECT_EQ(stage.Filled(), 1);
  EXPECT_EQ(stage.Told(), "end ");

  // Set without a word; the next way begins where thresholds were last looked for.
  stage.bar.SetValue(0);
  stage.bar.SetValue(4);
  EXPECT_FLOAT_EQ(stage.Filled(), 0.4f);
  stage.Frame();
  EXPECT_EQ(stage.Told(), "");
  // The last look was beyond 7, so going on from 4 tells 7 at once, before a frame has run.
  stage.bar.FillTo(1, 3.5f);
  EXPECT_EQ(stage.Told(), "7 ");

  stage.bar.GetObject().SetActive(false);
  stage.Run(2);
  EXPECT_FLOAT_EQ(stage.Filled(), 0.4f);
  EXPECT_EQ(stage.Told(), "");
}

TEST(FillBarTest, MarkersStandWhereTheyArePassed) {
  BarStage even(R"("normalizedSpacing": true, )");
  even.bar.SetMaxValue(10);
  EXPECT_FLOAT_EQ(even.MarkerAt("Low"), 0);
  EXPECT_FLOAT_EQ(even.MarkerAt("Passed"), 200);
  EXPECT_FLOAT_EQ(even.MarkerAt("High"), 400);
  struct Case {
    float value;
    float filled;
  };
  // Markers share the width evenly and values are interpolated between them: 4 is halfway from 3
  // to 5, so half of the first half, 0.25.
  for (const Case& each :
       {Case{1, 0}, {4, 0.25f}, {5, 0.5f}, {6, 0.75f}, {7, 1}, {9, 1}, {11, 1}}) {
    even.bar.SetValue(each.value);
    EXPECT_FLOAT_EQ(even.Filled(), each.filled) << each.value;
  }
  even.bar.SetValue(0);
  // 6.9 stops short of 7, so just the end is told; the marker for 3 stands at 0 here and brings no
  // word.
  even.bar.CompleteFill(6.9f);
  even.Frame();
  EXPECT_EQ(even.Told(), "end ");
  even.bar.CompleteFill(7);
  even.Frame();
  EXPECT_EQ(even.Told(), "7 end ");

  BarStage byValue;
  byValue.bar.AddThreshold(
      Object::Create("New", byValue.world.FindByName("Markers")).Add<ThresholdWidget>(), 20);
  byValue.bar.SetMaxValue(20);
  // 7 of 20 on a width of 400 is 140.
  EXPECT_FLOAT_EQ(byValue.MarkerAt("High"), 140);
  EXPECT_FLOAT_EQ(byValue.MarkerAt("New"), 400);
  byValue.bar.SetMaxValue(0);
  EXPECT_EQ(byValue.bar.MaxValue(), 1);
}

TEST(FillTimerTest, CountsDownInRealTime) {
  Stage stage;
  auto& timer = Instantiate(TemplateFrom<WidgetFillTimer>(R"({
    "WidgetFillTimer": { "timerImageFill": "@Clock", "timerText": "@Seconds" },
    "children": [ { "name": "Clock", "Image": { "fillMethod": "Radial360" } },
                  { "name": "Seconds", "active": false, "Text": "" } ] })"),
                            stage.root);
  // World time stands still, yet the countdown must go on.
  stage.world.SetTimeScale(0);
  int rang = 0;
  const auto shown = [&] { return stage.world.FindByName("Seconds")->Get<Text>()->GetText(); };
  const auto ring = [&] { ++rang; };
  EXPECT_TRUE(stage.world.FindByName("Seconds")->IsActive());
  timer.StartTimer(10, ring);
  EXPECT_EQ(shown(), "10");
  stage.Run(3.6);
  // 6.4 seconds are left, so the text isn't rounded up.
  EXPECT_EQ(shown(), "6");
  EXPECT_NEAR(timer.Current(), 6.4, 0.05);
  stage.Run(7);
  EXPECT_EQ(shown(), "0");
  stage.Run(1);
  EXPECT_EQ(rang, 1);

  // At once, and only once; it may start the next one.
  timer.StartTimer(0, [&] { timer.StartTimer(2, ring); });
  EXPECT_EQ(shown(), "2");
  stage.Run(1);
  EXPECT_EQ(rang, 1);
  stage.Run(1.1);
  EXPECT_EQ(rang, 2);

  // Stopping and switching off both drop the pending callback: 1.5 seconds outlast each timer of
  // 1, and the count stays at 2.
  timer.StartTimer(1, ring);
  timer.StopTimer();
  stage.Run(1.5);
  timer.StartTimer(1, ring);
  timer.GetObject().SetActive(false);
  stage.Run(1.5);
  EXPECT_EQ(rang, 2);
  EXPECT_FALSE(stage.world.FindByName("Seconds")->IsActive());
}
}  // namespace
