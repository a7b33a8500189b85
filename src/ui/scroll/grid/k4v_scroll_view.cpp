/*
 * Shows a long list with a small pool of clones: Init reads the ScrollRect and its grid, sizes the
 * content, clones the pool and opens the view at an item. From then on scroll events turn the
 * position into a group, and RefreshWindow parks the objects that have left the window and gives
 * them to the indexes that came in. Drags and MovePanelToIndex set a target, which OnFrame
 * approaches step by step or a tween reaches. Callbacks run scripts that may hide, rebuild or
 * destroy the grid, so lists are updated before a callback and Content() is asked again after it.
 */
#include "src/ui/scroll/grid/k4v_scroll_view.h"

#include "engine/data/text.h"
#include "engine/scene/time.h"
#include "src/base/log/log_wrapper.h"
#include "src/ui/core/ui_helper.h"
#include "src/ui/scroll/scroll_errors.h"

#include <algorithm>
#include <cmath>
#include <limits>

using tessel::SceneObject;
using tessel::Vec2;
using tessel::Vec3;

namespace {

constexpr float kSettleRate = 10;   // shares of the remaining way a second
constexpr float kArrived = 0.0001f; // world units
constexpr float kMoveSeconds = 0.5f;

// Waiting objects are moved far away and stay active, so reuse needs no more than a new place and
// name.
void Park(SceneObject& object)
{
    object.GetTransform()->SetLocalPosition({-10000, -10000, 0});
    object.SetName("unused");
}

int32_t FromOne(int32_t number) // the index of what scripts count from 1
{
    // The lower bound keeps the subtraction from overflowing. 1 gives 0, and 0 gives -1, which
    // later code has to clamp or divide away.
    return std::max(number, INT32_MIN + 1) - 1;
}

} // namespace

void K4VScrollView::Init(int32_t count, int32_t openindex, int32_t width, int32_t height)
{
    // With 0 and 0 the size of an earlier call stays; if there was none, itemSize is zero and the
    // grid's cell size counts.
    if (width != 0 || height != 0)
        itemSize = Vec2(width, height);
    // Comes before TakeDown, so a refused setup leaves the earlier items standing.
    if (!ReadGrid())
        return;
    // Taken before TakeDown, whose hide callbacks may call Init again; the tests of turn below let
    // an outdated run stop instead of mixing its items with the newer ones.
    const tessel::Turn turn = m_Setups.Take();
    TakeDown();
    if (!turn || !Content()) // scripts have run, here and below
        return;
    m_itemCount = std::max(count, 0);
    // With 3 items a group, openindex 8 becomes index 7 and group 2. An openindex of 0 gives -1 /
    // 3, which is group 0.
    m_curGroup = FromOne(openindex) / m_posCalc.constraintCount;

    auto* own = GetOwner()->Get<tessel::UiTransform>();
    // Measured before the anchors change. With both anchors on one point the size delta is the
    // full size, so writing the measured size back keeps the view as large as it was.
    const Vec2 view = own->GetLocalRect().Size();
    own->SetAnchorMin(Vec2(0.5f));
    own->SetAnchorMax(Vec2(0.5f));
    own->SetSizeDelta(view);
    Content()->SetSizeDelta(m_posCalc.CalcContentSize(m_itemCount, view));
    SHOW_ITEM_RAGE = m_posCalc.GetShowCountOnePage(view);
    // Opens at the start of the page that holds the group: with 3 groups a page, group 7 lies on
    // page 2, which begins at group 6. m_curGroup stays 7 all the same.
    TargetRate = m_curGroup > 0 ? PositionOfPage(PageOf(m_curGroup)) : m_scrollRate->GetBeginRate();
    m_scrollRect->LetGo();
    m_scrollRect->SetPosition(m_posCalc.Axis(), TargetRate);
    // Read back from the scroll rect, since OnValueChanged compares it for equality to tell
    // whether the content has moved.
    m_OpenedAt = beginDragRate = m_scrollRate->GetCurRate();
    snapping = false;
    CreateItems();
    // Fills the window directly, without waiting for a scroll event.
    if (turn && Content())
        RefreshWindow(GroupInView(m_scrollRate->GetCurRate()));
    if (!turn)
        return;
    if (Content())
        CheckView(*this, *m_scrollRect->GetView());
    if (IsSnap) {
        _closestIdx = FromOne(openindex);
        // Set before CalcSnapTarget, which clears it again when there is no marker to aim at.
        snapping = true;
        CalcSnapTarget();
    } else {
        Notify(*this, mOnGroupChanged, m_curGroup, ShownAt(m_curGroup));
    }
}

