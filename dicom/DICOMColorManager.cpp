/*
 * Loads the saved colour schemes at the start and edits the points of the transfer function that
 * the shown volume uses. Edits change that function in place and then go through Show, which hands
 * it to the volume and raises OnColorsChanged. What the user does is sent to the room by the Share
 * methods, a drag only once EndMoving is called. FollowRoom replays what others send, and
 * _isOwnChoice keeps such a replay from taking away the point that the user works on.
 */
#include "dicom/DICOMColorManager.h"

#include "accounts/files/FileFolders.h"
#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/room/ColorActions.h"
#include "engine/Log.h"
#include "engine/Runtime.h"

#include <algorithm>
#include <cmath>
#include <tuple>

using namespace Engine;
namespace fs = std::filesystem;
using namespace ColorActions;

namespace {

TFControlPoint Node(float value, float opacity, const Color& color) {
    return {{value, opacity}, {value, color}};
}

/// Those that come along stand first, in their own order; all others follow by their age.
auto PlaceOf(const fs::path& file) {
    // For a name that isn't built in, find stops at the end. With five built-in names these have
    // places 0 to 4, all other files have 5, and then the time of writing decides, and last the
    // path.
    const auto& builtIn = DICOMConstants::DEFAULT_COLOR_SCHEMES;
    std::error_code gone; // then its age doesn't matter
    return std::tuple(std::ranges::find(builtIn, file.filename().string()) - builtIn.begin(),
                      fs::last_write_time(file, gone), file);
}

fs::path Folder() {
    return fs::path(Brantor::Session::Current()._UserPath) / DICOMConstants::COLOR_SCHEMES_FOLDER;
}

} // namespace

Handle<DICOMColorManager> DICOMColorManager::Instance() {
    return Runtime::Current().Single<DICOMColorManager>();
}

Routine DICOMColorManager::Begin() {
    LoadSchemes();
    FollowRoom();
    co_return;
}

void DICOMColorManager::LoadSchemes() {
    std::error_code missing; // then there are none
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(Folder(), missing)) {
        if (entry.is_regular_file(missing))
            files.push_back(entry.path());
    }
    std::ranges::sort(files, {}, PlaceOf);
    for (const fs::path& file : files) {
        // A file that can't be read costs only a warning; the others are still loaded.
        if (const Result<TransferFunctionRef> function =
                TransferFunctionDatabase::LoadTransferFunction(file)) {
            (*function)->GenerateTexture();
            _SavedTransferFunctions.push_back({file, *function});
        } else {
            Log::Warning(file.string() + ": " + function.Why());
        }
    }
}

TransferFunctionRef DICOMColorManager::_CurrentTransferFunction() const {
    // This is the volume's own function, not a copy, so changes made through the pointer affect
    // what is shown. Null tells the editing methods that there is nothing to edit.
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    return holder && holder->IsDICOM_Visible() ? holder->_Volume->transferFunction : nullptr;
}

std::vector<TFControlPoint> DICOMColorManager::_ColorSchemeNodes() const {
    const TransferFunctionRef function = _CurrentTransferFunction();
    // The caller gets a copy: changing it changes no colours, and it stays as it was when the
    // points move later. PlaceCurrentNode relies on that.
    return function ? function->_ColorAlphaPair : std::vector<TFControlPoint>();
}

// Needs a holder with a volume and doesn't check for it. It is also called with the function that
// the volume already has, after its points were changed in place.
void DICOMColorManager::Show(TransferFunctionRef function) {
    DICOMInfoHolder::instance()->_Volume->ShowTransferFunction(std::move(function));
    OnColorsChanged();
}

