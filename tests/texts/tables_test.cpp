// Rows and columns of tables.
#include "texts/tables.h"
#include "editing/drag_state.h"
#include "qt/qt_system.h"
#include "rendering/layers_state.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"
#include "tools/handlers.h"

namespace tirva {
namespace {

struct Tables : FigureTest {
    object* table = make(classe_tabulate, {});
    std::vector<object*> numbers;

    Tables() {
        table->texts.resize(1);
        for (const char* text : {"3 450.00 cm", "1.2E-5", "90\u00B0"}) {
            object* number = point(0, 0);
            number->texts.resize(1);
            number->text()->text = text;
            add_parent(table, number);  // the column's header
            add_parent(table, number);
            numbers.push_back(number);
        }
    }
    void record() {
        drag.nouvelle_valeur_parceque_bouge = true;
        const_table_manuel(table);
    }
    void remove(int row, int column) {
        table->text()->sel_start = row;
        table->text()->sel_end = column;
        supprime_ligne_colonne(table);
    }
    auto& rows() { return table->text()->rows; }
    using cells = std::vector<std::vector<std::string>>;
};

TEST_F(Tables, RecordAndDelete) {
    record();
    const_obj(table);  // a plain recomputation adds nothing
    numbers[1]->flags |= FLAG_UNDEFINED;
    record();
    EXPECT_EQ(rows(), (cells{{"3 450.00", "1.2E-5", "90\u00B0"}, {"3 450.00", "--", "90\u00B0"}}));

    remove(0, 2);
    EXPECT_EQ(table->parents.size(), 4u);
    record();
    EXPECT_EQ(
        rows(),
        (cells{{"3 450.00", "90\u00B0"}, {"3 450.00", "90\u00B0"}, {"3 450.00", "90\u00B0"}}));
    remove(2, 0);
    EXPECT_EQ(rows().size(), 2u);
    remove(7, 9);  // nothing there
    EXPECT_EQ(rows().size(), 2u);
    remove(0, 1);
    remove(0, 1);
    EXPECT_TRUE(rows().empty() && table->parents.empty());
}

TEST_F(Tables, PointedAt) {
    QtSystem qt;
    sys = &qt;
    SmallDevice device(500, 300, false);
    layers.staticdisplaydevice = &device;
    TErec& text = *table->text();
    text.style.size = 12;
    text.pos = {100, 50};
    text.size = {400, 200};
    text.colwidth = {80, 0};  // 0: the usual
    int row, column;
    const int first = 100 + 5 + mouse_table_position({0, 0}, text, row, column);
    const int line = device.fi.highline;
    struct {
        TMPOINT where;
        int row, column;
    } cases[] = {{{102, 51}, HEADER_ROW, 0},   {{102, 50 + line + 1}, 1, 0},
                 {{102, 50 + 3 * line}, 2, 0}, {{first + 40, 52}, 0, 1},
                 {{first + 78, 52}, 0, -1},    {{first + 120, 52}, 0, 2},
                 {{first + 148, 52}, 0, -2},   {{first + 40, 50 + 2 * line}, 0, 0}};
    for (const auto& [where, expected_row, expected_column] : cases) {
        mouse_table_position(where, text, row, column);
        EXPECT_EQ(row, expected_row) << where.x - first << ' ' << where.y;
        EXPECT_EQ(column, expected_column) << where.x - first << ' ' << where.y;
    }
    sys = &no_system;
}

}  // namespace
}  // namespace tirva
