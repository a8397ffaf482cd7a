#include "texts/tables.h"

#include "base/palette.h"
#include "base/strings.h"
#include "figure/codes.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/store.h"
#include "platform/state.h"
#include "rendering/codes.h"
#include "rendering/devices.h"
#include "rendering/fonts.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "rendering/lines.h"
#include "rendering/pixels.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/state.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr int LARGEST = 16000;  // pixels that a table from a damaged file can have

struct table_drawing {
    DisplayDevice* device;
    object* table;
    TErec& te;
    TMCOLOR color, text_color;
    int left, top, width, height;
    int line, ascent, descent;
    int numbers;  // width of the first column

    table_drawing(DisplayDevice* d, object* obj)
        : device(d),
          table(obj),
          te(*obj->text()),
          color(get_color_of(obj)),
          text_color(color == BLANC ? BLANC : te.style.color),
          left(te.pos.h),
          top(te.pos.v) {
        SelectFontDD(device, te.style);
        line = std::max(device->fi.highline, 1);
        ascent = device->fi.ascent;
        descent = device->fi.descent;
        numbers = StringWidthDD(device, "999") + 5;
        measure();
    }
    void measure() {
        width = std::clamp(te.size.width, 0, LARGEST);
        height = std::clamp(te.size.height, 0, LARGEST);
    }
    int column_width(int k) {
        check_size_of_columnwidth(te, k + 1);
        if (te.colwidth[k] <= 0) te.colwidth[k] = COLUMN_WIDTH;
        return te.colwidth[k];
    }
    void fill(int x1, int y1, int x2, int y2, TMCOLOR c, bool opaque) {
        FillRectxyTMColorDD(device, left + x1, top + y1, left + x2, top + y2, c, opaque);
    }
    void rule(int x1, int y1, int x2, int y2, bool solid) {
        dess_droite(device, left + x1, top + y1, left + x2, top + y2, color, 0,
                    base_dotted_style[solid ? 0 : 1], STROKE_SEGMENT);
    }
    void clipped(int x, int baseline, const std::string& text, int room) {
        if (room <= 0) return;
        layers.clip_string_hori = true;
        layers.x1clip = 0;
        layers.x2clip = room;
        DrawStringTMColorDD(device, left + x, top + baseline, text, text_color);
        layers.clip_string_hori = false;
    }

    void ground(const tirva_win_info& figure) {
        te.size.width = std::max(te.size.width, numbers);
        measure();
        const TMCOLOR fill_color = get_fillcolor_of(table);
        if (table->settings.opaque || fill_color != figure.background_color)
            fill(0, 0, width, height, fill_color, table->settings.opaque);
    }
    int needed_width() {
        int needed = numbers;
        for (int k = 0; k < int(table->parents.size() / 2); ++k) needed += column_width(k);
        return needed;
    }
    void edited_cells() {
        const TMCOLOR highlight = color == BLANC ? BLANC : GRISclair;
        const int row = te.sel_start, column = te.sel_end;
        if (row > 0 && row <= height / line) {
            fill(0, row * line, width, std::min((row + 1) * line, height), highlight, true);
        } else if (row == 0 && column > 0 && column <= width) {
            int right = numbers;
            for (int k = 0; k < column; ++k) right += column_width(k);
            fill(right - column_width(column - 1), 0, std::min(right, width), height, highlight,
                 true);
        }
    }
    void grid() {
        for (int x = numbers, k = 0; x < width; x += column_width(k++))
            rule(x, 0, x, height, k == 0);
        for (int n = 0, y = line; y < height; ++n, y += line) {
            if (n) {
                const std::string number = std::to_string(n);
                DrawStringTMColorDD(device, left + numbers - 8 - StringWidthDD(device, number),
                                    top + ascent + n * line, number, text_color);
            }
            rule(0, y, width, y, n == 0);
        }
    }
    // Coordinates, "(2, 3)", have no words before them.
    static std::string letter_of(const object* coordinate) {
        const bool second = coordinate->math_info.format() == 1;
        if (coordinate->math_info.typeunite()) return second ? tetastr : rostr;
        return second ? "y" : "x";
    }
    // The words before the number in the text that shows a column's values.
    std::string header(std::size_t k) {
        const auto& parents = table->parents;
        if (2 * k >= parents.size() || !parents[2 * k]) return {};
        const object* text = parents[2 * k]->type->number == TYPE_TEXT
                                 ? parents[2 * k]
                                 : first_associated_text_to_number(parents[2 * k]);
        if (!text && 2 * k + 1 < parents.size())
            text = first_associated_text_to_number(parents[2 * k + 1]);
        if (!text || !text->text()) return {};
        const std::string& words = text->text()->text;
        if (words.starts_with("($") && 2 * k + 1 < parents.size() && parents[2 * k + 1] &&
            parents[2 * k + 1]->construction == &classe_equation)
            return letter_of(parents[2 * k + 1]);
        int length = 0;
        for (std::size_t i = 0; i < words.size(); ++i)
            if (is_insert_object(std::string_view(words).substr(i), text->included, length))
                return words.substr(0, i);
        return words;
    }
    void headers() {  // a pixel higher: a "y" would touch the line below
        for (int x = numbers + 1, k = 0; x < width; x += column_width(k++))
            clipped(x, ascent - 1, header(k), std::min(width - x, column_width(k)) - 2);
    }
    void values(bool all) {
        int baseline = ascent + line;
        for (std::size_t r = 0; r < te.rows.size() && baseline + descent <= height;
             ++r, baseline += line) {
            if (!all && r + 1 < te.rows.size()) continue;
            int x = numbers - 4;
            for (std::size_t k = 0; k < te.rows[r].size(); ++k) {
                x += column_width(int(k));
                if (x >= width) break;
                const std::string& cell = te.rows[r][k];
                const int room = std::min(StringWidthDD(device, cell), column_width(int(k)) - 5);
                clipped(x - room - 11, baseline, cell, room);
            }
        }
    }
};

}  // namespace