Routine DICOMColorManager::UpdateValues(Handle<VolumeRenderedObject>, DICOMInformationRef information) {
    Deselect();
    if (!information)
        information = DICOMInfoHolder::instance()->_GlobalInfo;
    const Result<TransferFunctionRef> function = TransferFunctionDatabase::DeserializeTransferFunction(
        information->_VolumePreset->serializedTransferFunction);
    // If the preset can't be read, the volume keeps the function it has, but listeners still hear
    // of the change.
    if (function)
        Show(*function);
    else
        OnColorsChanged();
    co_return;
}

void DICOMColorManager::ResetSettings() {
    if (!_CurrentTransferFunction())
        return;
    Deselect();
    // Unlike ResetColorScheme, this isn't sent to the room.
    Show(TransferFunctionDatabase::BuiltInTransferFunction());
}

Result<> DICOMColorManager::ApplyColorScheme(const fs::path& file) {
    // The selected index belongs to the old list of points and would mean another point in the new
    // one. It is dropped even if the scheme then can't be applied.
    Deselect();
    if (!_CurrentTransferFunction())
        return Error("QX0488");
    const Result<TransferFunctionRef> function = TransferFunctionDatabase::LoadTransferFunction(file);
    if (!function)
        return Error(function.Why());
    Show(*function);
    // The points themselves are sent, not the file's name, so others don't need the file.
    ShareScheme();
    return {};
}

Result<> DICOMColorManager::ResetColorScheme() {
    Deselect();
    const TransferFunctionRef function = _CurrentTransferFunction();
    if (!function)
        return Error("QX0432");
    function->_ColorAlphaPair = {Node(0, 0, Color::Black()), Node(1, 1, Color::White())};
    Show(function);
    ShareAction(SchemeReset);
    return {};
}

fs::path DICOMColorManager::FileOf(const std::string& name) const { return Folder() / name; }

Result<fs::path> DICOMColorManager::SaveNewColorScheme(const std::string& name) {
    const TransferFunctionRef function = _CurrentTransferFunction();
    if (!function)
        return Error("QX0487");
    // FileOf joins the name to the folder unchecked, so the name has to pass here first.
    if (!FileFolders::IsName(name))
        return Error(FileFolders::WhyNot(name));
    // Saving replaces a file of the same name, which must not happen to a built-in scheme.
    if (IsDefaultColorScheme(name))
        return Error("QX0379");
    if (const Result<> saved = TransferFunctionDatabase::SaveTransferFunction(*function, FileOf(name));
        !saved)
        return Error(saved.Why());
    return FileOf(name);
}

Result<> DICOMColorManager::DeleteColorScheme(const fs::path& file) {
    if (IsDefaultColorScheme(file.filename().string()))
        return Error("QX0378");
    std::error_code error;
    // A file that is already gone is no error, so deleting it twice succeeds both times.
    fs::remove(file, error);
    return error ? Result<>(Error(error.message())) : Result<>();
}

bool DICOMColorManager::IsDefaultColorScheme(std::string_view name) {
    return std::ranges::find(DICOMConstants::DEFAULT_COLOR_SCHEMES, name) !=
           DICOMConstants::DEFAULT_COLOR_SCHEMES.end();
}

bool DICOMColorManager::MayMoveNodes() const { return NetworkManager::Instance()->IsAloneOrMasterClient(); }

// False for each index while no volume is shown, as the list is empty then. Whoever has passed
// this check can therefore use _CurrentTransferFunction without testing for null.
bool DICOMColorManager::HasNode(int index) const {
    return index >= 0 && index < int(_ColorSchemeNodes().size());
}

void DICOMColorManager::Select(int index) {
    _CurrentNodeIndex = index;
    // Set before the event, so that listeners find the index and this flag in agreement. Selecting
    // nothing is no choice, and neither is a selection that a message from the room brings about.
    _isOwnChoice = index >= 0 && !NetworkManager::SentFromNet();
    SelectNewNode();
}

/// Whoever works on a point keeps it while others select theirs.
void DICOMColorManager::FollowSelection(int index) {
    if (!_isOwnChoice)
        Select(HasNode(index) ? index : -1);
}

