#pragma once

#include "base/OrderedMap.h"
#include "host/render/Camera.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// A background shared by one or more screens.
class UIBackgroundBase : public UIBaseView {
public:
    /// Returns the name of the screen that triggered the switch to this background.
    const std::string& FirstScreenName() const { return inViewName; }
    void SetInView(std::string viewName) { inViewName = std::move(viewName); }

private:
    std::string inViewName;
};

/// Captures the screen to a texture after the attached camera has rendered.
class CameraTexture : public host::Component {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;

    /// Captures the next rendered frame, then calls `action`. Replaces any pending capture.
    void Prepare(std::function<void()> action);
    const host::TexturePtr& getTexture() const { return outputTexture; }
    const host::SpritePtr& getSprite() const { return sprite; }

private:
    void CaptureFrame();

    std::function<void()> iCallback;
    host::TexturePtr outputTexture;
    host::SpritePtr sprite;
};

/// A background that shows a blurred screenshot of the world behind the screens.
class UIBackgroundBlur : public UIBackgroundBase {
public:
    void SetImage(const CameraTexture& cameraTexture);

private:
    host::Part<host::Image> bg{this, "Image"};
};

/// Shows the background for the current screen. Backgrounds are created once and then cached.
class UIBackgroundController : public host::Component {
public:
    void ChangeBackground(const UIBaseView& inUi);
    /// Returns the background with the given name and moves it behind all screens. Returns null and
    /// logs an error if the background's template doesn't exist.
    UIBackgroundBase* GetBg(const std::string& name);
    UIBackgroundBase* Current() const { return current.Get(); }

private:
    OrderedMap<std::string, host::Ref<UIBackgroundBase>> cache;
    host::Ref<UIBackgroundBase> current;
};

}  // namespace ruvo
