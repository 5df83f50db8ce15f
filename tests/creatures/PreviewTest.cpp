#ifdef RUVO_DEVELOPER

#include <gmock/gmock.h>

#include <algorithm>

#include "creatures/developer/PreviewMgr.h"
#include "host/ui/Dropdown.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

using testing::IsEmpty;
using testing::Not;

struct CreaturePreview : GameWithData {
    CreaturePreview() {
        app.RunFor(0.2);
        Select("Creature", "cindle");
        Select("Effect", "achoolion_ready_fx");
    }
    void Select(std::string_view list, std::string_view option) {
        auto& dropdown = *panel.Find("Choices")->Find(list)->Get<host::Dropdown>();
        const auto found = std::ranges::find(dropdown.Options(), option);
        dropdown.SetValue(static_cast<int32_t>(found - dropdown.Options().begin()));
    }
    void Tap(std::string_view path) {
        host::Finger().Tap(*panel.Find(path));
        app.RunFor(0.2);
    }
    void Hold(std::string_view path, double seconds) {
        host::Finger finger;
        finger.Press(host::Finger::GetCenter(*panel.Find(path)));
        app.RunFor(seconds);
        finger.Release();
    }
    /// Returns the particles of the current effect.
    const std::vector<host::Particles::Particle>& GetParticles() const {
        return previewMgr.Effect()->GetInChildren<host::Particles>()->LiveParticles();
    }
    /// Returns the seconds since the newest particle of the effect appeared.
    float GetNewestAge() const { return GetParticles().at(GetParticles().size() - 1).age; }
    /// Waits until the effect, which is played when it's selected, has ended.
    void WaitForEndOfEffect() {
        constexpr int maxFrames = 600;
        for (int i = 0; i < maxFrames && !GetParticles().empty(); ++i) app.AdvanceFrame();
        ASSERT_THAT(GetParticles(), IsEmpty());
    }
    /// Returns the camera's horizontal angle in degrees.
    float GetYaw() const {
        const host::Node& world = *panel.Find("Stage")->Get<WorldImage>()->GetWorldRoot();
        return world.Find("Pivot")->transform.EulerAngles().y;
    }

    static constexpr const char* turnButton = "Camera/D";

    host::Node& panel = host::CreateFromTemplate("Prefab/Developer/Preview", &canvas);
    PreviewMgr& previewMgr = *panel.Get<PreviewMgr>();
};

TEST_F(CreaturePreview, ShowsEveryCreature) {
    EXPECT_FALSE(previewMgr.CharacterNames().empty());
    for (const std::string& name : previewMgr.CharacterNames()) {
        previewMgr.CreatePreviewChar(name);
        EXPECT_TRUE(previewMgr.Character()) << name;
    }
}

TEST_F(CreaturePreview, ShowsEveryEffect) {
    EXPECT_FALSE(previewMgr.EffectNames().empty());
    for (const std::string& name : previewMgr.EffectNames()) {
        previewMgr.CreateParticle(name);
        EXPECT_TRUE(previewMgr.Effect()) << name;
    }
}

TEST_F(CreaturePreview, RemovedCreatureIsReused) {
    const AnimatControl* const creature = previewMgr.Character();
    Tap("Panel/Buttons/Clean");
    EXPECT_FALSE(previewMgr.Character());
    previewMgr.CreatePreviewChar("cindle");
    EXPECT_EQ(previewMgr.Character(), creature);
}

TEST_F(CreaturePreview, PlaysSelectedAnimationWithEffect) {
    Select("Animation", "Win");
    WaitForEndOfEffect();
    Tap("Panel/Buttons/PlayAll");
    EXPECT_EQ(previewMgr.Character()->PlayingAnimation(), Def::AnimatType::Win);
    EXPECT_THAT(GetParticles(), Not(IsEmpty()));
}

TEST_F(CreaturePreview, PauseButtonStopsAnimation) {
    const auto getSpeed = [&] { return previewMgr.Character()->CurrentAnimator().Speed(); };
    EXPECT_EQ(getSpeed(), 1);
    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(getSpeed(), 0);
    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(getSpeed(), 1);
}

TEST_F(CreaturePreview, PausedEffectResumesWhereItStopped) {
    previewMgr.CreateParticle("hit");
    previewMgr.PlayParticle();
    app.RunFor(0.2);
    const float pausedAge = GetNewestAge();

    previewMgr.PauseOrResume();
    app.RunFor(5);
    EXPECT_EQ(GetNewestAge(), pausedAge);

    previewMgr.PauseOrResume();
    app.AdvanceFrame();
    EXPECT_GT(GetNewestAge(), pausedAge) << "the effect should not start again";
}

TEST_F(CreaturePreview, CameraTurnsBySixtyDegreesPerSecond) {
    const float initialYaw = GetYaw();
    Hold(turnButton, 1);
    EXPECT_NEAR(GetYaw(), initialYaw + 60, 6);
}

TEST_F(CreaturePreview, ResetTurnsCameraBack) {
    const float initialYaw = GetYaw();
    Hold(turnButton, 0.5);
    ASSERT_GT(GetYaw(), initialYaw + 10);
    Tap("Camera/Reset");
    EXPECT_NEAR(GetYaw(), initialYaw, 0.1f);
}

}  // namespace
}  // namespace ruvo

#endif
