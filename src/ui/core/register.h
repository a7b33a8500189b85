#pragma once

void RegisterUiCore(); // once after Engine::Start and the engine's own registrations
