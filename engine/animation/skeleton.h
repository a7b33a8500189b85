// Skeletal animations on a canvas, as records: which animation runs on each track, for how long, and in which colour
// the skeleton was last drawn.
#pragma once
#include "engine/render/mesh.h"
#include "engine/ui/graphic.h"

#include <map>
#include <memory>

namespace tessel {

// A ".skeleton" file: { "Pieces": [{ "Mesh": { "asset": "hero.mesh" }, "Material": { "asset": "hero.mat" } }] }.
class SkeletonData : public Asset {
public:
    struct Piece {
        Ref<Mesh> m_Mesh;
        Ref<Material> m_Material;
    };
    PROPERTY(std::vector<Piece>, Pieces) // a single graphic draws the first, a multi graphic each with a renderer
};

class SkeletonState {
public:
    struct Track {
        std::string m_Animation;
        bool m_Loop = false;
        float m_Time = 0; // seconds
    };
    void SetAnimation(int track, const std::string& name, bool loop); // from its begin
    void Seek(float seconds);                                         // all tracks
    const Track* Find(int track) const;                               // none: nothing runs there

private:
    friend class ASkeleton;
    std::map<int, Track> m_Tracks;
};

class ASkeleton : public Graphic {
    REFERENCE(SkeletonData, Data)
    PROPERTY(float, TimeScale, 1)

public:
    const std::shared_ptr<SkeletonState>& GetState() const { return m_State; }
    void Step(float seconds);
    void Rebuild(); // its mesh, which otherwise waits for the next motion step
    Color GetDrawnTint() const { return m_DrawnTint; }
    // What it made last: nothing before the first rebuild.
    const std::vector<SkeletonData::Piece>& GetLastPieces() const;
    Mesh* GetLastMesh() const;
    Texture* MainTexture() const override; // that of the first piece

    void OnEnable() override;
    void OnDisable() override;
    static void StepAll(); // for the frame

private:
    std::shared_ptr<SkeletonState> m_State = std::make_shared<SkeletonState>();
    Color m_DrawnTint = Color::White();
    Ref<SkeletonData> m_DrawnData;
};

// Callers tell them apart.
class SkeletonGraphic : public ASkeleton {};
class SkeletonMultiGraphic : public ASkeleton { // drawn through several renderers
    // Each of them has a copy of the material, so that it can be coloured.
    PROPERTY(bool, OwnMaterials, false)
};

void DescribeSkeletons();

} // namespace tessel
