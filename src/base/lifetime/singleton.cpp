/*
 * Takes the registry of managers from start to quit, and describes the disposable base classes.
 * The phase becomes Destroying before the first manager ends, so Instance makes none from then on.
 * It becomes Over once the list is empty, and the memory of the disposed ones is released after
 * that.
 */
#include "src/base/lifetime/singleton.h"

#include "engine/core/log.h"

namespace BaseUtil {

void SingletonManager::OnApplicationStart()
{
    s_Phase = Phase::Playing;
}

void SingletonManager::OnApplicationQuit()
{
    s_Phase = Phase::Destroying;
    DestroyAllSingletons();
    s_Phase = Phase::Over;
    while (!s_Disposed.empty()) // newest last, as they were destroyed; a destructor may look at an older one
        s_Disposed.erase(s_Disposed.begin());
}

void SingletonManager::DestroyAllSingletons()
{
    while (true) {
        ISingleton* newest = nullptr;
        {
            // The lock covers the look at the list and is let go before the call, so a slow
            // Dispose does not hold up other threads at the registry.
            std::lock_guard lock(s_Lock);
            if (s_Singletons.empty())
                return;
            newest = s_Singletons.back();
        }
        try {
            // The entry leaves the list before Dispose runs, so one that throws is not met again,
            // and its memory still serves the log.
            newest->DestroySingleton();
        } catch (...) { // the others must still hear of the end
            tessel::Log::CurrentException("destroying " + tessel::ClassName(typeid(*newest)));
        }
    }
}

int SingletonManager::SingletonsCount()
{
    std::lock_guard lock(s_Lock);
    return static_cast<int>(s_Singletons.size());
}

void DescribeDisposables()
{
    using Keyed = ADisposableObjectWithKey<std::string>;
    tessel::Describe<ADisposableObject>("BaseUtil.ADisposableObject")
        .Property("InstanceId", &ADisposableObject::InstanceId)
        .Property("IsDisposed", &ADisposableObject::IsDisposed)
        .Method("Dispose", &ADisposableObject::Dispose);
    tessel::Describe<Keyed, ADisposableObject>("BaseUtil.ADisposableObjectWithKey")
        .Property("Key", &Keyed::Key)
        .Method("ToString", &Keyed::ToString);
}

} // namespace BaseUtil
