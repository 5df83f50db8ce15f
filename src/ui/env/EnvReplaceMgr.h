#pragma once

#include "base/OrderedMap.h"
#include "core/SingletonBehaviour.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

struct EnvReplaceDataPair {
    std::string Key;
    /// The template of the set.
    std::string ObjectPath;

    static constexpr auto fields = Fields(Field("Key", &EnvReplaceDataPair::Key),
                                          Field("ObjectPath", &EnvReplaceDataPair::ObjectPath));
};

/// Where the sets are that are not in the scene: "ReplaceEnv/EnvReplaceData".
class EnvReplaceData final : public host::Component {
public:
    /// None for an unknown key.
    const std::string* TryGetObjectPath(std::string_view key) const;

    std::vector<EnvReplaceDataPair> Data;

    static constexpr auto fields = Fields(Field("Data", &EnvReplaceData::Data));
};

/// Shows one set in the world at a time, and remembers the way back.
///
///     EnvReplaceMgr::Instance().PushEnv("TeamEditLayer");
class EnvReplaceMgr final : public SingletonBehaviour<EnvReplaceMgr> {
public:
    void OnInstanceCreated() override;

    /// The set on display, or none.
    ReplaceableEnvObject* GetCurrent() const { return current.Get(); }
    /// Made at its first use; none, with a log entry, when there is no such set.
    ReplaceableEnvObject* GetEnv(std::string_view key);

    /// Leaves everything as it is when there is no such set.
    void PushEnv(std::string_view key);
    /// To the set before this one. What was empty becomes empty again.
    void Back();
    /// Without a way back. None hides the current one. Where a camera fades from set to set, the
    /// change is seen at the end of the frame.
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
