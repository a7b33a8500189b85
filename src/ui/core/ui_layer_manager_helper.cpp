/*
 * Places views in numbered depths, each with its own cameras, black mask and parent, and moves one
 * shared blur between them. The constructor reads the depth records from the loaded root,
 * ChangeUIDepth puts views under them, and UpdateDepthCameras chooses which depths are drawn.
 * Wishes for a blur are remembered by depth in the order they came; UpdateBlur runs before
 * rendering and after changes and shows the blur at the latest wish that still has a reason.
 * Dispose gives back the root and the blur object.
 */
#include "src/ui/core/ui_layer_manager_helper.h"

#include "engine/scene/component_faults.h"
#include "src/base/log/log_wrapper.h"
#include "src/luahost/script_manager.h"
#include "src/ui/core/components/blur.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/core/ui_view.h"

using tessel::Camera;
using tessel::ClearFlags;
using tessel::Transform;

namespace {

constexpr int32_t kWithoutPicture = -1; // the blur was put behind a depth whose camera takes none: once more, later

// The component on a direct child, or none.
template <class T>
T* On(const Transform* parent, const std::string& child)
{
    const Transform* found = parent ? parent->Find(child) : nullptr;
    return found ? found->GetOwner()->Get<T>() : nullptr;
}

// Fills a record outside the numbered list with just a camera and a parent; it gets no background
// camera and no mask. If the root has no such object, the record stays as it was, without an error
// line.
void SetSpecialDepth(UIDepthCamera& depth, const Transform* cameras, const char* name, int32_t index)
{
    const Transform* object = cameras->Find(name);
    if (!object)
        return;
    depth.m_index = index;
    depth.m_ui_camera = On<Camera>(object, "Camera");
    depth.m_ui_parent = object->Find("UI");
}

// Tells whether the canvas exists. A canvas without a layer only earns a warning and still gets
// its camera, while a missing one is an error.
bool SetCanvasCamera(const Transform* view, const std::string& canvasName, const std::string& viewName, Camera* camera)
{
    auto* canvas = On<tessel::Canvas>(view, canvasName);
    if (canvas && canvas->GetOwner()->GetLayer() == 0)
        WarnOfFault(*canvas, "\"" + viewName +
                                 "\" is not seen: the cameras of the UI show no canvas without a layer, " +
                                 "write \"layer\": \"" + (canvasName == "UICanvas" ? "UI" : "UIBackground") + "\"");
    if (canvas)
        canvas->SetWorldCamera(camera);
    else
        LogWrapper::LogError("[UI] UILayerManagerHelper:SetParent, UIController Prefab ", viewName,
                             " Cannot Find " + canvasName + "!");
    return canvas;
}

void SetParent(UIView* view, const std::string& name, Transform* parent, Camera* ui_camera, Camera* bg_camera)
{
    if (!view)
        return;
    Transform* transform = view->GetTransform();
    transform->SetParent(parent, false);
    transform->SetLocalPosition(tessel::Vec3(0));
    transform->SetRotation({1, 0, 0, 0});
    transform->SetLocalScale(tessel::Vec3(1));
    // A missing UICanvas ends the work before the background is touched. A null camera means that
    // its canvas is not looked for at all, which is how the message boxes and the top and high
    // depths do without a BGCanvas.
    if (ui_camera && !SetCanvasCamera(transform, "UICanvas", name, ui_camera))
        return;
    if (bg_camera)
        SetCanvasCamera(transform, "BGCanvas", name, bg_camera);
}

} // namespace

void UIDepthCamera::Enable(bool value)
{
    m_isEnabled = value;
    // SetMaskAlpha only stores m_alpha; the mask takes it on here, so a new mask type becomes
    // visible at the next Enable(true).
    if (m_mask_texture) {
        tessel::Color color = m_mask_texture->GetTint();
        color.a = value ? m_alpha : 0;
        m_mask_texture->SetTint(color);
    }
    if (m_ui_camera)
        m_ui_camera->SetEnabled(value);
    if (m_bg_camera)
        m_bg_camera->SetEnabled(value);
    UpdateHits();
}

