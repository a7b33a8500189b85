// A canvas is the sheet that graphics below it are drawn on and hit on. It is an overlay in pixels while it has no
// camera, else it stands 100 units before its camera and fills its view.
#pragma once
#include "engine/core/delegate.h"
#include "engine/render/camera.h"
#include "engine/ui/ui_transform.h"

#include <optional>
#include <tuple>
#include <vector>

namespace tessel {

class Canvas : public Component {
    REFERENCE(Camera, WorldCamera)
    PROPERTY(Vec2, ReferenceSize, 0) // units across the screen, at least: the smaller scale counts; 0: pixels
    PROPERTY(int, SortingLayer, 0)
    PROPERTY(int, SortingOrder, 0) // a canvas inside another one takes over its values as long as it has 0 itself

public:
    Canvas* GetRoot(); // the outermost one above it, or itself

    // The root canvas on this very object, or none. A root canvas places itself, whatever its parents.
    static const Canvas* RootAt(const SceneObject& object);
    Placement PlaceRoot() const;
    Vec2 GetRootSize() const;
    Quat GetRootRotation() const;
    Rect GetPixelRect() const; // what its root covers of the screen

    inline static Event<> s_BeforeRender; // first in UpdateAll; each handler is guarded
    void OnStart() override;
    static void UpdateAll(); // late in a frame (step 10), and for whoever cannot wait; nothing from inside itself

private:
    Vec2 GetRootPixels() const;
    float ScaleFor(Vec2 pixels) const; // pixels a unit
};

// Only a canvas with a running raycaster on its object takes hits.
class Raycaster : public Component {};

// A component that may refuse the hits on its object and on everything below it, canvases included.
struct IHitFilter {
    virtual ~IHitFilter() = default;
    virtual bool IsHitValid(Vec2 screen, Camera* camera) = 0;
};

// A point of the screen as a camera sees it, or as it lies on an overlay without one: the ray is worked out once, for
// any number of rectangles.
class ScreenPoint {
public:
    ScreenPoint(Vec2 screen, const Camera* camera);
    std::optional<Vec3> WorldOn(const Placement& rect) const; // where it lies on the rectangle's plane
    std::optional<Vec2> LocalOn(const Placement& rect) const;

private:
    Ray m_Ray;
    bool m_IsOverlay;
};
inline std::optional<Vec3> ScreenToWorld(const Placement& rect, Vec2 screen, const Camera* camera)
{
    return ScreenPoint(screen, camera).WorldOn(rect);
}
inline std::optional<Vec2> ScreenToLocal(const Placement& rect, Vec2 screen, const Camera* camera)
{
    return ScreenPoint(screen, camera).LocalOn(rect);
}

// A running graphic where it stands.
struct DrawnGraphic {
    Graphic* m_Graphic = nullptr;
    Placement m_Place;
    Canvas* m_Canvas = nullptr;                     // the nearest one
    Camera* m_Camera = nullptr;                     // of its root; none: overlay
    std::tuple<bool, float, int, int> m_Order = {}; // overlay, camera depth, sorting layer, sorting order
};
// All on canvases, back to front: cameras by depth, then overlays; in each by sorting layer, order and place in the
// tree.
std::vector<DrawnGraphic> DrawnGraphics();
void ListDrawnGraphics(std::vector<DrawnGraphic>& to); // the same into a list that keeps its memory

void DescribeCanvas();

} // namespace tessel