bool K4VScrollView::ReadGrid()
{
    auto* scroll = GetOwner()->Get<tessel::ScrollRect>();
    const tessel::UiTransform* content = scroll ? scroll->GetContent() : nullptr;
    auto* grid = content ? content->GetOwner()->Get<tessel::GridLayout>() : nullptr;
    const Vec2 cell = grid && itemSize == Vec2(0) ? grid->GetCellSize() : itemSize;
    // The conditions are tested in order, so the first thing missing is the one reported. The size
    // test is a negation so that a NaN is refused as well.
    const char* fault = !scroll || !GetOwner()->Get<tessel::UiTransform>() ? "the object needs a rect and a ScrollRect"
                        : !grid                       ? "its ScrollRect needs a content with a GridLayout"
                        : !(cell.x > 0 && cell.y > 0) ? "its cells need a width and a height above 0"
                                                      : nullptr;
    if (fault) {
        itemSize = Vec2(0); // a size that was refused does not spoil the next try
        LogFault(*this, std::string("cannot be set up, ") + fault);
        return false;
    }
    const bool isFree = grid->GetConstraint() == tessel::GridConstraint::Free;
    if (isFree)
        LogFault(*this, "its GridLayout needs the Constraint Columns or Rows: now all cells lie on one place");
    CheckPivot(*this, "the content", content->GetPivot(), {0, 1});
    m_scrollRect = scroll;
    m_posCalc.Init(*grid, itemSize);
    if (!isFree)
        CheckAxis(*scroll);
    // The layout would put the children in its own places, against those from CalcPos. Its
    // settings have been copied by now.
    grid->SetEnabled(false);
    m_scrollRate.emplace(scroll, m_posCalc);
    // Removed first so that a repeated Init does not make the grid hear each scroll twice.
    scroll->m_OnScrolled.Remove({this, &K4VScrollView::OnValueChanged});
    scroll->m_OnScrolled.Add({this, &K4VScrollView::OnValueChanged});
    scroll->TellAnew();
    return true;
}

void K4VScrollView::CheckAxis(const tessel::ScrollRect& scroll) const // with both off scripts alone move it
{
    // Indexed like the axis, 0 for x and 1 for y. A grid that runs along y with only Horizontal
    // switched on gets the warning; with both on there is none.
    const bool along[] = {scroll.GetHorizontal(), scroll.GetVertical()};
    const int axis = m_posCalc.Axis();
    if (!along[axis] && along[1 - axis])
        WarnOfFault(*this, std::string("its ScrollRect moves along the other axis, switch on ") +
                               (axis == 0 ? "Horizontal" : "Vertical"));
}

// The request stays in m_ResReq, so one load serves all clones until TakeDown disposes of it.
SceneObject* K4VScrollView::LoadTemplate()
{
    if (!m_ResReq)
        m_ResReq = UIHelper::SyncLoadAsset(m_item_prefab_name + ".prefab", LoadType::SceneObject);
    if (auto* prefab = m_ResReq ? m_ResReq->ObjAs<SceneObject>() : nullptr)
        return prefab;
    LogWrapper::LogError("SyncLoadAsset error ", m_item_prefab_name);
    // Forgotten so that the next call loads anew.
    m_ResReq = nullptr;
    return nullptr;
}

