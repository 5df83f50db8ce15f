#include "host/time/Clock.h"
#include "host/ui/ParticleImage.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

/// A fixture with a firework. It starts with three sparks, which live for 0.25 s, and emits four
/// puffs of smoke within a second, which live for 0.5 s.
struct Firework : TemplateFiles {
    /// Returns the number of live particles after another `seconds`.
    std::size_t CountAfter(double seconds) {
        app.RunFor(seconds);
        return particles.LiveParticles().size();
    }

    static constexpr const char* definition = R"({"Particles": {"duration": 1, "kinds": [
        {"burst": 3, "seconds": [0.25, 0.25], "distance": [50, 80], "startSize": 10, "endSize": 40},
        {"rate": 4, "seconds": [0.5, 0.5]}
    ]}})";
    Particles& particles = *Load(definition).Get<Particles>();
};

TEST_F(Firework, WaitsForPlay) {
    EXPECT_EQ(CountAfter(1), 0u);
    EXPECT_TRUE(particles.IsStopped());
}

TEST_F(Firework, StopsWhenLastParticleExpires) {
    particles.Play();
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(CountAfter(0.2), 3u) << "three sparks";
    EXPECT_EQ(CountAfter(0.4), 2u) << "the smoke emitted after 0.25 and 0.5 s";
    EXPECT_EQ(CountAfter(0.45), 2u) << "the smoke emitted after 0.75 and 1 s";
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(CountAfter(0.5), 0u);
    EXPECT_TRUE(particles.IsStopped());
}

TEST_F(Firework, CanBePlayedAgain) {
    particles.Play();
    EXPECT_EQ(CountAfter(2), 0u);
    particles.Play();
    EXPECT_EQ(CountAfter(0.2), 3u);
}

TEST_F(Firework, SparksFlyApartAndGrow) {
    particles.Play();
    ASSERT_EQ(CountAfter(0.2), 3u);
    for (const auto& spark : particles.LiveParticles()) {
        const float distance = glm::length(spark.position);
        EXPECT_GT(distance, 35);
        EXPECT_LT(distance, 80);
        EXPECT_GT(spark.size, 25);
        EXPECT_LT(spark.size, 40);
    }
}

TEST_F(Firework, StopEmittingKeepsLiveParticles) {
    particles.Play();
    EXPECT_EQ(CountAfter(0.3), 1u) << "the first smoke puff";

    particles.StopEmitting();
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(CountAfter(0.1), 1u);
    EXPECT_EQ(CountAfter(0.4), 0u);
    EXPECT_TRUE(particles.IsStopped());

    // `Play` doesn't continue the interrupted firework, but starts a new one.
    particles.Play();
    EXPECT_EQ(CountAfter(0.1), 3u);
}

TEST_F(Firework, FreezesWithGameTime) {
    particles.Play();
    EXPECT_EQ(CountAfter(0.1), 3u);
    Service<Clock>().SetTimeScale(0);
    EXPECT_EQ(CountAfter(1), 3u);
}

TEST_F(Firework, StopsWhenDeactivated) {
    particles.Play();
    EXPECT_EQ(CountAfter(0.1), 3u);
    particles.GetNode().SetActive(false);
    EXPECT_TRUE(particles.IsStopped());
}

TEST_F(TemplateFiles, LoopingParticlesBurstEachCycle) {
    Node& node = Load(R"({"Particles": {"duration": 0.5, "loop": true, "kinds": [
        {"burst": 2, "seconds": [9, 9]}
    ]}})");
    auto& particles = *node.Get<Particles>();
    particles.Play();
    app.RunFor(1.25);
    EXPECT_EQ(particles.LiveParticles().size(), 6u) << "two particles in each of three cycles";
}

/// A fixture with five red particles in the middle of the screen.
struct RedParticles : TemplateFiles {
    RedParticles() {
        node.Get<Particles>()->Play();
        app.AdvanceFrame();
    }

    Node& node = Load(R"({"size": [400, 400], "ParticleImage": {}, "Particles": {"kinds": [
        {"burst": 5, "seconds": [1, 1], "startSize": 50, "colors": ["#ff0000"]}
    ]}})");
    Canvases& canvases = Service<Canvases>();
};

TEST_F(RedParticles, AreDrawnAsSquares) {
    const std::vector<Vertex>& vertices = canvases.UpdateDrawList().vertices;
    ASSERT_EQ(vertices.size(), 5u * 4) << "four corners for each particle";
    constexpr uint32_t rgbMask = 0xffffff;
    constexpr uint32_t red = 0x0000ff;
    EXPECT_EQ(vertices[0].color & rgbMask, red);
    EXPECT_EQ(vertices[0].position, screenCenter - Vector2(50 / 2));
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
