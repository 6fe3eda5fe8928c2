/*
 * Switches the object in `go` on and off; a later instance doesn't replace the one that Instance
 * returns.
 */
#include "ui/services/LoadingScreen.h"

using namespace Engine;

namespace {

Handle<LoadingScreen> s_instance;

} // namespace

Handle<LoadingScreen> LoadingScreen::Instance() { return s_instance; }

void LoadingScreen::OnCreated() {
    if (!s_instance)
        s_instance = this;
}

void LoadingScreen::EnableLoadingScreen(bool status) { go->SetActive(status); }
