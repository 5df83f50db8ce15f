#include "connection/waiting/DemoGame.h"

namespace ruvo {

namespace {

constexpr host::Color green{0, 1, 0, 1}, red{1, 0, 0, 1};

}  // namespace

void DemoGame::onSocketConnected(const AnyRef&) {
    p1Status->SetColor(green);
}

void DemoGame::onSocketDisconnected(const AnyRef&) {
    p1Status->SetColor(red);
}

void DemoGame::didReceiveGameStart(const AnyRef&) {
    isPair = true;
    p2Status->SetColor(green);
}

void DemoGame::reset() {
    isPair = false;
    p1Status->SetColor(red);
    p2Status->SetColor(red);
}

}  // namespace ruvo
