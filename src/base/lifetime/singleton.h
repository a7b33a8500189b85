// Process-wide managers, made at first use and destroyed newest first.
//
//   class NetCenter : public BaseUtil::ASingleton<NetCenter> {
//       friend class BaseUtil::NonPublicCtor<NetCenter>;
//       NetCenter() = default;                       // never public: only the registry makes one
//   };
//
// Instance() answers none, and logs why, before the boot component has started and after it has begun to quit. Once the
// registry destroys, it answers only what still lives: a manager that asks for a dead neighbour must cope with none.
#pragma once
#include "engine/device/application.h"
#include "src/base/lifetime/boot_probe.h"
#include "src/base/lifetime/disposable.h"
#include "src/base/log/log_wrapper.h"

#include <memory>
#include <mutex>
#include <stdexcept>
#include <vector>

namespace BaseUtil {

template <class T>
class NonPublicCtor {
public:
    static T* Ctor()
    {
        if constexpr (std::is_default_constructible_v<T>)
            throw std::logic_error("find " + tessel::ClassName(typeid(T)) + " public constructor");
        else if constexpr (requires { new T(); })
            return new T();
        else
            throw std::logic_error("not find " + tessel::ClassName(typeid(T)) + " non-public default constructor");
    }
};

class ISingleton : public ADisposableObject {
public:
    virtual bool DestroySingleton() = 0;
};

template <class T>
class ASingleton;

class SingletonManager {
public:
    // The registered singleton of T, made when there is none. Never refuses before the registry has begun to destroy.
    template <class T>
    static T* CreateSingleton();
    template <class T>
    static T* GetSingleton()
    {
        return ASingleton<T>::Instance();
    }
    template <class T>
    static T* TryGetSingleton()
    {
        return ASingleton<T>::s_Instance;
    } // never refuses, never makes one
    template <class T>
    static bool DestroySingleton();

    static void OnApplicationStart();
    static void OnApplicationQuit(); // destroys all; from then on every thread is refused
    static void DestroyAllSingletons();
    static int SingletonsCount();
    static bool IsPlaying() { return s_Phase == Phase::Playing; }
    static bool MayCreate() { return s_Phase < Phase::Destroying; }

private:
    enum class Phase { Idle, Playing, Destroying, Over };
    inline static std::atomic<Phase> s_Phase{Phase::Idle};
    inline static std::recursive_mutex s_Lock;           // a constructor may ask for another singleton
    inline static std::vector<ISingleton*> s_Singletons; // oldest first; guarded by s_Lock
    // Disposed ones. Their memory goes last: callers further down the stack, or other managers, may still hold a
    // pointer.
    inline static std::vector<std::unique_ptr<ISingleton>> s_Disposed;
};

template <class T>
class ASingleton : public ISingleton {
public:
    static T* Instance()
    {
        if (IsRefused())
            return nullptr;
        if (T* instance = s_Instance)
            return instance;
        return SingletonManager::MayCreate() ? SingletonManager::CreateSingleton<T>() : nullptr;
    }
    static bool HasInstance() { return s_Instance != nullptr; }

    bool DestroySingleton() override { return SingletonManager::DestroySingleton<T>(); }

private:
    friend class SingletonManager;

    static bool IsRefused()
    {
        static const int s_MainThreadId = ThreadId(); // of the first to ask for this class
        const bool isPlaying =
            ThreadId() == s_MainThreadId ? tessel::Application::IsPlaying() : SingletonManager::IsPlaying();
        const BootPhase boot = BootProbe::s_Phase;
        if (!isPlaying || boot == BootPhase::Running)
            return false;
        LogWrapper::LogInfo("thread:", ThreadId(), ",", s_MainThreadId);
        LogWrapper::LogError([&] {
            return "[Singleton] Instance '" + tessel::ClassName(typeid(T)) +
                   (boot == BootPhase::NotStarted
                        ? "' create fail, GameMain had not Start yet."
                        : "' already destroyed on application quit. Won't create again - returning null.");
        });
        return true;
    }

    inline static std::atomic<T*> s_Instance{nullptr};
};

template <class T>
T* SingletonManager::CreateSingleton()
{
    std::lock_guard lock(s_Lock);
    if (T* existing = TryGetSingleton<T>())
        return existing;
    T* made = NonPublicCtor<T>::Ctor();
    s_Singletons.push_back(made);
    ASingleton<T>::s_Instance = made;
    LogWrapper::LogDebug([] { return "SingletonManager.CreateSingleton " + tessel::ClassName(typeid(T)); });
    return made;
}

template <class T>
bool SingletonManager::DestroySingleton()
{
    T* existing = TryGetSingleton<T>();
    {
        std::lock_guard lock(s_Lock);
        if (!existing || std::erase(s_Singletons, existing) == 0)
            return false;
        s_Disposed.emplace_back(existing);
    }
    LogWrapper::LogDebug([] { return "SingletonManager.DestroySingleton " + tessel::ClassName(typeid(T)); });
    struct End { // others may ask for it until Dispose has ended, also by an exception
        ~End() { ASingleton<T>::s_Instance = nullptr; }
    } end;
    static_cast<ISingleton*>(existing)->Dispose();
    return true;
}

} // namespace BaseUtil