void K4VScrollView::CreateItems()
{
    // Has to cover the widest window of RefreshWindow, which holds SHOW_ITEM_RAGE +
    // constraintCount + 1 indexes. With 12 and 3 that is 16, and the pool gets 18; even with one
    // item a group the two are equal.
    const int64_t INIT_ITEM_COUNT = SHOW_ITEM_RAGE + 2 * int64_t(m_posCalc.constraintCount);
    for (int64_t i = 0; i < std::min<int64_t>(m_itemCount, INIT_ITEM_COUNT) && Content(); ++i) {
        const SceneObject* prefab = LoadTemplate();
        if (!prefab)
            return;
        SceneObject* object = tessel::Clone(*prefab, Content());
        UIHelper::HoldResource(*object, *m_ResReq); // a copy of it may outlive the grid
        // Without an itemSize the clone keeps the size of its template, though places still follow
        // the grid's cells.
        if (auto* rect = object->Get<tessel::UiTransform>(); rect && itemSize != Vec2(0))
            rect->SetSizeDelta(itemSize);
        object->GetTransform()->SetLocalRotation(tessel::Quat(1, 0, 0, 0));
        object->GetTransform()->SetLocalScale(Vec3(1));
        Park(*object);
        // Listed before it is activated, so that a TakeDown called by a script at that moment
        // finds and destroys it too.
        m_Items.emplace_back(object);
        m_free_item.emplace_back(object);
        object->SetActive(true);
    }
}

void K4VScrollView::TakeDown()
{
    // The range from 0 to -1 is empty, so every shown index lies outside it and gets its
    // mOnHideItem.
    HideOutside(0, -1);
    m_used_item.clear();
    m_free_item.clear();
    _dictItemPassSnapPosInvoked.clear();
    // The list is moved out first: a script run by the loop may change m_Items, which would break
    // an iteration over it.
    for (const auto& object : std::exchange(m_Items, {}))
        if (object) {
            object->SetActive(false); // it is still there until the frame ends
            tessel::Destroy(object.Get());
        }
    if (const auto request = std::exchange(m_ResReq, nullptr))
        request->Dispose();
    if (const auto tween = std::exchange(tweener, nullptr))
        tween->Kill();
}

void K4VScrollView::Dispose()
{
    // Cleared before TakeDown, so the items go without a call of mOnHideItem.
    mOnShowItem = mOnHideItem = mOnCenterItem = mOnEndSnapping = mOnGroupChanged = onItemPassSnapPos = nullptr;
    mOnValueChangedEvent = nullptr;
    onMovePanelToIndex = nullptr;
    TakeDown();
    if (m_scrollRect)
        m_scrollRect->m_OnScrolled.Remove({this, &K4VScrollView::OnValueChanged});
}

// Null both for an index outside the window and for one whose object has been destroyed.
SceneObject* K4VScrollView::ShownAt(int32_t index) const
{
    const auto shown = m_used_item.find(index);
    return shown != m_used_item.end() ? shown->second.Get() : nullptr;
}

// The second term caps the lead at one group: if the shifted rate falls in group 7 while the edge
// is still in group 4, the result is 5.
int32_t K4VScrollView::GroupInView(float rate) const
{
    // A group counts until half a cell's width of it has left. For a flat cell that is several rows: the window must
    // not run ahead of the view by them.
    return std::min(m_posCalc.GroupFromRate(rate + m_posCalc.OneGroupRate() / 2), m_posCalc.GroupFromRate(rate) + 1);
}

void K4VScrollView::OnValueChanged(Vec2 value)
{
    const float atEdge = m_posCalc.RateFromValueChange(value), rate = atEdge + m_posCalc.OneGroupRate() / 2;
    const int32_t before = m_curGroup;
    if (m_OpenedAt != atEdge) { // else it stands where it was opened, whatever group its page begins with
        m_OpenedAt.reset();
        m_curGroup = m_posCalc.GroupFromRate(rate);
    }
    // Goes by the real position and not by m_curGroup, which after opening may name a later group
    // than the one at the view's edge.
    RefreshWindow(GroupInView(atEdge));
    if (Content())
        Notify(*this, mOnValueChangedEvent, m_curGroup, rate, Content()->GetSizeDelta().x, itemSize.x);
    // Comes after RefreshWindow, so the group's object is normally in place when the script
    // receives it.
    if (m_curGroup != before && Content())
        Notify(*this, mOnGroupChanged, m_curGroup, ShownAt(m_curGroup));
}

