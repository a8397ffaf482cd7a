// Records of the previous edition's text format.
#include "base/numbers.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "figure/file_codes.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "files/exchange/building.h"
#include "files/exchange/exchange.h"
#include "files/object_reader.h"
#include "files/object_writer.h"
#include "files/style_runs.h"
#include "texts/locale.h"
#include "texts/records.h"

#include <algorithm>
#include <bit>

namespace tirva {

namespace {

constexpr std::uint32_t MOST_COLUMNS = 1000, WIDEST_COLUMN = 10000;

bool has_number(const text_cursor& in) {
    return std::ranges::any_of(in.rest(), is_digit);
}

text_cursor take_line(text_cursor& in) {
    text_cursor line{in.line()};
    in.supprendline();
    return line;
}

// Letters are wider here.
bool read_frame(text_cursor& in, TErec& text) {
    const bool read = has_number(in) && read_text_pos(in, text);
    text.size.width = to_int(text.size.width * 1.05);
    return read;
}

class record_reader {
public:
    explicit record_reader(text_cursor& text) : in(text) {}

    object* read() {
        read_name();
        if (!read_first_line()) return nullptr;
        read_look();
        text_cursor details = take_details();
        if (!read_parents(details) || !read_values(details) || !read_place(details) ||
            !read_words(details) || !read_answers())
            return nullptr;
        read_style();
        read_columns();
        return build_record(r);
    }

private:
    int type() const { return r.construction->type->number; }
    TErec& text() { return r.texts.empty() ? r.texts.emplace_back() : r.texts[0]; }

    void read_name() {
        TErec name;
        if (!string_to_name(in, name)) return;
        if (reading.file_OS == OS_MAC && reading.file_version_nb == 1)  // 30 pixels a centimetre
            for (int* n : {&name.pos.h, &name.pos.v, &name.size.width, &name.size.height})
                *n = to_pixel(*n * screen.PixelPerCm / 30);
        r.texts = {std::move(name)};
    }

    // "7: Mid, 0, CN:2, VN:1" or "7: Ma R, F No2, VN:1"
    bool read_first_line() {
        text_cursor line = take_line(in);
        r.number = line.number();
        line.skip(": ");
        if (!r.number || !reading.used_numbers.insert(r.number).second) return false;
        if (line.take("Ma R")) {
            if (!claim(r, line.integer())) return false;
            if (type() == TYPE_LOCUS) which = read_which(line);
        } else {
            dispos_finaux_non_sauve_macro_courante();
            r.construction = class_of_word(line.field(" ,"));
            which = read_which(line);
            parent_count = line.number();
        }
        if (!r.construction || !has_number(line)) return false;
        value_count = std::max(line.integer(), 0);
        if (is_text_type(type())) r.texts.clear();
        return true;
    }

    static std::uint32_t read_which(text_cursor& line) {
        const bool negative = line.take("-");
        return negative ? 0 - line.number() : line.number();
    }

    void read_look() {
        text_cursor line = take_line(in);
        read_settings read;
        read_obj_settings(line, type(), read);
        graph_type = read.settings.graph_type;
        if (type() == TYPE_AXES || type() == TYPE_GRID || type() == TYPE_EQUATION)
            read.settings.graph_type = 0;  // it tells the alternative
        r.look = [look = read.settings](object_settings& settings) { settings = look; };
    }

    // Parents, values and frame stand in one line as a rule.
    text_cursor take_details() {
        const std::size_t start = in.at;
        for (bool framed = false;
             !framed && (in.begins("Const:") || in.begins("Val:") || in.begins("TP:"));)
            framed = take_line(in).text.find("TP:") != std::string_view::npos;
        return {in.text.substr(start, in.at - start)};
    }

    bool read_parents(text_cursor& details) {
        std::vector<object*> listed;
        details.take("Const:");
        for (details.skip_blanks(); listed.size() < parent_count; details.skip_blanks()) {
            if (!is_digit(details.peek())) return false;
            listed.push_back(indice2object_read(details.number()));
        }
        if (!take_old_parents(r, listed, which, value_count)) return false;
        if (type() == TYPE_AXES || type() == TYPE_GRID)
            r.info.typeunite(graph_type <= 3 ? graph_type : 0);
        if (type() == TYPE_EQUATION && r.method == OF_A_CURVE)
            r.info.format(int(std::bit_floor(graph_type >> 4 & 7u)));
        return true;
    }

