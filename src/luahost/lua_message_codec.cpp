// The bytes of a message, for whoever writes the other side. Format 1; "number" below is a whole number of any length,
// seven bits a byte, lowest first, the top bit set on all bytes but the last.
//
//   byte 1 (the format), number (class id, as unsigned 32 bits), fields to the end
//   field:   number (8 × field number + form), value
//   form 0   bool, int32, int64: number, with the sign lowest: 0 → 0, -1 → 1, 1 → 2, -2 → 3…
//   form 1   float: 4 bytes, little-endian
//   form 2   double: 8 bytes, little-endian
//   form 3   text: number (length), bytes
//   form 4   message: number (length), fields
//   form 5   list: number (length of the rest), byte (form of the items, never 5), items one after the other
//
// A reader skips field numbers that it does not know and leaves what is absent as it is. It refuses another format or
// class id, a form that is not that of the field's type, an int32 out of range, and everything that does not end where
// its length says. A message has at most 1 MiB and 16 levels. No bytes at all are a message without fields.
#include "src/luahost/lua_message_codec.h"

#include "engine/core/log.h"
#include "engine/core/name_hints.h"
#include "engine/data/text.h"
#include "src/base/log/log_wrapper.h"
#include "src/luahost/call_lua_wrapper.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <set>
#include <stdexcept>

using namespace tessel;

namespace {

constexpr uint8_t kFormat = 1;
constexpr size_t kMostBytes = 1 << 20;
constexpr int kMostLevels = 16;

enum Form : uint8_t { Whole, Float, Double, Text, Message, ListOf };

struct Definition;

struct FieldType {
    Form m_Form = Whole;
    int64_t m_Least = INT64_MIN, m_Most = INT64_MAX; // of a whole number
    bool m_IsBool = false, m_IsList = false;
    const Definition* m_Message = nullptr;
};
struct FieldDefinition {
    uint32_t m_Number;
    std::string m_Name;
    FieldType m_Type;
};
struct Definition {
    std::string m_Name;
    bool m_Defined = false; // others may refer to it before
    std::vector<FieldDefinition> m_Fields;
};

struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
};

const std::map<std::string, FieldType>& PlainTypes()
{
    static const std::map<std::string, FieldType> types = {
        {"bool", {.m_IsBool = true}},
        {"int32", {.m_Least = INT32_MIN, .m_Most = INT32_MAX}},
        {"int64", {}},
        {"float", {.m_Form = Float}},
        {"double", {.m_Form = Double}},
        {"text", {.m_Form = Text}},
    };
    return types;
}
std::string NameOfType(const FieldType& type)
{
    std::string name = type.m_Message ? type.m_Message->m_Name : "";
    for (auto& [plain, known] : PlainTypes())
        if (!type.m_Message && known.m_Form == type.m_Form && known.m_IsBool == type.m_IsBool &&
            known.m_Most == type.m_Most)
            name = plain;
    return name + (type.m_IsList ? "[]" : "");
}

constexpr const char* kTypes = "types are bool, int32, int64, float, double, text and the names of messages, "
                               "with [] behind them for a list";

Refusal Undefined(const std::string& message)
{
    return Refusal("the message '" + message + "' is not defined; " + kTypes);
}

// Definitions are never removed: they refer to each other.
class Store {
public:
    Definition& Slot(const std::string& name)
    {
        Definition& slot = m_Definitions[name];
        slot.m_Name = name;
        return slot;
    }
    const Definition& Find(const std::string& name) const
    {
        auto found = m_Definitions.find(name);
        if (found == m_Definitions.end() || !found->second.m_Defined)
            throw Undefined(name);
        return found->second;
    }
    FieldType TypeByName(std::string name)
    {
        // How other languages call types: nobody has a message of that name, which may be defined later.
        static const std::set<std::string> foreign = {"boolean", "byte",  "char",   "int",    "int8",   "int16",
                                                      "integer", "long",  "short",  "number", "str",    "string",
                                                      "uint",    "uint8", "uint16", "uint32", "uint64", "unsigned"};
        const bool isList = name.ends_with("[]");
        if (isList)
            name.resize(name.size() - 2);
        if (foreign.contains(name) && !m_Definitions.contains(name))
            throw std::runtime_error("'" + name + "' is no type: " + kTypes);
        const auto found = PlainTypes().find(name);
        FieldType type =
            found != PlainTypes().end() ? found->second : FieldType{.m_Form = Message, .m_Message = &Slot(name)};
        type.m_IsList = isList;
        return type;
    }

private:
    std::map<std::string, Definition> m_Definitions;
};