void K4VScrollView::RefreshWindow(int32_t group)
{
    // In 64 bits, as the sums may pass the int32 range. Group 2 with 3 items a group and a reach
    // of 12 gives current 6 and a window from 3 to 18, one group ahead of the current one
    // included.
    const int64_t current = int64_t(group) * m_posCalc.constraintCount;
    const int64_t first = current - m_posCalc.constraintCount, last = current + SHOW_ITEM_RAGE;
    // Must come before the loop: the objects it frees are those that ShowItem hands out.
    HideOutside(first, last);
    for (int64_t index = std::max<int64_t>(first, 0); index <= last && index < m_itemCount && Content(); ++index) {
        if (!m_used_item.contains(int32_t(index)))
            ShowItem(int32_t(index));
        if (m_bCalcScale || onItemPassSnapPos)
            FollowMarker(int32_t(index));
    }
}

void K4VScrollView::HideOutside(int64_t first, int64_t last)
{
    for (auto shown = m_used_item.begin(); shown != m_used_item.end();) {
        // Copies, because the entry is erased before they are used.
        const auto [index, object] = *shown;
        if (index < first || index > last) {
            // Erased and handed back to the pool before the callback, so a script that scrolls or
            // rebuilds from there finds the lists consistent.
            m_used_item.erase(shown);
            if (object) {
                Park(*object);
                m_free_item.push_back(object);
                Notify(*this, mOnHideItem, index, object.Get());
            }
        }
        shown = m_used_item.upper_bound(index); // the callback may have changed the map
    }
}

void K4VScrollView::ShowItem(int32_t index)
{
    // Destroyed objects leave null references here, which must not be handed out.
    std::erase(m_free_item, nullptr);
    if (m_free_item.empty()) // no template, or a script has destroyed objects
        return;
    SceneObject* object = m_free_item.back().Get();
    m_free_item.pop_back();
    // Entered before the callback, so ShownAt already finds the item while mOnShowItem runs.
    m_used_item[index] = object;
    object->GetTransform()->SetLocalPosition(m_posCalc.CalcPos(index));
    object->SetName(std::to_string(index + 1));
    Notify(*this, mOnShowItem, index, object);
}

const tessel::Transform* K4VScrollView::Marker()
{
    // Reports a missing marker once: the exchange stores the present state and returns the last
    // one. When a later call finds a marker the flag falls, and a new loss is reported again.
    if (!std::exchange(m_MarkerMissed, !_tranSnap) && !_tranSnap)
        LogFault(*this, "snapping and scaling need a marker, set _tranSnap");
    return _tranSnap.Get();
}

void K4VScrollView::FollowMarker(int32_t index) // by x alone, also when standing
{
    // Held as a Ref because mOnCenterItem may destroy the object; it is tested again after that
    // call.
    const tessel::Ref<SceneObject> object = ShownAt(index);
    if (!object || !Content() || !Marker())
        return;
    const float distance = std::abs(_tranSnap->GetPosition().x - object->GetTransform()->GetPosition().x);
    // In world units like distance: a cell of 100 with spacing 20 at a world scale of 0.01 gives
    // 0.6.
    const float halfCell = (m_posCalc.cellSize + m_posCalc.spacing).x * Content()->GetWorldScale().x / 2;
    if (m_bCalcScale) {
        const bool near = distance <= halfCell;
        // The scale falls with the distance in world units: with maxScale 2.5 it is 2.5 on the
        // marker and 1.75 at 0.5. With mOnCenterItem set it stays 1 and the script does the rest.
        const float scale = near && !mOnCenterItem ? tessel::Lerp(1, maxScale, 1 - distance) : 1;
        if (near)
            Notify(*this, mOnCenterItem, index, object.Get());
        if (object && std::isfinite(scale))
            object->GetTransform()->SetLocalScale(Vec3(scale));
    }
    if (onItemPassSnapPos && object) {
        const bool passes = distance < halfCell;
        // Calls only on the change from away to near. With a halfCell of 2, distances of 3, 1, 1,
        // 3, 1 call at the second and the fifth. An index not met before counts as away.
        if (!std::exchange(_dictItemPassSnapPosInvoked[index], passes) && passes)
            Notify(*this, onItemPassSnapPos, index, object.Get());
    }
}

