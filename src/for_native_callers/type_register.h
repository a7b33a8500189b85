// Record classes by number, for peers that name a class on the wire. Any thread.
#pragma once
#include "engine/core/type.h"

#include <map>
#include <mutex>
#include <stdexcept>

namespace BaseUtil {

class TypeRegister {
public:
    static void RegisterType(int32_t id, const tessel::Type* type) // throws for an id that is taken
    {
        std::lock_guard lock(s_Lock);
        if (!m_type_dict.emplace(id, type).second)
            throw std::invalid_argument("TypeRegister.RegisterType: the id " + std::to_string(id) + " is taken");
    }
    static const tessel::Type* FindType(int32_t id) // or none
    {
        std::lock_guard lock(s_Lock);
        const auto found = m_type_dict.find(id);
        return found == m_type_dict.end() ? nullptr : found->second;
    }

private:
    inline static std::mutex s_Lock;
    inline static std::map<int32_t, const tessel::Type*> m_type_dict;
};

} // namespace BaseUtil
