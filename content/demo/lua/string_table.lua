-- Every localised label asks StringTable.Get for the text of its key.
local texts = {
    us = {
        camp_title = "The camp",
        chat_offer = "<b>%s:</b> 50 <sprite=chat_coin size=30 /> and a <sprite=chat_gem size=30 /> for whoever finds "
            .. "<a href=map>the lost map of the valley</a>. <anim type=Wave><color=#FFD257>Hurry!!!</color></anim>",
    },
}

StringTable = {}

function StringTable.Get(key)
    local own = texts[Localization.GetCurLanguage(true)] or texts.us
    return own[key] or texts.us[key] or key
end
