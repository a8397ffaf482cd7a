// Figures of the TI-83 Plus, in both formats.
#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "editing/constructor.h"
#include "figure/compute.h"
#include "figure/geometry.h"
#include "figure/labels.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/exchange/building.h"
#include "files/exchange/exchange.h"
#include "files/exchange/ti83_file.h"
#include "files/macro_files.h"
#include "measures/units.h"
#include "rendering/fonts.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/records.h"

#include <algorithm>
#include <bit>
#include <map>
#include <optional>

namespace tirva {

namespace {

enum fault { NO_FAULT, UNKNOWN_TYPE, UNKNOWN_METHOD, BAD_PARENT };
constexpr int LOCUS_SAMPLES = 20;

class figure_reader {
public:
    explicit figure_reader(const ti83_figure& figure)
        : format(*figure.format), records(figure.records), ti83_object_array(records.size() + 5) {}

    bool read() {
        if (!construct_axe_invisible()) return false;
        read_axes();
        for (k = 3; k < int(records.size()); k++)
            if (const fault found = read_record()) {
                if (format.number == 1) reading.complaint = words_for(found);
                return false;
            }
        return true;
    }

private:
    const ti83_object& record() const { return records[k]; }
    bool has_flag(unsigned char flag) const { return record()[TI_FLAGS] & flag; }

    std::string words_for(fault found) const {
        constexpr const char* words[] = {"", "Unknown imported object type",
                                         "Unknown imported object method",
                                         "Bad imported object parent"};
        return words[found] + (".\n\n    Index: " + std::to_string(k)) +
               "\n        Type: " + std::to_string(record()[TI_CATEGORY]) +
               "\n        Method: " + std::to_string(record()[TI_SUBTYPE]);
    }

    // ---- which row a record is, and what it names

    bool is(int number, char letter) const {
        if (letter == '-') return number == TI_NONE;
        if (letter == 'x') return number <= format.x_axis + 1;
        if (number >= k) return false;
        const int category = records[number][TI_CATEGORY], subtype = subtype_of(records[number]);
        const auto such = [&](int wanted, int sub) { return category == wanted && subtype == sub; };
        const auto guide = [&](int code) {
            return such(TI_POINT, 1) && records[number][TI_CODE] == code;
        };
        // clang-format off
        switch (letter) {
            case 'A': return guide(GUIDE_ACROSS);
            case 'L': return guide(GUIDE_ALONG);
            case 'B': return guide(GUIDE_BISECTOR);
            case 'V': return format.number == 1 ? such(TI_POLYGON, 3) : such(TI_MEASURE, 4);
            case 'Q': return such(TI_POLYGON, 2);
            case 'C': return such(TI_POINT, 2);
            case 'G': case 'O': return such(TI_POINT, 1);
            default:  return category & categories_of(letter);
        }
        // clang-format on
    }

    // The records that the paths lead to; none when one of them doesn't fit.
    std::optional<std::vector<int>> follow(std::string_view paths) const {
        std::vector<int> found;
        for (std::size_t i = 0; i < paths.size(); i++) {
            int number = k;
            for (; i < paths.size() && paths[i] != ' '; i += 2)
                if (!is(number = records[number][paths[i] - '0'], paths[i + 1])) return {};
            found.push_back(number);
        }
        return found;
    }

    // Measures of format 2 keep their decimals in it.
    int subtype_of(const ti83_object& r) const {
        if (r[TI_CATEGORY] == TI_LOCUS) return 0;
        return r[TI_CATEGORY] == TI_MEASURE && format.number == 2 ? r[TI_SUBTYPE] & 0x1F
                                                                  : r[TI_SUBTYPE];
    }

    // 1 and 2 for the records of the axes, else 0.
    int axis_of(int number) const {
        const int axis = number - format.x_axis + 1;
        return axis == 1 || axis == 2 ? axis : 0;
    }

    // A guide point becomes a hidden point on its line when something is built on it.
    object* object_of(int number) {
        if (const auto guide = guided_lines.extract(number)) {
            foreign_record r(&classe_ptsur, {ti83_object_array[guide.mapped()]});
            r.info.index(axis_of(guide.mapped()));
            put(r.values[0], place_of(records[number]));
            r.look = [](object_settings& look) { look.visible = 0; };
            ti83_object_array[number] = build_record(r);
        }
        return ti83_object_array[number];
    }

