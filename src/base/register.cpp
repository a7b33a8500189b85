#include "src/base/register.h"

#include "src/base/disposable.h"
#include "src/base/log_wrapper.h"
#include "src/base/string_helper.h"
#include "src/base/task_manager.h"
#include "src/base/time_util.h"

void RegisterBase()
{
    BaseUtil::DescribeDisposables();
    BaseUtil::DescribeTime();
    DescribeLog();
    DescribeStringHelper();
    DescribeTasks();
}
