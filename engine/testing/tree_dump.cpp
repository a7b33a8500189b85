/*
 * Writes the scene's canvases and its cameras as lines of text. Canvases walks down from the scene
 * roots with Write, which hands the root canvas's camera and the indent from parent to child, and
 * then appends what the debug GUI drew. Cameras goes through the camera list instead and has
 * LayersOf name the bits of each culling mask.
 */
#include "engine/testing/tree_dump.h"

#include "engine/data/text.h"
#include "engine/device/facts.h"
#include "engine/device/screen.h"
#include "engine/scene/scenes.h"
#include "engine/testing/screen_rect.h"
#include "engine/ui/debug_gui.h"
#include "engine/ui/text.h"

namespace tessel {

namespace {

std::string LayersOf(int mask)
{
    if (mask == -1)
        return " everything";
    std::string names;
    // A mask of 5 gives the names of layers 0 and 2. Bits without a named layer add nothing, so a
    // mask of those alone reads as "nothing".
    for (auto& [name, layer] : Facts::Now().Scene.Layers)
        if (mask >> layer & 1)
            names += " " + name;
    return names.empty() ? " nothing" : names;
}

std::string TextOf(const Rect& rect)
{
    return Format(" ({0:0} {1:0} {2:0} {3:0})", rect.x, rect.y, rect.width, rect.height);
}

void Write(const Transform& at, const Camera* camera, bool onCanvas, int depth, std::string& to)
{
    const SceneObject& object = *at.GetOwner();
    if (!object.GetActive())
        return;
    // A canvas inside another is no root, so the camera of the outermost one stays in force below
    // it.
    if (const Canvas* canvas = Canvas::RootAt(object)) {
        camera = canvas->GetWorldCamera();
        onCanvas = true;
    }
    if (onCanvas) {
        const Rect rect = ScreenRect(at.Place(), camera);
        to += std::string(2 * depth, ' ') + object.GetName() + TextOf(rect);
        if (auto* text = object.Get<Text>())
            to += " \"" + ToUtf8(text->GetShownText()) + "\"";
        if (auto* raycaster = object.Get<Raycaster>(); raycaster && !raycaster->IsRunning())
            to += " takes no hits";
        to += "\n";
    }
    // Objects outside a canvas add no indent, so a root canvas starts at the margin however deep
    // it sits.
    for (int i = 0; i < at.ChildCount(); ++i)
        Write(*at.Child(i), camera, onCanvas, depth + (onCanvas ? 1 : 0), to);
}

} // namespace

std::string TreeDump::Canvases()
{
    std::string text;
    for (SceneObject* root : Scenes::Roots())
        Write(*root->GetTransform(), nullptr, false, 0, text);
    // These rectangles count y from the top: on a screen 1080 high, y 10 and height 20 become 1080
    // - 30 = 1050.
    for (auto& [rect, shown, style] : DebugGui::Drawn())
        text += "Debug" + TextOf({rect.x, float(Screen::GetHeight()) - rect.YMax(), rect.width, rect.height}) + " \"" +
                shown + "\"\n";
    return text;
}

std::string TreeDump::Cameras()
{
    constexpr const char* clears[] = {"?", "all", "all", "depth", "nothing"};
    std::string text;
    for (const Camera* camera : Camera::All()) {
        const Transform* parent = camera->GetTransform()->GetParent();
        text += Format("{0:0} {1}{2}: clears {3}, shows{4}\n", camera->GetDepth(),
                       parent ? parent->GetOwner()->GetName() + "/" : "", camera->GetOwner()->GetName(),
                       clears[int(camera->GetClear())], LayersOf(camera->GetCullingMask()));
    }
    return text;
}

} // namespace tessel