void widen_table(object* table) {
    if (!layers.staticdisplaydevice) return;
    int& width = table->text()->size.width;
    width = std::max(width, table_drawing(layers.staticdisplaydevice, table).needed_width());
}

void DrawTMTable(DisplayDevice* device, object* obj) {
    const tirva_win_info* figure = build.info;
    if (!figure || !obj->text()) return;
    const bool active = obj == figure->active_text;
    if (active && windows.texteditwindow) return;
    table_drawing table(device, obj);
    if (obj->flags & FLAG_ERASE) {
        const int edge = obj->settings.thickness;
        return table.fill(-edge - 1, -edge - 1, table.width + edge, table.height + edge, BLANC,
                          true);
    }
    const int parts = textedit.part_of_table_to_draw;
    if (!active && parts & TABLE_GRID) table.ground(*figure);
    if (active && parts & TABLE_GRID) table.edited_cells();
    if (parts & TABLE_GRID) {
        if (obj->settings.graph_type <= 1)
            dess_rect_court(device, table.left, table.top, table.left + table.width,
                            table.top + table.height, table.color, 1);
        table.grid();
    }
    if (parts & TABLE_HEADERS) table.headers();
    if (parts & (TABLE_VALUES | TABLE_LAST_ROW)) table.values(parts & TABLE_VALUES);
}

int mouse_table_position(TMPOINT where, const TErec& table, int& row, int& column) {
    row = column = 0;
    DisplayDevice* device = layers.staticdisplaydevice;
    if (!device) return 0;
    SelectFontDD(device, table.style);
    const int numbers = StringWidthDD(device, "999"), line = std::max(device->fi.highline, 1);
    const int right = table.pos.h + table.size.width, bottom = table.pos.v + table.size.height;
    int border = table.pos.h + numbers + 5;
    if (where.x > table.pos.h && where.x < border) {
        const int lines = (std::min(where.y, bottom) - table.pos.v - 1) / line;
        row = lines > 0 ? lines : HEADER_ROW;
    } else if (where.y > table.pos.v && where.y < table.pos.v + line) {
        const int count = int(table.colwidth.size());
        auto width = [&](int i) {
            return i < count && table.colwidth[i] ? table.colwidth[i] : COLUMN_WIDTH;
        };
        int passed = 0;
        while (passed < count && border < where.x && border < right) border += width(passed++);
        if (passed == 0) return numbers;
        column = border - where.x < 5                   ? -passed
                 : border + width(passed) - where.x < 5 ? -passed - 1
                                                        : passed;
    }
    return numbers;
}

void supprime_ligne_colonne(object* table) {
    TErec* text = table->text();
    if (!text) return;
    const std::size_t row = text->sel_start, column = text->sel_end;
    text->sel_start = text->sel_end = 0;
    if (row >= 1 && row <= text->rows.size()) {
        text->rows.erase(text->rows.begin() + row - 1);
    } else if (column >= 1 && 2 * column <= table->parents.size()) {
        remove_parent(table, 2 * column - 1);
        remove_parent(table, 2 * column - 2);
        for (auto& cells : text->rows)
            if (column <= cells.size()) cells.erase(cells.begin() + column - 1);
        if (table->parents.empty()) text->rows.clear();
    } else {
        return;
    }
    layers.offscreenhaschanged = true;
}

}  // namespace tirva
