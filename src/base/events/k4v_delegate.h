// The shared callback types, by the names under which scripts and files of callers know them. A slot that several
// listen to is a tessel::Event with the same arguments.
#pragma once
#include "engine/core/geometry.h"
#include "engine/core/value.h"

namespace tessel {
// Declared, not included: DelegateTransform passes a pointer, for which the name of the class is
// enough. A callback that uses the transform must include its header itself.
class Transform;
}

// Holds aliases and no state. Two aliases with the same arguments are one type, so the name adds
// no check of its own. The order in a name is the order of the arguments: DelegateBoolLong takes a
// bool and then an int64_t, DelegateLongBool the reverse, and the two are different types.
struct K4vDelegate {
    // With an empty pack, as in DelegateVoid, the signature becomes void().
    template <class... A>
    using Call = tessel::Delegate<void(A...)>;
    // The result comes first and is not counted in the names: CommonReDelegateParam2 lists Any
    // three times, which is a call with two values that answers a third.
    template <class R, class... A>
    using Ask = tessel::Delegate<R(A...)>;
    using Any = tessel::Value;

    using DelegateVoid = Call<>;
    using DelegateInt = Call<int32_t>;
    using DelegateFloat = Call<float>;
    using DelegateLong = Call<int64_t>;
    using DelegateBool = Call<bool>;
    using DelegateString = Call<std::string>;
    using DelegateStringString = Call<std::string, std::string>;
    using DelegateBoolLong = Call<bool, int64_t>;
    using DelegateLongBool = Call<int64_t, bool>;
    using DelegateBoolInt = Call<bool, int32_t>;
    using DelegateIntInt = Call<int32_t, int32_t>;
    using DelegateBoolString = Call<bool, std::string>;
    using DelegateStringInt = Call<std::string, int32_t>;
    using DelegateArrayList = Call<tessel::List>;
    using DelegateBoolBool = Call<bool, bool>;
    using DelegateLongInt = Call<int64_t, int32_t>;
    using DelegateLongString = Call<int64_t, std::string>;
    using DelegateVector3 = Call<tessel::Vec3>;
    using DelegateVector2 = Call<tessel::Vec2>;
    using DelegateTransform = Call<tessel::Transform*>;
    using ReDelegateBool = Ask<bool>;
    using ReDelegateInt = Ask<int32_t>;
    using ReDelegateFloat = Ask<float>;
    using ReDelegateBoolParam1 = Ask<bool, Any>;
    using CommonDelegateParam1 = Call<Any>;
    using CommonDelegateParam2 = Call<Any, Any>;
    using CommonDelegateParam3 = Call<Any, Any, Any>;
    using CommonDelegateParam4 = Call<Any, Any, Any, Any>;
    using CommonDelegateParam5 = Call<Any, Any, Any, Any, Any>;
    using CommonDelegateParam6 = Call<Any, Any, Any, Any, Any, Any>;
    using CommonDelegateParam7 = Call<Any, Any, Any, Any, Any, Any, Any>;
    using CommonReDelegateParam = Ask<Any>;
    using CommonReDelegateParam1 = Ask<Any, Any>;
    using CommonReDelegateParam2 = Ask<Any, Any, Any>;
    using CommonReDelegateParam3 = Ask<Any, Any, Any, Any>;
    using CommonReDelegateParam4 = Ask<Any, Any, Any, Any, Any>;
    using CommonReDelegateParam5 = Ask<Any, Any, Any, Any, Any, Any>;
};
