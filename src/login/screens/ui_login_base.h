// What every screen of the login has: a template below the shared root, its objects by name, texts, buttons, and the
// input lock. An object that a template lacks costs an error line and nothing else.
//
// Screens are engine objects: a Ref tells a task whether its screen is still there, and `this` stays good inside the
// handler that closes it.
#pragma once
#include "engine/core/delegate.h"
#include "src/login/account/auth_records.h"
#include "src/login/screens/ui_login_ui_name.h"
#include "src/ui/core/ui_view.h"

#include <functional>

namespace tessel {
class Text;
}

// Beside a label: it shows this text of the login's table.
class UILoginLocalization : public tessel::Component {
public:
    const std::string& Key() const { return mKey; }

    std::string mKey;
};

class UILoginBase : public tessel::Object {
public:
    using Action = tessel::Delegate<void()>; // may be none

    // None, with an error line and a toast, when its template does not load.
    template <class T>
    static T* CreateUI()
    {
        T* screen = new T;
        return Open(screen) ? screen : nullptr;
    }
    static void DestroyUI(UILoginBase* ui);                                    // none: nothing
    static std::vector<tessel::Ref<UILoginBase>> GetUI(std::string_view name); // open screens of that template
    static void DestroyAll();

    virtual const char* UIName() const = 0; // its template
    bool Init();                            // false: the screen cannot be built, and is gone
    void Destroy() { DestroyUI(this); }

    // What screens and their parts use.
    static std::string GetString(const std::string& key);
    static void ShowToast(const std::string& msg);
    static void Toast(const std::string& key) { ShowToast(GetString(key)); }
    static void ShowFailure(const AccountAnswer& answer); // tells why the request failed
    static void Lock();
    static void UnLock(bool force);

    // The objects that the template's view lists.
    tessel::SceneObject* Part(const std::string& name) const;
    template <class T>
    T* Part(const std::string& name) const
    {
        return mUIView ? mUIView->GetUIComponent<T>(name) : nullptr;
    }
    void Show(const std::string& name, bool isShown) const { UIView::SetActive(Part(name), isShown); }
    bool IsShown(const std::string& name) const;
    void SetLabel(const std::string& name, const std::string& text) const;
    static void MarkCut(tessel::Text* label);         // "…" behind what it has room for, when that is not all
    std::string Typed(const std::string& name) const; // into an input field
    // A row of a list: an active copy of `pattern` at the end of "Content", or none.
    UIView* AddRow(const std::string& pattern) const;

    // Each replaces the object's handler of that kind. Once the screen is closed, none is called.
    void RegisterButtonOnClickEvent(tessel::SceneObject* go, Action onClick, bool isPlayAudio = true);
    void RegisterButtonEvent(tessel::SceneObject* go, Action downEvent, Action upEvent, bool isPlayAudio = true);
    void OnClick(const std::string& name, Action action) { RegisterButtonOnClickEvent(Part(name), std::move(action)); }
    // `pressedLook` shows while the button is held.
    void OnRelease(const std::string& name, const std::string& pressedLook, Action action, bool isPlayAudio = true);
    void OnClickClose(const std::string& name, Action then); // the screen closes first

    tessel::RoutineHandle StartRoutine(tessel::Routine routine) // it ends with the screen
    {
        return mUIView ? mUIView->StartRoutine(std::move(routine)) : nullptr;
    }

protected:
    // Gives `show` each second that is left, down to 1. It runs on while the player is in another application.
    static tessel::Routine CountDown(int seconds, std::function<void(int left)> show);

    virtual void OnInit() {}
    virtual void OnDestroy() {}
    void OnDying() final;

    static tessel::SceneObject* RootCanvas(); // the parent of "ROOT"; none before the first screen

    tessel::Ref<tessel::SceneObject> mUI;
    tessel::Ref<UIView> mUIView;

private:
    static bool Open(UILoginBase* screen);
    void Localize() const;
};

void DescribeUILoginLocalization();
