#include "ui/widgets/WorldImage.h"

#include <algorithm>
#include <glm/common.hpp>

#include "host/device/Screen.h"
#include "host/motion/Animator.h"
#include "host/objects/Templates.h"
#include "host/time/CoroutineScheduler.h"
#include "host/time/Tween.h"
#include "host/ui/Canvas.h"

namespace ruvo {

void WorldImage::OnStarted() {
    if (worldTemplatePath.empty()) return;
    // Set first, so that the image stays transparent if creating the world throws.
    SetTexture(std::make_shared<host::Texture>(host::Bitmap(1, 1)));
    worldRoot = &host::CreateFromTemplate(worldTemplatePath);
    camera = worldRoot->GetInChildren<host::Camera>();
    if (camera) camera->renderTarget = GetTexture();
    ResizeRenderTarget();
}

void WorldImage::OnFrame() {
    ResizeRenderTarget();
}

void WorldImage::ResizeRenderTarget() {
    if (!GetTexture()) return;
    const auto& rect = GetRectTransform();
    const Vector2 size =
        glm::max(glm::round(rect.Size() * rect.GetCanvas()->PixelsPerUnit()), 1.0f);
    const auto width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    const host::Texture& texture = *GetTexture();
    if (texture.Width() != width || texture.Height() != height) {
        GetTexture()->Replace(host::Bitmap(width, height));
    }
    if (camera && shouldAvoidNotch)
        camera->topInset = Service<host::Screen>().SafeAreaInsets().top / size.y;
}

void WorldImage::OnEnabled() {
    if (worldRoot) worldRoot->SetActive(true);
}

void WorldImage::OnDisabled() {
    if (worldRoot) worldRoot->SetActive(false);
}

void WorldImage::OnDestroyed() {
    if (worldRoot) worldRoot->Destroy();
}

void Arrival::OnCreated() {
    for (int i = 0; i < GetNode().ChildCount(); ++i) GetNode().Child(i).SetActive(false);
}

void Arrival::OnStarted() {
    Start([](host::Node& group) -> host::Coroutine {
        for (int i = 0; i < group.ChildCount(); ++i) {
            host::Node& next = group.Child(i);
            next.SetActive(true);
            next.transform.SetScale(Vector3(0.6f));
            host::Play(host::ScaleTo(next, Vector3(1), 0.3f).Ease(host::Ease::OutBack));
            if (auto* const animator = next.GetInChildren<host::Animator>())
                animator->SetTrigger("tJump");
            co_await host::Seconds(0.08);
        }
    }(GetNode()));
}

}  // namespace ruvo
