#ifdef RUVO_DEVELOPER

#include "creatures/developer/PreviewMgr.h"
#include "host/ui/Dropdown.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

struct CreaturePreview : GameWithData {
    CreaturePreview() {
        app.RunFor(0.2);
        panel.Find("Choices/Creature")->Get<host::Dropdown>()->SetValue(4);
        panel.Find("Choices/Effect")->Get<host::Dropdown>()->SetValue(1);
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
    const AnimatControl* const last = previewMgr.Character();
    Tap("Panel/Buttons/Clean");
    EXPECT_FALSE(previewMgr.Character());
    previewMgr.CreatePreviewChar(previewMgr.CharacterNames().back());
    EXPECT_EQ(previewMgr.Character(), last) << "the model is reused";
}

TEST_F(CreaturePreview, PlaybackCanBePausedAndResumed) {
    panel.Find("Choices/Animation")->Get<host::Dropdown>()->SetValue(19);
    Tap("Panel/Buttons/PlayAll");
    EXPECT_EQ(previewMgr.Character()->PlayingAnimation(), Def::AnimatType::Win);
    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(previewMgr.Character()->CurrentAnimator().Speed(), 0);
    app.RunFor(5);
    EXPECT_FALSE(previewMgr.Effect()->GetInChildren<host::Particles>()->LiveParticles().empty())
        << "the effect is paused";
    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(previewMgr.Character()->CurrentAnimator().Speed(), 1);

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
    EXPECT_TRUE(hit.IsStopped()) << "the effect resumes instead of restarting";

    const host::Node& world = *panel.Find("Stage")->Get<WorldImage>()->GetWorldRoot();
    const auto getAngles = [&] { return world.Find("Pivot")->transform.EulerAngles(); };
    host::Finger finger;
    finger.Press(host::Finger::GetCenter(*panel.Find("Camera/D")));
    app.RunFor(0.5);
    finger.Release();
    EXPECT_NEAR(getAngles().y, 210, 6);
    Tap("Camera/Reset");
    EXPECT_NEAR(getAngles().y, 180, 0.1f);
}

}  // namespace
}  // namespace ruvo

#endif
