#pragma once

#include "core/SingletonBehaviour.h"
#include "creatures/body/AnimatControl.h"
#include "home/town/NavAgent.h"
#include "host/motion/Collider.h"

namespace ruvo {

/// Spawns and controls the player's creatures wandering around the town.
class NavCharacterManager final : public SingletonBehaviour<NavCharacterManager> {
public:
    /// A creature that randomly alternates between standing and walking.
    class NavWanderAgent {
    public:
        NavWanderAgent(NavAgent& agent, AnimatControl& animCtrl)
            : agent(&agent), animCtrl(&animCtrl) {}

        void OnUpdate(float deltaTime);
        /// Makes the creature stand if `state` is 0, otherwise walk.
        void NextState(int32_t state) { state == 0 ? Idle() : Walk(); }
        void Idle();
        void Walk();
        void WalkTo(Vector3 position, float maxDistance);

        host::Ref<NavAgent> agent;
        /// The maximum distance of a random walk.
        float distance = 0;

    private:
        host::Ref<AnimatControl> animCtrl;
        float minDelay = 5, maxDelay = 10;
        /// Seconds until the next random choice between standing and walking.
        float cooldown = 0;
        bool wasStopped = false;
        std::optional<Def::AnimatType> playing;
    };

    void OnStarted() override;
    void OnFrame() override;

    /// Makes all creatures walk to unoccupied positions near `position`.
    void WanderTo(Vector3 position, float maxDistance);
    const std::vector<NavWanderAgent>& Agents() const { return agents; }

private:
    void SpawnCreature(std::string_view model);

    int32_t maxRuvos = 3;
    float speed = 1, distance = 10;
    /// The area where the creatures spawn.
    host::Ref<host::BoxCollider> area;
    host::Ref<WalkableGround> ground;
    std::vector<NavWanderAgent> agents;

public:
    static constexpr auto fields = Fields(Field("maxRuvos", &NavCharacterManager::maxRuvos),
                                          Field("speed", &NavCharacterManager::speed),
                                          Field("distance", &NavCharacterManager::distance),
                                          Field("area", &NavCharacterManager::area),
                                          Field("ground", &NavCharacterManager::ground));
};

}  // namespace ruvo
