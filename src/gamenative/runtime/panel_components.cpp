#include "src/gamenative/runtime/panel_components.h"

#include "engine/data/json.h"
#include "engine/ui/text.h"
#include "src/gamenative/runtime/qova_game_native.h"

namespace {

struct PanelEventData {
    std::string type, content;
};

} // namespace

void PanelOnDestroyHook::OnDestroy()
{
    constexpr std::string_view kMark = "_copy(Clone)";
    std::string name = GetOwner()->GetName();
    for (size_t at = 0; (at = name.find(kMark, at)) != name.npos;)
        name.erase(at, kMark.size());
    QOVAGameNativeAPI::CmdToGameNative(tessel::Json::WriteRecord(PanelEventData{"DestroyByGame", name}));
}

void TextManager::OnCreate()
{
    if (auto* text = GetOwner()->Get<tessel::Text>(); text && !fontName.empty() && GetFont)
        text->SetFont(GetFont(fontName));
}

void DescribePanelComponents()
{
    tessel::Describe<PanelEventData>("PanelEventData")
        .Data("type", &PanelEventData::type)
        .Data("content", &PanelEventData::content);
    tessel::Describe<PanelOnDestroyHook, tessel::Component>("PanelOnDestroyHook");
    tessel::Describe<TextManager, tessel::Component>("TextManager").Data("fontName", &TextManager::fontName);
}
