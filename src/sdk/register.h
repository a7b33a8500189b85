// Describes the SDK's classes for scripts.
#pragma once

void RegisterSdk();
