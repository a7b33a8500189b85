/*
 * Makes a freshly started engine ready for the client in one straight run without a result to
 * check. State of an earlier run is cleared and the folders are connected first; then come the
 * engine's modules, the client's own, and last the classes of this folder. The caller starts the
 * engine before and adds components to the scene afterwards, as the script tests do.
 */
#include "src/boot/register.h"

#include "engine/animation/register.h"
#include "engine/assets/register.h"
#include "engine/audio/register.h"
#include "engine/render/register.h"
#include "engine/ui/register.h"
#include "src/app/register.h"
#include "src/audio/register.h"
#include "src/base/log/debug_helper.h"
#include "src/base/register.h"
#include "src/boot/app.h"
#include "src/boot/connect_folders.h"
#include "src/boot/debug_overlays.h"
#include "src/boot/game_main.h"
#include "src/boot/smoking_test_agent.h"
#include "src/effects/register.h"
#include "src/gamenative/register.h"
#include "src/hotupdate/register.h"
#include "src/login/register.h"
#include "src/luahost/register.h"
#include "src/net/message/register.h"
#include "src/net/transport/register.h"
#include "src/render/register.h"
#include "src/resource/register.h"
#include "src/sdk/register.h"
#include "src/ui/core/register.h"
#include "src/ui/scroll/register.h"
#include "src/ui/text/register.h"
#include "src/ui/widgets/register.h"

void RegisterClient()
{
    // One process can start the engine many times: the script tests do so with each Start of their
    // fixture.
    DebugHelper::Reset(); // of an earlier run in this process
    ConnectFolders();
    tessel::RegisterAssets();
    tessel::RegisterRender();
    tessel::RegisterUi();
    tessel::RegisterAnimation();
    tessel::RegisterAudio();
    RegisterBase();
    RegisterApp();
    RegisterSdk();
    RegisterResource();
    RegisterLuaHost();
    BaseUtil::RegisterNetTransport();
    BaseUtil::RegisterNetMessage();
    RegisterRenderQuality();
    RegisterUiCore();
    RegisterSound();
    RegisterUiText();
    RegisterUiWidgets();
    RegisterUiScroll();
    RegisterEffects();
    RegisterHotUpdate();
    RegisterGameNative();
    RegisterLogin();
    DescribeGameMain();
    DescribeApp();
    DescribeDebugOverlays();
    // More than a description: it also works out the file paths of SmokingTestHub from
    // Application::GetDataPath(), so the application must be set up by now.
    DescribeSmokingTest();
}
