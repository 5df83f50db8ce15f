#pragma once

#include <map>

#include "creatures/body/AnimatControl.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "ui/effects/AutoEffects.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// Shows a creature and an effect on a turntable, for those who make them.
///
///     ./play --template Prefab/Developer/Preview
class PreviewMgr : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    const std::vector<std::string>& Characters() const { return characters; }
    const std::vector<std::string>& Effects() const { return effects; }
    /// The lists are complete.
    Event<> OnListed;
    Event<const std::string&> OnProgress;

    /// An empty name only removes the one before. What has been shown once is kept.
    void CreatePreviewChar(const std::string& name);
    void CreateParticle(const std::string& name);
    /// From 0 for the first attack on.
    void PlayCharAnimation(int32_t index);
    void ChangeAnimationMode(bool isBattle);
    void PlayParticle();
    void PauseOrResume();
    bool IsPause() const { return isPause; }
    /// In degrees per second.
    void ChangeAutoRotateSpeed(float speed);
    void ShowSky(bool value);

    AnimatControl* Character() const { return character.Get(); }
    host::Node* Effect() const { return effect.Get(); }

private:
    void Init();
    void ListBuiltIn();
    void ListDownloads();
    AutoRotate& Turntable() const;
    /// From the pool or new; none, with a log entry, when there is no such thing.
    host::Node* Take(const std::string& bundle, const std::string& name);

    host::Part<WorldImage> stage{this, "Stage"};
    std::vector<std::string> characters, effects;
    std::map<std::string, host::Ref<host::Node>> pool;
    host::Ref<AnimatControl> character;
    host::Ref<host::Node> effect;
    bool isPause = false;
    bool isReady = false;

    /// Whether to show what a build server offers, in place of what comes with the program.
    bool doDownload = false;
    /// The addresses of its list and of the bundles in it.
    std::string buildListPath, bundlePath;

public:
    static constexpr auto fields = Fields(Field("doDownload", &PreviewMgr::doDownload),
                                          Field("buildListPath", &PreviewMgr::buildListPath),
                                          Field("bundlePath", &PreviewMgr::bundlePath));
};

}  // namespace ruvo
