// The root of all game UI: a fixed stack of numbered depths, each with its cameras, a mask behind its views and a gate
// for hits, and four special depths beside it. Scripts make one from the root template and place their views through
// it.
#pragma once
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "src/resource/res_request.h"

class AUIBlurHelper;
class UIView;

enum class MaskType { MT_None, MT_Default, MT_MoreBlackMask, MT_LessBlackMask, MT_BlurMask };

// Lets hits through to everything below its object, or nothing.
class UIFocus : public tessel::Component, public tessel::IHitFilter {
public:
    bool IsHitValid(tessel::Vec2, tessel::Camera*) override { return IsFocus; }
    bool IsFocus = false;
};

// What one depth consists of. Special depths have a UI camera and a parent only; what the template lacks is none.
struct UIDepthCamera {
    void Enable(bool value); // draws it or not: its cameras, and the mask at its stored alpha
    void Show(bool value);   // whether its cameras see anything
    bool IsSeen() const      // else no blur shows behind it
    {
        return m_isShown && (m_ui_camera ? m_ui_camera->GetEnabled() : m_isEnabled.value_or(true));
    }
    bool HasOpen(const tessel::Transform* view) const;
    void SetRaycastTarget(bool active);

    int32_t m_index = 0; // the depth's number
    tessel::Ref<tessel::Camera> m_ui_camera, m_bg_camera;
    tessel::Ref<UIFocus> m_ui_focus;
    tessel::Ref<tessel::Transform> m_ui_parent;
    tessel::Ref<tessel::Transform> m_newest; // of the views that were placed here with a mask; none once it has opened
    tessel::Ref<tessel::SceneObject> m_mask_root;
    tessel::Ref<tessel::Raycaster> m_mask_root_focus;
    tessel::Ref<tessel::Image> m_mask_texture;
    float m_alpha = 0; // of the mask while the depth is drawn

private:
    void UpdateHits();

    bool m_isShown = true;
    std::optional<bool> m_isEnabled; // none until somebody has said which depths are drawn
};

class UILayerManagerHelper {
public:
    // The request holds an instance of the root template and is disposed with this object.
    UILayerManagerHelper(int32_t max_depth, ResRequestPtr request);
    ~UILayerManagerHelper();
    UILayerManagerHelper(const UILayerManagerHelper&) = delete;
    void Dispose();

    inline static tessel::Ref<tessel::Transform> UIRoot;
    UIDepthCamera HighDepthUICamera, TopDepthUICamera, MsgBoxUICamera, InvisibleUICamera;

    // A depth argument is a place in the list of the depths that the template has; below 0 it is the first one.
    UIDepthCamera* GetUICameraByDepth(int32_t depth); // none past the end
    tessel::Camera* GetCameraByDepth(int32_t depth);
    tessel::Camera* GetMessageBoxCamera() const { return MsgBoxUICamera.m_ui_camera.Get(); }

    // Draws the five depths up to this one; the lowest of them clears the depth buffer.
    void SetTopDepth(int32_t depth) { UpdateDepthCameras(depth, 5); }
    void UpdateDepthCameras(int32_t depth, int32_t n);
    void ShowLayer(int32_t depth, bool flag); // hides it, or shows it while it is among the drawn ones
    bool IsLayerShow(int32_t depth);
    void SetDepthRaycast(int32_t depth, bool value); // off: clicks go through the mask
    // Blurs what lies behind this depth, for as long as the view is open that is open there now, or else opens next; 0
    // takes away the blur that shows. There is one: of the depths that asked for it and can be seen, the latest has it.
    void RefreshBlurMask(int32_t depth);

    void ChangeUIDepth(UIView* view, const std::string& ui_name, MaskType ui_mask_type, int32_t depth);
    void SetInVisibleParent(UIView* view, const std::string& uiName);
    tessel::Ref<tessel::Transform> MsgBoxParent; // for scripts to keep theirs; nothing here reads it
    void SetMessageBoxParent(UIView* view, const std::string& uiName);
    void SetGuideMessageBoxParent(UIView* view, const std::string& uiName);
    void SetTopParent(UIView* view, const std::string& uiName);
    void SetHighParent(UIView* view, const std::string& uiName);

    static void SetClearDepth(tessel::Camera* camera, bool flag);
    static bool GetClearDepth(const tessel::Camera* camera);
    static void ShowUIBackgroundCanvas(tessel::Canvas* canvas, tessel::Raycaster* canvas_focus, bool flag);

private:
    struct BlurWish {
        void Add(const tessel::Ref<tessel::Transform>& view);
        void Remove(const tessel::Ref<tessel::Transform>& view);
        void AddOpenOnes(const UIDepthCamera& record);

        int32_t m_Depth;
        std::vector<tessel::Ref<tessel::Transform>> m_Views; // whose blur it is
        bool m_IsForNext = true;                             // it may be asked for before the view opens
    };
    bool DrawDepths(int32_t depth, int32_t n); // false: there is no such depth
    void SetMaskAlpha(UIDepthCamera& depth_camera, MaskType mask_type);
    void ForgetBlur(int32_t depth);
    void UpdateBlur(); // in every frame, too: views open and close on their own
    void ShowBlur(int32_t depth);
    void HideBlur();

    std::vector<UIDepthCamera> m_ui_camera_list;
    ResRequestPtr m_ui_root_res_request;
    tessel::Ref<AUIBlurHelper> m_blur_helper; // on the blur mask, made at its first use
    std::vector<BlurWish> m_blur_wishes;      // the latest last
    int32_t m_blur_depth = 0;                 // which shows the blur; 0: none
    int32_t m_depth = 0;                      // the last one asked to be on top, valid or not
};

void DescribeUILayerManagerHelper();
