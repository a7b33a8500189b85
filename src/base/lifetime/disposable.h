// Objects that carry a process-unique id from birth and lose it when disposed, so that every holder can see it.
#pragma once
#include "engine/core/type.h"
#include "src/base/lifetime/id_generater.h"

#include <atomic>
#include <string>
#include <utility>

namespace BaseUtil {

struct IDisposableObject {
    virtual ~IDisposableObject() = default;
    virtual bool IsDisposed() const = 0;
};

class ADisposableObject : public IDisposableObject {
public:
    ADisposableObject(const ADisposableObject&) = delete;
    ADisposableObject& operator=(const ADisposableObject&) = delete;

    int64_t InstanceId() const { return m_InstanceId; } // 0 after disposal
    bool IsDisposed() const override { return m_InstanceId == 0; }
    // Releases what the object holds; a second call does nothing. Overrides end with this one.
    virtual void Dispose() { m_InstanceId = 0; }

protected:
    ADisposableObject() : m_InstanceId(IdGenerater::GenerateId()) {}

private:
    std::atomic<int64_t> m_InstanceId; // network objects are asked on two threads
};

class ADisposableObjectWithId : public ADisposableObject {
public:
    int64_t Id() const { return m_Id; } // kept after disposal

protected:
    ADisposableObjectWithId() : m_Id(InstanceId()) {}
    explicit ADisposableObjectWithId(int64_t id) : m_Id(id) {}
    int64_t m_Id;
};

template <class TKey>
class ADisposableObjectWithKey : public ADisposableObject {
public:
    const TKey& Key() const { return m_Key; }
    std::string ToString() const // "NetCaller(VersionService.bulletin)"
    {
        return tessel::ClassName(typeid(*this)) + "(" + m_Key + ")";
    }

protected:
    ADisposableObjectWithKey() = default;
    explicit ADisposableObjectWithKey(TKey key) : m_Key(std::move(key)) {}
    TKey m_Key{};
};

void DescribeDisposables();

} // namespace BaseUtil