class Encoder {
    static constexpr int kMostLookedThrough = 8; // those of a long list are alike

public:
    void Header(int32_t key)
    {
        m_Bytes += static_cast<char>(kFormat);
        Number(static_cast<uint32_t>(key));
    }
    static std::string Given(Stack& s, int at)
    {
        int64_t whole = 0; // too large, perhaps
        const bool isWhole = s.m_Do->Kind(s, at) == ValueKind::Integer && s.m_Do->ToInteger(s, at, whole);
        return isWhole ? std::to_string(whole) : NameOf(s.m_Do->Kind(s, at));
    }
    void Fields(Stack& s, int table, const Definition& message, int level)
    {
        if (!message.m_Defined)
            throw Undefined(message.m_Name);
        if (level > kMostLevels)
            throw Refusal(message.m_Name + ": more than " + std::to_string(kMostLevels) + " levels");
        bool isPart = false, isEmpty = true;
        for (const FieldDefinition& field : message.m_Fields) {
            const int at = s.m_Do->PushField(s, table, field.m_Name);
            isPart |= s.m_Do->Kind(s, at) == ValueKind::None;
            if (s.m_Do->Kind(s, at) != ValueKind::None) {
                isEmpty = false;
                const auto& type = field.m_Type;
                Number(uint64_t(field.m_Number) << 3 | (type.m_IsList ? ListOf : type.m_Form));
                if (!(type.m_IsList ? Items(s, at, type, level) : Item(s, at, type, level)))
                    throw Refusal(message.m_Name + "." + field.m_Name + " does not take " + Given(s, at) + "; it is " +
                                  NameOfType(type));
                if (type.m_IsList && s.m_Do->Length(s, at) == 0 && s.m_Do->CountAll(s, at) > 0)
                    Log::Once(LogKind::Warning, "Nothing of " + message.m_Name + "." + field.m_Name +
                                                    " is sent: it takes a list, { … }, and got named fields");
            }
            s.m_Do->Pop(s, 1);
            if (m_Bytes.size() > kMostBytes)
                throw Refusal(message.m_Name + ": more than " + std::to_string(kMostBytes) + " bytes");
        }
        if (isEmpty && s.m_Do->Length(s, table) > 0)
            Log::Once(LogKind::Warning,
                      "Nothing of a message " + message.m_Name + " is sent: it takes named fields, and got a list");
        if (isPart && m_LookedThrough++ < kMostLookedThrough) // of a misspelt field the right one is absent
            TellUnknown(*s.m_Do->ToScript(s, table), message);
    }
    const std::string& Bytes() const { return m_Bytes; }

private:
    // Scripts keep more in a message: its class id and flag, functions, and what is their own, with a line before it.
    static void TellUnknown(ScriptRef& table, const Definition& message)
    {
        std::vector<std::string> names;
        for (const FieldDefinition& field : message.m_Fields)
            names.push_back(field.m_Name);
        table.Each([&](const Value& key, const Value& value) {
            const std::string name = key.To<std::string>();
            if (!name.empty() && name[0] != '_' && name != "clsid" && name != "flag" &&
                value.Kind() != ValueKind::Function && std::ranges::find(names, name) == names.end())
                Log::Once(LogKind::Warning, "The message " + message.m_Name + " has no field \"" + name + "\"" +
                                                WhatThereIs(name, names));
        });
    }

