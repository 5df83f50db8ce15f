#include "creatures/developer/PreviewMgr.h"

#include <algorithm>
#include <filesystem>

#include "base/Log.h"
#include "base/Text.h"
#include "creatures/body/CreatureModels.h"
#include "host/device/Assets.h"
#include "ui/resources/AAssetBundleController.h"
#include "ui/resources/AAssetBundleDownloadManager.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

namespace {

constexpr std::string_view effectGroup = "effect";

/// Returns the names of all files in the same folder as a known asset.
std::vector<std::string> GetSiblingNames(const std::filesystem::path& known) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(known.parent_path())) {
        names.push_back(entry.path().stem().string());
    }
    return names;
}

}  // namespace

void PreviewMgr::OnCreated() {
    auto& downloads = AAssetBundleDownloadManager::Instance();
    Listen(downloads.OnAssetBundleDownloadProgessEvent,
           [this](std::string_view name, float progress) {
               OnProgress(Format("Downloading:{0}...{1}", std::string(name), progress));
           });
    Listen(downloads.OnAssetBundleDownloadFinishedEvent,
           [this](std::string_view) { OnProgress(""); });
}

void PreviewMgr::OnFrame() {
    // The stage is created in the first frame.
    if (stage->World() && !std::exchange(isReady, true)) Init();
}

void PreviewMgr::Init() {
    doDownload ? ListDownloadableAssets() : ListBuiltInAssets();
}

void PreviewMgr::ListBuiltInAssets() {
    const auto& assets = Service<host::Assets>();
    const auto oneCreature = assets.Find("Prefab/character/cindle/cindle.json");
    const auto oneEffect = assets.Find("Prefab/effect/hit.json");
    if (!oneCreature.empty()) characters = GetSiblingNames(oneCreature.parent_path());
    if (!oneEffect.empty()) effects = GetSiblingNames(oneEffect);
    std::erase(effects, "StaticEffect");
    std::ranges::sort(characters);
    std::ranges::sort(effects);
    OnListsLoaded();
}

void PreviewMgr::ListDownloadableAssets() {
    // Saving the template during the download destroys this object.
    const host::Ref self(this);
    const auto onComplete = [self, this](DownloadOperation& list) {
        if (!self) return;
        auto& bundles = AAssetBundleController::Instance();
        bundles.loadAssetList(list.Response().data, bundlePath);
        for (const auto& [key, source] : bundles.Sources()) {
            Log::Info("RscPath:" + source.rscPath);
            if (source.rscPath.find("Prefab/character") != std::string::npos) {
                characters.push_back(key);
            } else if (source.group == effectGroup) {
                effects.push_back(key);
            }
        }
        std::ranges::sort(characters);
        std::ranges::sort(effects);
        OnListsLoaded();
    };
    const auto tell = [self](const std::string& text) {
        if (self) self->OnProgress(text);
    };
    const auto onFail = [tell](DownloadOperation& list) {
        tell(Format("Download Fail:{0}", list.Response().error));
    };
    const auto onProgress = [tell](DownloadOperation& list) {
        tell(Format("Downloading:{0}...{1}", list.Link(), list.Response().progress));
    };
    DownloadHandler::Instance().QueueDownload({buildListPath, onComplete, onFail, onProgress});
}

AutoRotate& PreviewMgr::Turntable() const {
    return *stage->World()->Find("Turntable")->Get<AutoRotate>();
}

host::Node* PreviewMgr::GetOrCreate(const std::string& bundle, const std::string& name) {
    host::Ref<host::Node>& pooled = pool[bundle + name];
    if (!pooled) {
        const bool isEffect = bundle == effectGroup;
        host::Node& place = Turntable().GetNode();
        if (!doDownload && !isEffect) {
            const AnimatControl* const made = Def::GetRuvo3DModelInstance(name, &place);
            pooled = made ? &made->GetNode() : nullptr;
        } else {
            const std::string path =
                doDownload ? AAssetBundleController::Instance().GetBundleAsset(bundle, name)
                           : "Prefab/effect/" + name;
            const host::Node* const asset =
                path.empty() ? nullptr : GetAssetsUtils::GetTemplate(path);
            pooled = asset ? &Clone(*asset, &place) : nullptr;
        }
    }
    if (pooled) pooled->SetActive(true);
    return pooled.Get();
}

void PreviewMgr::CreatePreviewChar(const std::string& name) {
    if (character) character->GetNode().SetActive(false);
    character = nullptr;
    const host::Node* const shown = name.empty() ? nullptr : GetOrCreate(name, name);
    if (shown) character = shown->Get<AnimatControl>();
    if (character) character->PauseAnimation(isPause);
}

void PreviewMgr::CreateParticle(const std::string& name) {
    if (effect) effect->SetActive(false);
    effect = name.empty() ? nullptr : GetOrCreate(std::string(effectGroup), name);
}

void PreviewMgr::PlayCharAnimation(int32_t index) {
    if (character) character->PlayAnimation(static_cast<Def::AnimatType>(index + 1), true);
}

void PreviewMgr::ChangeAnimationMode(bool isBattle) {
    if (!character) return;
    character->SetAnimationMode(isBattle ? Def::AnimationMode::Battle : Def::AnimationMode::Normal);
}

void PreviewMgr::PlayParticle() {
    if (!effect) return;
    for (host::Particles* const particles : effect->GetAllInChildren<host::Particles>()) {
        particles->StopEmitting();
        particles->Play();
    }
}

void PreviewMgr::PauseOrResume() {
    isPause = !isPause;
    if (character) character->PauseAnimation(isPause);
    if (!effect) return;
    for (host::Particles* const particles : effect->GetAllInChildren<host::Particles>()) {
        isPause ? particles->Pause() : particles->Play();
    }
}

void PreviewMgr::ChangeAutoRotateSpeed(float speed) {
    AutoRotate& table = Turntable();
    table.speed = {0, speed, 0};
    table.play = speed > 0;
}

void PreviewMgr::SetSkyVisible(bool value) {
    auto& camera = *stage->World()->GetInChildren<host::Camera>();
    camera.hasSky = value;
    camera.background = value ? std::nullopt : std::optional(host::Color{0.2f, 0.2f, 0.25f, 1});
}

}  // namespace ruvo
