#pragma once

#include <map>

#include "creatures/body/AnimatControl.h"
#include "host/motion/Particles.h"
#include "host/objects/Part.h"
#include "ui/effects/AutoEffects.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// A turntable for previewing creatures and effects.
///
///     ./play --template Prefab/Developer/Preview
class PreviewMgr : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    const std::vector<std::string>& Characters() const { return characters; }
    const std::vector<std::string>& Effects() const { return effects; }
    /// Raised when both lists are complete.
    Event<> OnListsLoaded;
    Event<const std::string&> OnProgress;

    /// Replace the visible creature or effect. An empty name hides it. Creatures and effects are
    /// cached.
    void CreatePreviewChar(const std::string& name);
    void CreateParticle(const std::string& name);
    /// `index` is 0 for the first attack.
    void PlayCharAnimation(int32_t index);
    void ChangeAnimationMode(bool isBattle);
    void PlayParticle();
    void PauseOrResume();
    bool IsPause() const { return isPause; }
    /// `speed` is in degrees per second.
    void ChangeAutoRotateSpeed(float speed);
    void SetSkyVisible(bool value);

    AnimatControl* Character() const { return character.Get(); }
    host::Node* Effect() const { return effect.Get(); }

private:
    void Init();
    void ListBuiltInAssets();
    void ListDownloadableAssets();
    AutoRotate& Turntable() const;
    /// Returns a cached or new object. Logs a message and returns null if the asset doesn't exist.
    host::Node* GetOrCreate(const std::string& bundle, const std::string& name);

    host::Part<WorldImage> stage{this, "Stage"};
    std::vector<std::string> characters, effects;
    std::map<std::string, host::Ref<host::Node>> pool;
    host::Ref<AnimatControl> character;
    host::Ref<host::Node> effect;
    bool isPause = false;
    bool isReady = false;

    /// If true, lists the assets on a build server instead of the built-in ones.
    bool doDownload = false;
    /// The URLs of the server's asset list and bundles.
    std::string buildListPath, bundlePath;

public:
    static constexpr auto fields = Fields(Field("doDownload", &PreviewMgr::doDownload),
                                          Field("buildListPath", &PreviewMgr::buildListPath),
                                          Field("bundlePath", &PreviewMgr::bundlePath));
};

}  // namespace ruvo
