// A line that rises over everything for a moment. The next one takes its place and begins anew.
#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/text.h"

namespace CSUI {

class UIToast {
public:
    explicit UIToast(
        tessel::SceneObject* res); // carries a view with the text and what moves; none: nothing is ever shown
    void Dispose();
    void ShowToast(const std::string& text);

private:
    void OnTweenComplete();

    tessel::Ref<tessel::SceneObject> m_Res;
    tessel::Ref<tessel::Text> m_ToastText;
    tessel::Ref<tessel::Transform> m_TweenRoot;
    std::shared_ptr<tessel::Tween> m_Tweener;
};

} // namespace CSUI
