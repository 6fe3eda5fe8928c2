#include "anatomy_ui/views/TopographicPanel.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/widgets/SlidingArrow.h"

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

const std::vector<std::string> TopographicPanel::TopographicPanelsHeaderIds = {
    "QX0044", "QX0045", "QX0046", "QX0047", "QX0048", "QX0049", "QX0050", "QX0051", "QX0052"};

void TopographicPanel::MoveLeftPanel(float panelWidth, bool status) {
    constexpr float Duration = 0.5f;
    if (!TopographicLeftPanel || !NetworkManager::Instance()->IsEntitled())
        return;
    _panelHandleCoroutine.Stop();
    if (!_initialPositionX) // by now it stands where fingers or the form of the screen need it
        _initialPositionX = TopographicLeftPanel->AnchoredPosition().x;
    const float target = *_initialPositionX + (status ? panelWidth : 0);
    // The window may be closed meanwhile.
    _panelHandleCoroutine =
        CoroutineInvoker::Instance()->Start(Slide(TopographicLeftPanel, 0, target, Duration));
}
