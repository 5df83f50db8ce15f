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

TEST_F(ThreadsScenePool, ReturnedObjectIsDeactivatedAndDetached) {
    const Ref<Node> object = pool.Rent();
    object->SetParent(&CreateNode("parent"));
    object->transform.SetPosition({1, 2, 3});

    EXPECT_TRUE(pool.Return(object));

    EXPECT_THAT(object->Get<PooledComponent>()->callLog,
                ElementsAre("rented while active", "returned while inactive"));
    EXPECT_EQ(object->Parent(), nullptr);
    EXPECT_EQ(object->transform.Position(), Vector3(1, 2, 3));
}

TEST_F(ThreadsScenePool, PrefillingAddsNewClones) {
    int cloneCount = 0;
    pool.OnInstantiate = [&](Node&) { ++cloneCount; };
    AddObject();
    EXPECT_EQ(cloneCount, 1);

    pool.PreInitialize(2);
    EXPECT_EQ(cloneCount, 1 + 2);
    EXPECT_EQ(pool.Count(), 1 + 2);
}

TEST_F(ThreadsScenePool, RentedObjectIsInactiveIfTemplateIs) {
    pool.PreInitialize(1);
    template_.SetActive(false);
    EXPECT_FALSE(pool.Rent()->IsActive());
}

TEST_F(ThreadsScenePool, OnlyPooledObjectsRemainWithoutTemplate) {
    const Ref<Node> object = AddObject();
    template_.DestroyImmediate();
    EXPECT_TRUE(pool.Rent() == object);
    EXPECT_TRUE(object->IsActive());
    EXPECT_EQ(pool.TryRent(), std::nullopt);
}

TEST_F(ThreadsScenePool, PrefillingNeedsTemplate) {
    template_.DestroyImmediate();
    // Other threads don't have to wait for the exception until the next frame.
    OnAnotherThread([&] { EXPECT_THROW(pool.PreInitialize(1), std::logic_error); });
}

TEST_F(ThreadsScenePool, DestroyedObjectsAreSkipped) {
    pool.PreInitialize(3);
    const Ref<Node> first = pool.Rent();
    const Ref<Node> second = pool.Rent();
    pool.Return(first);
    pool.Return(second);

    second->DestroyImmediate();

    EXPECT_EQ(pool.Count(), 2);
    EXPECT_EQ(pool.StackCount(), 3) << "the destroyed object hasn't been removed yet";
    EXPECT_FALSE(pool.Return(second));
    EXPECT_TRUE(pool.Rent() == first);
    EXPECT_EQ(pool.StackCount(), 1);
}

// Only the main thread can change objects. It does so in the next frame.

TEST_F(ThreadsScenePool, OtherThreadsMayReturnObjects) {
    const Ref<Node> object = pool.Rent();
    OnAnotherThread([&] { EXPECT_TRUE(pool.Return(object)); });
    EXPECT_EQ(pool.Count(), 0);
    EXPECT_TRUE(object->IsActive());

    app.AdvanceFrame();
    EXPECT_EQ(pool.Count(), 1);
    EXPECT_FALSE(object->IsActive());
}

TEST_F(ThreadsScenePool, OtherThreadsMayRentObjects) {
    const Ref<Node> object = AddObject();
    OnAnotherThread([&] { EXPECT_TRUE(pool.Rent() == object); });
    EXPECT_FALSE(object->IsActive());

    app.AdvanceFrame();
    EXPECT_TRUE(object->IsActive());
}

TEST_F(ThreadsScenePool, OtherThreadsMayClearPool) {
    const Ref<Node> object = AddObject();
    OnAnotherThread([&] { pool.Clear(); });
    EXPECT_EQ(pool.StackCount(), 0);
    EXPECT_TRUE(object) << "it isn't destroyed yet";

    app.AdvanceFrame();
    EXPECT_FALSE(object);
}

TEST_F(ThreadsScenePool, SharedPoolsAreFoundByTag) {
    EXPECT_EQ(SceneObjectPool::GetPool("a"), nullptr);
    const auto sharedPool = SceneObjectPool::GetPool("a", &template_);
    EXPECT_TRUE(sharedPool->Template() == &template_);

    // Only a new pool would use the callback.
    const auto failIfCalled = [](Node&) { ADD_FAILURE() << "the pool already exists"; };
    EXPECT_EQ(SceneObjectPool::GetPool("a", failIfCalled), sharedPool);
    sharedPool->PreInitialize(1);
}

TEST_F(ThreadsScenePool, TemplateIsDefaultTagOfSharedPool) {
    const auto taggedPool = SceneObjectPool::GetPool("a", &template_);
    const auto untaggedPool = SceneObjectPool::GetPool(template_);
    EXPECT_NE(untaggedPool, taggedPool);
    EXPECT_EQ(SceneObjectPool::GetPool(&template_), untaggedPool);
}

TEST_F(ThreadsScenePool, OnlyRemovingAllSharedPoolsDestroysObjects) {
    const auto first = SceneObjectPool::GetPool("first", &template_);
    const auto second = SceneObjectPool::GetPool("second", &template_);
    first->PreInitialize(1);
    second->PreInitialize(1);

    SceneObjectPool::RemovePool("first");
    EXPECT_EQ(SceneObjectPool::GetPool("first"), nullptr);
    SceneObjectPool::RemoveAllPools();
    EXPECT_EQ(SceneObjectPool::GetPool("second"), nullptr);
    app.AdvanceFrame();

    EXPECT_EQ(first->Count(), 1);
    EXPECT_EQ(second->Count(), 0);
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

TEST_F(SceneShortCut, FindsComponentsByPath) {
    EXPECT_EQ(ShortCut::GetComp<Lamp>(house, "kitchen/fridge"), fridge.Get<Lamp>());
    EXPECT_EQ(ShortCut::GetComp<Lamp>(house, "kitchen"), nullptr) << "the kitchen has no lamp";
    EXPECT_EQ(ShortCut::GetComp<Lamp>(house, "fridge"), nullptr) << "the path is incomplete";

    EXPECT_THAT(ShortCut::GetComps<Lamp>(house, "kitchen"),
                ElementsAre(fridge.Get<Lamp>(), freezer.Get<Lamp>()));
    EXPECT_THAT(ShortCut::GetComps<Lamp>(house, "garden"), IsEmpty());
}

TEST_F(SceneShortCut, AddsOnlyMissingComponents) {
    Lamp* const addedLamp = ShortCut::GetOrAddComponent<Lamp>(&kitchen);
    EXPECT_EQ(ShortCut::GetOrAddComponent<Lamp>(&kitchen), addedLamp);
    EXPECT_THAT(kitchen.GetAll<Lamp>(), ElementsAre(addedLamp));
    EXPECT_EQ(ShortCut::GetOrAddComponent<Lamp>(nullptr), nullptr) << "there is no node";
}

}  // namespace
}  // namespace ruvo