void UIDepthCamera::Show(bool value)
{
    m_isShown = value;
    // Hiding empties the culling mask and leaves the camera's enabled state alone, so Show and
    // Enable can be switched independently and neither undoes the other.
    if (m_ui_camera)
        m_ui_camera->SetCullingMask(value ? tessel::LayerMask("UI") : 0);
    if (m_bg_camera)
        m_bg_camera->SetCullingMask(value ? tessel::LayerMask("UIBackground") : 0);
    UpdateHits();
}

// Gives the views and the mask of this depth the same answer about hits. m_isEnabled has no value
// before the first Enable, which counts as off.
void UIDepthCamera::UpdateHits()
{
    // A script may have switched the camera off for a while; nobody is told when it is on again.
    const bool takesHits = IsSeen() || (m_isShown && m_isEnabled.value_or(false));
    if (m_ui_focus)
        m_ui_focus->IsFocus = takesHits;
    if (m_mask_texture && m_mask_root_focus)
        m_mask_root_focus->SetEnabled(takesHits);
}

// Being open is asked of the scene each time: a view that was moved to another depth or switched
// off no longer counts, and neither does a null one.
bool UIDepthCamera::HasOpen(const Transform* view) const
{
    return view && m_ui_parent && view->GetParent() == m_ui_parent.Get() && view->GetOwner()->GetActive();
}

void UIDepthCamera::SetRaycastTarget(bool active)
{
    if (m_mask_texture)
        m_mask_texture->SetTakesHits(active);
}

UILayerManagerHelper::UILayerManagerHelper(int32_t max_depth, ResRequestPtr request)
    : m_ui_root_res_request(std::move(request))
{
    auto* root = m_ui_root_res_request ? m_ui_root_res_request->ObjAs<tessel::SceneObject>() : nullptr;
    LogWrapper::LogAssert(root, "UILayerManager ResRequest Expected But Got null");
    if (!root)
        return;
    // The blur is checked before each rendering because views open and close without telling this
    // class. The subscription holds a bare pointer to this object, which is why the destructor
    // takes it out.
    tessel::Canvas::s_BeforeRender.Add({this, &UILayerManagerHelper::UpdateBlur});
    UIRoot = root->GetTransform();
    root->SetActive(true);
    root->SetName("UIRoot");
    if (ScriptManager* scripts = ScriptManager::Instance())
        UIRoot->SetParent(scripts->Root());

    const Transform* cameras = UIRoot->Find("UICameras");
    if (!cameras) {
        LogWrapper::LogError("[UI] UILayerManagerHelper, Cannot Find UICameras in GlobalUIRoot");
        return;
    }
    // Depths are later looked up by their place in this list, so the root has to offer depth_0 up
    // to depth_(max_depth - 1) without a gap for place and number to agree.
    for (int32_t a = 0; a < max_depth; ++a) {
        const std::string name = "depth_" + std::to_string(a);
        const Transform* object = cameras->Find(name);
        if (!object) {
            LogWrapper::LogError("[UI] UILayerManagerHelper, Cannot Find", name, " in GlobalUIRoot");
            continue;
        }
        UIDepthCamera& depth = m_ui_camera_list.emplace_back();
        depth.m_index = a;
        depth.m_ui_camera = On<Camera>(object, "Camera");
        depth.m_bg_camera = On<Camera>(object, "BG_Camera");
        depth.m_ui_parent = object->Find("UI");
        depth.m_ui_focus = On<UIFocus>(object, "UI");
        depth.m_mask_root_focus = On<tessel::Raycaster>(object, "BGMaskCanvas");
        if (const Transform* mask = object->Find("BGMaskCanvas")) {
            depth.m_mask_root = mask->GetOwner();
            depth.m_mask_texture = On<tessel::Image>(mask, "black_mask");
        }
    }
    // These four stay out of the list, so DrawDepths neither enables nor disables their cameras.
    SetSpecialDepth(HighDepthUICamera, cameras, "depth_high", max_depth);
    SetSpecialDepth(TopDepthUICamera, cameras, "depth_top", 0);
    SetSpecialDepth(InvisibleUICamera, cameras, "depth_notsee", -1);
    SetSpecialDepth(MsgBoxUICamera, cameras, "depth_message_box", -1);
}

UILayerManagerHelper::~UILayerManagerHelper()
{
    tessel::Canvas::s_BeforeRender.Remove({this, &UILayerManagerHelper::UpdateBlur});
}

