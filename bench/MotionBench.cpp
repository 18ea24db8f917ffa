/*
 * Times a frame of motion, once for a thousand tweens of four kinds and once for twenty skeletons
 * that are asked for their meshes after each step. Both build their scene in a World of their own
 * before the timed loop and then step it by 0.016 s, so that creation stays out of the figures.
 * The skeletons' picture and animations are put into Assets under the names by which the data
 * refers to them.
 */
#include <benchmark/benchmark.h>

#include "engine/assets/Assets.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/Texture.h"
#include "engine/motion/Skeleton.h"
#include "engine/motion/Tween.h"
#include "engine/scene/World.h"

/// A frame in which many things move at once: what the tweens alone cost, layout and drawing aside.
static void RunningTweens(benchmark::State& state) {
  World world;
  Object& screen = Object::Create("screen");
  for (int i = 0; i < state.range(0); ++i) {
    Rect& rect = Object::Create("coin", &screen).GetRect();
    // Four kinds in turn: of 1000 objects, 250 get each kind.
    switch (i % 4) {
      case 0:
        MoveTo(rect, {100, 50}, 2).Loops(Forever, Loop::Yoyo);
        break;
      case 1:
        ScaleTo(rect, 1.2f, 1).Ease(Ease::OutBack).Loops(Forever, Loop::Yoyo);
        break;
      case 2:
        SpinTo(rect, -360, 1).Loops(Forever);
        break;
      default:
        Sequence(&rect).Append(MoveTo(rect, {9, 9}, 1)).Join(ScaleTo(rect, 2, 1)).Loops(Forever);
    }
  }
  // The first step comes before the loop, so that whatever the tweens do only once at their start
  // isn't counted.
  world.Step(0.016);
  for (auto _ : state) world.Step(0.016);
}
BENCHMARK(RunningTweens)->Arg(1000)->Unit(benchmark::kMicrosecond);

/// A full board: friends that breathe, with the meshes that are drawn of them.
static void FriendsOnTheBoard(benchmark::State& state) {
  World world;
  auto picture = std::make_shared<Sprite>();
  picture->texture = Texture::Create(Pixels(4, 4), "parts");
  picture->size = {100, 100};
  Assets::Add<Sprite>("Part", picture);
  auto data = std::make_shared<SkeletonData>();
  auto moves = std::make_shared<SkeletonAnimations>();
  SkeletonAnimations::Animation& idle = moves->animations.emplace_back();
  idle.name = "idle";
  idle.length = 1.6;
  // Only a name: the animations must be in Assets as "Moves" before the first skeleton gets this
  // data.
  data->animations = "Moves";
  data->skins.emplace_back();
  for (int i = 0; i < 11; ++i) {
    const std::string name = fmt::format("bone{}", i);
    // Bone 0 has -1 for its parent, which is none, and each later one hangs on the one before: a
    // single chain of eleven.
    data->bones.push_back({name, i - 1, {0, 20}});
    data->slots.push_back({name, i});
    SkeletonData::Part& part = data->skins[0].parts.emplace_back();
    part.slot = i;
    part.sprite = "Part";
    SkeletonAnimations::BoneTracks& tracks = idle.bones.emplace_back();
    tracks.bone = name;
    // First and last key are equal, and the last lies at the animation's length of 1.6, so the end
    // meets the beginning without a jump.
    tracks.scale = {{0, {1, 1}}, {0.8, {0.98f, 1.02f}}, {1.6, {1, 1}}};
    tracks.rotation = {{0, {0, 0}}, {0.8, {4, 0}}, {1.6, {0, 0}}};
  }
  Assets::Add<SkeletonAnimations>("Moves", moves);
  std::vector<Skeleton*> friends;
  for (int i = 0; i < state.range(0); ++i) {
    friends.push_back(&Object::Create("friend").Add<Skeleton>());
    friends.back()->SetData({data});
  }
  for (auto _ : state) {
    world.Step(0.016);
    for (Skeleton* each : friends) benchmark::DoNotOptimize(each->GetMesh());
  }
  // The benchmark library may call this function several times while it looks for an iteration
  // count, and each call adds "Part" and "Moves" again.
  Assets::Close();
}
BENCHMARK(FriendsOnTheBoard)->Arg(20)->Unit(benchmark::kMicrosecond);
