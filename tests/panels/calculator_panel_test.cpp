// The calculator's messages in the room that its keys leave them.
#include "interaction/choice.h"
#include "measures/state.h"
#include "support/user_at_pages.h"
#include "tools/calculator.h"

#include <QLineEdit>

namespace tirva {
namespace {

struct CalculatorOnAPage : UserAtPages {};

TEST_F(CalculatorOnAPage, ShowsItsMessagesWhole) {
    for (const char* language : {"French", "English US"})
        for (int size : {9, 12}) {
            ASSERT_TRUE(loadLanguageFile(language));
            pages[0]->setFont(QFont("Sans Serif", size));
            take_tool_of(&classe_calculate);
            show_calculate(nullptr);
            for (const char* formula : {"1)", "(1+", "1+", "1?", "sqrt(-1)", "arcsin(2)",
                                        "(-1)^0.5", "0^0", "exp(999)-exp(999)"}) {
                calc.items->setDlgItemText(CALC_FORMULA, formula);
                valide_formule();
                auto* result = static_cast<QLineEdit*>(
                    static_cast<QtDialogItems*>(calc.items)->getDlgItem(CALC_RESULT));
                result->grab();  // scrolls
                const std::string message = result->text().toStdString();
                EXPECT_GT(message.size(), 9u) << formula;
                EXPECT_EQ(result->cursorPositionAt({0, 9}), 0) << message;
                EXPECT_EQ(result->cursorPositionAt({result->width(), 9}), result->text().size())
                    << message;
            }
            CalculateProc(*calc.items, WM_COMMAND, CALC_QUIT);
        }
}

}  // namespace
}  // namespace tirva
