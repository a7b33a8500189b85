// What scripts see of the device. Each stands at the end of its class's source.
#pragma once

namespace tessel {

void DescribeApplication();
void DescribeInput();
void DescribePreferences();
void DescribeScreen();
void DescribeSystemInfo();

} // namespace tessel
