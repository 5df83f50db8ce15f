#include "ui/env/EnvReplaceMgr.h"

#include <algorithm>

#include "ui/env/ScreenCameraTransition.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

const std::string* EnvReplaceData::TryGetObjectPath(std::string_view key) const {
    const auto found = std::ranges::find(Data, key, &EnvReplaceDataPair::Key);
    return found == Data.end() ? nullptr : &found->ObjectPath;
}

void EnvReplaceMgr::OnInstanceCreated() {
    const auto* const asset = GetAssetsUtils::GetAsset<EnvReplaceData>("ReplaceEnv/EnvReplaceData");
    if (asset) envData = &Clone(*asset, &GetNode());
    FindReplaceableObject();
}

void EnvReplaceMgr::FindReplaceableObject() {
    const auto found = Service<host::Scenes>().FindComponents<ReplaceableEnvObject>();
    if (found.empty()) return;
    std::string names;
    for (ReplaceableEnvObject* const env : found) {
        names += "/n" + env->GetNode().Name();
        if (pool.Contains(env->environmentKey)) {
            Log::Error(Format("Too much copys of {0}", env->environmentKey));
        } else {
            pool[env->environmentKey] = env;
        }
    }
    current = found.front();
    envStack.push_back(current);
    if (found.size() > 1) Log::Error("Two or more ReplaceableEnvObject" + names);
}

ReplaceableEnvObject* EnvReplaceMgr::GetEnv(std::string_view key) {
    if (const auto* const cached = pool.Find(key); cached && *cached) return cached->Get();
    const std::string* const path = envData ? envData->TryGetObjectPath(key) : nullptr;
    if (!path) {
        Log::Warning(Format("Unknown environment: \"{0}\"", std::string(key)));
        return nullptr;
    }
    Log::Info("Replaceable Env Object: " + *path);
    const auto* const asset = GetAssetsUtils::GetAsset<ReplaceableEnvObject>(*path);
    if (!asset) return nullptr;
    ReplaceableEnvObject& newEnv = Clone(*asset);
    // Several keys may share one template.
    newEnv.environmentKey = key;
    newEnv.GetNode().transform.SetWorldPosition(Vector3(0));
    pool[newEnv.environmentKey] = &newEnv;
    return &newEnv;
}

void EnvReplaceMgr::PushEnv(std::string_view key) {
    if (current && current->environmentKey == key) return;
    ReplaceableEnvObject* const env = GetEnv(key);
    if (!env) return;
    envStack.push_back(current);
    Replace(env);
}

void EnvReplaceMgr::Back() {
    if (envStack.empty()) return;
    const host::Ref<ReplaceableEnvObject> env = envStack.back();
    envStack.pop_back();
    Replace(env.Get());
}

void EnvReplaceMgr::Replace(ReplaceableEnvObject* env) {
    Start(ReplaceRoutine(env));
}

host::Coroutine EnvReplaceMgr::ReplaceRoutine(host::Ref<ReplaceableEnvObject> env) {
    const host::Ref<ReplaceableEnvObject> previous = std::exchange(current, env);
    if (const host::Ref last = ScreenCameraTransition::LastTransition()) {
        // Captures the last frame of the old environment for the cross-fade.
        last->AllocateCopyTexture();
        last->ScreenFork().SetEnabled(true);
        co_await host::EndOfFrame();
        if (last) last->ScreenFork().SetEnabled(false);
    }
    if (previous) {
        previous->OnHide();
        previous->Hide();
    }
    if (env) {
        env->Show();
        env->OnShow();
    }
}

}  // namespace ruvo
