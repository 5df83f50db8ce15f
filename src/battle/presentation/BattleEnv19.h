#pragma once

#include <vector>

#include "host/objects/Part.h"

namespace ruvo {

class BattleEnv19;

/// A background object that drifts past the battlefield.
class BattleEnv19Template final : public host::Component {
public:
    int32_t templateIdx = 0;
};

/// A stream of objects that drift towards `EndPoint` and disappear there. `EndPoint` must have a
/// negative x coordinate.
class BattleEnv19Side final : public host::Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    void SetManager(BattleEnv19& manager) { environment = &manager; }
    host::Node& EndPoint() const { return *endPoint; }
    float ObjDistance() const { return objDistance; }
    bool Playing() const { return playing; }
    void SetPlaying(bool value) { playing = value; }

    void InsertObj(BattleEnv19Template& prop);
    const std::vector<BattleEnv19Template*>& Objects() const { return driftingObjects; }

private:
    float GetPosX() const;
    void MoveObjs();

    float objDistance = 24.86f, speed = 1, directionSign = 1;
    bool playing = false;
    host::Part<host::Node> endPoint{this, "EndPoint"};
    /// The drifting objects, oldest first.
    std::vector<BattleEnv19Template*> driftingObjects;
    host::Ref<BattleEnv19> environment;

public:
    static constexpr auto fields = Fields(Field("objDistance", &BattleEnv19Side::objDistance),
                                          Field("speed", &BattleEnv19Side::speed));
};

/// An environment with an endless stream of drifting objects on both sides.
class BattleEnv19 final : public host::Component {
public:
    void OnCreated() override;

    void PlaceTemplateInstance(BattleEnv19Side& side);
    void PushPool(BattleEnv19Template& prop);

private:
    void InitEnv(BattleEnv19Side& side);
    BattleEnv19Template& PopPool(int32_t templateIndex);

    host::Ref<BattleEnv19Side> riverSideL, riverSideR;
    std::vector<host::Ref<BattleEnv19Template>> templates;
    /// The object pools, indexed by `templateIdx`.
    std::vector<std::vector<BattleEnv19Template*>> poolList;

public:
    static constexpr auto fields = Fields(Field("riverSideL", &BattleEnv19::riverSideL),
                                          Field("riverSideR", &BattleEnv19::riverSideR),
                                          Field("template", &BattleEnv19::templates));
};

}  // namespace ruvo
