#include "src/ui/widgets/ui_input_field_validator_tmp.h"

#include "engine/testing/ui_test_base.h"
#include "src/ui/core/ui_helper.h"

using namespace tessel;

TEST_F(UiTest, TypedTextsGetNoTags)
{
    DescribeInputFieldValidator();
    auto* validator = dynamic_cast<UIInputFieldValidatorTMP*>(UIHelper::CreateTMPInputValidator());
    ASSERT_TRUE(validator);
    std::u16string text = u"ad";
    int32_t caret = 1;
    for (char16_t unit : {u'b', u'<', char16_t(0), u'>', u'数'})
        EXPECT_EQ(validator->Validate(text, caret, unit), unit);
    EXPECT_EQ(text, u"ab>数d");
    EXPECT_EQ(caret, 4);
}
