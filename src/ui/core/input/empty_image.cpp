/*
 * Makes EmptyImage known by name as a kind of Graphic.
 */
#include "src/ui/core/input/empty_image.h"

void DescribeEmptyImage()
{
    tessel::Describe<EmptyImage, tessel::Graphic>("EmptyImage");
}
