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

    const std::vector<std::string>& CharacterNames() const { return characterNames; }
    const std::vector<std::string>& EffectNames() const { return effectNames; }
    /// Raised after the lists of creatures and effects have been loaded.
    Event<> OnAssetListsLoaded;
    Event<const std::string&> OnProgress;

    /// Replaces the visible creature, or hides it if `name` is empty.
    void CreatePreviewChar(const std::string& name);
    /// Replaces the visible effect, or hides it if `name` is empty.
    void CreateParticle(const std::string& name);
    /// Plays the creature's animation with the given index. Index 0 is the first attack.
    void PlayCharAnimation(int32_t index);
    void ChangeAnimationMode(bool isBattle);
    void PlayParticle();
    void PauseOrResume();
    bool IsPause() const { return isPause; }
    /// Sets the turntable's rotation speed, in degrees per second.
    void ChangeAutoRotateSpeed(float speed);
    void SetSkyVisible(bool value);

    AnimatControl* Character() const { return character.Get(); }
    host::Node* Effect() const { return effect.Get(); }

private:
    void Init();
    void CollectBuiltInAssets();
    void FetchAssetList();
    AutoRotate& GetTurntable() const;
    /// Returns the instance of a creature or effect, or null if the asset doesn't exist.
    host::Node* GetOrCreateInstance(const std::string& bundle, const std::string& name);

    host::Part<WorldImage> stageImage{this, "Stage"};
    std::vector<std::string> characterNames, effectNames;
    std::map<std::string, host::Ref<host::Node>> pool;
    host::Ref<AnimatControl> character;
    host::Ref<host::Node> effect;
    bool isPause = false;
    bool isInitialized = false;

    /// Whether to preview a build server's assets instead of the built-in ones.
    bool doDownload = false;
    /// The URLs of the build server's asset list and bundles.
    std::string buildListPath, bundlePath;

public:
    static constexpr auto fields = Fields(Field("doDownload", &PreviewMgr::doDownload),
                                          Field("buildListPath", &PreviewMgr::buildListPath),
                                          Field("bundlePath", &PreviewMgr::bundlePath));
};

}  // namespace ruvo
