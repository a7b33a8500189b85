// Small services on scene objects and texts, and shortcuts to the platform's preferences.
#pragma once
#include "engine/device/preferences.h"
#include "engine/scene/scene_object.h"

#include <string>
#include <vector>

struct GameTool {
    using SceneObject = tessel::SceneObject;
    using Transform = tessel::Transform;

    static bool IsActive(const SceneObject* obj) { return obj && obj->IsActiveInHierarchy(); }
    // Activating an object whose direct children are all inactive activates those too, by the same rule; deactivating
    // leaves them alone. None is ignored.
    static void SetActive(bool bActive, SceneObject* obj);
    static void SetActive(bool bActive, Transform* tf) { SetActive(bActive, tf ? tf->GetOwner() : nullptr); }
    template <class T>
    static void SetActive(bool bActive, const std::vector<T*>& all)
    {
        for (T* one : all)
            SetActive(bActive, one);
    }
    static void SetLayer(SceneObject* go, int layer); // with its whole tree

    // A copy with the name and the local placement of its source, beside it or below `parent`; then at a place or with
    // a rotation of its own in the world.
    static SceneObject* Inst(const SceneObject* go) { return Inst(go, go->GetTransform()->GetParent()); }
    static SceneObject* Inst(const SceneObject* go, Transform* parent);
    static SceneObject* Inst(const SceneObject* go, tessel::Vec3 posi, Transform* parent);
    static SceneObject* Inst(const SceneObject* go, tessel::Quat rota, Transform* parent);
    static SceneObject* Inst(const SceneObject* go, tessel::Vec3 posi, tessel::Quat rota, Transform* parent);
    template <class T, class... A>
    requires std::is_base_of_v<tessel::Component, T>
    static T* Inst(const T* comp, A... place) // the same with its object
    {
        SceneObject* copy = Inst(comp->GetOwner(), place...);
        return copy ? copy->Get<T>() : nullptr;
    }

    // Texts are measured in columns: a unit below 128 takes one, any other two, a line feed none.
    static std::u16string ValidLen(const std::u16string& tx, int len); // as much of the beginning as fits
    // Breaks at any unit. A blank or a mark stays behind the word before it, and still counts in the new line.
    static std::vector<std::u16string> BreakLines(const std::u16string& tx, int len); // never empty
    static std::u16string BreakLineComm(const std::u16string& tx, int len); // the same as one text; below 0: unbroken
    static std::u16string BreakLine(const std::u16string& tx, int len) { return BreakLineComm(tx, len); }
    static std::u16string BreakLinesWithN(const std::u16string& tx) { return tx; } // only where it has line feeds
    // Breaks between words only, and counts every unit as one. The text has a blank behind each word.
    static std::vector<std::u16string> BreakLinesDe(const std::u16string& tx, int len);
    static std::u16string BreakLineDe(const std::u16string& tx, int len);
    static std::u16string Concat(const std::vector<std::u16string>& texts); // with line feeds between them
    static bool IsAsc(char16_t c) { return c < 128; }
    static bool IsBlankDot(char16_t c) { return std::u16string_view(u" !,.\"'").find(c) != std::u16string_view::npos; }

    static std::string SysInfo(); // the device in some lines

    // Saved with the next save of the preferences.
    static bool HasPrefs(const std::string& key) { return tessel::Preferences::Has(key); }
    template <class T>
    static void SetPrefs(const std::string& key, const T& val)
    {
        tessel::Preferences::Set(key, val);
    }
    static int GetIntPrefs(const std::string& key, int dftVal = 0) { return tessel::Preferences::GetInt(key, dftVal); }
    static float GetFloatPrefs(const std::string& key, float dftVal = 0)
    {
        return tessel::Preferences::GetFloat(key, dftVal);
    }
    static std::string GetStrPrefs(const std::string& key, const std::string& dftVal = "")
    {
        return tessel::Preferences::GetString(key, dftVal);
    }
    static void DelPrefs() { tessel::Preferences::DeleteAll(); }
    static void DelPrefs(const std::string& key) { tessel::Preferences::Delete(key); }
};
