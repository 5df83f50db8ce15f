#pragma once

#include "base/OrderedMap.h"
#include "host/render/Camera.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"

namespace ruvo {

/// What lies behind the screens.
class UIBackgroundBase : public UIBaseView {
public:
    /// The screen with which it came. Others may have kept it since.
    const std::string& InView() const { return inViewName; }
    void SetInView(std::string viewName) { inViewName = std::move(viewName); }

private:
    std::string inViewName;
};

/// Takes a picture of the screen after a camera has drawn.
class CameraTexture : public host::Component {
public:
    using Requires = std::tuple<host::Camera>;

    void OnCreated() override;

    /// Takes one after the next drawing and calls back.
    void Prepare(std::function<void()> action);
    const host::TexturePtr& getTexture() const { return outputTexture; }
    const host::SpritePtr& getSprite() const { return sprite; }

private:
    void Grab();

    std::function<void()> iCallback;
    host::TexturePtr outputTexture;
    host::SpritePtr sprite;
};

/// A background that shows what the world behind the screens looked like.
class UIBackgroundBlur : public UIBackgroundBase {
public:
    void SetImage(const CameraTexture& cameraTexture);

private:
    host::Part<host::Image> bg{this, "Image"};
};

/// Shows the background that belongs to a screen. Each is made once.
class UIBackgroundController : public host::Component {
public:
    void ChangeBackground(const UIBaseView& inUi);
    /// Moved behind all screens. None, with a log entry, when there is no such background.
    UIBackgroundBase* GetBg(const std::string& name);
    UIBackgroundBase* Current() const { return current.Get(); }

private:
    OrderedMap<std::string, host::Ref<UIBackgroundBase>> cache;
    host::Ref<UIBackgroundBase> current;
};

}  // namespace ruvo
