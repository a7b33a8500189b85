// Builds a flat ground of square tiles for a script: New, any number of Push, Create once, Destroy. A second Create
// throws, and so do both after Destroy.
#pragma once
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/scene/scene_object.h"

class SurfaceCreater {
public:
    SurfaceCreater(tessel::Transform* parent, float tileSize, tessel::Material* mat); // parent none: the scene's root
    SurfaceCreater(tessel::SceneObject* parent, float tileSize, tessel::Material* mat);

    void Push(float x, float z); // the tile from (x - 1, z - 1) to (x, z), in tiles
    void Create();
    void Destroy(); // may be called again

private:
    void CheckUsable(const char* operation) const;
    void DropLists();

    float size;
    tessel::Ref<tessel::Material> material;
    tessel::Ref<tessel::Mesh> mesh; // from Create on
    std::vector<tessel::Vec3> vertices;
    std::vector<int> triangles;
    std::vector<tessel::Vec2> uvs;
    int32_t count = 0;
    tessel::Ref<tessel::SceneObject> gameObject;
};

void DescribeSurfaceCreater();
