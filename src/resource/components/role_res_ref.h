// Gives an actor's renderers and animations the meshes, materials and clips that lie in other templates, the holders,
// so that many actors share them.
#pragma once
#include "engine/scene/scene_object.h"

enum class RefCmpResType : int32_t { StaticMesh, SkinnedMesh, StaticMaterial, SkinnedMaterial, Animation };

struct ResRefInfo {
    RefCmpResType refType = RefCmpResType::StaticMesh;
    tessel::Ref<tessel::SceneObject> node; // its component of that kind gets the part; one without it is left out
    std::string resHolderName;
    std::string resName;        // of the part in the holder; without such a part the node gets none
    bool isDefaultAnim = false; // a clip becomes the default one…
    bool isInAnimList = false;  // …and one that can be played by its name
};

class RoleResRef : public tessel::Component {
public:
    std::vector<ResRefInfo> m_ResRefInfoList;

    void OnCreate() override;
    void OnDestroy() override;

private:
    std::vector<std::string> m_Retained; // holders that could be loaded, once for each use
};

void DescribeRoleResRef();
