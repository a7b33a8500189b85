// The handle of one load. Whoever asked keeps it, waits for it, and disposes it to release the resource; one that is dropped
// without disposal, on whatever thread, is released on the main thread in the next frame.
#pragma once
#include "engine/core/routine.h"
#include "engine/core/value.h"
#include "src/resource/load_type.h"

#include <memory>
#include <string>

class ResRequest : public tessel::Wait {
public:
    ResRequest() = default;
    explicit ResRequest(std::string name) : m_Name(std::move(name)) {}
    ~ResRequest() override = default;

    // The engine asset; an inactive instance of a template; the bytes of a script (as text); none while nothing is loaded.
    const tessel::Value& Obj() const { return m_Obj; }
    void SetObj(tessel::Value object) { m_Obj = std::move(object); }
    template <class T>
    T* ObjAs() const { return m_Obj.To<T*>(); } // none when it is something else

    bool Ready() const { return m_Ready || !m_Obj.IsNone(); }
    bool IsOver(float) override { return m_Ready; }
    bool CheckNotNull() const { return !m_Disposed; }
    void Dispose() { m_Disposed = true; }

    std::string m_Name;
    LoadType m_LoadType = LoadType::Unknown;
    int32_t m_nCustomParam = -1; // the caller's own
    bool m_Ready = false;

private:
    tessel::Value m_Obj;
    bool m_Disposed = false;
};
using ResRequestPtr = std::shared_ptr<ResRequest>;