void UILayerManagerHelper::Dispose()
{
    // The subscription lasts until the destructor, so UpdateBlur may still run after this; with no
    // wishes left it can only hide the blur.
    m_blur_wishes.clear();
    UIHelper::DestroyGameObject(m_blur_helper.Get());
    // The exchange leaves null behind, so a second Dispose does not dispose the request again.
    if (auto request = std::exchange(m_ui_root_res_request, nullptr))
        request->Dispose();
}

UIDepthCamera* UILayerManagerHelper::GetUICameraByDepth(int32_t depth)
{
    // A negative depth is taken as 0, while one past the end gives null: with five records, -3
    // finds the first and 5 finds none.
    const size_t place = static_cast<size_t>(std::max(0, depth));
    return place < m_ui_camera_list.size() ? &m_ui_camera_list[place] : nullptr;
}

Camera* UILayerManagerHelper::GetCameraByDepth(int32_t depth)
{
    UIDepthCamera* record = GetUICameraByDepth(depth);
    return record ? record->m_ui_camera.Get() : nullptr;
}

void UILayerManagerHelper::UpdateDepthCameras(int32_t depth, int32_t n)
{
    if (!DrawDepths(depth, n))
        return;
    // Runs before the loop below so that wishes can first take in the views that have just opened.
    // A wish above the drawn depth then stops waiting: with depth 2 drawn, a wish at 3 keeps the
    // views it knows but no longer accepts the next one.
    UpdateBlur();
    for (BlurWish& wish : m_blur_wishes)
        wish.m_IsForNext &= wish.m_Depth <= depth; // nothing has opened there
}

bool UILayerManagerHelper::DrawDepths(int32_t depth, int32_t n)
{
    // Remembered so that ShowBlur can draw the same top depth again with more depths below it.
    m_depth = depth;
    if (depth < 0 || depth >= static_cast<int32_t>(m_ui_camera_list.size())) {
        LogWrapper::LogError("[UI] UILayerManager:UpdateDepthCameras, depth is valid, ", depth);
        return false;
    }
    // With depth 4 and n = 2 the depths 3 and 4 are drawn; an n larger than the depth reaches down
    // to 0, and an n of 0 draws none. The wider type keeps extreme values from overflowing.
    const int64_t lowest = std::max<int64_t>(0, int64_t(depth) - n + 1);
    for (int64_t i = 0; i < static_cast<int64_t>(m_ui_camera_list.size()); ++i) {
        UIDepthCamera& record = m_ui_camera_list[i];
        const bool isDrawn = i >= lowest && i <= depth;
        if (isDrawn) {
            // Only the background camera of the lowest drawn depth clears, and it clears nothing
            // but the depth buffer; the cameras above it clear nothing, so their pictures add up.
            SetClearDepth(record.m_bg_camera.Get(), i == lowest);
            SetClearDepth(record.m_ui_camera.Get(), false);
        }
        record.Enable(isDrawn);
    }
    return true;
}

void UILayerManagerHelper::ShowLayer(int32_t depth, bool flag)
{
    UIDepthCamera* record = GetUICameraByDepth(depth);
    if (!record) {
        LogWrapper::LogError("[UI] UILayerManagerHelper:ShowLayer Error, depth=" + std::to_string(depth));
        return;
    }
    record->Show(flag);
    // A depth that was hidden or shown may have lost or regained its claim to the blur.
    UpdateBlur();
}

bool UILayerManagerHelper::IsLayerShow(int32_t depth)
{
    const UIDepthCamera* record = GetUICameraByDepth(depth);
    if (!record) {
        LogWrapper::LogError("[UI] UILayerManager:IsLayerShow Error, depth=" + std::to_string(depth));
        return false;
    }
    // Asks the cameras and not m_isShown, so a culling mask that was changed elsewhere counts.
    // Both cameras must exist and show their layer; & binds tighter than && here.
    return record->m_ui_camera && record->m_ui_camera->GetCullingMask() & tessel::LayerMask("UI") &&
           record->m_bg_camera && record->m_bg_camera->GetCullingMask() & tessel::LayerMask("UIBackground");
}

void UILayerManagerHelper::SetDepthRaycast(int32_t depth, bool value)
{
    if (UIDepthCamera* record = GetUICameraByDepth(depth))
        record->SetRaycastTarget(value);
}

