/*
 * Relays engine events to Lua: apart from three empty types, the small components here override
 * one engine callback each and pass it to Forward under the name of a Lua method. Forward asks
 * LuaInstance for the table to call, and that goes through Major, which picks the LuaBehaviour and
 * remembers it between events. DescribeLuaBehaviourEx registers the types under the names that
 * templates and Type::Find use.
 */
#include "src/luahost/lua_behaviour_ex.h"

#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

using namespace tessel;

LuaBehaviour* LuaBehaviourEx::Major()
{
    // An assigned `major` wins without any search, and it need not be on this object or above it.
    if (major)
        return major.Get();
    // The search is repeated only when the global count of moves has changed or nothing is
    // remembered. While none is found, every call walks up again, so a LuaBehaviour that is added
    // later is still noticed.
    if (!m_Nearest || m_Moves != Transform::Moves()) {
        m_Moves = Transform::Moves();
        // The loop below stops at a non-null m_Nearest, so without this reset the result from
        // before the move would stay.
        m_Nearest = nullptr;
        // Starts at the component's own object: a LuaBehaviour there comes before one on a parent.
        for (Transform* at = GetTransform(); at && !m_Nearest; at = at->GetParent())
            m_Nearest = at->GetOwner()->Get<LuaBehaviour>();
    }
    return m_Nearest.Get();
}

Script LuaBehaviourEx::LuaInstance()
{
    // Null when there is no LuaBehaviour; Forward then returns false and calls nothing.
    return Major() ? Major()->GetLuaInstance() : nullptr;
}

/// @calls LuaBehaviourEx:Update(), :LateUpdate(), :FixedUpdate(), :OnGUI(), :OnPreCull(), :OnPreRender(),
/// :OnPostRender(), :OnRenderObject(), :OnWillRenderObject(), :OnRenderImage(from, to), :OnAnimatorMove(),
/// :OnAnimatorIK(layer): each by the component with that name behind "LuaBehaviour".
namespace {

struct LuaBehaviourUpdate : LuaBehaviourEx {
    void OnFrame() override { Forward("Update"); }
};
struct LuaBehaviourLateUpdate : LuaBehaviourEx {
    void OnLateFrame() override { Forward("LateUpdate"); }
};
struct LuaBehaviourFixedUpdate : LuaBehaviourEx {
    void OnPhysicsStep() override { Forward("FixedUpdate"); }
};
struct LuaBehaviourOnGUI : LuaBehaviourEx {
    void OnGui() override { Forward("OnGUI"); }
};
struct LuaBehaviourOnAnimatorIK : LuaBehaviourEx, IAnimatorListener {
    // Runs once per layer that the animator reports: with the IK layers 0 and 3 the script gets
    // two calls, with 0 and then 3.
    void OnAnimatorIk(int layer) override { Forward("OnAnimatorIK", layer); }
};
struct LuaBehaviourOnAnimatorMove : LuaBehaviourEx, IAnimatorListener {
    void OnAnimatorMove() override { Forward("OnAnimatorMove"); }
};

struct LuaBehaviourOnPreCull : LuaBehaviourEx, ICameraListener {
    void OnBeforeCull() override { Forward("OnPreCull"); }
};
struct LuaBehaviourOnPreRender : LuaBehaviourEx, ICameraListener {
    void OnBeforeRender() override { Forward("OnPreRender"); }
};
struct LuaBehaviourOnPostRender : LuaBehaviourEx, ICameraListener {
    void OnAfterRender() override { Forward("OnPostRender"); }
};
struct LuaBehaviourOnRenderImage : LuaBehaviourEx, IImageEffect {
    void OnImage(RenderTexture* from, RenderTexture* to) override
    {
        // False means that there was no live instance or that the same error came again. The
        // picture is then copied unchanged, so that the target still gets its content. After a
        // successful call the script itself must have filled `to`.
        if (!Forward("OnRenderImage", from, to))
            RenderTexture::Blit(from, to);
    }
};
struct LuaBehaviourOnRenderObject : LuaBehaviourEx, IRenderListener {
    void OnRenderObject(Camera&) override { Forward("OnRenderObject"); }
};
struct LuaBehaviourOnWillRenderObject : LuaBehaviourEx, IRenderListener {
    void OnWillRender(Camera&) override { Forward("OnWillRenderObject"); }
};

// The engine has no editor: nothing raises these. Templates that carry them still load.
struct LuaBehaviourOnDrawGizmos : LuaBehaviourEx {};
struct LuaBehaviourOnDrawGizmosSelected : LuaBehaviourEx {};
struct LuaBehaviourOnValidate : LuaBehaviourEx {};

template <class T>
void DescribeOne(const char* name)
{
    // Names LuaBehaviourEx as the base, so `major` is described once, there, and not for each
    // type.
    Describe<T, LuaBehaviourEx>(name);
}

} // namespace

void DescribeLuaBehaviourEx()
{
    Describe<LuaBehaviourEx, Component>("LuaBehaviourEx").Data("major", &LuaBehaviourEx::major);
    DescribeOne<LuaBehaviourUpdate>("LuaBehaviourUpdate");
    DescribeOne<LuaBehaviourLateUpdate>("LuaBehaviourLateUpdate");
    DescribeOne<LuaBehaviourFixedUpdate>("LuaBehaviourFixedUpdate");
    DescribeOne<LuaBehaviourOnGUI>("LuaBehaviourOnGUI");
    DescribeOne<LuaBehaviourOnPreCull>("LuaBehaviourOnPreCull");
    DescribeOne<LuaBehaviourOnPreRender>("LuaBehaviourOnPreRender");
    DescribeOne<LuaBehaviourOnPostRender>("LuaBehaviourOnPostRender");
    DescribeOne<LuaBehaviourOnRenderObject>("LuaBehaviourOnRenderObject");
    DescribeOne<LuaBehaviourOnWillRenderObject>("LuaBehaviourOnWillRenderObject");
    DescribeOne<LuaBehaviourOnAnimatorIK>("LuaBehaviourOnAnimatorIK");
    DescribeOne<LuaBehaviourOnAnimatorMove>("LuaBehaviourOnAnimatorMove");
    DescribeOne<LuaBehaviourOnRenderImage>("LuaBehaviourOnRenderImage");
    DescribeOne<LuaBehaviourOnDrawGizmos>("LuaBehaviourOnDrawGizmos");
    DescribeOne<LuaBehaviourOnDrawGizmosSelected>("LuaBehaviourOnDrawGizmosSelected");
    DescribeOne<LuaBehaviourOnValidate>("LuaBehaviourOnValidate");
}
