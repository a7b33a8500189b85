// What the publisher's scripts call as "QOVAGameNative". Results that take time come to GameNativeSDK.OnSDKEvent, with
// the caller's id, possibly inside the call.
#pragma once
#include "engine/core/delegate.h"

namespace tessel {
class SceneObject;
class Texture;
class Type;
} // namespace tessel

struct QOVAGameNativeToLua {
    using Text = const std::string&;

    // These and those of the core, the panels, the assets and the timers that scripts call as they are. It is no
    // described class, or the game's own scripts would get it too.
    static const tessel::Type& Functions();

    static void CreatePanel(Text callId, Text panelName, Text assetName);
    static void ClosePanel(Text panelName, Text assetBundleName, bool removeAsset);
    static bool AddWidgetToNode(Text parentPath, tessel::SceneObject* widget, Text depth);

    static int LoadResourceFile(Text filePath, Text fileName); // always 0
    static bool CheckResourceFileName(Text fileName);          // does it suit this device?
    static void LoadDefaultActivityLuaBundle();
    static void ShowImage(Text callId, Text filePath, tessel::SceneObject* go);
    static tessel::Texture* LoadTexture(Text texPath);

    // Nothing happens where the game has registered no function.
    static void PlaySound(Text soundName);
    static void CallShowItem(tessel::SceneObject* mountPointObj, uint32_t id, uint32_t count, bool withTips,
                             Text extraParams);
    static void CallShowItemIcon(tessel::SceneObject* imageObj, uint32_t id, Text extraParams);
    static std::string GetCurrency();
    static void RefreshUserDataTokens();

    static int TimerOnce(Text name, float second, tessel::Delegate<void()> callback);
    static int TimerLoop(Text name, float second, tessel::Delegate<void()> callback);
};
