#pragma once

#include "base/OrderedMap.h"
#include "core/SingletonBehaviour.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

struct EnvReplaceDataPair {
    std::string Key;
    /// The path of the environment's template.
    std::string ObjectPath;

    static constexpr auto fields = Fields(Field("Key", &EnvReplaceDataPair::Key),
                                          Field("ObjectPath", &EnvReplaceDataPair::ObjectPath));
};

/// The lookup table for environments that aren't part of the scene, loaded from the template
/// "ReplaceEnv/EnvReplaceData".
class EnvReplaceData final : public host::Component {
public:
    /// Returns null for an unknown key.
    const std::string* TryGetObjectPath(std::string_view key) const;

    std::vector<EnvReplaceDataPair> Data;

    static constexpr auto fields = Fields(Field("Data", &EnvReplaceData::Data));
};

/// A navigation stack of 3D environments. Only one is visible at a time:
///
///     EnvReplaceMgr::Instance().PushEnv("TeamEditLayer");
class EnvReplaceMgr final : public SingletonBehaviour<EnvReplaceMgr> {
public:
    void OnInstanceCreated() override;

    /// Returns the visible environment, or null.
    ReplaceableEnvObject* GetCurrent() const { return current.Get(); }
    /// Returns an environment, creating it on first use. Logs a warning and returns null if `key`
    /// is unknown.
    ReplaceableEnvObject* GetEnv(std::string_view key);

    /// Pushes an environment and shows it. Does nothing if it is already visible or doesn't exist.
    void PushEnv(std::string_view key);
    /// Pops the current environment and shows the previous one, if any.
    void Back();
    /// Shows an environment without changing the stack. If `env` is null, only hides the current
    /// environment. With a `ScreenCameraTransition`, the change takes effect at the end of the
    /// frame.
    void Replace(ReplaceableEnvObject* env);

private:
    void FindReplaceableObject();
    host::Routine ReplaceRoutine(host::Ref<ReplaceableEnvObject> env);

    OrderedMap<std::string, host::Ref<ReplaceableEnvObject>> pool;
    std::vector<host::Ref<ReplaceableEnvObject>> envStack;
    host::Ref<EnvReplaceData> envData;
    host::Ref<ReplaceableEnvObject> current;
};

}  // namespace ruvo
