#pragma once

#include "host/motion/Animator.h"
#include "ui/screens/WufScene.h"

/// Small components for test scenes.
namespace ruvo {

/// A component for testing an attack animation together with a camera animation.
class TestCamMgr : public host::Component {
public:
    void PlayTestCam();
    void StopCam();
    /// Sets the attack to play. Does nothing if `s` isn't a number.
    void SetAttackIdx(const std::string& s);
    void SetCamIdx(const std::string& s);

private:
    host::Ref<host::Animator> charAnimator, camAnimator;
    int32_t attackIdx = 0, camIdx = 0;

public:
    static constexpr auto fields =
        Fields(Field("charAnimator", &TestCamMgr::charAnimator),
               Field("camAnimator", &TestCamMgr::camAnimator),
               Field("attackIdx", &TestCamMgr::attackIdx), Field("camIdx", &TestCamMgr::camIdx));
};

/// An empty scene for testing scene transitions.
class TestCrossAppDataScene : public WufScene {};

/// A component that keeps one object facing another.
class TestRuntimeLookAt : public host::Component {
public:
    void OnEnabled() override { LookAt(); }
    void OnFrame() override { LookAt(); }

private:
    void LookAt() const;

    host::Ref<host::Node> from, lookAt;

public:
    static constexpr auto fields = Fields(Field("from", &TestRuntimeLookAt::from),
                                          Field("lookAt", &TestRuntimeLookAt::lookAt));
};

/// A component that counteracts another object's rotation.
class testsizescipt : public host::Component {
public:
    void OnStarted() override { q = GetNode().transform.Rotation(); }
    void OnFrame() override;

private:
    host::Ref<host::Node> camT;
    host::Quaternion q{1, 0, 0, 0};

public:
    static constexpr auto fields = Fields(Field("camT", &testsizescipt::camT));
};

}  // namespace ruvo