    void Number(uint64_t value)
    {
        for (; value >= 0x80; value >>= 7)
            m_Bytes += static_cast<char>(value | 0x80);
        m_Bytes += static_cast<char>(value);
    }
    template <class F>
    void Measured(F write) // its length, which is known afterwards, comes first
    {
        std::string outer = std::exchange(m_Bytes, {});
        write();
        std::swap(outer, m_Bytes);
        Number(outer.size());
        m_Bytes += outer;
    }
    template <class T>
    void Raw(T value)
    {
        static_assert(std::endian::native == std::endian::little);
        m_Bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    bool Items(Stack& s, int list, const FieldType& type, int level)
    {
        if (s.m_Do->Kind(s, list) != ValueKind::Table)
            return false;
        bool fits = true;
        Measured([&] {
            m_Bytes += static_cast<char>(type.m_Form);
            for (int i = 0, count = s.m_Do->Length(s, list); i < count && fits; ++i) {
                fits = Item(s, s.m_Do->PushItem(s, list, i), type, level);
                s.m_Do->Pop(s, 1);
            }
        });
        return fits;
    }
    bool Item(Stack& s, int i, const FieldType& type, int level)
    {
        int64_t whole = 0;
        double number = 0;
        std::string_view text;
        switch (type.m_Form) {
        case Whole:
            if (type.m_IsBool && s.m_Do->Kind(s, i) == ValueKind::Bool)
                whole = s.m_Do->ToBool(s, i);
            else if (type.m_IsBool || !s.m_Do->ToInteger(s, i, whole) || whole < type.m_Least || whole > type.m_Most)
                return false;
            Number(uint64_t(whole) << 1 ^ uint64_t(whole >> 63));
            return true;
        case Float:
        case Double:
            if (!s.m_Do->ToNumber(s, i, number))
                return false;
            type.m_Form == Float ? Raw(static_cast<float>(number)) : Raw(number);
            return true;
        case Text:
            if (!s.m_Do->ToText(s, i, text))
                return false;
            Number(text.size());
            m_Bytes += text;
            return true;
        default:
            if (s.m_Do->Kind(s, i) != ValueKind::Table)
                return false;
            Measured([&] { Fields(s, i, *type.m_Message, level + 1); });
            return true;
        }
    }

    std::string m_Bytes;
    int m_LookedThrough = 0;
};

class Decoder {
public:
    explicit Decoder(std::string_view bytes) : m_Rest(bytes) {}

    void Header(int32_t key)
    {
        if (m_Rest.size() > kMostBytes)
            throw Refusal("more than " + std::to_string(kMostBytes) + " bytes");
        if (uint8_t format = uint8_t(Take(1)[0]); format != kFormat)
            throw Refusal("format " + std::to_string(format) + " is not known");
        if (uint64_t id = Number(); id != static_cast<uint32_t>(key))
            throw Refusal("it is message " + std::to_string(static_cast<int32_t>(id)) + ", not " + std::to_string(key));
    }
    // Into the table on top of the stack.
    void Fields(Stack& s, const Definition& message, int level)
    {
        if (!message.m_Defined)
            throw Undefined(message.m_Name);
        if (level > kMostLevels)
            throw Refusal(message.m_Name + ": more than " + std::to_string(kMostLevels) + " levels");
        while (!m_Rest.empty()) {
            const uint64_t head = Number();
            const Form form = static_cast<Form>(head & 7);
            const FieldDefinition* field = nullptr;
            for (auto& known : message.m_Fields)
                if (known.m_Number == head >> 3)
                    field = &known;
            if (!field) {
                Skip(form);
                continue;
            }
            if (form != (field->m_Type.m_IsList ? ListOf : field->m_Type.m_Form))
                throw Refusal(message.m_Name + "." + field->m_Name + " comes in form " + std::to_string(form));
            form == ListOf ? Items(s, *field, level) : Item(s, field->m_Type, level);
            s.m_Do->SetField(s, field->m_Name);
        }
    }

private:
    std::string_view Take(uint64_t size)
    {
        if (size > m_Rest.size())
            throw Refusal("it ends too early");
        std::string_view taken = m_Rest.substr(0, size);
        m_Rest.remove_prefix(size);
        return taken;
    }
    uint64_t Number()
    {
        uint64_t value = 0;
        for (int shift = 0; shift < 64; shift += 7) {
            const uint8_t byte = uint8_t(Take(1)[0]);
            value |= uint64_t(byte & 0x7f) << shift;
            if (byte < 0x80)
                return value;
        }
        throw Refusal("a number is too long");
    }
    void Skip(Form form)
    {
        if (form == Whole)
            Number();
        else if (form <= ListOf)
            Take(form == Float ? 4 : form == Double ? 8 : Number());
        else
            throw Refusal("form " + std::to_string(form) + " is not known");
    }
    template <class T>
    T Raw()
    {
        T value;
        std::memcpy(&value, Take(sizeof value).data(), sizeof value);
        return value;
    }
    void Items(Stack& s, const FieldDefinition& field, int level)
    {
        Decoder items(Take(Number()));
        if (items.Take(1)[0] != static_cast<char>(field.m_Type.m_Form))
            throw Refusal(field.m_Name + ": its items come in another form");
        s.m_Do->NewTable(s, 0);
        for (int i = 0; !items.m_Rest.empty(); ++i) {
            items.Item(s, field.m_Type, level);
            s.m_Do->SetItem(s, i);
        }
    }
    void Item(Stack& s, const FieldType& type, int level)
    {
        switch (type.m_Form) {
        case Whole: {
            const uint64_t number = Number();
            const int64_t whole = int64_t(number >> 1) ^ -int64_t(number & 1);
            if (whole < type.m_Least || whole > type.m_Most)
                throw Refusal(std::to_string(whole) + " is out of range");
            return type.m_IsBool ? s.m_Do->PushBool(s, whole) : s.m_Do->PushInteger(s, whole);
        }
        case Float:
            return s.m_Do->PushNumber(s, Raw<float>());
        case Double:
            return s.m_Do->PushNumber(s, Raw<double>());
        case Text:
            return s.m_Do->PushText(s, Take(Number()));
        default: {
            Decoder inner(Take(Number()));
            s.m_Do->NewTable(s, -1);
            inner.Fields(s, *type.m_Message, level + 1);
        }
        }
    }

