#pragma once

#include "host/motion/Animator.h"
#include "ui/screens/WufScene.h"

/// Small scripts for scenes in which cameras and directions are tried out.
namespace ruvo {

/// Plays an attack and a camera together.
class TestCamMgr : public host::Component {
public:
    void PlayTestCam();
    void StopCam();
    /// What is no number changes nothing.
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

/// A scene to which another one may go.
class TestCrossAppDataScene : public WufScene {};

/// Keeps one object turned to another.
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

/// Turns against another object.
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
