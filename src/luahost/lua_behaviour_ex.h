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
    // False when nothing was called, or it failed as the last time: an error that comes back in every frame leaves the
    // call once, until there has been one without.
    template <class... A>
    bool Forward(const char* method, const A&... arguments)
    {
        const tessel::Script instance = LuaInstance();
        if (!instance || !instance->Alive())
            return false;
        try {
            instance->InvokeMethod(method, arguments...);
            m_LastError.clear();
            return true;
        } catch (const std::exception& error) {
            if (std::exchange(m_LastError, error.what()) != error.what())
                throw;
            return false;
        }
    }

private:
    std::string m_LastError;
    tessel::Ref<LuaBehaviour> m_Nearest;
    uint32_t m_Moves = 0; // when that was found
};

void DescribeLuaBehaviourEx();
