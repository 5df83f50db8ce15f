#include "host/time/Clock.h"
#include "host/ui/ParticleImage.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

TEST_F(TemplateFiles, ParticlesPlayUntilLastOneExpires) {
    Node& node = Load(R"({"ParticleImage": {}, "Particles": {"duration": 1, "kinds": [
        {"burst": 3, "seconds": [0.25, 0.25], "distance": [50, 80], "startSize": 10, "endSize": 40},
        {"rate": 4, "seconds": [0.5, 0.5]}
    ]}})");
    auto& particles = *node.Get<Particles>();
    const auto count = [&](double seconds) {
        app.RunFor(seconds);
        return particles.LiveParticles().size();
    };
    EXPECT_EQ(count(1), 0u);
    EXPECT_TRUE(particles.IsStopped());
    particles.Play();
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(count(0.2), 3u);
    for (const auto& particle : particles.LiveParticles()) {
        const float distance = glm::length(particle.position);
        EXPECT_TRUE(distance > 35 && distance < 80) << distance;
        EXPECT_TRUE(particle.size > 25 && particle.size < 40) << particle.size;
    }
    // The burst has ended. The other particles appear four times a second and live for half a
    // second.
    EXPECT_EQ(count(0.4), 2u);
    EXPECT_EQ(count(0.45), 2u);
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(count(0.5), 0u);
    EXPECT_TRUE(particles.IsStopped());

    particles.Play();
    EXPECT_EQ(count(0.3), 1u);
    particles.StopEmitting();
    EXPECT_FALSE(particles.IsStopped());
    EXPECT_EQ(count(0.1), 1u);
    EXPECT_EQ(count(0.4), 0u);
    EXPECT_TRUE(particles.IsStopped());

    particles.Play();
    EXPECT_EQ(count(0.1), 3u);
    Service<Clock>().SetTimeScale(0);
    EXPECT_EQ(count(1), 3u);
    node.SetActive(false);
    EXPECT_TRUE(particles.IsStopped());
}

TEST_F(TemplateFiles, LoopingParticlesBurstEachCycle) {
    Node& node = Load(R"({"Particles": {"duration": 0.5, "loop": true, "kinds": [
        {"burst": 2, "seconds": [9, 9]}
    ]}})");
    auto& particles = *node.Get<Particles>();
    particles.Play();
    app.RunFor(1.25);
    EXPECT_EQ(particles.LiveParticles().size(), 6u);
}

TEST_F(TemplateFiles, ParticlesAreDrawnButIgnoreTouches) {
    Node& node = Load(R"({"size": [400, 400], "ParticleImage": {}, "Particles": {"kinds": [
        {"burst": 5, "seconds": [1, 1], "startSize": 50, "colors": ["#ff0000"]}
    ]}})");
    node.Get<Particles>()->Play();
    app.AdvanceFrame();
    const DrawList& drawList = Service<Canvases>().UpdateDrawList();
    ASSERT_EQ(drawList.vertices.size(), 20u);
    EXPECT_EQ(drawList.vertices[0].color & 0xffffff, 0x0000ffu);
    EXPECT_EQ(drawList.vertices[0].position, Vector2(352 - 25, 627 - 25));
    EXPECT_FALSE(Service<Canvases>().HitTest({352, 627}));
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_TRUE(Service<Canvases>().UpdateDrawList().vertices.empty());
}

}  // namespace
}  // namespace ruvo::host
