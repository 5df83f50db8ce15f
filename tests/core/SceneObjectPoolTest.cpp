#include <gmock/gmock.h>

#include <string>
#include <thread>

#include "core/SceneShortCut.h"
#include "core/waiting/MoreShortCuts.h"
#include "core/waiting/SceneObjectPool.h"

namespace ruvo {
namespace {

using host::CreateNode;
using host::Node;
using host::Ref;
using testing::ElementsAre;
using testing::IsEmpty;

struct PooledComponent : host::Component, IObjectPoolHandler {
    void OnRent() override { LogCall("rented"); }
    void OnReturn() override { LogCall("returned"); }
    void LogCall(const std::string& event) {
        callLog.push_back(event + (GetNode().IsActive() ? " while active" : " while inactive"));
    }
    std::vector<std::string> callLog;
};

/// A fixture for a pool that may be used by any thread. Only the main thread changes its objects.
struct ThreadsScenePool : testing::Test {
    host::Application app;
    Node& template_ = CreateNode<PooledComponent>("template");
    SceneObjectPool pool{&template_};

    void SetUp() override { ThreadHelper::InitThreadHandler(); }
    /// Adds an object to the pool, and returns it.
    Ref<Node> AddObject() {
        const Ref<Node> object = pool.Rent();
        pool.Return(object);
        return object;
    }
    static void OnAnotherThread(const std::function<void()>& work) { std::thread(work).join(); }
};

TEST_F(ThreadsScenePool, ComponentReceivesPoolEvents) {
    const auto* const component = AddObject()->Get<PooledComponent>();
    ASSERT_NE(component, nullptr);
    EXPECT_THAT(component->callLog, ElementsAre("rented while active", "returned while inactive"));
}

TEST_F(ThreadsScenePool, ReturnedObjectLeavesItsParent) {
    Node& parent = CreateNode("parent");
    parent.transform.SetPosition({10, 0, 0});
    const Ref<Node> object = pool.Rent();
    object->SetParent(&parent);
    object->transform.SetPosition({11, 2, 3});

    EXPECT_TRUE(pool.Return(object));

    EXPECT_EQ(object->Parent(), nullptr);
    EXPECT_EQ(object->transform.Position(), Vector3(11, 2, 3))
        << "the object should stay in its place";
}

TEST_F(ThreadsScenePool, RentingReportsOnlyNewClones) {
    int reportedClones = 0;
    SceneObjectPool newPool(&template_, [&](Node&) { ++reportedClones; });
    const Ref<Node> clone = newPool.Rent();
    EXPECT_EQ(reportedClones, 1);
    newPool.Return(clone);
    newPool.Rent();
    EXPECT_EQ(reportedClones, 1) << "the existing clone should be used";
}

TEST_F(ThreadsScenePool, PrefillingReportsEachClone) {
    int reportedClones = 0;
    SceneObjectPool newPool(&template_, [&](Node&) { ++reportedClones; });
    newPool.PreInitialize(2);
    EXPECT_EQ(reportedClones, 2);
}

TEST_F(ThreadsScenePool, PrefilledCloneIsUsedBeforeNewOne) {
    pool.PreInitialize(1);
    pool.Rent();
    EXPECT_EQ(pool.Count(), 0);
}

TEST_F(ThreadsScenePool, PrefillingAddsClones) {
    AddObject();
    pool.PreInitialize(2);
    EXPECT_EQ(pool.Count(), 1 + 2);
}

TEST_F(ThreadsScenePool, RentedObjectIsInactiveIfTemplateIs) {
    pool.PreInitialize(2);
    EXPECT_TRUE(pool.Rent()->IsActive());
    template_.SetActive(false);
    EXPECT_FALSE(pool.Rent()->IsActive());
}

TEST_F(ThreadsScenePool, PoolWithoutTemplateRentsOnlyReturnedObjects) {
    const Ref<Node> object = AddObject();
    template_.DestroyImmediate();
    EXPECT_TRUE(pool.Rent() == object);
    EXPECT_TRUE(object->IsActive());
    EXPECT_EQ(pool.TryRent(), std::nullopt);
}

TEST_F(ThreadsScenePool, PrefillingNeedsTemplate) {
    template_.DestroyImmediate();
    EXPECT_THROW(pool.PreInitialize(1), std::logic_error);
    // Other threads don't have to wait for the exception until the next frame.
    OnAnotherThread([&] { EXPECT_THROW(pool.PreInitialize(1), std::logic_error); });
}

TEST_F(ThreadsScenePool, DestroyedObjectsAreSkipped) {
    const Ref<Node> first = pool.Rent();
    const Ref<Node> second = pool.Rent();
    pool.Return(first);
    pool.Return(second);

    second->DestroyImmediate();

    EXPECT_EQ(pool.Count(), 1);
    EXPECT_TRUE(pool.Rent() == first);
    EXPECT_EQ(pool.StackCount(), 0);
}

TEST_F(ThreadsScenePool, DestroyedObjectCannotBeReturned) {
    const Ref<Node> object = pool.Rent();
    object->DestroyImmediate();
    EXPECT_FALSE(pool.Return(object));
}

TEST_F(ThreadsScenePool, ObjectReturnedByOtherThreadIsPooledInNextFrame) {
    const Ref<Node> object = pool.Rent();
    OnAnotherThread([&] { EXPECT_TRUE(pool.Return(object)); });
    EXPECT_EQ(pool.Count(), 0);
    EXPECT_TRUE(object->IsActive());

    app.AdvanceFrame();
    EXPECT_EQ(pool.Count(), 1);
    EXPECT_FALSE(object->IsActive());
}

TEST_F(ThreadsScenePool, ObjectRentedByOtherThreadIsActivatedInNextFrame) {
    const Ref<Node> object = AddObject();
    OnAnotherThread([&] { EXPECT_TRUE(pool.Rent() == object); });
    EXPECT_FALSE(object->IsActive());

    app.AdvanceFrame();
    EXPECT_TRUE(object->IsActive());
}

TEST_F(ThreadsScenePool, PoolClearedByOtherThreadDestroysObjectsInNextFrame) {
    const Ref<Node> object = AddObject();
    OnAnotherThread([&] { pool.Clear(); });
    EXPECT_EQ(pool.StackCount(), 0);
    EXPECT_TRUE(object) << "only the main thread may destroy it";

    app.AdvanceFrame();
    EXPECT_FALSE(object);
}

TEST_F(ThreadsScenePool, SharedPoolIsFoundByTag) {
    EXPECT_EQ(SceneObjectPool::GetPool("tag"), nullptr);
    const auto sharedPool = SceneObjectPool::GetPool("tag", &template_);
    ASSERT_NE(sharedPool, nullptr);
    EXPECT_TRUE(sharedPool->Template() == &template_);
    EXPECT_EQ(SceneObjectPool::GetPool("tag"), sharedPool);
}

TEST_F(ThreadsScenePool, ExistingSharedPoolIgnoresNewSettings) {
    const auto sharedPool = SceneObjectPool::GetPool("tag", &template_);
    const auto failIfCalled = [](Node&) { ADD_FAILURE() << "the callback should be ignored"; };
    EXPECT_EQ(SceneObjectPool::GetPool("tag", failIfCalled), sharedPool);
    // Creating an object would call the callback.
    sharedPool->PreInitialize(1);
}

TEST_F(ThreadsScenePool, TemplateIsDefaultTagOfSharedPool) {
    const auto sharedPool = SceneObjectPool::GetPool(template_);
    EXPECT_EQ(SceneObjectPool::GetPool(&template_), sharedPool);
    EXPECT_NE(SceneObjectPool::GetPool("tag", &template_), sharedPool);
}

TEST_F(ThreadsScenePool, RemovingSharedPoolKeepsItsObjects) {
    const auto sharedPool = SceneObjectPool::GetPool("tag", &template_);
    sharedPool->PreInitialize(1);
    SceneObjectPool::RemovePool("tag");
    EXPECT_EQ(SceneObjectPool::GetPool("tag"), nullptr);
    app.AdvanceFrame();
    EXPECT_EQ(sharedPool->Count(), 1);
}

TEST_F(ThreadsScenePool, RemovingAllSharedPoolsDestroysTheirObjects) {
    const auto sharedPool = SceneObjectPool::GetPool("tag", &template_);
    const Ref<Node> object = sharedPool->Rent();
    sharedPool->Return(object);
    SceneObjectPool::RemoveAllPools();
    EXPECT_EQ(SceneObjectPool::GetPool("tag"), nullptr);
    app.AdvanceFrame();
    EXPECT_FALSE(object);
}

TEST_F(ThreadsScenePool, ComponentsCanBePooled) {
    AutoInstantiateEngineObjectPool<PooledComponent> componentPool(
        template_.Get<PooledComponent>());
    const Ref<PooledComponent> component = componentPool.Rent();
    EXPECT_EQ(component->GetNode().Name(), "template");
    EXPECT_NE(&component->GetNode(), &template_) << "the template is cloned";
    componentPool.Return(component);
    EXPECT_TRUE(componentPool.Rent() == component);
}

struct Lamp : host::Component {};

/// A fixture with a kitchen. Only its fridge and the freezer in the fridge have a lamp.
struct SceneShortCut : testing::Test {
    host::Application app;
    Node& house = CreateNode("house");
    Node& kitchen = CreateNode("kitchen", &house);
    Node& fridge = CreateNode<Lamp>("fridge", &kitchen);
    Node& freezer = CreateNode<Lamp>("freezer", &fridge);
};

TEST_F(SceneShortCut, FindsComponentByPath) {
    EXPECT_EQ(ShortCut::GetComp<Lamp>(house, "kitchen/fridge"), fridge.Get<Lamp>());
    EXPECT_EQ(ShortCut::GetComp<Lamp>(house, "kitchen"), nullptr) << "the kitchen has no lamp";
    EXPECT_EQ(ShortCut::GetComp<Lamp>(house, "fridge"), nullptr) << "the path is incomplete";
}

TEST_F(SceneShortCut, FindsAllComponentsBelowPath) {
    EXPECT_THAT(ShortCut::GetComps<Lamp>(house, "kitchen"),
                ElementsAre(fridge.Get<Lamp>(), freezer.Get<Lamp>()));
    EXPECT_THAT(ShortCut::GetComps<Lamp>(house, "garden"), IsEmpty());
}

TEST_F(SceneShortCut, AddsOnlyMissingComponents) {
    Lamp* const addedLamp = ShortCut::GetOrAddComponent<Lamp>(&kitchen);
    ASSERT_NE(addedLamp, nullptr);
    EXPECT_EQ(ShortCut::GetOrAddComponent<Lamp>(&kitchen), addedLamp);
    EXPECT_THAT(kitchen.GetAll<Lamp>(), ElementsAre(addedLamp));
}

TEST_F(SceneShortCut, AddsNoComponentWithoutNode) {
    EXPECT_EQ(ShortCut::GetOrAddComponent<Lamp>(nullptr), nullptr);
}

}  // namespace
}  // namespace ruvo
