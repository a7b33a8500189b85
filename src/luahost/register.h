// Describes this folder's classes for scripts and templates.
#pragma once

void RegisterLuaHost();
