/*
 * Lets a user draw on a frozen picture and shows picture and lines to the others in the room.
 * Everything stays with the user until someone entitled presses on the picture; then ShareWith
 * encodes it in a task and sends it with the lines. Receivers drop their own work in
 * PrepareForOthers, take the lines at once and the picture when Follow has decoded it. Whether
 * _sharing is under way tells both sides that the picture is shared, so the order in which it
 * starts and ends matters.
 */
#include "ultrasound/PicturePaint.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Cipher.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Line.h"
#include "ultrasound/SharedPicture.h"
#include "ultrasound/UltrasoundManager.h"

#include <algorithm>
#include <array>

using namespace Engine;
using Brantor::Tools::LineData;

namespace Brantor::Ultrasound {

namespace {

bool IsWithin(const Vector3& share) { return share.x >= 0 && share.x <= 1 && share.y >= 0 && share.y <= 1; }

constexpr float WidthOfBrush = 0.0004f; // of a line, as a share of the picture's height

float Distance(const Vector2& point, const Vector2& from, const Vector2& to) {
    const Vector2 way = to - from;
    // For a dot both ends are the same; the lower bound then avoids a division by zero, and the
    // result is the distance to that point.
    const float length = std::max(glm::dot(way, way), 1e-9f);
    return glm::distance(point, from + way * std::clamp(glm::dot(point - from, way) / length, 0.0f, 1.0f));
}

/// In pixels from the upper left. Its edge is smooth.
void DrawLine(Picture& picture, const Vector2& from, const Vector2& to, float radius, const Color& color) {
    // The box is one pixel wider than the radius, to hold the soft edge as well.
    const Vector2 low = glm::min(from, to) - radius - 1.0f, high = glm::max(from, to) + radius + 1.0f;
    const std::array channels{color.r, color.g, color.b};
    for (int y = std::max(int(low.y), 0); y < std::min(int(high.y) + 1, picture.height); ++y) {
        for (int x = std::max(int(low.x), 0); x < std::min(int(high.x) + 1, picture.width); ++x) {
            const float distance = Distance(Vector2(x, y) + 0.5f, from, to);
            // With a radius of 4 a pixel is fully covered up to a distance of 3.5, half at 4 and
            // not at all from 4.5. The fourth byte of the pixel stays as it is.
            const float share = std::clamp(radius + 0.5f - distance, 0.0f, 1.0f);
            std::uint8_t* pixel = &picture.pixels[(std::size_t(y) * picture.width + x) * 4];
            for (std::size_t i = 0; i < channels.size(); ++i)
                pixel[i] = std::uint8_t(glm::mix(float(pixel[i]), 255 * channels[i], share));
        }
    }
}

} // namespace

void PicturePaint::DrawOnto(Picture& picture) const {
    const Vector2 size(picture.width, picture.height);
    // Shares count upwards from the bottom, rows of the picture downwards from the top.
    const auto pixelOf = [&size](const Vector3& share) { return Vector2(share.x, 1 - share.y) * size; };
    for (const LineData& line : GetLines()) {
        const std::vector<Vector3>& points = line._LinePoints;
        // The first point is joined to itself, so a line of one point still leaves a dot. A width
        // of 20 on a picture 1000 pixels high gives 20 * 0.0004 * 1000 / 2, a radius of 4.
        for (std::size_t i = 0; i < points.size(); ++i)
            DrawLine(picture, pixelOf(points[i == 0 ? 0 : i - 1]), pixelOf(points[i]),
                     line._LineWidth * WidthOfBrush * size.y / 2, line._LineColor);
    }
}

void PicturePaint::OnStarted() {
    PaintTool::OnStarted();
    using std::optional, std::string;
    FollowAction(
        *this, SharedPicture,
        [this](bool isShown, const optional<string>& picture, const optional<std::vector<LineData>>& lines) {
            if (!isShown)
                return StopFollowing();
            // This must come before the lines and the picture are taken over, since it removes
            // what is there. In a sharing that already runs it does nothing, so a message without
            // lines or picture leaves the present ones.
            PrepareForOthers();
            if (lines)
                FollowLines(*lines);
            if (picture)
                Follow(*picture);
        });
    UltrasoundManager::Instance()->OnClientRestored.Add(*this,
                                                        [this](const Player* player) { ShareWith(player); });
}

void PicturePaint::SetPicture(PictureRef picture) {
    if (HasLines())
        ClearPaint();
    // The others are told while _sharing still runs; once it has ended, IsShared could no longer
    // tell that they need to know.
    if (IsShared())
        ShareAction(SharedPicture, false, {}, {});
    _sharing.End();
    _picture = std::move(picture);
}

bool PicturePaint::IsWatched() const { return IsShared() && !NetworkManager::Instance()->IsEntitled(); }

void PicturePaint::ShareWith(const Player* player) {
    // With nothing to show, the receiver is told just that, which also closes a picture it may
    // still have open.
    if (!IsShared() && !HasLines())
        return SendActionTo(player, SharedPicture, false, {}, {});
    if (!IsShared())
        _sharing = Errand(*this);
    const auto text = std::make_shared<std::optional<std::string>>();
    // The task holds its own reference to the picture, so SetPicture can replace _picture
    // meanwhile. Without a picture the text stays empty and only the lines are sent.
    const auto encode = [text, picture = _picture] {
        if (picture && !picture->pixels.empty())
            *text = ToBase64(ToPng(*picture));
    };
    // The player is copied, because the pointer may not last until the answer. Lines are read only
    // here, so those drawn during the encoding go along.
    const auto send = [this, text, to = player ? std::optional(*player) : std::nullopt](std::exception_ptr) {
        const Player* receiver = to ? &*to : nullptr;
        SendActionTo(receiver, SharedPicture, true, *text, GetLines());
        for (const auto& [key, values] : BesideScene())
            SendAction(key, values, receiver);
    };
    Runtime::Current().Tasks().Run(encode, _sharing.Answer(send));
}

/// The user's own one goes.
void PicturePaint::PrepareForOthers() {
    if (IsShared())
        return;
    GiveUp();
    RemoveLines();
    _picture = nullptr;
    _sharing = Errand(*this);
    OnFollowed();
}

void PicturePaint::Follow(const std::string& picture) {
    constexpr std::size_t MostPixels = 1 << 20; // four times as many as it has
    // It starts as an error, so that a decoding that breaks off with an exception is reported as a
    // failure; show doesn't look at the exception itself.
    const auto read = std::make_shared<Result<Picture>>(Error("There is no memory for it"));
    const auto decode = [read, picture] {
        const Result<std::string> bytes = FromBase64(picture);
        *read = bytes ? ReadPicture(*bytes, MostPixels) : Error(bytes.Why());
    };
    const auto show = [this, read](std::exception_ptr) {
        if (!*read)
            return Log::Warning("The room sent no sound ultrasound picture: " + read->Why());
        _picture = std::make_shared<const Picture>(std::move(**read));
        OnFollowed();
    };
    // The answer is bound to the sharing and to the latest reading, which takes the place of an
    // earlier one.
    _reading = Errand(*this);
    Runtime::Current().Tasks().Run(decode, _sharing.Answer(_reading.Answer(show)));
}

void PicturePaint::StopFollowing() {
    if (!IsShared())
        return;
    GiveUp();
    RemoveLines();
    // _picture is kept here, so listeners to OnFollowed learn from IsShared that it was closed,
    // not from Frozen.
    _sharing.End();
    OnFollowed();
}

void PicturePaint::OnPointerDown(const PointerEvent& event) {
    if (IsWatched())
        return;
    // The tool is placed before sharing, because ShareWith starts a sharing only if there are
    // lines.
    PlaceTool(ModelPointer(event.aim));
    const NetworkManager& network = *NetworkManager::Instance();
    if (!IsShared() && network.CheckIfRoom() && network.IsEntitled())
        ShareWith(nullptr);
}

/// Whoever leaves the picture ends the line.
void PicturePaint::OnDrag(const PointerEvent& event) {
    const ModelPointer pointer(event.aim);
    if (IsWithin(PointAt(pointer)))
        MoveTool(pointer);
    else
        ContinueTool(false);
}

float PicturePaint::Allowed(float brush) const { return std::clamp(brush, Thinnest, Thickest); }

Vector3 PicturePaint::PointAt(const ModelPointer& pointer) const {
    const AnchoredRect& picture = *AsRect(Holder().Get());
    const std::optional<Vector2> point = PointOn(picture, Aim(pointer.Ray()));
    const Rect area = picture.LocalRect();
    // The area needn't start at 0: with a left edge of -200 and a width of 400, a point at 100
    // becomes 0.75. A miss gives -1, which IsWithin refuses, so OnDrag ends the line.
    return point ? Vector3((*point - area.Position()) / area.Size(), 0) : Vector3(-1);
}

SceneObject& PicturePaint::CreateLineObject() {
    SceneObject& line = Scene().CreateRect("Line", Holder().Get());
    AsRect(&line.Transform())->Fill();
    return line;
}

std::optional<Rect> PicturePaint::PaintPiece(Engine::Transform& pieces, std::size_t index,
                                             const LineData& look, std::vector<Vector3> points) {
    if (pieces.Children().size() <= index) {
        SceneObject& piece = Scene().CreateRect("Piece", &pieces);
        AsRect(&piece.Transform())->Fill();
        piece.Add<Line>().SetTakesRays(false);
    }
    // Only the last piece is written, so the pieces of a line have to be painted in the order of
    // their index.
    Line& piece = *pieces.Children().back()->Object().Get<Line>();
    std::vector<Vector2> shares(points.begin(), points.end());
    if (shares.size() == 1)
        shares.push_back(shares.front()); // a dot
    piece.SetColor(look._LineColor);
    // The same share of the height as in DrawOnto, so a line is as thick on screen as in the copy.
    piece.SetThickness(look._LineWidth * WidthOfBrush * piece.Area().Height());
    piece.SetPoints(std::move(shares));
    return std::nullopt;
}

} // namespace Brantor::Ultrasound
