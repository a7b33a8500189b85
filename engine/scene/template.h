// Scenes and object templates as JSON text. One form for both; a scene is a list of roots.
//
//   { "name": "Box", "active": true, "layer": "UI", "tag": "", "rect": { "AnchorMax": [1, 1] },
//     "components": [
//       { "type": "UIView", "m_objectList": [ { "m_name": "ok", "m_gameobject": { "ref": "Buttons/Ok" } } ] },
//       { "type": "Image", "Sprite": { "asset": "icons.spriteatlas", "part": "coin" } } ],
//     "children": [ { "name": "Buttons", "template": "buttons.prefab" } ] }
//
// "ref" is a path from the root ("" is the root itself; "/Other/Part" begins at another root of a scene), with "type"
// the component on it; "asset" a name in an open bundle or the built-in store; "template" includes another one; "rect"
// makes a UI transform, "transform" a plain one. Fields are the described ones. An unknown type, field or reference is
// an error entry, and the rest still loads.
#pragma once
#include "engine/core/asset.h"
#include "engine/scene/scene_object.h"

#include <functional>
#include <string_view>

namespace tessel {

class Template : public Asset {
public:
    // None with an error entry when the text is no JSON or no scene.
    static Template* FromText(const std::string& name, std::string_view json);

    // The root lives outside every scene, where no callback runs, and keeps its own Active, so that clones get it.
    SceneObject* Root() const { return m_Roots.empty() ? nullptr : m_Roots[0].Get(); }
    const std::vector<Ref<SceneObject>>& Roots() const { return m_Roots; }

    // Assets by name (and part, for a sprite of an atlas). Filled by the asset folder.
    inline static std::function<Object*(const std::string& name, const std::string& part)> s_FindAsset;
    // What may be meant by one that is not there: see core/name_hints.h.
    inline static std::function<std::string(const std::string& name, const std::string& part)> s_HintAtAsset;

protected:
    void OnDying() override;

private:
    explicit Template(std::string name) : Asset(std::move(name)) {}
    std::vector<Ref<SceneObject>> m_Roots;
};

// The same for other described objects: { "Length": 2, "Icon": { "asset": "icons.spriteatlas", "part": "coin" } },
// without "type".
void FillFields(Object& object, const Map& fields);

} // namespace tessel
