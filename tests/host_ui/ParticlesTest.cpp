#include <gmock/gmock.h>

#include "host/time/Clock.h"
#include "host/ui/ParticleImage.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::AllOf;
using testing::Each;
using testing::FloatEq;
using testing::Ge;
using testing::Le;
using testing::SizeIs;

/// A fixture with a burst of sparks.
struct Sparks : OwnTemplates {
    /// Returns the number of live particles after another `seconds`.
    std::size_t AdvanceAndCount(double seconds) {
        app.RunFor(seconds);
        return particles.LiveParticles().size();
    }
    /// Emits the sparks, and waits for half of their lifetime. Since they slow down, they are then
    /// already at three quarters of their way.
    const std::vector<Particles::Particle>& PlayHalfOfLifetime() {
        particles.Play();
        app.AdvanceFrame();
        app.AdvanceFrame(lifetime / 2);
        return particles.LiveParticles();
    }

    static constexpr std::size_t count = 3;
    static constexpr double lifetime = 0.5;
    Node& node = Load(R"({"Particles": {"duration": 0.1, "kinds": [
        {"burst": 3, "seconds": [0.5, 0.5], "distance": [40, 80], "startSize": 10, "endSize": 50}
    ]}})");
    Particles& particles = *node.Get<Particles>();
};

TEST_F(Sparks, WaitForPlay) {
    EXPECT_EQ(AdvanceAndCount(0.1), 0u);
    EXPECT_TRUE(particles.IsStopped());
    particles.Play();
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(AdvanceAndCount(0.1), count);
}

TEST_F(Sparks, StopWhenTheyExpire) {
    particles.Play();
    EXPECT_EQ(AdvanceAndCount(lifetime - 0.1), count);
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(AdvanceAndCount(0.2), 0u);
    EXPECT_TRUE(particles.IsStopped());
}

TEST_F(Sparks, CanBePlayedAgain) {
    particles.Play();
    EXPECT_EQ(AdvanceAndCount(2 * lifetime), 0u);
    particles.Play();
    EXPECT_EQ(AdvanceAndCount(0.1), count);
}

TEST_F(Sparks, SlowDownTowardsTheirEnd) {
    std::vector<float> distances;
    for (const auto& spark : PlayHalfOfLifetime()) distances.push_back(glm::length(spark.position));
    // Each spark flies 40 to 80 units, three quarters of them in the first half of its lifetime.
    EXPECT_THAT(distances, SizeIs(count));
    EXPECT_THAT(distances, Each(AllOf(Ge(0.75f * 40), Le(0.75f * 80))));
}

TEST_F(Sparks, GrowAlongTheirWay) {
    std::vector<float> sizes;
    for (const auto& spark : PlayHalfOfLifetime()) sizes.push_back(spark.size);
    // Each spark grows from 10 to 50 units, just as fast as it flies.
    EXPECT_THAT(sizes, SizeIs(count));
    EXPECT_THAT(sizes, Each(FloatEq(10 + 0.75f * (50 - 10))));
}

TEST_F(Sparks, FreezeWithGameTime) {
    particles.Play();
    EXPECT_EQ(AdvanceAndCount(0.1), count);
    Service<Clock>().SetTimeScale(0);
    EXPECT_EQ(AdvanceAndCount(2 * lifetime), count);
}

TEST_F(Sparks, StopWhenDeactivated) {
    particles.Play();
    EXPECT_EQ(AdvanceAndCount(0.1), count);
    node.SetActive(false);
    EXPECT_TRUE(particles.IsStopped());
}

TEST_F(Sparks, CanBeEmittedWithoutPlaying) {
    particles.Emit(2);
    EXPECT_FALSE(particles.IsEmitting());
    EXPECT_EQ(particles.LiveParticles().size(), 2u);
}

/// A fixture with a chimney that emits four puffs of smoke within a second. Two of them have
/// already been emitted.
struct Smoke : OwnTemplates {
    Smoke() {
        particles.Play();
        app.RunFor(0.6);
    }
    std::size_t Count() const { return particles.LiveParticles().size(); }

    static constexpr std::size_t emittedCount = 2, totalCount = 4;
    Particles& particles =
        *Load(R"({"Particles": {"duration": 1, "kinds": [{"rate": 4, "seconds": [9, 9]}]}})")
             .Get<Particles>();
};

TEST_F(Smoke, IsEmittedAtConstantRate) {
    EXPECT_EQ(Count(), emittedCount);
    app.RunFor(2);
    EXPECT_EQ(Count(), totalCount) << "the emission ends after a second";
}

TEST_F(Smoke, StaysWhenEmissionIsStopped) {
    particles.StopEmitting();
    EXPECT_FALSE(particles.IsEmitting());
    EXPECT_FALSE(particles.IsStopped());
    app.RunFor(1);
    EXPECT_EQ(Count(), emittedCount);
}

TEST_F(Smoke, RestartsAfterInterruption) {
    particles.StopEmitting();
    particles.Play();
    app.RunFor(2);
    EXPECT_EQ(Count(), emittedCount + totalCount);
}

TEST_F(OwnTemplates, LoopingParticlesBurstEachCycle) {
    Node& node = Load(R"({"Particles": {"duration": 0.5, "loop": true, "kinds": [
        {"burst": 2, "seconds": [9, 9]}
    ]}})");
    auto& particles = *node.Get<Particles>();
    particles.Play();
    app.RunFor(1.25);
    EXPECT_EQ(particles.LiveParticles().size(), 6u) << "two particles in each of three cycles";
}

/// A fixture with five red particles in the middle of the screen. They are 50 units wide.
struct RedParticles : OwnTemplates {
    RedParticles() {
        node.Get<Particles>()->Play();
        app.AdvanceFrame();
    }

    Node& node = Load(R"({"size": [400, 400], "ParticleImage": {}, "Particles": {"kinds": [
        {"burst": 5, "seconds": [1, 1], "startSize": 50, "colors": ["#ff0000"]}
    ]}})");
    Canvases& canvases = Service<Canvases>();
};

TEST_F(RedParticles, AreDrawnAsRedSquares) {
    const std::vector<Vertex>& vertices = canvases.UpdateDrawList().vertices;
    ASSERT_EQ(vertices.size(), 5u * 4) << "four corners for each particle";
    EXPECT_EQ(vertices[0].position, screenCenter - Vector2(50 / 2));
    EXPECT_EQ(vertices[0].color, (Color{1, 0, 0}.Pack()));
}

TEST_F(RedParticles, IgnoreTouches) {
    EXPECT_FALSE(canvases.HitTest(screenCenter));
}

TEST_F(RedParticles, DoNotSurviveDeactivation) {
    EXPECT_FALSE(canvases.UpdateDrawList().vertices.empty());
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_TRUE(canvases.UpdateDrawList().vertices.empty());
}

}  // namespace
}  // namespace ruvo::host
