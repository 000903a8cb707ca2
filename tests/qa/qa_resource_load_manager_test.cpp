/*
 * Checks how scripts ask for resources by path: the path decides the kind, the kind decides
 * whether and how something is loaded, and the answer goes to a script function. The fixture sets
 * up a script environment whose hear() adds the name of what it gets to the text "heard", or
 * "none" when it gets nothing. The bundles' routes supply the list of paths, while the loading
 * test holds back the promises and settles them itself.
 */
#include "qa/qa_resource_load_manager.h"

#include "core/script/lua_host_manager.h"
#include "engine/render/textures/sprite.h"
#include "resources/bundles_fixture.h"
#include "support/scripts.h"
#include "ui/manager/held_loads.h"

namespace kvrn {
namespace {

struct ResourceLoadTest : Bundles {
  // The environment has to exist before the first script runs, and it is disposed of with the
  // fixture, so "heard" starts empty in each test.
  ResourceLoadTest() {
    LuaHostManager::CreateLuaEnv();
    run("Q = QAResourceLoadManager.Instance heard = '' "
        "function hear(thing) heard = heard .. (thing and thing.name or 'none') .. ' ' end");
  }
  ~ResourceLoadTest() override { LuaHostManager::DisposeLuaEnv(); }
  static std::string run(const std::string& text) { return runScript(text).toText(); }
};

TEST_F(ResourceLoadTest, NamesTellTheKind) {
  using Type = QAResourceLoadManager::ResType;
  // Upper and lower case count, except that "b.PNG" is still a sprite below "uiatlas". The folder
  // turns a png into a sprite but leaves materials and prefabs what they are, and files that
  // describe an atlas have no kind.
  for (auto& [name, type] : std::initializer_list<std::pair<const char*, Type>>{
           {"a/uiatlas/b.png", Type::Sprite},
           {"a/b.png", Type::Texture},
           {"a/b.PNG", Type::None},
           {"a/uiatlas/b.spriteatlas", Type::None},
           {"a/uiatlas/spriteatlasmapasset.asset", Type::None},
           {"a/uiatlas/b.mat", Type::Material},
           {"a/uiatlas/b.prefab", Type::Prefab},
           {"a/uiatlas/b.PNG", Type::Sprite},
           {"a/b.jpg", Type::Texture},
           {"b.controller", Type::RuntimeAnimatorController},
           {"b.physicMaterial", Type::PhysicMaterial},
           {"b.physicmaterial", Type::None},
           {"b.otf", Type::Font},
           {"b.bytes", Type::TextAsset},
           {"b.txt", Type::None}}) {
    EXPECT_EQ(QAResourceLoadManager::GetResourceType(name), type) << name;
  }
}

TEST_F(ResourceLoadTest, ListsWhatTheBundlesHold) {
  auto data = make<AssetBundleRouteData>();
  // "c.txt" is in a bundle but has no supported kind, so it is missing from the answer. The others
  // keep the order of the routes.
  data->list = {{{"b.png", "c.txt", "a.mat"}, "one"}, {{"d.prefab"}, "two"}};
  loader.Initialize(BundleManifest(), std::make_shared<AssetBundleRoute>(*data));
  ResourceManager::Instance()->Initialize(true);
  EXPECT_EQ(run("return table.concat(Q:GetSupportResources(), ' ')"), "b.png a.mat d.prefab");
  // Without bundles there is no such list: the call raises an error that pcall turns into False,
  // and the reason is logged.
  ResourceManager::Instance()->Initialize(false);
  EXPECT_EQ(run("return pcall(Q.GetSupportResources, Q)"), "False");
  log.expect("only bundles can tell what they hold");
}

TEST_F(ResourceLoadTest, LoadsByTheKind) {
  HeldLoads loads;
  // "c.txt" is refused before anything is requested, which leaves two loads. The sprite is given
  // back while it is still under way.
  run(R"(Q:LoadResource("uiatlas/a.png", "me", hear)
         Q:LoadResource("b.prefab", "me", hear)
         Q:LoadResource("c.txt", "me", hear)
         Q:UnLoadResource("uiatlas/a.png", "me"))");
  log.expect("!!! not support path: c.txt");
  ASSERT_EQ(loads.all.size(), 2u);
  auto sprite = make<Sprite>();
  sprite->setName("Star");
  loads.of("uiatlas/a.png").Resolve(sprite);
  loads.of("b.prefab").Reject(Failure(std::runtime_error("broken")));
  log.expect("broken");
  // The held promise of the sprite still reaches hear() after the release, and a failed load calls
  // it with nil, so a script gets an answer either way.
  EXPECT_EQ(run("return heard"), "Star none ");
  EXPECT_EQ(loads.released, std::vector<std::string>{"uiatlas/a.png of me"});
}

}  // namespace
}  // namespace kvrn
