// A test that can't fail is worth nothing: these show that flows do.

#include "engine/scene/Template.h"
#include "tests/harness/Flow.h"
#include "tests/harness/TemplateCheck.h"

namespace {
using testing::HasSubstr;

TEST(Flows, FailWhereAPlayerWould) {
  harness::Flow flow({.size = {270, 540}, .name = "harness"});
  flow.Play(R"(begin
show {"rect": "fill", "children": [
  {"name": "Free", "Image": {}, "Button": {}, "rect": [0, 400, 200, 100]},
  {"name": "Off", "Image": {}, "Button": {"interactable": false}, "rect": [0, 500, 200, 100]},
  {"name": "Under", "Image": {}, "Button": {}, "rect": [0, 600, 200, 100]},
  {"name": "Lid", "Image": {}, "rect": [0, 600, 200, 100]},
  {"name": "Outside", "Image": {}, "Button": {}, "rect": [1200, 0, 200, 100]},
  {"name": "Faded", "Text": "Ghost", "GroupFade": {"alpha": 0}, "rect": [0, 700, 200, 100]},
  {"name": "Note", "Text": "<b>Two</b>\nlines", "rect": [0, 800, 400, 100]}]}
tap Free
see Shown > "two lines"
see "Two*"
can't tap Off
)");
  const std::pair<const char*, const char*> kCases[] = {
      {"tap Off", "is switched off"},
      {"tap Under", "Lid"},
      {"tap Outside", "it isn't seen"},
      {"see Ghost within 1", "in vain"},
      {"see Free > Note within 1", "in vain"},
      {"don't see Note within 1", "\"Two lines\""},
      {"tapp Free", "no such verb"},
      {"tap Free twice", "too much"},
      {R"(server sends HeartbeatResponse {"Tiem": 1})", "has no Tiem"},
      {"server got SessionStartRequest times 2", "1 came"},
      {R"(show {"Text": {"colour": "ink"}})", "the log has an error"}};
  for (const auto& [line, why] : kCases) {
    const auto play = [&, line = line] { flow.Play(line); };
    EXPECT_THAT(play, testing::ThrowsMessage<harness::Failure>(HasSubstr(why))) << line;
  }
  flow.Play("expect error \"never written\"");
  EXPECT_THROW(flow.End(), harness::Failure);
}

TEST(TemplateCheck, FindsWhatIsMisspelt) {
  harness::Game game;
  game.Begin();
  const std::pair<const char*, const char*> kCases[] = {
      {R"({"Text": {"txet": "Hello"}})", "txet"},
      {R"({"Text": {"style": "bdoy"}})", "bdoy"},
      {R"({"Text": "<style=Cion>3</style>"})", "Cion"},
      {R"({"Text": "", "StringDataObserver": "Nmae"})", "Nmae"},
      {R"({"Text": "", "LocalizedText": "game.laoding"})", "game.laoding"},
      {R"({"Image": "Icons[Cion]"})", "Icons[Cion]"},
      {R"({"template": "Kit/Butotn"})", "Kit/Butotn"},
      {R"({"Button": {}, "EmitAudioEventOnClick": "event:/UI/Generic Tpa"})", "Generic Tpa"},
      {R"({"Animator": {"In": {"@Fcae.scale": [[0, 1]]}}})", "Fcae"}};
  for (const auto& [text, misspelt] : kCases) {
    AddTemplate("Tried", text);
    EXPECT_THAT(harness::CheckTemplates(game, {"Tried"}), testing::Contains(HasSubstr(misspelt)))
        << text;
  }
}
}  // namespace