void K4VScrollView::OnPointer(tessel::PointerKind kind, const tessel::PointerData& event)
{
    // PointerKinds asks for these two kinds alone, so what is not a begin is an end.
    kind == tessel::PointerKind::BeginDrag ? OnBeginDrag(event) : OnEndDrag(event);
}

void K4VScrollView::OnBeginDrag(const tessel::PointerData& eventData)
{
    if (tweener) { // the finger takes over
        tweener->Kill();
        // Called here so that an interrupted move, too, sets TargetRate and reaches
        // onMovePanelToIndex.
        OnTweenComplete();
    }
    isDrag = true;
    m_Finger = eventData ? eventData->m_PointerId : 0;
    // CalcPagingTarget later compares with it to tell the drag's direction. Before the first Init
    // there is no m_scrollRate yet.
    beginDragRate = m_scrollRate ? m_scrollRate->GetCurRate() : 0;
    Notify(*this, mOnBeginDragAction);
}

void K4VScrollView::OnEndDrag(const tessel::PointerData& eventData)
{
    // Stays true only if another pointer than m_Finger was lifted; an end without event data
    // finishes the drag. The target is worked out in either case, but OnFrame waits while isDrag
    // holds.
    isDrag = isDrag && eventData && eventData->m_PointerId != m_Finger; // another finger has left
    // With moveCountOnce 0 the content stays where the drag leaves it, and mOnEndDragAction is not
    // called.
    snapping = Content() && moveCountOnce != 0;
    if (!snapping)
        return;
    if (IsSnap) {
        CalClosestIdx();
        CalcSnapTarget();
    } else {
        CalcPagingTarget(m_scrollRate->GetCurRate());
    }
    Notify(*this, mOnEndDragAction);
}

int32_t K4VScrollView::PageCount() const
{
    const int32_t lines = m_posCalc.GroupCount(m_itemCount);
    // Rounds up: 7 lines at 3 a page give 6 / 3 + 1 = 3 pages, 6 lines give 2. A result of 0 keeps
    // OnFrame idle.
    return moveCountOnce >= 1 && lines > 0 ? (lines - 1) / moveCountOnce + 1 : 0;
}

float K4VScrollView::PositionOfPage(int32_t page) const // the last one may begin beyond the content's reach
{
    // The first item of the page: page 2 with 3 groups a page and 4 items a group gives 24.
    // Computed in double, since the product of three int32 may overflow.
    const double index = std::clamp(double(page) * moveCountOnce * m_posCalc.constraintCount, 0.0, double(INT32_MAX));
    return m_posCalc.AdjustRate(m_scrollRate->TransRate(m_posCalc.RateFromGroup(int32_t(index))));
}

void K4VScrollView::CalcPagingTarget(float endDragRate)
{
    const bool forward = endDragRate > beginDragRate;
    const float offset = NextPageOffset * m_posCalc.OneGroupRate();
    // The offset works against the drag, so a short pull falls back. Counted in groups, with one a
    // page and an offset of 0.1: from 2 forward to 2.05 counts as 1.95, page 1, and returns to
    // page 2; 2.3 counts as 2.2 and goes on to page 3.
    const int32_t page = PageOf(m_posCalc.GroupFromRate(forward ? endDragRate - offset : endDragRate + offset));
    if (forward)
        TargetRate = page < PageCount() - 1 ? PositionOfPage(page + 1) : m_scrollRate->GetEndRate();
    else
        TargetRate = page < 1 ? m_scrollRate->GetBeginRate() : PositionOfPage(page);
}

