// Components that hand further engine events to the instance of a LuaBehaviour on their object or above it. A template
// has only those whose events its script needs: the others cost nothing.
#pragma once
#include "engine/render/camera.h"
#include "src/luahost/lua_behaviour.h"

struct ILuaBehaviourEx {
    virtual LuaBehaviour* Major() = 0;
    virtual tessel::Script LuaInstance() = 0;

protected:
    ~ILuaBehaviourEx() = default;
};

class LuaBehaviourEx : public tessel::Component, public ILuaBehaviourEx {
public:
    LuaBehaviour* Major() override; // `major`, or else the nearest one at this moment
    tessel::Script LuaInstance() override;

    tessel::Ref<LuaBehaviour> major; // may be set by the template

protected:
    template <class... A>
    void Forward(const char* method, const A&... arguments)
    {
        if (tessel::Script instance = LuaInstance(); instance && instance->Alive())
            instance->InvokeMethod(method, arguments...);
    }

private:
    tessel::Ref<LuaBehaviour> m_Nearest;
    uint32_t m_Moves = 0; // when that was found
};

void DescribeLuaBehaviourEx();