    std::string_view m_Rest;
};

/// @gives DefineMessage(name, {{number, field, type}}): what a message of that name holds; a later one replaces it.
/// Types: "bool", "int32", "int64", "float", "double", "text" (any bytes), the name of another message, and with "[]"
/// behind it a list of each: "int32[]". A field that the table lacks isn't sent. Its number stays with it for ever.
/// An "int64" beyond 2^53 compares as usual, but is no key of a table: take tostring(id) there.
int Define(Store& store, Stack& s)
{
    std::string name, type;
    std::vector<FieldDefinition> fields;
    if (!Pass<std::string>::Read(s, 0, name) || name.empty() || s.m_Do->Kind(s, 1) != ValueKind::Table)
        throw std::runtime_error("DefineMessage needs a name and a list of fields");
    for (int i = 0; i < s.m_Do->Length(s, 1); ++i) {
        const int at = s.m_Do->PushItem(s, 1, i);
        FieldDefinition field{};
        const bool fits = Pass<uint32_t>::Read(s, s.m_Do->PushItem(s, at, 0), field.m_Number) &&
                          Pass<std::string>::Read(s, s.m_Do->PushItem(s, at, 1), field.m_Name) &&
                          Pass<std::string>::Read(s, s.m_Do->PushItem(s, at, 2), type);
        for (auto& other : fields)
            if (other.m_Number == field.m_Number || other.m_Name == field.m_Name)
                throw std::runtime_error("DefineMessage " + name + ": '" + field.m_Name +
                                         "' has the name or number of another field");
        if (!fits || field.m_Number == 0 || field.m_Name.empty() || type.empty())
            throw std::runtime_error("DefineMessage " + name + ": field " + std::to_string(i + 1) +
                                     " is no { number, name, type }");
        try {
            field.m_Type = store.TypeByName(type);
        } catch (const std::exception& error) {
            throw std::runtime_error("DefineMessage " + name + ", " + field.m_Name + ": " + error.what());
        }
        fields.push_back(std::move(field));
        s.m_Do->Pop(s, 4);
    }
    Definition& slot = store.Slot(name);
    slot.m_Fields = std::move(fields);
    slot.m_Defined = true;
    return 0;
}

// A refusal is an answer of the codec: none and the reason.
template <class F>
int Answer(Stack& s, F work)
{
    try {
        work();
    } catch (const Refusal& refusal) {
        PushResult(s, Value());
        PushResult(s, std::string_view(refusal.what()));
    }
    return s.m_Results;
}

// LuaEncodeMessage(name, encrypt, class id, table) → true, bytes. `encrypt` is part of the call and asks nothing of
// this format: the two ends of a message do not pass the same one.
int Encode(const Store& store, Stack& s)
{
    return Answer(s, [&] {
        Encoder encoder;
        encoder.Header(s.m_Do->ToValue(s, 2).To<int32_t>());
        if (s.m_Do->Kind(s, 3) != ValueKind::Table)
            throw Refusal("the message is no table");
        encoder.Fields(s, 3, store.Find(s.m_Do->ToValue(s, 0).To<std::string>()), 1);
        PushResult(s, true);
        PushResult(s, encoder.Bytes());
    });
}

std::string_view s_Received; // what LuaFromStream is decoding: no script reads from another address

// LuaDecodeMessage(name, encrypt, class id, address, length, table) → true, with the fields in the table.
int Decode(const Store& store, Stack& s)
{
    return Answer(s, [&] {
        const void* address = s.m_Do->ToValue(s, 3).To<Pointer>().m_Address;
        const int64_t length = s.m_Do->ToValue(s, 4).To<int64_t>();
        if (s.m_Count != 6 || s.m_Do->Kind(s, 5) != ValueKind::Table ||
            (length && (address != s_Received.data() || length != int64_t(s_Received.size()))))
            throw Refusal("LuaDecodeMessage does not take these arguments");
        const Definition& message = store.Find(s.m_Do->ToValue(s, 0).To<std::string>());
        if (length) {
            Decoder decoder(s_Received);
            decoder.Header(s.m_Do->ToValue(s, 2).To<int32_t>());
            decoder.Fields(s, message, 1);
        }
        PushResult(s, true);
    });
}

struct Direction { // as the log names it
    std::string m_Operation, m_Function, m_Verb;
};
const Direction s_ToStream{"LuaState.LuaToStream", "LuaEncodeMessage", "encode"};
const Direction s_FromStream{"LuaState.LuaFromStream", "LuaDecodeMessage", "decode"};

// Calls one of the two functions above; false when it raised or refused.
template <class F, class G>
bool Call(LuaState& lua, const Direction& direction, const std::string& name, F push, G take,
          const LuaMessageCodec::Complain& complain = nullptr)
{
    const auto& [operation, function, verb] = direction;
    const auto fail = [&](const std::string& reason) { complain ? complain(reason) : LogWrapper::LogError(reason); };
    bool done = false;
    try {
        Script codec = CallLuaWrapper::Find(lua, function);
        if (!codec)
            throw std::runtime_error("there is no such function");
        codec->Run(push, [&](Stack& s) {
            if ((done = s.m_Do->Kind(s, 0) != ValueKind::None))
                take(s);
            else
                fail(operation + ", " + verb + " error " + LuaState::TextOf(s, 1));
        });
    } catch (const std::exception& error) {
        fail(operation + ", pcall " + function + " fail, " + name + ", " + error.what());
        return false;
    }
    return done;
}

} // namespace