    bool read_values(text_cursor& details) {
        const value_masks masks = value_save(r.construction, r.method, r.parents.size());
        for (int i = 0; i < value_count && i < int(masks.size()); i++)
            for (int part : {1, 2, 4}) {
                if (!(masks[i] & part)) continue;
                if (!has_number(details)) return false;
                valeur& value = r.values[i];
                if (part == 1) value.h = cm2pix(details);
                if (part == 2) value.v = -cm2pix(details);
                if (part == 4)
                    value.info.rayon = type() == TYPE_ANGLE ? details.real() : cm2pix(details);
            }
        return true;
    }

    bool read_place(text_cursor& details) {
        if (!position_save(r.construction)) return true;
        if (!has_number(details)) return false;
        const int h = details.integer(), v = details.integer();
        r.place_text(h, v);
        r.values[0].info.rayon = text_cursor{details.field()}.real();
        // The two words changed places in the Windows program.
        r.attached = (details.field() == "A") == (reading.file_OS == OS_WINDOWS);
        r.stuck = details.field(", \r\n") == "P";
        return true;
    }

    bool read_words(text_cursor& details) {
        const construct_class* c = r.construction;
        const bool quoted = c == &classe_text || c == &classe_formule;
        if (!quoted && c != &classe_tabulate && c != &classe_nombre && c != &classe_calculate)
            return true;
        if (!read_frame(details, text())) return false;
        if (c != &classe_tabulate) r.place_text(text().pos.h, text().pos.v);
        if (quoted) return read_quoted();
        if (r.claimed) {
            r.texts = r.obj->texts;
            return true;
        }
        if (c == &classe_tabulate) return read_rows();
        if (in.done()) return false;
        std::string words = string_fromXwithPI2Local_system_wo_PI(take_line(in).text);
        if (c == &classe_calculate)
            r.formula = std::move(words);
        else
            nombre_fromUS2Lang(text().text = std::move(words));
        return true;
    }

    bool read_quoted() {
        if (in.peek() != '"') return false;
        std::vector<insert_object> included;
        for (object* number : r.shown) new_insert_object(number, included);
        text().text = coordsep_fromUS2Lang(string_to_text(in), included);
        if (type() == TYPE_FORMULA) formula_fromUS2Lang(text().text);
        in.supprendline();
        return true;
    }

    bool read_rows() {
        const std::size_t columns = r.parents.size() / 2;
        for (int i = 0; columns && i < value_count; i++) {
            if (in.done()) return false;
            text_cursor line = take_line(in);
            std::vector<std::string>& row = text().rows.emplace_back();
            do {
                nombre_fromUS2Lang(row.emplace_back(text_fromX2Local_system(line.word("\t"))));
            } while (row.size() < columns && line.take("\t"));
        }
        return true;
    }

    // The two texts of a property, true and false.
    bool read_answers() {
        if (type() != TYPE_PROPERTY) return true;
        r.texts.resize(2);
        for (TErec& answer : r.texts) {
            in.skip_lines();
            text_cursor line = take_line(in);
            if (!read_frame(line, answer) || in.peek() != '"') return false;
            answer.text = string_to_text(in);
            in.supprendline();
            read_runs(answer);
        }
        return true;
    }

    void read_runs(TErec& styled) {
        const std::size_t start = in.at;
        read_run_info(in, styled);
        if (in.at != start) in.supprendline();
    }

    void read_style() {
        if (type() == TYPE_PROPERTY) return;
        read_runs(text());
        if (type() != TYPE_TABLE) return;
        r.look = [look = r.look, color = text().style.color](object_settings& settings) {
            look(settings);
            settings.Color = color;
        };
    }

    // "TC: 2:50", or "TC: std"
    void read_columns() {
        if (!in.begins("TC:")) return;
        text_cursor line = take_line(in);
        for (std::uint32_t column; (column = line.number()) != 0;) {
            const int width = int(std::min(line.number(), WIDEST_COLUMN));
            if (column > MOST_COLUMNS || type() != TYPE_TABLE) continue;
            check_size_of_columnwidth(text(), int(column));
            text().colwidth[column - 1] = width;
        }
    }

    text_cursor& in;
    foreign_record r;
    std::uint32_t which = 0, parent_count = 0;
    int value_count = 0;
    unsigned graph_type = 0;
};

}  // namespace

bool string_to_object_tirva_Zev(text_cursor& in, object*& made) {
    record_scope scope;
    made = record_reader(in).read();
    return made;
}

}  // namespace tirva