    void note_guides() {
        if (format.number == 2 && record()[TI_CATEGORY] == TI_LINE && ti83_object_array[k])
            for (int number : {record()[TI_PARENT], record()[TI_PARENT + 1]})
                if (is(number, 'G') && !ti83_object_array[number]) guided_lines.emplace(number, k);
    }

    fault read_record() {
        if (!std::has_single_bit(record()[TI_CATEGORY])) return UNKNOWN_TYPE;
        const auto row = std::ranges::find_if(format.rows, [&](const ti83_row& r) {
            return r.category == record()[TI_CATEGORY] && r.subtype == subtype_of(record()) &&
                   follow(r.when);
        });
        if (row == format.rows.end()) return UNKNOWN_METHOD;
        const auto parents = follow(row->parents);
        if (!parents || (row->construction && axis_of(k))) return BAD_PARENT;
        named = *parents;
        foreign_record r(row->construction);
        for (int number : named)
            if (r.construction) r.parents.push_back(object_of(number));
        if (!r.construction && row->category == TI_TEXT) {
            k++;  // what continues an equation that is passed over
            return NO_FAULT;
        }
        r.formula = row->formula;
        // Nothing is built on a record that stands for no object.
        if (r.construction && std::ranges::count(r.parents, nullptr) == 0 &&
            !(ti83_object_array[k] = make(r)))
            return BAD_PARENT;
        note_guides();
        return NO_FAULT;
    }

    // ---- places and texts

    static double from_screen(double pixels, int axis) {
        return (pixels - TI83_CENTRE[axis]) / 10 * screen.PixelPerCm;
    }

    RPoint place_of(const ti83_object& r) const {
        const auto along = [&](int axis) {
            const int raw = r.field(format.place + axis * format.place_size, format.place_size);
            return from_screen(double(raw) / format.per_pixel, axis);
        };
        return {along(0), along(1)};
    }

    std::string characters_from(int first) const {
        return from_TI83_text(std::span(record()).subspan(first));
    }

    TErec styled(TErec text) const {
        const int size = int(format.number == 1 ? screen.PixelPerCm / 3 : screen.PixelPerCm * 0.4);
        text.style = {
            .font = GetLocalFontIndex("Arial", size), .size = size, .color = NOIR, .charset = 1};
        return text;
    }

    TErec set_ti83_text_position(std::string words = {}) const {
        const int width = format.number == 1 ? record().field(TI_WIDTH, 1) : record()[TI_WIDTH];
        return styled(tenew(to_pixel(from_screen(record().field(TI_COLUMN, 1), 0)),
                            to_pixel(from_screen(record().field(TI_ROW, 1), 1)),
                            to_pixel((width > 0 ? width / 10.0 : 3) * screen.PixelPerCm),
                            int(screen.PixelPerCm) / 3, std::move(words)));
    }

    void give_text(foreign_record& r, std::string words = {}) const {
        r.texts = {set_ti83_text_position(std::move(words))};
        r.place_text(r.texts[0].pos.h, r.texts[0].pos.v);
    }

    // ---- objects

    void read_axes() {
        object* origin = ti83_object_array[0] = build.info->first;
        axes = ti83_object_array[format.x_axis] = ti83_object_array[format.x_axis + 1] =
            origin->next;
        put(origin->values[0], format.number == 2
                                   ? place_of(records[0])
                                   : RPoint{from_screen(records[0].field(TI_COLUMN, 1), 0),
                                            from_screen(records[0].field(TI_ROW, 1), 1)});
        origin->settings.visible = bool(records[0][TI_FLAGS] & format.visible);
        for (int number = 0; number < int(records.size()); number++)
            if (axis_of(number) && records[number][TI_FLAGS] & format.visible)
                axes->settings.visible = 1;
        const_obj(axes);
    }

