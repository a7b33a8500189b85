#pragma once

void RegisterEffects(); // what templates and cameras may carry