void UILayerManagerHelper::RefreshBlurMask(int32_t depth)
{
    // Zero or less takes the blur away. If it stands at a known depth, only that wish is dropped,
    // and UpdateBlur may fall back to an older one: with wishes at 1 and then 3, the blur moves
    // from 3 to 1 if a view of that wish is still open. If no blur stands, all the wishes go.
    if (depth <= 0) {
        if (m_blur_depth > 0)
            ForgetBlur(m_blur_depth);
        else
            m_blur_wishes.clear();
        HideBlur();
        UpdateBlur();
        return;
    }
    const UIDepthCamera* record = GetUICameraByDepth(depth);
    if (!record || !record->m_mask_root)
        return;
    if (!m_blur_helper) {
        tessel::SceneObject* mask = UIHelper::GetGameObject("BlurMask.prefab");
        m_blur_helper = mask ? mask->Get<AUIBlurHelper>() : nullptr;
        // A template without the blur component is of no use and is released at once; no wish is
        // recorded then.
        if (!m_blur_helper)
            return UIHelper::DestroyGameObject(mask);
    }
    BlurWish wish{.m_Depth = depth};
    for (BlurWish& earlier : m_blur_wishes)
        if (earlier.m_Depth == depth)
            wish.m_Views = std::move(earlier.m_Views); // they may come back
    // The old wish for this depth is dropped and the new one goes to the end of the list, because
    // UpdateBlur prefers the last. Its views were moved over above, before this erases them.
    ForgetBlur(depth);
    wish.AddOpenOnes(*record);
    if (!wish.m_IsForNext)
        wish.Add(record->m_newest); // it may be about to open beside them
    m_blur_wishes.push_back(std::move(wish));
    ShowBlur(depth);
}

void UILayerManagerHelper::BlurWish::Add(const tessel::Ref<Transform>& view)
{
    // Removing first keeps a view from being listed twice and clears out those that have ended in
    // the meantime.
    Remove(view);
    m_Views.push_back(view);
}

void UILayerManagerHelper::BlurWish::Remove(const tessel::Ref<Transform>& view)
{
    std::erase_if(m_Views, [&](const auto& known) { return !known || known == view; });
}

// Takes in the views that are open under this depth now. Once one is found, the wish has its
// reason and stops waiting for the next view.
void UILayerManagerHelper::BlurWish::AddOpenOnes(const UIDepthCamera& record)
{
    for (int i = 0; record.m_ui_parent && i < record.m_ui_parent->ChildCount(); ++i)
        if (Transform* view = record.m_ui_parent->Child(i); record.HasOpen(view)) {
            Add(view);
            m_IsForNext = false;
        }
}

void UILayerManagerHelper::ForgetBlur(int32_t depth)
{
    std::erase_if(m_blur_wishes, [=](const BlurWish& wish) { return wish.m_Depth == depth; });
}

void UILayerManagerHelper::UpdateBlur()
{
    // A view that has opened is no longer about to open, so it must not be added to a later wish
    // on that ground.
    for (UIDepthCamera& record : m_ui_camera_list)
        if (record.HasOpen(record.m_newest.Get()))
            record.m_newest = nullptr;
    int32_t latest = 0;
    for (BlurWish& wish : m_blur_wishes) {
        // The index is valid because RefreshBlurMask stores a wish only for a depth that has a
        // record.
        const UIDepthCamera& record = m_ui_camera_list[wish.m_Depth];
        if (wish.m_IsForNext)
            wish.AddOpenOnes(record);
        const bool isOpen = std::ranges::any_of(wish.m_Views, [&](auto& view) { return record.HasOpen(view.Get()); });
        // Later wishes overwrite earlier ones, so the order of asking decides and not the depth:
        // with wishes at 3 and then 1, both open and seen, the blur goes to 1.
        if (record.IsSeen() && (isOpen || wish.m_IsForNext))
            latest = wish.m_Depth;
    }
    // Acting only on a change keeps the blur texture from being made anew at each rendering.
    if (latest != m_blur_depth)
        latest > 0 ? ShowBlur(latest) : HideBlur();
}

