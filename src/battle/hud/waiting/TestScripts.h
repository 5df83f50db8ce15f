#pragma once

#include "host/motion/Animator.h"
#include "ui/screens/WufScene.h"

/// Helper components for test scenes.
namespace ruvo {

/// Plays an attack animation together with a camera animation for testing.
class TestCamMgr : public host::Component {
public:
    void PlayTestCam();
    void StopCam();
    /// Sets the index of the attack to play. Does nothing if `text` isn't a number.
    void SetAttackIndex(const std::string& text);
    void SetCameraIndex(const std::string& text);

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

/// Keeps one object facing another.
class TestRuntimeLookAt : public host::Component {
public:
    void OnEnabled() override { FaceTarget(); }
    void OnFrame() override { FaceTarget(); }

private:
    void FaceTarget() const;

    host::Ref<host::Node> from, lookAt;

public:
    static constexpr auto fields = Fields(Field("from", &TestRuntimeLookAt::from),
                                          Field("lookAt", &TestRuntimeLookAt::lookAt));
};

/// Rotates its object by the negated Euler angles of another object.
class testsizescipt : public host::Component {
public:
    void OnStarted() override { initialRotation = GetNode().transform.Rotation(); }
    void OnFrame() override;

private:
    host::Ref<host::Node> camT;
    host::Quaternion initialRotation{1, 0, 0, 0};

public:
    static constexpr auto fields = Fields(Field("camT", &testsizescipt::camT));
};

}  // namespace ruvo