void K4VScrollView::CalClosestIdx()
{
    // _closestIdx then keeps its last value, which CalcSnapTarget brings into range.
    if (m_used_item.empty() || !Marker())
        return;
    const int axis = m_posCalc.Axis();
    float least = std::numeric_limits<float>::max();
    for (const auto& [index, object] : m_used_item) {
        if (!object)
            continue;
        const float distance = std::abs(object->GetTransform()->GetPosition()[axis] - _tranSnap->GetPosition()[axis]);
        // The map runs in index order, so of two items equally near the lower index wins.
        if (distance < least) {
            least = distance;
            _closestIdx = index;
        }
    }
}

void K4VScrollView::CalcSnapTarget()
{
    if (!Content() || !Marker()) {
        snapping = false;
        return;
    }
    m_scrollRect->Stop(); // a flick would carry the item past the marker
    _closestIdx = std::clamp(_closestIdx, 0, std::max(m_itemCount - 1, 0)); // there may have been more
    // Computed and not read from an object, because the item may lie outside the window and have
    // none yet.
    m_SnapPoint = m_posCalc.CalcPos(_closestIdx);
    AimAtMarker();
}

void K4VScrollView::AimAtMarker()
{
    const tessel::UiTransform& view = *m_scrollRect->GetView();
    // StepSnap compares these corners to see whether the view has moved since.
    m_AimedFrom = view.GetWorldCorners();
    const int axis = m_posCalc.Axis();
    const Vec3 toItem = Content()->ToWorld(m_SnapPoint) - Content()->GetPosition();
    // Where the content must be for the item to meet the marker: with the content at 10, the item
    // at 14 and the marker at 5, the offset is 4 and the target 1.
    _targetPos = _tranSnap->GetPosition()[axis] - toItem[axis];
    // Not through the world where that can be had: a window that is still folded up is a point there.
    const Vec3 marker = _tranSnap->IsChildOf(&view) ? tessel::PlaceWithin(view, *_tranSnap).m_Origin
                                                    : view.ToLocal(_tranSnap->GetPosition());
    m_TargetInView = marker - tessel::PlaceWithin(view, *Content()).Along(m_SnapPoint);
}

void K4VScrollView::OnFrame()
{
    if (PageCount() == 0 || isDrag || !snapping || !Content())
        return;
    // A share of what is left, so the glide slows as it nears: a frame of 0.02 seconds covers a
    // fifth of the rest.
    const float share = tessel::Time::Delta() * kSettleRate;
    const int axis = m_posCalc.Axis();
    // Paging has no arrival test and keeps approaching TargetRate while snapping holds; a running
    // tween suspends it, or both would move the content.
    if (IsSnap)
        StepSnap(share);
    else if (!tweener)
        m_scrollRect->SetPosition(axis, tessel::Lerp(m_scrollRect->GetPosition(axis), TargetRate, share));
}

void K4VScrollView::StepSnap(float share)
{
    if (const Vec3 scale = Content()->GetWorldScale(); scale.x == 0 || scale.y == 0)
        return; // in a window that is still folded up every item lies on the marker
    const int axis = m_posCalc.Axis();
    const tessel::UiTransform& view = *m_scrollRect->GetView();
    if (const auto corners = view.GetWorldCorners(); corners != m_AimedFrom) { // it slides in or unfolds
        // A marker inside the content moves along with it and gives no fixed aim; the place stored
        // in the view is used then.
        if (_tranSnap && !_tranSnap->IsChildOf(Content())) {
            AimAtMarker();
        } else { // a frame that goes with the cells, or has gone
            m_AimedFrom = corners;
            _targetPos = view.ToWorld(m_TargetInView)[axis];
        }
    }
    Vec3 position = Content()->GetPosition();
    const float before = std::abs(position[axis] - _targetPos);
    position[axis] = tessel::Lerp(position[axis], _targetPos, share);
    if (std::isfinite(position[axis]))
        Content()->SetPosition(position);
    // Where the world is measured in pixels, the steps become too small for a float before the rest is small enough.
    const float left = std::abs(Content()->GetPosition()[axis] - _targetPos);
    // Goes on while there is way left and the step has shortened it. A share of 0, as when time
    // stands still, moves nothing and must not count as having arrived.
    if (left >= kArrived && (left < before || share == 0))
        return;
    // Cleared before the callback, so a script may start the next move from there.
    snapping = false;
    if (SceneObject* object = ShownAt(_closestIdx))
        Notify(*this, mOnEndSnapping, _closestIdx, object);
    else
        tessel::Log::Error(tessel::Format("### [K4VScrollView] _closestIdx [{0}] invalid.", _closestIdx));
}

