// The road of the login, from the opening movie to the start button: one routine holds its steps in their order.
//
// A step fires an event for what the screens are to show, and waits for the player, a server or the SDK. Buttons and
// dialogs begin the road at a step. There is one road: who begins it ends the one that was under way.
#pragma once
#include "engine/core/routine.h"
#include "engine/core/turn.h"
#include "src/login/account/auth_records.h"

enum class LoginStep {
    Movie, // at a first start
    Consent,
    Zones,
    SignIn, // through the account portal
    Zone,   // the choice of one
    Start,  // the start button, and the notice before it

    // Another way to the zones: the account of a channel may be about to be deleted.
    CachedAccount,
    Deletion,
    KeepAccount, // calls it off
};

class LoginRoad {
public:
    static void Begin(LoginStep step);
    static void AuthorityLoginTargetChannel(int32_t channelID, CustomAccountForm customAccountInfo);
    static void End(); // nobody is on his way any more

private:
    using Turn = tessel::Turn;
    using Routine = tessel::Routine;

    static Routine Walk(LoginStep from, Turn road);

    // The steps. One that leads nowhere stops the player where he is: he may touch the screen again.
    static void Stop();
    static Routine PlayOP(Turn road);
    static Routine ReqZone(Turn road);
    static Routine OvInit(Turn road);
    static Routine OvAutoAuthority(Turn road);
    static Routine OpenSelectZone(Turn road);
    static Routine AutoAuthority(Turn road);
    static Routine AutorityLoginCoro(int32_t channelID, CustomAccountForm customAccountInfo, Turn road);
    static Routine ReqDSRinfo(Turn road);
    static Routine ReqDSRCancel(Turn road);

    inline static tessel::Turns s_Roads;
};
