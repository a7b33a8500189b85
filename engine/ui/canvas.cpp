/*
 * Places root canvases before their cameras or on the screen, lists the graphics on them in
 * drawing order, and maps screen points onto rectangles. Collect carries the placement, canvas,
 * camera and sort order down the tree, and ListDrawnGraphics sorts what it gathered. UpdateAll is
 * the step that brings layout and graphics up to date, in a fixed order. ScreenPoint works apart
 * from the tree, on a ray and a placement alone.
 */
#include "engine/ui/canvas.h"

#include "engine/core/log.h"
#include "engine/core/type.h"
#include "engine/device/screen.h"
#include "engine/scene/component_faults.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/scenes.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout_queue.h"

#include <algorithm>

namespace tessel {

namespace {

constexpr float kDistance = 100; // of a canvas from its camera

// Asked at every level of every walk: by exact class, which costs a comparison.
Canvas* CanvasOn(const SceneObject& object)
{
    // The exact comparison means that a class derived from Canvas would not be found here.
    for (Component* component : object.Components())
        if (&typeid(*component) == &typeid(Canvas))
            return static_cast<Canvas*>(component);
    return nullptr;
}

// A canvas follows its camera, and that may hang below this canvas, or below another that follows a camera below this
// one. Asked again meanwhile, the canvas answers `atRest`.
template <class T, class Ask>
T FromCamera(const Canvas& canvas, T atRest, Ask ask)
{
    // Holds the canvases whose question is still open, innermost last. If the camera's own
    // placement leads back to a canvas in this list, that canvas answers at once instead of
    // recursing without end.
    static std::vector<const Canvas*> s_Asking;
    const Camera* camera = canvas.GetWorldCamera();
    if (!camera || std::ranges::count(s_Asking, &canvas) > 0)
        return atRest;
    s_Asking.push_back(&canvas);
    const T answer = ask(*camera->GetTransform());
    s_Asking.pop_back();
    return answer;
}

void Collect(const Transform& at, const Placement& parent, const DrawnGraphic& outer, std::vector<DrawnGraphic>& to)
{
    const SceneObject& object = *at.GetOwner();
    if (!object.GetActive())
        return;
    // Working on a copy keeps what a canvas sets here from reaching its siblings; only the
    // children get it.
    DrawnGraphic drawn = outer;
    drawn.m_Place = at.PlaceIn(parent);
    if (Canvas* canvas = CanvasOn(object)) {
        // A canvas that is not running takes its whole subtree out of the list, nested canvases
        // included.
        if (!canvas->IsRunning())
            return;
        auto& [overlay, depth, layer, order] = drawn.m_Order;
        // Only the outermost canvas decides camera, overlay and depth; a camera set on a nested
        // canvas has no effect here.
        if (!outer.m_Canvas) {
            drawn.m_Camera = canvas->GetWorldCamera();
            overlay = !drawn.m_Camera;
            depth = drawn.m_Camera ? drawn.m_Camera->GetDepth() : 0;
        }
        layer = canvas->GetSortingLayer() ? canvas->GetSortingLayer() : layer;
        order = canvas->GetSortingOrder() ? canvas->GetSortingOrder() : order;
        drawn.m_Canvas = canvas;
    }
    if (auto* rect = dynamic_cast<const UiTransform*>(&at); rect && rect->GetGraphic() && drawn.m_Canvas) {
        drawn.m_Graphic = rect->GetGraphic();
        // A graphic is added before its children, so at equal order the children are drawn over
        // it.
        to.push_back(drawn);
    }
    for (int i = 0; i < at.ChildCount(); ++i)
        Collect(*at.Child(i), drawn.m_Place, drawn, to);
}

} // namespace

Canvas* Canvas::GetRoot()
{
    // The walk goes on to the top of the tree and keeps the last canvas found, which is the
    // outermost.
    Canvas* root = this;
    for (Transform* at = GetTransform(); at; at = at->GetParent())
        if (Canvas* canvas = CanvasOn(*at->GetOwner()))
            root = canvas;
    return root;
}

const Canvas* Canvas::RootAt(const SceneObject& object)
{
    Canvas* canvas = CanvasOn(object);
    return canvas && canvas->GetRoot() == canvas ? canvas : nullptr;
}

Quat Canvas::GetRootRotation() const
{
    return FromCamera(*this, Quat(1, 0, 0, 0), [](const Transform& eye) { return eye.GetRotation(); });
}

Rect Canvas::GetPixelRect() const
{
    // The camera is asked of the root, since a nested canvas may have none or a different one. The
    // cast is needed because GetRoot is not const.
    const Camera* camera = const_cast<Canvas*>(this)->GetRoot()->GetWorldCamera();
    return camera ? camera->GetPixelRect() : Rect{0, 0, float(Screen::GetWidth()), float(Screen::GetHeight())};
}

Vec2 Canvas::GetRootPixels() const
{
    const Camera* camera = GetWorldCamera();
    return camera ? camera->GetPixelRect().Size() : Vec2(Screen::GetWidth(), Screen::GetHeight());
}

float Canvas::ScaleFor(Vec2 pixels) const
{
    // 1920 x 1080 pixels with a reference of 1280 x 960 give min(1.5, 1.125) = 1.125 pixels a
    // unit, so the canvas is about 1707 x 960 units: never less than the reference in either
    // direction. If either side of the reference is not positive, a unit is a pixel.
    return m_ReferenceSize.x > 0 && m_ReferenceSize.y > 0
               ? std::min(pixels.x / m_ReferenceSize.x, pixels.y / m_ReferenceSize.y)
               : 1;
}

Vec2 Canvas::GetRootSize() const
{
    const Vec2 pixels = GetRootPixels();
    return pixels / ScaleFor(pixels);
}

Placement Canvas::PlaceRoot() const
{
    const Vec2 pixels = GetRootPixels();
    const float scale = ScaleFor(pixels);
    Placement own;
    own.m_Size = pixels / scale;
    float unit = scale; // of the canvas, in world units
    if (const Camera* camera = GetWorldCamera()) {
        // The height of the camera's view in world units: an orthographic size of 5 gives 10, a
        // field of view of 60 degrees about 115.5 at distance 100. Divided by the canvas height in
        // units, it gives the world size of one unit.
        const float height = camera->GetOrthographic()
                                 ? 2 * camera->GetOrthographicSize()
                                 : 2 * kDistance * std::tan(glm::radians(camera->GetFieldOfView()) / 2);
        unit = height / own.m_Size.y;
        own.m_Origin = FromCamera(
            *this, Vec3(0), [](const Transform& eye) { return eye.GetPosition() + eye.GetForward() * kDistance; });
    } else {
        // An overlay's world units are pixels, and its origin is the middle of the screen.
        own.m_Origin = Vec3(pixels / 2.0f, 0);
    }
    own.SetAxes(Placement(), GetRootRotation(), Vec3(unit));
    return own;
}

void Canvas::OnStart()
{
    // RootAt is null for a nested canvas, so only roots are warned about.
    if (RootAt(*GetOwner()) && !dynamic_cast<UiTransform*>(GetTransform()))
        WarnOfFault(*this, "it does not fit itself to the screen: its object has no \"rect\"");
}

void Canvas::UpdateAll()
{
    // A handler or layout step that calls UpdateAll again returns at once. The flag is reset only
    // at the end, so an exception escaping a step would turn every later call into a no-op.
    static bool s_Updating = false; // every step guards its calls: nothing is thrown past this
    if (std::exchange(s_Updating, true))
        return;
    // The handlers come first, so that what they change can still be laid out and rebuilt in this
    // same run.
    s_BeforeRender.Each([](const Event<>::Handler& handler) {
        try {
            handler();
        } catch (...) {
            Log::CurrentException("Canvas.s_BeforeRender");
        }
    });
    IRectListener::TellAll();
    LayoutQueue::Run();
    Graphic::RebuildDirty();
    LayoutQueue::TellGraphicsDone();
    s_Updating = false;
}

ScreenPoint::ScreenPoint(Vec2 screen, const Camera* camera)
    : m_Ray(camera ? camera->ScreenRay(screen) : Ray{Vec3(screen, -1), Vec3(0, 0, 1)}), m_IsOverlay(!camera)
{
}

std::optional<Vec3> ScreenPoint::WorldOn(const Placement& rect) const
{
    // The normal need not have length 1, because its length cancels out in the division below. The
    // product is zero when the ray runs along the plane, or when the rectangle has collapsed and
    // has no normal.
    const Vec3 normal = glm::cross(rect.m_X, rect.m_Y);
    const float towards = glm::dot(normal, m_Ray.m_Direction);
    if (towards == 0)
        return std::nullopt;
    // For an overlay the ray starts at z -1 and runs along +z, so a rectangle at z 0 is met at
    // distance 1.
    const float distance = glm::dot(normal, rect.m_Origin - m_Ray.m_Origin) / towards;
    const bool isSeen = m_IsOverlay ? std::isfinite(distance) : distance >= 0; // nothing lies behind an overlay's eye
    return isSeen ? std::optional(m_Ray.At(distance)) : std::nullopt;
}

std::optional<Vec2> ScreenPoint::LocalOn(const Placement& rect) const
{
    auto point = WorldOn(rect);
    if (!point)
        return std::nullopt;
    // Dividing by the squared axis length turns world distance into the rectangle's units: 10
    // along an axis of length 2 is 20 / 4 = 5. An axis of length zero never gets here, as WorldOn
    // has then answered none.
    const Vec3 way = *point - rect.m_Origin;
    return Vec2(glm::dot(way, rect.m_X) / glm::dot(rect.m_X, rect.m_X),
                glm::dot(way, rect.m_Y) / glm::dot(rect.m_Y, rect.m_Y));
}

void ListDrawnGraphics(std::vector<DrawnGraphic>& to)
{
    to.clear();
    for (SceneObject* root : Scenes::Roots())
        Collect(*root->GetTransform(), Placement(), DrawnGraphic(), to);
    auto isBelow = [](const DrawnGraphic& a, const DrawnGraphic& b) { return a.m_Order < b.m_Order; };
    // The sort must be stable, since graphics of equal order keep their place in the tree. The
    // check first spares the sort, and the buffer it may allocate, when the list is already in
    // order.
    if (!std::is_sorted(to.begin(), to.end(), isBelow))
        std::stable_sort(to.begin(), to.end(), isBelow);
}

std::vector<DrawnGraphic> DrawnGraphics()
{
    std::vector<DrawnGraphic> drawn;
    ListDrawnGraphics(drawn);
    return drawn;
}

void DescribeCanvas()
{
    Describe<Canvas, Component>("Canvas")
        .Stored("WorldCamera", &Canvas::GetWorldCamera, &Canvas::SetWorldCamera)
        .Stored("ReferenceSize", &Canvas::GetReferenceSize, &Canvas::SetReferenceSize)
        .Stored("SortingLayer", &Canvas::GetSortingLayer, &Canvas::SetSortingLayer)
        .Stored("SortingOrder", &Canvas::GetSortingOrder, &Canvas::SetSortingOrder)
        .Property("PixelRect", &Canvas::GetPixelRect)
        .Static("UpdateAll", &Canvas::UpdateAll);
    Describe<Raycaster, Component>("Raycaster");
}

} // namespace tessel
