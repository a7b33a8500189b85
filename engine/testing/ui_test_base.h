// What tests of screens share: a running engine, an event system, and objects written as template text.
#pragma once
#include "engine/assets/register.h"
#include "engine/render/register.h"
#include "engine/scene/scene_test_base.h"
#include "engine/scene/template.h"
#include "engine/testing/pointer_player.h"
#include "engine/ui/event_system.h"
#include "engine/ui/register.h"

namespace tessel {

inline SceneObject* ShowTemplate(const char* json, Transform* parent = nullptr)
{
    Template* made = Template::FromText("test", json);
    SceneObject* object = Clone(*made->Root(), parent);
    object->SetName(made->Root()->GetName());
    DestroyNow(made);
    return object;
}

class UiTest : public SceneTest {
protected:
    UiTest()
    {
        RegisterAssets();
        RegisterRender();
        RegisterUi();
        (new SceneObject("Events"))->Add<EventSystem>();
    }
};

} // namespace tessel
