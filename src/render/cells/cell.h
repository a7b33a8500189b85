// An object of the board that has up to seven looks. Each list below has one entry a state, and may be shorter.
#pragma once
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

class Cell : public tessel::Component {
public:
    static constexpr int kStates = 7;

    struct MeshReplace {
        tessel::Ref<tessel::MeshFilter> m_Filter;
        std::vector<tessel::Ref<tessel::Mesh>> m_Mesh;
    };
    struct MaterialReplace {
        tessel::Ref<tessel::Renderer> m_Render;
        std::vector<tessel::Ref<tessel::Material>> m_Materials;
    };
    struct SceneObjectReplace {
        std::vector<tessel::Ref<tessel::SceneObject>> m_SceneObjects;
    };

    void SetState(int index); // nothing happens for the present one, or one that there is not

    std::vector<MeshReplace> m_MeshReplace;
    std::vector<MaterialReplace> m_MaterialReplace;
    std::vector<SceneObjectReplace> m_SceneObjectReplace;
    tessel::Ref<tessel::Renderer> m_Root; // its sorting order is the state
    int32_t m_CurentIndex = 0;
};

void DescribeCell();
