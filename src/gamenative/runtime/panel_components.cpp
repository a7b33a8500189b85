/*
 * Components that panel templates name, and their descriptions for the engine. PanelOnDestroyHook
 * reports a panel's end to the scripts, and TextManager gives a text its font through GetFont when
 * it is created. DescribePanelComponents has to run before templates with them are read or the end
 * of a panel is written as JSON.
 */
#include "src/gamenative/runtime/panel_components.h"

#include "engine/data/json.h"
#include "engine/ui/text.h"
#include "src/gamenative/runtime/panel_manager.h"
#include "src/gamenative/runtime/qova_game_native.h"
#include "src/gamenative/runtime/qovagn_logger.h"

namespace {

struct PanelEventData {
    std::string type, content;
};

} // namespace

void PanelOnDestroyHook::OnDestroy()
{
    PanelManager::Forget(GetOwner()); // the scripts may create it anew as soon as they hear of its end
    constexpr std::string_view kMark = "_copy(Clone)";
    std::string name = GetOwner()->GetName();
    // Cuts the mark wherever it occurs: "tip_copy(Clone)" becomes "tip". The search goes on from
    // the cut, where the rest has moved up.
    for (size_t at = 0; (at = name.find(kMark, at)) != name.npos;)
        name.erase(at, kMark.size());
    QOVAGameNativeAPI::CmdToGameNative(tessel::Json::WriteRecord(PanelEventData{"DestroyByGame", name}));
}

void TextManager::OnCreate()
{
    auto* text = GetOwner()->Get<tessel::Text>();
    // Without a text, a font name or a GetFont the text keeps the font it has.
    if (!text || fontName.empty() || !GetFont)
        return;
    text->SetFont(GetFont(fontName));
    if (!text->GetFont())
        QOVAGNLogger::LogError(
            tessel::Format("the text \"{0}\" stays invisible: the game has registered no font \"{1}\"",
                           GetOwner()->GetName(), fontName));
}

void DescribePanelComponents()
{
    tessel::Describe<PanelEventData>("PanelEventData")
        .Data("type", &PanelEventData::type)
        .Data("content", &PanelEventData::content);
    tessel::Describe<PanelOnDestroyHook, tessel::Component>("PanelOnDestroyHook");
    tessel::Describe<TextManager, tessel::Component>("TextManager").Data("fontName", &TextManager::fontName);
}
