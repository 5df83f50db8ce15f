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

/// Maps the keys of environments to the paths of their templates.
class EnvReplaceData final : public host::Component {
public:
    /// Returns the path of an environment's template, or null if the key is unknown.
    const std::string* TryGetObjectPath(std::string_view key) const;

    std::vector<EnvReplaceDataPair> Data;

    static constexpr auto fields = Fields(Field("Data", &EnvReplaceData::Data));
};

/// A navigation stack of 3D environments, only one of which is visible at a time. To show one:
///
///     EnvReplaceMgr::Instance().PushEnv("TeamEditLayer");
class EnvReplaceMgr final : public SingletonBehaviour<EnvReplaceMgr> {
public:
    void OnInstanceCreated() override;

    /// Returns the visible environment, or null if there is none.
    ReplaceableEnvObject* GetCurrent() const { return current.Get(); }
    /// Returns an environment, creating it on first use. Logs a warning and returns null if `key`
    /// is unknown.
    ReplaceableEnvObject* GetEnv(std::string_view key);

    /// Pushes an environment onto the stack and shows it. Does nothing if the environment is
    /// already visible or doesn't exist.
    void PushEnv(std::string_view key);
    /// Pops the current environment off the stack and shows the previous one, if any.
    void Back();
    /// Replaces the visible environment without changing the stack. If `env` is null, only hides
    /// the current environment. If the scene has a `ScreenCameraTransition`, the change takes
    /// effect at the end of the frame.
    void Replace(ReplaceableEnvObject* env);

private:
    void FindReplaceableObject();
    host::Coroutine ReplaceRoutine(host::Ref<ReplaceableEnvObject> env);

    OrderedMap<std::string, host::Ref<ReplaceableEnvObject>> pool;
    std::vector<host::Ref<ReplaceableEnvObject>> envStack;
    host::Ref<EnvReplaceData> envData;
    host::Ref<ReplaceableEnvObject> current;
};

}  // namespace ruvo
