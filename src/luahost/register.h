// Describes what scripts and templates use of the Lua host, and lets the exception hook find the scripts. Once, at
// boot.
#pragma once

void RegisterLuaHost();
