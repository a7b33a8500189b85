/*
 * Makes the base types and functions known to scripts by calling the describe function of each
 * area in turn.
 */
#include "src/base/register.h"

#include "src/base/bytes/string_helper.h"
#include "src/base/lifetime/disposable.h"
#include "src/base/log/log_wrapper.h"
#include "src/base/tasks/task_manager.h"
#include "src/base/time/time_util.h"

void RegisterBase()
{
    BaseUtil::DescribeDisposables();
    BaseUtil::DescribeTime();
    DescribeLog();
    DescribeStringHelper();
    DescribeTasks();
}
