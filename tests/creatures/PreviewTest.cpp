#ifdef RUVO_DEVELOPER

#include <algorithm>

#include "creatures/developer/PreviewMgr.h"
#include "host/ui/Dropdown.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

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
    host::Node& panel = host::CreateFromTemplate("Prefab/Developer/Preview", &canvas);
    PreviewMgr& previewMgr = *panel.Get<PreviewMgr>();
};

TEST_F(CreaturePreview, ShowsEveryCreatureAndEffect) {
    EXPECT_FALSE(previewMgr.CharacterNames().empty());
    for (const std::string& name : previewMgr.CharacterNames()) {
        previewMgr.CreatePreviewChar(name);
        EXPECT_TRUE(previewMgr.Character()) << name;
    }
    for (const std::string& name : previewMgr.EffectNames()) {
        previewMgr.CreateParticle(name);
        EXPECT_TRUE(previewMgr.Effect()) << name;
    }

    const AnimatControl* const lastCreature = previewMgr.Character();
    Tap("Panel/Buttons/Clean");
    EXPECT_FALSE(previewMgr.Character());
    previewMgr.CreatePreviewChar(previewMgr.CharacterNames().back());
    EXPECT_EQ(previewMgr.Character(), lastCreature) << "the model is reused";
}

TEST_F(CreaturePreview, PauseStopsCreatureAndEffect) {
    Select("Animation", "Win");
    Tap("Panel/Buttons/PlayAll");
    EXPECT_EQ(previewMgr.Character()->PlayingAnimation(), Def::AnimatType::Win);

    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(previewMgr.Character()->CurrentAnimator().Speed(), 0);
    app.RunFor(5);
    EXPECT_FALSE(previewMgr.Effect()->GetInChildren<host::Particles>()->LiveParticles().empty())
        << "the effect would be over by now";
    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(previewMgr.Character()->CurrentAnimator().Speed(), 1);
}

TEST_F(CreaturePreview, EffectResumesInsteadOfRestarting) {
    previewMgr.CreateParticle("hit");
    const auto& hit = *previewMgr.Effect()->GetInChildren<host::Particles>();
    previewMgr.PlayParticle();
    app.RunFor(0.2);
    const std::size_t particleCount = hit.LiveParticles().size();
    previewMgr.PauseOrResume();
    app.RunFor(5);
    EXPECT_EQ(hit.LiveParticles().size(), particleCount);

    previewMgr.PauseOrResume();
    app.RunFor(0.3);
    EXPECT_TRUE(hit.IsStopped()) << "a restarted effect would take longer";
}

TEST_F(CreaturePreview, CameraCanBeRotatedAndReset) {
    const host::Node& world = *panel.Find("Stage")->Get<WorldImage>()->GetWorldRoot();
    const auto getYaw = [&] { return world.Find("Pivot")->transform.EulerAngles().y; };
    host::Finger finger;
    finger.Press(host::Finger::GetCenter(*panel.Find("Camera/D")));
    app.RunFor(0.5);
    finger.Release();
    EXPECT_NEAR(getYaw(), 180 + 30, 6) << "after half a second at 60° per second";
    Tap("Camera/Reset");
    EXPECT_NEAR(getYaw(), 180, 0.1f);
}

}  // namespace
}  // namespace ruvo

#endif