void DICOMColorManager::SetCurrentColorSchemeNode(int index) {
    if (!HasNode(index))
        return;
    Select(index);
    // No point has moved, so no scheme goes along.
    ShareNode(index, {});
}

void DICOMColorManager::AddColorSchemeNode(float value, float opacity) {
    const TransferFunctionRef function = _CurrentTransferFunction();
    if (!function)
        return;
    std::vector<TFControlPoint>& nodes = function->_ColorAlphaPair;
    if (nodes.size() >= TransferFunctionDatabase::MostNodes)
        return;
    value = std::clamp(value, 0.0f, 1.0f);
    // The points stay in ascending order, and a new one stands before an equal one. Among 0, 0.5
    // and 1, a value of 0.5 gets index 1 and 0.7 gets index 2.
    const auto behind = std::ranges::find_if(
        nodes, [value](const TFControlPoint& node) { return node.alphaPoint.dataValue >= value; });
    // Has to be worked out before the insertion, which makes the iterator invalid.
    const int index = int(behind - nodes.begin());
    nodes.insert(behind, Node(value, std::clamp(opacity, 0.0f, 1.0f), Color::Black()));
    Select(index);
    Show(function);
    ShareScheme();
}

Result<> DICOMColorManager::RemoveColorSchemeNode(int index) {
    // An index without a point counts as done, not as a failure.
    if (!HasNode(index))
        return {};
    const TransferFunctionRef function = _CurrentTransferFunction();
    std::vector<TFControlPoint>& nodes = function->_ColorAlphaPair;
    constexpr std::size_t Fewest = 2;
    if (nodes.size() <= Fewest)
        return Error("QX0431");
    nodes.erase(nodes.begin() + index);
    // The selection stays with its point: if 3 is selected and 1 is removed, the same point is now
    // 2. As it is no other point, SelectNewNode isn't raised.
    if (index == _CurrentNodeIndex)
        Deselect();
    else if (index < _CurrentNodeIndex)
        --_CurrentNodeIndex;
    Show(function);
    ShareScheme();
    return {};
}

void DICOMColorManager::MoveColorSchemeNode(int index, float value, float opacity) {
    if (!HasNode(index))
        return;
    const TransferFunctionRef function = _CurrentTransferFunction();
    std::vector<TFControlPoint>& nodes = function->_ColorAlphaPair;
    const std::size_t at = std::size_t(index);
    // The first point can go down to 0 and the last up to 1.
    const float before = at > 0 ? nodes[at - 1].alphaPoint.dataValue : 0;
    const float behind = at + 1 < nodes.size() ? nodes[at + 1].alphaPoint.dataValue : 1;
    // std::clamp requires its limits to be in order. Here the lower one wins: between 0.6 and 0.4,
    // a value of 0.5 becomes 0.4 and then 0.6.
    value = std::max(std::min(value, behind), before); // a scheme made elsewhere may not be in order
    nodes[at] = Node(value, std::clamp(opacity, 0.0f, 1.0f), nodes[at].colorPoint.colourValue);
    Show(function);
}

// Sends the moved scheme together with the index, so that others get both in one message.
void DICOMColorManager::EndMoving(int index) {
    if (HasNode(index))
        ShareNode(index, TransferFunctionDatabase::SerializeTransferFunction(*_CurrentTransferFunction()));
}

void DICOMColorManager::SetCurrentNodeAlpha(float opacity) {
    if (HasNode(_CurrentNodeIndex))
        PlaceCurrentNode(_ColorSchemeNodes()[std::size_t(_CurrentNodeIndex)].alphaPoint.dataValue, opacity);
}

void DICOMColorManager::SetCurrentNodeValue(float value) {
    if (HasNode(_CurrentNodeIndex))
        PlaceCurrentNode(value, _ColorSchemeNodes()[std::size_t(_CurrentNodeIndex)].alphaPoint.alphaValue);
}