void UILayerManagerHelper::ShowBlur(int32_t depth)
{
    const UIDepthCamera& record = m_ui_camera_list[depth];
    if (!m_blur_helper || !record.m_mask_root)
        return;
    Transform* mask = m_blur_helper->GetTransform();
    mask->SetParent(record.m_mask_root->GetTransform(), false);
    UIHelper::SetRectTransformToFillFullScreen(dynamic_cast<tessel::UiTransform*>(mask));
    // One disabled camera is enough to draw the lower depths again: from m_depth 4 a count of 8
    // covers 0 to 4. DrawDepths is called and not UpdateDepthCameras, because that one runs
    // UpdateBlur and would lead back here.
    for (int32_t i = 0; i < depth; ++i)
        if (m_ui_camera_list[i].m_ui_camera && !m_ui_camera_list[i].m_ui_camera->GetEnabled()) {
            DrawDepths(m_depth, 8); // what lies below the blur must be drawn to show through
            break;
        }
    // The texture is refreshed last, when the lower cameras are on and the owner camera is known.
    m_blur_helper->SetOwnerCamera(record.m_bg_camera.Get());
    m_blur_helper->RefreshBlurTexture();
    // UpdateBlur compares this with 0 or a depth from 1 on, so the value -1 matches neither and
    // makes the next call act.
    m_blur_depth = record.IsSeen() ? depth : kWithoutPicture;
}

void UILayerManagerHelper::HideBlur()
{
    // Set even when there is no helper, so that UpdateBlur sees the hiding as done and does not
    // ask again.
    m_blur_depth = 0;
    if (!m_blur_helper)
        return;
    m_blur_helper->CleanRenderTexture();
    if (auto* image = m_blur_helper->GetOwner()->Get<tessel::RawImage>()) {
        // The image has to let go of the texture that was just cleaned up.
        image->SetTexture(nullptr);
        image->SetEnabled(false);
    }
}

void UILayerManagerHelper::ChangeUIDepth(UIView* view, const std::string& ui_name, MaskType ui_mask_type, int32_t depth)
{
    UIDepthCamera* record = GetUICameraByDepth(depth);
    if (!view) {
        LogWrapper::LogError("[UI] UILayerManagerHelper:ChangeUIDepth, view is null");
    } else if (!record) {
        LogWrapper::LogError("[UI] UILayerManagerHelper:ChangeUIDepth, cant find depth camera " +
                             std::to_string(depth));
    } else {
        SetParent(view, ui_name, record->m_ui_parent.Get(), record->m_ui_camera.Get(), record->m_bg_camera.Get());
        // Depth 0 gets no black mask, whatever type is asked for.
        SetMaskAlpha(*record, depth == 0 ? MaskType::MT_None : ui_mask_type);
        const tessel::Ref<Transform> placed = view->GetTransform();
        // The view may not be active yet, so a blur that is asked for next could miss it;
        // RefreshBlurMask finds it through this field.
        record->m_newest = ui_mask_type == MaskType::MT_None ? nullptr : placed;
        // Keeps an existing wish in step with the view: it joins with a blur mask and leaves with
        // another type, so that it no longer keeps the blur up.
        for (BlurWish& wish : m_blur_wishes)
            if (wish.m_Depth == depth)
                ui_mask_type == MaskType::MT_BlurMask ? wish.Add(placed) : wish.Remove(placed);
    }
}

void UILayerManagerHelper::SetMaskAlpha(UIDepthCamera& depth_camera, MaskType mask_type)
{
    constexpr float alphas[] = {0, 0.75f, 0.85f, 0.35f, 0};
    // The type is an index into the table. A number outside it, such as a negative one, which
    // becomes huge as size_t, leaves the old alpha in place.
    const size_t type = static_cast<size_t>(mask_type);
    if (type < std::size(alphas))
        depth_camera.m_alpha = alphas[type];
}

void UILayerManagerHelper::SetInVisibleParent(UIView* view, const std::string& uiName)
{
    Camera* camera = InvisibleUICamera.m_ui_camera.Get();
    // One camera serves both canvases here, so the view is expected to have a BGCanvas, too.
    SetParent(view, uiName, InvisibleUICamera.m_ui_parent.Get(), camera, camera);
}