    // Null when the record is bad.
    object* make(foreign_record& r) {
        const construct_class* c = r.construction;
        r.look = [this, type = c->type->number](object_settings& look) {
            look.visible = has_flag(format.visible);
            if (!has_flag(format.dotted) || is_text_type(type)) return;
            if (type == TYPE_POINT)
                look.graph_type = 0;
            else
                look.dot_style = defaults.predef_dotted_style[1];
        };
        put(r.values[0], place_of(record()));
        for (int number : named)
            if (axis_of(number)) r.info.index(axis_of(number));
        if (c == &classe_label) return make_label(r);
        if (c == &classe_text) return make_text(r);
        if (c == &classe_equation) return make_equation(r);
        if (c == &classe_compas) return make_compass_circle(r);
        if (c->type->number == TYPE_NUMBER) return make_number(r);
        if (c == &classe_ptint) r.info.word = number_of_crossing(r.parents[0], r.parents[1]);
        if (c == &classe_translation)
            r.parents = {r.parents[0], vector_between(r.parents[1], r.parents[2])};
        if (c == &classe_locus) {
            r.info = defaults.def_sett[SETT_LOCUS].math_info;
            r.info.envelop(0);
            r.info.nb_pts(LOCUS_SAMPLES);
        }
        object* made = build_record(r);
        return made && c == &classe_ptsur && record()[format.spring] && !add_spring(made) ? nullptr
                                                                                          : made;
    }

    std::uint32_t number_of_crossing(const object* a, const object* b) const {
        const int which = record()[TI_SUBTYPE] - format.crossing;  // 1 and 2 tell the crossing
        const bool line = format.number == 2 ? is_type(a, TYPE_LINE, TYPE_AXES)
                                             : a->construction == &classe_droite || a == axes;
        const bool circle = format.number == 2 && is_type(a, TYPE_CIRCLE);
        bool solution = line ? which == 2 : circle ? which != 1 : which == 1;
        // Two circles may have been crossed the other way round before.
        for (const object* set : a->children)
            if (is_type(a, TYPE_CIRCLE) && set->construction == &classe_intersection &&
                set->parents[0] == b && is_type(b, TYPE_CIRCLE) && a != b)
                solution = !solution;
        const std::uint32_t y_of_a = axis_of(named[0]) == 2, y_of_b = axis_of(named[1]) == 2;
        if (is_type(a, TYPE_CIRCLE) || is_type(b, TYPE_CIRCLE))
            return std::uint32_t(solution) << 16 | y_of_a | y_of_b;
        return a == b ? y_of_b << 16 | y_of_a : (y_of_a | y_of_b) << 16;
    }

    object* vector_between(object* from, object* to) {
        object*& vector = vectors[{from, to}];
        foreign_record r(&classe_vecteur, {from, to});
        return vector ? vector : vector = build_record(r);
    }

    static bool add_spring(object* point) {
        const object* carrier = point->parents[0];
        const RPoint d = at(parent_value(carrier, 0)) - at(value_of(point));
        const RPoint unit = is_null(d) ? RPoint{1, 0} : d / norm(d);
        foreign_record r(&classe_spring, {point});
        r.values[0] = value_of(point);
        put(r.values[1],
            screen.PixelPerCm * (is_type(carrier, TYPE_SEGMENT) ? 2 * unit : perpendicular(unit)));
        build.info->animate_on_open = true;
        return build_record(r);
    }

    // Its third parent is the point that the macro draws the circle through.
    object* make_compass_circle(foreign_record& r) {
        dyn_array_object initial;
        for (object* parent : r.parents) initial.push_back({parent});
        if (!apply_macro(&classe_compas, initial) || !claim(r, 1)) return nullptr;
        if (const int guide = record()[TI_PARENT + 1]; !ti83_object_array[guide]) {
            guided_lines.erase(guide);
            ti83_object_array[guide] = r.parents[1];
        }
        return build_record(r);
    }

    object* make_label(const foreign_record& r) const {
        object* point = r.parents[0];
        const RPoint place = at(value_of(point));
        const auto offset = [&](int byte) {
            return (record().field(byte, 1) - (format.number == 2)) / 10.0 * screen.PixelPerCm;
        };
        const std::string name = characters_from(11);
        TErec label = styled(tenew(to_pixel(place.x + offset(9)), to_pixel(place.y + offset(10)),
                                   12 * int(name.size()), 12, name));
        label.style.color = defaults.def_sett[SETT_LABEL].style.color;
        give_name(point, std::move(label));
        return point;
    }

