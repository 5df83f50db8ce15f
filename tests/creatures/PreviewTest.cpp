#ifdef RUVO_DEVELOPER

#include "creatures/developer/PreviewMgr.h"
#include "host/ui/Dropdown.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

struct Preview : GameWithData {
    Preview() {
        app.RunFor(0.2);
        panel.Find("Choices/Creature")->Get<host::Dropdown>()->SetValue(4);
        panel.Find("Choices/Effect")->Get<host::Dropdown>()->SetValue(1);
    }
    void Tap(std::string_view path) {
        host::Finger().Tap(*panel.Find(path));
        app.RunFor(0.2);
    }
    host::Node& panel = host::CreateFromTemplate("Prefab/Developer/Preview", &canvas);
    PreviewMgr& mgr = *panel.Get<PreviewMgr>();
};

TEST_F(Preview, ShowsEveryCreatureAndEffect) {
    EXPECT_FALSE(mgr.Characters().empty());
    for (const std::string& name : mgr.Characters()) {
        mgr.CreatePreviewChar(name);
        EXPECT_TRUE(mgr.Character()) << name;
    }
    for (const std::string& name : mgr.Effects()) {
        mgr.CreateParticle(name);
        EXPECT_TRUE(mgr.Effect()) << name;
    }
    const AnimatControl* const last = mgr.Character();
    Tap("Panel/Buttons/Clean");
    EXPECT_FALSE(mgr.Character());
    mgr.CreatePreviewChar(mgr.Characters().back());
    EXPECT_EQ(mgr.Character(), last) << "the model is reused";
}

TEST_F(Preview, PlaybackCanBePausedAndResumed) {
    panel.Find("Choices/Animation")->Get<host::Dropdown>()->SetValue(19);
    Tap("Panel/Buttons/PlayAll");
    EXPECT_EQ(mgr.Character()->PlayingAnimation(), Def::AnimatType::Win);
    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(mgr.Character()->CurrentAnimator().Speed(), 0);
    app.RunFor(5);
    EXPECT_FALSE(mgr.Effect()->GetInChildren<host::Particles>()->LiveParticles().empty())
        << "the effect is paused";
    Tap("Panel/Buttons/Pause");
    EXPECT_EQ(mgr.Character()->CurrentAnimator().Speed(), 1);

    mgr.CreateParticle("hit");
    const auto& hit = *mgr.Effect()->GetInChildren<host::Particles>();
    mgr.PlayParticle();
    app.RunFor(0.2);
    const std::size_t sparks = hit.LiveParticles().size();
    mgr.PauseOrResume();
    app.RunFor(5);
    EXPECT_EQ(hit.LiveParticles().size(), sparks);
    mgr.PauseOrResume();
    app.RunFor(0.3);
    EXPECT_TRUE(hit.IsStopped()) << "the effect resumes instead of restarting";

    const host::Node& world = *panel.Find("Stage")->Get<WorldImage>()->World();
    const auto angles = [&] { return world.Find("Pivot")->transform.EulerAngles(); };
    host::Finger finger;
    finger.Press(host::Finger::GetCenter(*panel.Find("Camera/D")));
    app.RunFor(0.5);
    finger.Release();
    EXPECT_NEAR(angles().y, 210, 6);
    Tap("Camera/Reset");
    EXPECT_NEAR(angles().y, 180, 0.1f);
}

}  // namespace
}  // namespace ruvo

#endif
