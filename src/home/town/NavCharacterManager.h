#pragma once

#include "core/SingletonBehaviour.h"
#include "creatures/body/AnimatControl.h"
#include "home/town/NavAgent.h"
#include "host/motion/Collider.h"

namespace ruvo {

/// Lets some of the player's creatures walk about in the town. Exists once.
class NavCharacterManager final : public SingletonBehaviour<NavCharacterManager> {
public:
    /// One of them: it stands around, walks a little, and comes to look when something happens.
    class NavWanderAgent {
    public:
        NavWanderAgent(NavAgent& agent, AnimatControl& animCtrl)
            : agent(&agent), animCtrl(&animCtrl) {}

        void OnUpdate(float deltaTime);
        /// 0 is to stand, anything else to walk.
        void NextState(int32_t state) { state == 0 ? Idle() : Walk(); }
        void Idle();
        void Walk();
        void WalkTo(Vector3 position, float nearness);

        host::Ref<NavAgent> agent;
        /// How far it walks at most.
        float distance = 0;

    private:
        host::Ref<AnimatControl> animCtrl;
        float minDelay = 5, maxDelay = 10;
        /// Seconds that are left of what it does.
        float cooldown = 0;
        bool wasStopped = false;
        std::optional<Def::AnimatType> playing;
    };

    void OnStarted() override;
    void OnFrame() override;

    /// All go near a place.
    void WanderTo(Vector3 position, float nearness);
    const std::vector<NavWanderAgent>& Agents() const { return agents; }

private:
    void Place(std::string_view model);

    int32_t maxRuvos = 3;
    float speed = 1, distance = 10;
    /// Where they appear.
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