    object* make_text(foreign_record& r) const {
        if (r.parents.empty()) {
            give_text(r, characters_from(9));
            r.texts[0].flags = TE_KEEP_FRAME;  // the calculator wraps no lines
            return build_record(r);
        }
        object* continued = r.parents[0];  // coordinates and equations write themselves
        if (continued->text() && continued->included.empty() &&
            !is_type(continued, TYPE_EQUATION)) {
            continued->text()->text += characters_from(4);
            FormatNameRect(continued);
        }
        return continued;
    }

    std::string number_shown() const {
        const double value =
            format.number == 1 ? record().field(10, 2) / 160.0 : record().field(9, 3) / 2560.0;
        const bool tenths = format.number == 1 || std::round(value * 10) / 10 == value;
        const int decimals = value == std::floor(value) ? 0 : tenths ? 1 : 2;
        const double scale = tenths ? 10 : 100;
        return value_text(std::round(value * scale) / scale, decimals);
    }

    object* make_number(foreign_record& r) const {
        const construct_class* c = r.construction;
        const bool plain = c == &classe_nombre;
        give_text(r, plain ? number_shown() : "");
        const std::string& digits = r.texts[0].text;
        const int subtype = record()[TI_SUBTYPE];
        const int decimals =
            plain
                ? int(digits.size() - std::min(digits.find(lang.pt_decimal), digits.size() - 1) - 1)
            : format.number == 1 ? !has_flag(format.dotted)
                                 : (subtype >> 7) + (subtype >> 6 & 1);
        const auto shown = r.look;
        r.look = [=](object_settings& look) {
            shown(look);
            look.nbre_decimales = (look.nbre_decimales & 0x80) | decimals;
            if (c == &classe_length) look.unite = make_unit(UNIT_LENGTH, 1);  // centimetres
            if (c == &classe_aire) look.unite = make_unit(UNIT_AREA, 1);
            if (c == &classe_angleMes) look.unite = make_unit(UNIT_ANGLE, 1);  // degrees
        };
        r.attached = r.stuck = !plain;
        object* number = build_record(r);
        if (!number || plain) return number;
        foreign_record text =
            text_of_measures({number}, set_ti83_text_position(mark_object_str(1)));
        text.look = shown;
        return build_record(text) ? number : nullptr;
    }

    object* make_equation(foreign_record& r) const {
        if (is_type(r.parents[0], TYPE_POINT)) return create_coord_object(r);
        give_text(r);
        r.info = {};
        r.info.format(is_type(r.parents[0], TYPE_LINE) ? 1 : has_flag(format.dotted) ? 2 : 0);
        r.parents.push_back(axes);
        return build_record(r);
    }

    object* create_coord_object(const foreign_record& r) const {
        const valeur place = value_of(r.parents[0]);
        std::vector<object*> numbers;
        for (int coordinate : {0, 1}) {
            foreign_record number(&classe_equation, {r.parents[0], axes});
            number.info.format(coordinate);
            number.place_text(to_int(place.h), to_int(place.v));
            number.attached = number.stuck = true;
            if (!numbers.emplace_back(build_record(number))) return nullptr;
        }
        const TErec words =
            tenew(to_int(place.h), to_int(place.v), 100, 20,
                  "(" + mark_object_str(1) + lang.sep_coord + " " + mark_object_str(2) + ")");
        foreign_record text = text_of_measures(numbers, format.number == 2 ? styled(words) : words);
        text.look = r.look;
        return build_record(text);
    }

    const ti83_format& format;
    const std::vector<ti83_object>& records;
    std::vector<object*> ti83_object_array;  // what each record stands for
    std::map<int, int> guided_lines;         // by their guide points that are no objects yet
    std::map<std::pair<object*, object*>, object*> vectors;
    object* axes = nullptr;
    int k = 0;               // the record in hand
    std::vector<int> named;  // its parents
};

}  // namespace

bool TI83_read_figure_fromStr(std::string_view bytes) {
    const ti83_figure figure = TI83_records(bytes);
    return figure.format && figure_reader(figure).read();
}

}  // namespace tirva
