#include "src/luahost/lua_behaviour_ex.h"

#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

using namespace tessel;

LuaBehaviour* LuaBehaviourEx::Major()
{
    if (!major)
        for (Transform* at = GetTransform(); at && !major; at = at->GetParent())
            major = at->GetOwner()->Get<LuaBehaviour>();
    return major.Get();
}

Script LuaBehaviourEx::LuaInstance()
{
    return Major() ? Major()->GetLuaInstance() : nullptr;
}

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
    void OnAnimatorIk(int layer) override { Forward("OnAnimatorIK", layer); }
};
struct LuaBehaviourOnAnimatorMove : LuaBehaviourEx, IAnimatorListener {
    void OnAnimatorMove() override { Forward("OnAnimatorMove"); }
};

// Hears one event of every camera while it is enabled.
template <Event<Camera*>& E>
struct CameraForwarder : LuaBehaviourEx {
    void OnEnable() override { E.Add({this, &CameraForwarder::Hear}); }
    void OnDisable() override { E.Remove({this, &CameraForwarder::Hear}); }
    virtual void Hear(Camera* camera) = 0;
    void ForwardOwn(const char* method, Camera* camera)
    {
        if (camera->GetOwner() == GetOwner())
            Forward(method);
    }
};
struct LuaBehaviourOnPreCull : CameraForwarder<Camera::s_BeforeCull> {
    void Hear(Camera* camera) override { ForwardOwn("OnPreCull", camera); }
};
struct LuaBehaviourOnPreRender : CameraForwarder<Camera::s_BeforeRender> {
    void Hear(Camera* camera) override { ForwardOwn("OnPreRender", camera); }
};
struct LuaBehaviourOnPostRender : CameraForwarder<Camera::s_AfterRender> {
    void Hear(Camera* camera) override { ForwardOwn("OnPostRender", camera); }
};
struct LuaBehaviourOnRenderObject : CameraForwarder<Camera::s_AfterRender> {
    void Hear(Camera*) override { Forward("OnRenderObject"); }
};
struct LuaBehaviourOnWillRenderObject : CameraForwarder<Camera::s_BeforeRender> {
    void Hear(Camera* camera) override
    {
        if (camera->Sees(GetOwner()->GetLayer()) && GetOwner()->Get<Renderer>())
            Forward("OnWillRenderObject");
    }
};

// The engine has no editor, moves no skeletons and paints no images: nothing raises these. Templates that carry them
// still load.
struct LuaBehaviourOnRenderImage : LuaBehaviourEx {};
struct LuaBehaviourOnDrawGizmos : LuaBehaviourEx {};
struct LuaBehaviourOnDrawGizmosSelected : LuaBehaviourEx {};
struct LuaBehaviourOnValidate : LuaBehaviourEx {};

template <class T>
void DescribeOne(const char* name)
{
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