void DICOMColorManager::PlaceCurrentNode(float value, float opacity) {
    const std::vector<TFControlPoint> before = _ColorSchemeNodes();
    MoveColorSchemeNode(_CurrentNodeIndex, value, opacity);
    // Limits may have left the point where it was, and then nothing is sent: an opacity of 1.5 for
    // a point that has 1 changes nothing.
    if (_ColorSchemeNodes() != before)
        EndMoving(_CurrentNodeIndex);
}

void DICOMColorManager::UpdateCurrentNodeColor(const Color& color) {
    if (!HasNode(_CurrentNodeIndex))
        return;
    SetColor(_CurrentNodeIndex, color);
    ShareAction(NodeColored, color, _CurrentNodeIndex);
}

// Doesn't check the index; callers do so with HasNode.
void DICOMColorManager::SetColor(int index, const Color& color) {
    const TransferFunctionRef function = _CurrentTransferFunction();
    function->_ColorAlphaPair[std::size_t(index)].colorPoint.colourValue = color;
    Show(function);
}

void DICOMColorManager::ShareScheme() const {
    ShareAction(SchemeChanged,
                TransferFunctionDatabase::SerializeTransferFunction(*_CurrentTransferFunction()));
}

void DICOMColorManager::ShareNode(int index, const std::optional<Record>& movedScheme) const {
    const TFControlPoint node = _ColorSchemeNodes()[std::size_t(index)];
    ShareAction(NodeSelected, node.alphaPoint.alphaValue, node.colorPoint.dataValue, index, movedScheme);
}

void DICOMColorManager::FollowRoom() {
    // The -1 takes away a selection that followed somebody else, but not the user's own.
    FollowAction(*this, SchemeChanged, [this](const Record& scheme) { Replay(scheme, -1); });
    FollowAction(*this, NodeSelected,
                 [this](float, float, int index, const std::optional<Record>& movedScheme) {
                     Replay(movedScheme, index);
                 });
    FollowAction(*this, SchemeReset, [this] {
        if (_CurrentTransferFunction())
            (void)ResetColorScheme(); // there is a volume
    });
    FollowAction(*this, NodeColored, [this](const Color& color, int index) {
        if (!HasNode(index))
            return;
        FollowSelection(index);
        SetColor(index, color);
    });
}

void DICOMColorManager::Replay(const std::optional<Record>& scheme, int node) {
    if (!_CurrentTransferFunction())
        return;
    if (scheme) {
        const Result<TransferFunctionRef> function =
            TransferFunctionDatabase::DeserializeTransferFunction(*scheme);
        if (!function)
            return AllStateactions::LogRefusal(Receiver);
        ShowBeneathSelection(*function);
    }
    // Comes after the scheme, because the index counts in the new list. If the scheme couldn't be
    // read, the selection isn't touched either.
    FollowSelection(node);
}

/// The point that the user has selected may stand elsewhere in the list now, or be gone.
void DICOMColorManager::ShowBeneathSelection(const TransferFunctionRef& function) {
    constexpr float Near = 0.001f;
    const std::vector<TFControlPoint>& nodes = function->_ColorAlphaPair;
    // Has to be read before Show puts the new function in the place of the old one.
    std::optional<float> own;
    if (_isOwnChoice && HasNode(_CurrentNodeIndex))
        own = _ColorSchemeNodes()[std::size_t(_CurrentNodeIndex)].alphaPoint.dataValue;
    // Finds the user's point again by its value: for 0.5, a point at 0.5004 is the same and one at
    // 0.502 isn't. Without an own choice nothing matches, and the selection is dropped.
    const auto same = std::ranges::find_if(nodes, [own](const TFControlPoint& node) {
        return own && std::abs(node.alphaPoint.dataValue - *own) < Near;
    });
    if (same == nodes.end())
        Deselect();
    else
        _CurrentNodeIndex = int(same - nodes.begin());
    Show(function);
}
