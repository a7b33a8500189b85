#pragma once

void RegisterRenderQuality(); // what templates and cameras may carry