void K4VScrollView::MovePanelToIndex(int32_t index)
{
    if (!Content())
        RefuseCall(*this, "it is not set up, Init comes first");
    if (IsSnap) {
        _closestIdx = FromOne(index);
        snapping = true;
        return CalcSnapTarget();
    }
    if (tweener)
        tweener->Kill();
    if (std::exchange(m_OpenedAt, std::nullopt))
        m_scrollRect->TellAnew(); // it may stand there already, opened at another group
    m_scrollRect->LetGo();
    // With 11 items, number 6 is index 5 and gives 5 / 10 = 0.5. A single item would divide by
    // zero.
    const float rate = m_itemCount > 1 ? float(FromOne(index)) / float(m_itemCount - 1) : 0;
    tweener =
        tessel::Tween::ScrollTo(m_scrollRect.Get(), m_posCalc.Axis(), m_scrollRate->TransRate(rate), kMoveSeconds);
    tweener->OnComplete({this, &K4VScrollView::OnTweenComplete});
}

void K4VScrollView::OnTweenComplete()
{
    // Cleared before the callback, which may start a new tween.
    tweener = nullptr;
    const float rate = m_scrollRate->GetCurRate() + m_posCalc.OneGroupRate() / 2; // hidden, it has heard of no move
    // Aims paging at the page where the move has ended; with an older target OnFrame could pull
    // the content back.
    TargetRate = PositionOfPage(PageOf(m_posCalc.GroupFromRate(rate)));
    Notify(*this, onMovePanelToIndex);
}

// Registers the members under fixed strings, so renaming one in C++ does not change its registered
// name. Being a friend, it reaches the private m_Items.
void DescribeK4VScrollView()
{
    using G = K4VScrollView;
    tessel::Describe<G, tessel::Component>("K4VScrollView")
        .Data("NextPageOffset", &G::NextPageOffset)
        .Data("moveCountOnce", &G::moveCountOnce)
        .Data("m_item_prefab_name", &G::m_item_prefab_name)
        .Data("IsSnap", &G::IsSnap)
        .Data("_tranSnap", &G::_tranSnap)
        .Data("maxScale", &G::maxScale)
        .Data("mOnShowItem", &G::mOnShowItem)
        .Data("mOnHideItem", &G::mOnHideItem)
        .Data("mOnCenterItem", &G::mOnCenterItem)
        .Data("mOnEndSnapping", &G::mOnEndSnapping)
        .Data("mOnGroupChanged", &G::mOnGroupChanged)
        .Data("mOnValueChangedEvent", &G::mOnValueChangedEvent)
        .Data("onMovePanelToIndex", &G::onMovePanelToIndex)
        .Data("mOnBeginDragAction", &G::mOnBeginDragAction)
        .Data("mOnDragingAction", &G::mOnDragingAction)
        .Data("mOnEndDragAction", &G::mOnEndDragAction)
        .Data("onItemPassSnapPos", &G::onItemPassSnapPos)
        .Data("m_Items", &G::m_Items) // a clone that is set up replaces its copies of them
        .Method("Init", &G::Init)
        .Method("Dispose", &G::Dispose) // forgets the callbacks, too, but for those of a drag
        .Method("SetCalcScale", &G::SetCalcScale)
        // Without IsSnap it goes the item's share of the way, and may stop between two; Init opens the item's page.
        .Method("MovePanelToIndex", &G::MovePanelToIndex)
        .Method("OnBeginDrag", &G::OnBeginDrag)
        .Method("OnEndDrag", &G::OnEndDrag)
        .Method("CalClosestIdx", &G::CalClosestIdx);
}
