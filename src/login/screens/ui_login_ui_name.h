// The templates of the login.
#pragma once

// Holds the template file names that the screens return from UIName. The constant and the file can
// differ: UILoginMain means "UILoginMainNew.prefab" and UILoginNotice means
// "UINoticeBeforeLogin.prefab", so search for a template by its value. The values are string
// literals, so the pointers stay valid for the whole run and nobody has to free them.
struct UILoginUIName {
    static constexpr const char* UILoginRoot = "UILoginRoot.prefab";
    static constexpr const char* UILoginOVRoot = "UILoginOVRoot.prefab";
    static constexpr const char* UILoginMain = "UILoginMainNew.prefab";
    static constexpr const char* UILoginProtocol = "UILoginProtocol.prefab";
    static constexpr const char* UILoginRegisterOrForget = "UILoginRegisterOrForget.prefab";
    static constexpr const char* UILoginSelectChannel = "UILoginSelectChannel.prefab";
    static constexpr const char* UILoginSelectCountry = "UILoginSelectCountry.prefab";
    static constexpr const char* UILoginSelectZone = "UILoginSelectZone.prefab";
    static constexpr const char* UILoginTips = "UILoginTips.prefab";
    static constexpr const char* UILoginEEA = "UILoginEEA.prefab";
    static constexpr const char* UILoginParentMail = "UILoginParentMail.prefab";
    static constexpr const char* UILoginNotice = "UINoticeBeforeLogin.prefab";
    static constexpr const char* UILoginDeleteAcount = "UILoginDeleteAcount.prefab";
    static constexpr const char* UILoginKorea = "UILoginKorea.prefab";
};
