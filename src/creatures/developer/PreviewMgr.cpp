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
std::vector<std::string> GetSiblingNames(const std::filesystem::path& knownFile) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(knownFile.parent_path())) {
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
    if (stageImage->GetWorldRoot() && !std::exchange(isInitialized, true)) Init();
}

void PreviewMgr::Init() {
    doDownload ? FetchAssetList() : CollectBuiltInAssets();
}

void PreviewMgr::CollectBuiltInAssets() {
    const auto& assets = Service<host::Assets>();
    const auto sampleCreature = assets.Find("Prefab/character/cindle/cindle.json");
    const auto sampleEffect = assets.Find("Prefab/effect/hit.json");
    if (!sampleCreature.empty()) characterNames = GetSiblingNames(sampleCreature.parent_path());
    if (!sampleEffect.empty()) effectNames = GetSiblingNames(sampleEffect);
    std::erase(effectNames, "StaticEffect");
    std::ranges::sort(characterNames);
    std::ranges::sort(effectNames);
    OnAssetListsLoaded();
}

void PreviewMgr::FetchAssetList() {
    // Saving the template during the download destroys this object.
    const host::Ref self(this);
    const auto onComplete = [self, this](DownloadOperation& list) {
        if (!self) return;
        auto& bundles = AAssetBundleController::Instance();
        bundles.loadAssetList(list.Response().data, bundlePath);
        for (const auto& [key, source] : bundles.Sources()) {
            Log::Info("RscPath:" + source.assetPath);
            if (source.assetPath.find("Prefab/character") != std::string::npos) {
                characterNames.push_back(key);
            } else if (source.group == effectGroup) {
                effectNames.push_back(key);
            }
        }
        std::ranges::sort(characterNames);
        std::ranges::sort(effectNames);
        OnAssetListsLoaded();
    };
    const auto reportProgress = [self](const std::string& text) {
        if (self) self->OnProgress(text);
    };
    const auto onFail = [reportProgress](DownloadOperation& list) {
        reportProgress(Format("Download Fail:{0}", list.Response().error));
    };
    const auto onProgress = [reportProgress](DownloadOperation& list) {
        reportProgress(Format("Downloading:{0}...{1}", list.Url(), list.Response().progress));
    };
    DownloadHandler::Instance().QueueDownload({buildListPath, onComplete, onFail, onProgress});
}

AutoRotate& PreviewMgr::GetTurntable() const {
    return *stageImage->GetWorldRoot()->Find("Turntable")->Get<AutoRotate>();
}

host::Node* PreviewMgr::GetOrCreateInstance(const std::string& bundle, const std::string& name) {
    host::Ref<host::Node>& instance = pool[bundle + name];
    if (!instance) {
        const bool isEffect = bundle == effectGroup;
        host::Node& parent = GetTurntable().GetNode();
        if (!doDownload && !isEffect) {
            const AnimatControl* const model = Def::GetRuvo3DModelInstance(name, &parent);
            instance = model ? &model->GetNode() : nullptr;
        } else {
            const std::string path =
                doDownload ? AAssetBundleController::Instance().GetBundleAsset(bundle, name)
                           : "Prefab/effect/" + name;
            const host::Node* const asset =
                path.empty() ? nullptr : GetAssetsUtils::GetTemplate(path);
            instance = asset ? &Clone(*asset, &parent) : nullptr;
        }
    }
    if (instance) instance->SetActive(true);
    return instance.Get();
}

void PreviewMgr::CreatePreviewChar(const std::string& name) {
    if (character) character->GetNode().SetActive(false);
    character = nullptr;
    const host::Node* const node = name.empty() ? nullptr : GetOrCreateInstance(name, name);
    if (node) character = node->Get<AnimatControl>();
    if (character) character->PauseAnimation(isPause);
}

void PreviewMgr::CreateParticle(const std::string& name) {
    if (effect) effect->SetActive(false);
    effect = name.empty() ? nullptr : GetOrCreateInstance(std::string(effectGroup), name);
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
    AutoRotate& turntable = GetTurntable();
    turntable.speed = {0, speed, 0};
    turntable.play = speed > 0;
}

void PreviewMgr::SetSkyVisible(bool value) {
    auto& camera = *stageImage->GetWorldRoot()->GetInChildren<host::Camera>();
    camera.drawsSky = value;
    camera.background = value ? std::nullopt : std::optional(host::Color{0.2f, 0.2f, 0.25f, 1});
}

}  // namespace ruvo
