#include <gtest/gtest.h>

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

struct PooledComponent : host::Component, IObjectPoolHandler {
    void OnRent() override { callLog += GetNode().IsActive() ? "rented " : "rented inactive "; }
    void OnReturn() override { callLog += GetNode().IsActive() ? "returned active " : "returned "; }
    std::string callLog;
};

struct ThreadsScenePool : testing::Test {
    host::Application app;
    Node& template_ = CreateNode<PooledComponent>("t");
    SceneObjectPool pool{&template_};

    void SetUp() override { ThreadHelper::InitThreadHandler(); }
    static void OnAnotherThread(const std::function<void()>& work) { std::thread(work).join(); }
};

TEST_F(ThreadsScenePool, ObjectsAreReusedAfterReturn) {
    int instanceCount = 0;
    pool.OnInstantiate = [&](Node&) { ++instanceCount; };
    const Ref<Node> object = pool.Rent();
    auto& component = *object->Get<PooledComponent>();
    object->SetParent(&CreateNode("parent"));
    object->transform.SetPosition({1, 2, 3});
    EXPECT_TRUE(pool.Return(object));
    EXPECT_EQ(component.callLog, "rented returned ");
    EXPECT_EQ(object->Parent(), nullptr);
    EXPECT_EQ(object->transform.Position(), Vector3(1, 2, 3));

    pool.PreInitialize(2);
    EXPECT_EQ(instanceCount, 3);
    EXPECT_EQ(pool.Count(), 3);
    template_.SetActive(false);
    EXPECT_FALSE(pool.Rent()->IsActive());
    template_.DestroyImmediate();
    OnAnotherThread([&] { EXPECT_THROW(pool.PreInitialize(1), std::logic_error); });
    EXPECT_TRUE(pool.Rent()->IsActive());
    EXPECT_TRUE(pool.Rent() == object);
    EXPECT_EQ(pool.TryRent(), std::nullopt);
}

TEST_F(ThreadsScenePool, DestroyedObjectsAreSkipped) {
    pool.PreInitialize(3);
    const Ref<Node> first = pool.Rent();
    const Ref<Node> second = pool.Rent();
    pool.Return(first);
    pool.Return(second);
    second->DestroyImmediate();
    EXPECT_EQ(pool.Count(), 2);
    EXPECT_EQ(pool.StackCount(), 3);
    EXPECT_FALSE(pool.Return(second));
    EXPECT_TRUE(pool.Rent() == first);
    EXPECT_EQ(pool.StackCount(), 1);
}

TEST_F(ThreadsScenePool, OtherThreadsMayReturnAndClear) {
    const Ref<Node> object = pool.Rent();
    OnAnotherThread([&] { EXPECT_TRUE(pool.Return(object)); });
    EXPECT_EQ(pool.Count(), 0);
    EXPECT_TRUE(object->IsActive());
    app.AdvanceFrame();
    EXPECT_EQ(pool.Count(), 1);
    EXPECT_FALSE(object->IsActive());

    OnAnotherThread([&] { EXPECT_TRUE(pool.Rent() == object); });
    EXPECT_FALSE(object->IsActive());
    app.AdvanceFrame();
    EXPECT_TRUE(object->IsActive());

    pool.Return(object);
    OnAnotherThread([&] { pool.Clear(); });
    EXPECT_EQ(pool.StackCount(), 0);
    EXPECT_TRUE(object);
    app.AdvanceFrame();
    EXPECT_FALSE(object);
}

TEST_F(ThreadsScenePool, SharedPoolsAreFoundByTag) {
    EXPECT_EQ(SceneObjectPool::GetPool("a"), nullptr);
    const auto byName = SceneObjectPool::GetPool("a", &template_);
    EXPECT_EQ(SceneObjectPool::GetPool("a", [](Node&) { ADD_FAILURE(); }), byName);
    EXPECT_TRUE(byName->Template() == &template_);
    const auto byTemplate = SceneObjectPool::GetPool(template_);
    EXPECT_NE(byTemplate, byName);
    EXPECT_EQ(SceneObjectPool::GetPool(&template_), byTemplate);

    byName->PreInitialize(1);
    byTemplate->PreInitialize(1);
    SceneObjectPool::RemovePool("a");
    EXPECT_EQ(SceneObjectPool::GetPool("a"), nullptr);
    SceneObjectPool::RemoveAllPools();
    EXPECT_EQ(SceneObjectPool::GetPool(&template_), nullptr);
    app.AdvanceFrame();
    EXPECT_EQ(byName->Count(), 1);
    EXPECT_EQ(byTemplate->Count(), 0);
}

TEST_F(ThreadsScenePool, ComponentsCanBePooled) {
    AutoInstantiateEngineObjectPool<PooledComponent> componentPool(
        template_.Get<PooledComponent>());
    const Ref<PooledComponent> component = componentPool.Rent();
    EXPECT_EQ(component->GetNode().Name(), "t");
    EXPECT_FALSE(&component->GetNode() == &template_);
    componentPool.Return(component);
    EXPECT_TRUE(componentPool.Rent() == component);
}

TEST(SceneShortCut, FindsComponentsByPath) {
    host::Application app;
    Node& root = CreateNode("root");
    Node& a = CreateNode("a", &root);
    Node& b = CreateNode<PooledComponent>("b", &a);
    CreateNode<PooledComponent>("c", &b);
    EXPECT_EQ(ShortCut::GetComp<PooledComponent>(root, "a/b"), b.Get<PooledComponent>());
    EXPECT_EQ(ShortCut::GetComp<PooledComponent>(root, "a"), nullptr);
    EXPECT_EQ(ShortCut::GetComp<PooledComponent>(root, "b"), nullptr);
    EXPECT_EQ(ShortCut::GetComps<PooledComponent>(root, "a").size(), 2u);
    EXPECT_TRUE(ShortCut::GetComps<PooledComponent>(root, "x").empty());

    PooledComponent* addedComponent = ShortCut::GetOrAddComponent<PooledComponent>(&a);
    EXPECT_EQ(ShortCut::GetOrAddComponent<PooledComponent>(&a), addedComponent);
    EXPECT_EQ(a.GetAll<PooledComponent>().size(), 1u);
    EXPECT_EQ(ShortCut::GetOrAddComponent<PooledComponent>(nullptr), nullptr);
}

}  // namespace
}  // namespace ruvo
