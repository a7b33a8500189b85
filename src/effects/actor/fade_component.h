// How an actor looks for the moment: as a ghost, selected, faded, flashing, faster or slower. It sits on the actor's
// root and works on the renderers' own materials, which are as they were when it ends.
#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/particles.h"
#include "engine/animation/tween.h"
#include "src/effects/actor/render_fader.h"
#include "src/resource/res_request.h"

enum class ActorViewType { Normal, Ghost, DotSelected };

class FadeComponent : public tessel::Component {
public:
    ActorViewType viewType() const { return m_ViewType; }
    void SetViewType(ActorViewType type); // sets the switches and the alpha below; the same type again does nothing

    float Alpha() const { return m_Alpha; }
    void SetAlpha(float alpha); // 0…1
    float Speed() const { return m_Speed; }
    void SetSpeed(float speed); // of animators and particles, 0…100

    // IsGhost and isDotSelected swap the shaders of skinned materials; each switches the other off.
    bool IsGhost() const { return m_IsGhost; }
    void SetIsGhost(bool on);
    bool isDotSelected() const { return m_IsDotSelected; }
    void SetIsDotSelected(bool on);
    bool isEnableOutLine() const { return m_IsEnableOutLine; }
    void SetIsEnableOutLine(bool on); // moves what is shown of the actor to the outline's layer, but not in a 3D view

    void RimFlash(float duration);                              // seconds
    void ChangeColor(tessel::PropertyName id, tessel::Color c); // for good
    // Each goes with its look when that is on, and else stays.
    void UpdatGhostColor();
    void UpdateOutlineColor();
    void UpdateSelectedParams();

    void RefreshData(); // after parts of the actor have come or gone: new ones get the look, too
    void CollectMaterials();
    void CollectAnimators();
    void CollectPSs();

    void OnEnable() override { RefreshData(); }
    void OnDisable() override { SetViewType(ActorViewType::Normal); }
    void OnDestroy() override;
    void OnCloned(tessel::Component& copy, tessel::CopyMap& copies) const override; // it starts normal

    ActorViewType m_ViewType = ActorViewType::Normal; // written here, it changes no look
    tessel::Color m_OutLineColor = tessel::Color::White();
    tessel::Color m_GhostColor{192 / 255.0f, 1, 0, 1};
    // The names of the shaders that a look replaces.
    std::vector<std::string> actorShaderFilters{"K4V/Actor/Main", "K4V/Actor/Matcap-Standard"};
    std::vector<std::string> actorFaceShaderFilters{"K4V/Actor/Face"};

private:
    friend void DescribeFadeComponent();
    struct MaterialInfo {
        tessel::Ref<tessel::Material> mat;
        bool isSkin = false;
        std::shared_ptr<RenderFader::FaderBase> fader;
    };
    void Collect(tessel::Renderer& renderer);
    void ShowOtherRenders(bool shown);
    // As the switches say, on all that was collected.
    void ShowLook();
    void ShowOutLine();
    void WearShaders(tessel::Shader* body, tessel::Shader* face);

    float m_Alpha = 1, m_Speed = 1;
    bool m_IsGhost = false, m_IsDotSelected = false, m_IsEnableOutLine = false, m_ShowsOthers = true;
    // What ChangeColor has given the looks in place of their colours.
    std::optional<tessel::Color> m_GhostTint, m_OutLineTint;
    std::vector<tessel::Wish> m_Look, m_OutLine, m_Hidden; // the last: of the other renderers
    tessel::Ref<tessel::Shader> ghostShader, ghostFaceShader, selectedDotShader, selectedFaceShader;
    tessel::Ref<tessel::Texture> m_DetailTex;
    ResRequestPtr m_DetailTexRequest;
    std::vector<MaterialInfo> m_Materials;
    std::vector<tessel::Ref<tessel::Renderer>> m_OtherRenders; // neither skinned nor on the root
    std::vector<tessel::Ref<tessel::Animator>> m_Animators;
    std::vector<tessel::Ref<tessel::Particles>> m_PSs;
    std::map<int32_t, std::shared_ptr<tessel::Tween>> rimFlashTweenerDic; // by the id of the material
};

// Counts the actors whose outline is on.
class RenderStateManger : public tessel::Asset {
public:
    RenderStateManger() { s_Instance = this; }
    static RenderStateManger* instance() { return s_Instance ? s_Instance.Get() : new RenderStateManger; }

    void IncreaseScreenOutlineObject() { ++m_ScreenOutlineObjectCount; }
    void DecreaseScreenOutlineObject() { --m_ScreenOutlineObjectCount; }
    int32_t screenOutlineObjectCount() const { return m_ScreenOutlineObjectCount; }

private:
    static tessel::Ref<RenderStateManger> s_Instance;
    int32_t m_ScreenOutlineObjectCount = 0;
};

void DescribeFadeComponent();