void UILayerManagerHelper::SetMessageBoxParent(UIView* view, const std::string& uiName)
{
    const Transform* boxes = MsgBoxUICamera.m_ui_parent.Get();
    SetParent(view, uiName, boxes ? boxes->Find("CommonMessageBox") : nullptr, GetMessageBoxCamera(), nullptr);
}

void UILayerManagerHelper::SetGuideMessageBoxParent(UIView* view, const std::string& uiName)
{
    const Transform* boxes = MsgBoxUICamera.m_ui_parent.Get();
    SetParent(view, uiName, boxes ? boxes->Find("GuideMessageBox") : nullptr, GetMessageBoxCamera(), nullptr);
}

void UILayerManagerHelper::SetTopParent(UIView* view, const std::string& uiName)
{
    SetParent(view, uiName, TopDepthUICamera.m_ui_parent.Get(), TopDepthUICamera.m_ui_camera.Get(), nullptr);
}

void UILayerManagerHelper::SetHighParent(UIView* view, const std::string& uiName)
{
    SetParent(view, uiName, HighDepthUICamera.m_ui_parent.Get(), HighDepthUICamera.m_ui_camera.Get(), nullptr);
}

void UILayerManagerHelper::SetClearDepth(Camera* camera, bool flag)
{
    if (camera)
        camera->SetClear(flag ? ClearFlags::DepthOnly : ClearFlags::Nothing);
    else
        LogWrapper::LogError("UILayerManagerHelper.SetClearDepth error, camera is null");
}

bool UILayerManagerHelper::GetClearDepth(const Camera* camera)
{
    if (!camera)
        LogWrapper::LogError("UILayerManagerHelper.GetClearDepth error, camera is null");
    // A missing camera counts as one that does not clear, after the error line.
    return camera && camera->GetClear() == ClearFlags::DepthOnly;
}

void UILayerManagerHelper::ShowUIBackgroundCanvas(tessel::Canvas* canvas, tessel::Raycaster* canvas_focus, bool flag)
{
    if (!canvas)
        return;
    // The background cameras draw the layer UIBackground, so moving the canvas to another layer
    // hides it while its object stays active. The raycaster is switched along with it, so that a
    // hidden background takes no hits.
    canvas->GetOwner()->SetLayer(tessel::LayerByName(flag ? "UIBackground" : "UIInvisible"));
    if (canvas_focus)
        canvas_focus->SetEnabled(flag);
}

void DescribeUILayerManagerHelper()
{
    using M = UILayerManagerHelper;
    tessel::Describe<MaskType>("MaskType")
        .Constant("MT_None", MaskType::MT_None)
        .Constant("MT_Default", MaskType::MT_Default)
        .Constant("MT_MoreBlackMask", MaskType::MT_MoreBlackMask)
        .Constant("MT_LessBlackMask", MaskType::MT_LessBlackMask)
        .Constant("MT_BlurMask", MaskType::MT_BlurMask);
    // Described without data, so that the root's template can name the component; UpdateHits sets
    // its IsFocus from native code.
    tessel::Describe<UIFocus, tessel::Component>("UIFocus");
    tessel::Describe<UILayerManagerHelper>("UILayerManagerHelper")
        .New<int32_t, ResRequestPtr>()
        .Method("Dispose", &M::Dispose)
        .Method("ShowLayer", &M::ShowLayer)
        .Method("IsLayerShow", &M::IsLayerShow)
        .Method("SetInVisibleParent", &M::SetInVisibleParent)
        .Data("MsgBoxParent", &M::MsgBoxParent)
        .Method("SetMessageBoxParent", &M::SetMessageBoxParent)
        .Method("SetGuideMessageBoxParent", &M::SetGuideMessageBoxParent)
        .Method("SetTopParent", &M::SetTopParent)
        .Method("SetHighParent", &M::SetHighParent)
        // The view's template has the children "UICanvas" and "BGCanvas", each with a Canvas.
        .Method("ChangeUIDepth", &M::ChangeUIDepth)
        .Method("SetTopDepth", &M::SetTopDepth)
        .Method("GetCameraByDepth", &M::GetCameraByDepth)
        .Method("GetMessageBoxCamera", &M::GetMessageBoxCamera)
        .Method("RefreshBlurMask", &M::RefreshBlurMask)
        .Method("SetDepthRaycast", &M::SetDepthRaycast);
}
