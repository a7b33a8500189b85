// What the platform answers when nobody has scripted anything else.
#pragma once
#include "engine/device/android.h"

#include <map>

namespace tessel {

// By "class.member". Called on the thread of whoever asks.
const std::map<std::string, Android::Answer>& ReadyAnswers();

} // namespace tessel