void LuaMessageCodec::Install(LuaState& lua)
{
    auto store = std::make_shared<Store>();
    auto set = [&](const char* name, auto function) {
        lua.SetGlobal(name, Callable(std::make_shared<const std::function<int(Stack&)>>(
                                [store, function](Stack& s) { return function(*store, s); })));
    };
    set("DefineMessage", Define);
    set("LuaEncodeMessage", Encode);
    set("LuaDecodeMessage", Decode);
}

bool LuaMessageCodec::LuaToStream(LuaState& lua, const Script& table, const std::string& name, bool, int32_t key,
                                  std::string& to)
{
    return Call(
        lua, s_ToStream, name,
        [&](Stack& s) {
            s.m_Do->PushText(s, name);
            s.m_Do->PushBool(s, true);
            s.m_Do->PushInteger(s, key);
            s.m_Do->PushScript(s, table);
        },
        [&](Stack& s) { Pass<std::string>::Read(s, 1, to); });
}

bool LuaMessageCodec::LuaFromStream(LuaState& lua, const Script& table, std::string_view bytes, const std::string& name,
                                    bool encrypt, int32_t key, const Complain& complain)
{
    s_Received = bytes;
    const bool done = Call(
        lua, s_FromStream, name,
        [&](Stack& s) {
            s.m_Do->PushText(s, name);
            s.m_Do->PushBool(s, encrypt);
            s.m_Do->PushInteger(s, key);
            s.m_Do->PushValue(s, Pointer{const_cast<char*>(bytes.data())});
            s.m_Do->PushInteger(s, static_cast<int64_t>(bytes.size()));
            s.m_Do->PushScript(s, table);
        },
        [](Stack&) {}, complain);
    s_Received = {};
    return done;
}
