// Describes this folder's classes for scripts and templates; once after Engine::Start.
#pragma once

void RegisterGameNative();
