// What scripts see of time and scenes. Each stands at the end of its class's source.
#pragma once

namespace tessel {

void DescribeScenes();
void DescribeTime();

} // namespace tessel
