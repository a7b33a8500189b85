// Makes the empty message that a received class id stands for: a built-in one, else one that scripts have registered.
#pragma once
#include "src/net/message/net_message.h"

#include <memory>
#include <typeinfo>

namespace BaseUtil {

struct NetMessageFactory {
    // While the network thread stands still. A class that is there under any id is refused with a warning; an id that
    // has another class throws.
    template <class T>
    static void RegisterMessage(int32_t clsid)
    {
        Register(clsid, typeid(T), []() -> std::shared_ptr<NetMessage> { return std::make_shared<T>(); });
    }
    static std::shared_ptr<NetMessage> CreateMessage(int32_t clsid); // network thread; none for an unknown id
    static void Reset();                                             // forgets those of scripts too

private:
    using Maker = std::shared_ptr<NetMessage> (*)();
    static void Register(int32_t clsid, const std::type_info& type, Maker make);
};

struct MessageRegister {
    static void RegisterEvents(); // the built-in messages that a server sends
};

} // namespace BaseUtil
