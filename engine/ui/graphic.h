// What is drawn on a canvas: a rectangle with a colour, and more in derived classes. Its vertices are built again at
// the end of the frame's canvas step when they were marked or the rectangle has changed.
#pragma once
#include "engine/core/delegate.h"
#include "engine/core/property.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/vertex_list.h"

namespace tessel {

class Mesh;

class Graphic : public Component {
    REFERENCE(Material, Material)   // none: the one for all graphics
    PROPERTY(bool, TakesHits, true) // the whole rectangle counts, whatever is drawn

public:
    Color GetTint() const { return m_Tint; }
    void SetTint(Color tint) { ChangeLook(m_Tint, tint); }
    UiTransform* GetRect() const { return dynamic_cast<UiTransform*>(GetTransform()); }
    Rect GetLocalRect() const;                                               // empty without a rectangle
    Canvas* GetCanvas() const { return GetOwner()->GetInParents<Canvas>(); } // the nearest one

    virtual Material* GetMaterialForRendering() const { return GetMaterial(); }
    virtual Texture* MainTexture() const { return Texture::White(); }

    virtual void SetVerticesDirty();
    virtual void SetLayoutDirty(); // its preferred size has changed
    Event<> m_OnVerticesDirty;

    void RebuildNow();
    const VertexList& GetVertices() const { return m_Vertices; } // as the modifiers left them at the last rebuild

    // What is drawn in place of the graphic's own, until the next rebuild. Without a mesh the vertices stay.
    struct Shown {
        Ref<Material> m_Material;
        Ref<Texture> m_Texture;
        Ref<Mesh> m_Mesh;
    };
    void Show(Material* material, Texture* texture, Mesh* mesh = nullptr);
    const Shown& GetShown() const { return m_Shown; }

    // Classes that override them call these too.
    void OnEnable() override;
    void OnDisable() override;

    static void RebuildDirty();       // for the frame
    static int64_t GetRebuildCount(); // of all graphics, ever

protected:
    virtual void OnPopulate(VertexList& vertices); // gets an empty list; one quad over the rectangle
    void RebuildIfDirty();

    template <class T>
    bool ChangeLook(T& field, const T& value) // the same value again marks nothing
    {
        if (field == value)
            return false;
        field = value;
        SetVerticesDirty();
        return true;
    }

private:
    Color m_Tint = Color::White();
    VertexList m_Vertices;
    Shown m_Shown;
    Rect m_BuiltFor;
    bool m_Dirty = true, m_Listed = false, m_Rebuilding = false;
};

void DescribeGraphic();

} // namespace tessel
