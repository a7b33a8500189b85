-- A line of the chat: two pictures, a link that runs over the line break, and a waving word.
local chat = {}

function chat.show(parent)
    local panel = UIHelper.GetGameObject("ChatPanel.prefab")
    panel.Transform:SetParent(parent, false)
    local line = panel:GetInChildren("UIRichText")
    line.onHrefClick = function(target) print("the player follows the link to " .. target) end
    line:SetText(StringTable.Get("chat_offer"):format("Ann"))
end

return chat
