#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/device/Screen.h"
#include "host/objects/Templates.h"
#include "host/ui/Canvases.h"
#include "host/ui/Finger.h"
#include "host/ui/Interface.h"

namespace ruvo::host {

/// A running program with the toolkit and an empty canvas, on a screen of 704 × 1254 pixels, so
/// that a unit is a pixel.
struct Interface : testing::Test {
    Interface() {
        StartInterface();
        Service<Screen>().Resize({704, 1254});
    }

    /// An object in the middle of its parent.
    template <class... Components>
    Node& Make(std::string name, Node* parent, Vector2 size, Vector2 position = Vector2(0)) {
        Node& node = CreateNode<RectTransform, Components...>(std::move(name), parent);
        RectTransform::Of(&node)->SetSizeDelta(size);
        RectTransform::Of(&node)->SetAnchoredPosition(position);
        return node;
    }

    Application app;
    Node& canvas = CreateNode<Canvas>("Canvas");
};

}  // namespace ruvo::host
