// Figures of the old DOS and Mac programs, and macros of the first. Both number their classes
// alike.
#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/utf8.h"
#include "base/vectors.h"
#include "editing/constructor.h"
#include "figure/default_settings.h"
#include "figure/geometry.h"
#include "figure/macro.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "files/exchange/building.h"
#include "files/exchange/byte_cursor.h"
#include "files/exchange/exchange.h"
#include "files/macro_files.h"
#include "texts/locale.h"
#include "texts/records.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <utility>

namespace tirva {

namespace {

// ---- the old classes

struct old_class {
    construct_class* construction;
    short method;
    int parents;
};
enum {
    OLD_POINT,
    OLD_LINE,
    OLD_CIRCLE,
    OLD_SEGMENT,
    OLD_CENTRE = 12,
    OLD_BISECTOR = 29,
    OLD_ANGLE
};
// A line and a circle of the first kind stand by themselves in a figure, and on a point in a macro.
// Some crossings name a third parent, which isn't needed.
// clang-format off
const old_class old_classes[] = {
    {&classe_point, 0, 0},          {&classe_droite, 0, 1},          {&classe_cercle, 0, 1},          {&classe_segment, 0, 2},
    {&classe_droite, 1, 2},         {&classe_triangle, 0, 3},        {&classe_cercle, 1, 2},          {&classe_milieu, 0, 2},
    {&classe_mediatrice, 0, 2},     {&classe_ptint, 0, 2},           {&classe_parallele, 0, 2},       {&classe_perpendiculaire, 0, 2},
    {nullptr, 0, 1},                {&classe_ptint, 0, 2},           {&classe_ptint, 0, 2},           {&classe_ptint, 0, 2},
    {&classe_ptint, 0, 2},          {&classe_parallele, 0, 2},       {&classe_perpendiculaire, 0, 2}, {&classe_ptsur, 0, 1},
    {&classe_ptsur, 3, 1},          {&classe_ptsur, 1, 1},           {&classe_ptint, 0, 2},           {&classe_ptint, 0, 2},
    {&classe_ptint, 0, 2},          {&classe_ptint, 0, 2},           {&classe_ptint, 0, 2},           {&classe_symetrique, 0, 2},
    {&classe_symetriquedr, 0, 2},   {&classe_bissectrice, 0, 3},     {&classe_angle, 0, 3},
};
// clang-format on

constexpr std::size_t MOST_OLD_OBJECTS = 1000;
constexpr std::uint32_t NEXT_CROSSING = 0x10000;

struct old_object {
    unsigned code = 0;
    bool thick = false, visible = true;
    TMCOLOR color = NOIR;
    std::string label;
    TMPOINT label_offsets[2];  // their sum places it, in tenths of a unit
    RPoint points[4];
    double radius = 0;
    unsigned parents[4] = {};  // places among the objects made, from 0
};

struct oldfigure {
    std::vector<old_object> objects;
    RPoint origin;  // of the window, pixels
    TMPOINT size;
    double CONV_FACT_MM = 1;  // pixels in a unit
    bool scaled = false;

    // The first segment with a label tells the scale: the label is its length in centimetres.
    void take_scale(const old_object& old) {
        if (old.code != OLD_SEGMENT || old.label.empty() || std::exchange(scaled, true)) return;
        std::string label = old.label;
        std::ranges::replace(label, ',', '.');
        double length = 0;
        read_number(label, length);
        const double scale = length * screen.PixelPerCm / norm(old.points[1] - old.points[0]);
        if (std::isfinite(scale) && scale > 0) CONV_FACT_MM = scale;
    }
};

// ---- into the current figure

std::uint32_t new_inter_index(const object* a, const object* b) {
    for (const object* set : a->children)
        if (set->construction == &classe_intersection &&
            (set->parents[0] == a ? set->parents[1] : set->parents[0]) == b)
            return NEXT_CROSSING * std::uint32_t(set->children.size());
    return 0;
}

class converter {
public:
    explicit converter(double scale) : s(scale) {}

    bool convert(const old_object& old) {
        if (old.code >= std::size(old_classes)) return true;
        const old_class& row = old_classes[old.code];
        foreign_record r(row.construction);
        put(r.values[0], s * old.points[0]);
        if (old.code == OLD_LINE || old.code == OLD_CIRCLE) {
            r.parents = {point_to_stand_on(old)};
            r.values[1] = {s * old.points[1].x, s * old.points[1].y, {s * old.radius}};
        } else if (!take_parents(old, row.parents, r.parents)) {
            return false;
        }
        if (r.construction == &classe_ptint)
            r.info.word = new_inter_index(r.parents[0], r.parents[1]);
        if (r.construction == &classe_angle) r.values[1].info.rayon = 1;  // the usual size
        r.look = [&](object_settings& look) {
            look.visible = old.visible;
            look.Color = old.color;
            if (old.thick) look.thickness = 1;
        };
        if (old.code == OLD_CENTRE) return take_centre(r, label_of(old));
        const int type = r.construction->type->number;
        if (type == TYPE_POINT || type == TYPE_LINE || type == TYPE_CIRCLE)
            r.texts = {label_of(old)};
        object* made = build_record(r);
        Tobjet_old.push_back(made);
        const bool measured = !old.label.empty() && (type == TYPE_SEGMENT || type == TYPE_ANGLE);
        return made && (!measured || show_measure(made, label_of(old)));
    }

private:
    object* point_to_stand_on(const old_object& old) const {
        foreign_record point(&classe_point);
        put(point.values[0], s * old.points[0]);
        point.look = [&](object_settings& look) { look.visible = old.visible; };
        return build_record(point);
    }

    // A triangle may name its sides in place of its vertices.
    bool take_parents(const old_object& old, int count, std::vector<object*>& parents) const {
        for (int i = 0; i < count; i++) {
            if (old.parents[i] >= Tobjet_old.size()) return false;
            parents.push_back(Tobjet_old[old.parents[i]]);
        }
        if (old_classes[old.code].construction == &classe_triangle &&
            is_type(parents[0], TYPE_SEGMENT))
            for (object*& side : parents)
                side = is_type(side, TYPE_SEGMENT) ? side->parents[0] : nullptr;
        return true;
    }

    // That point stands already. It gets the look and the name.
    bool take_centre(const foreign_record& r, TErec name) {
        if (!is_type(r.parents[0], TYPE_CIRCLE)) return false;
        object* centre = Tobjet_old.emplace_back(r.parents[0]->parents[0]);
        r.look(centre->settings);
        give_name(centre, std::move(name));
        return true;
    }

    TErec label_of(const old_object& old) const {
        const auto [first, second] = old.label_offsets;
        std::string name = text_fromX2Local_system(old.label);
        _remove_gremlins(name);
        return tenew(to_pixel((first.x + second.x) * s / 10),
                     to_pixel((first.y + second.y) * s / 10), 0, 20, name);
    }

    static bool show_measure(object* measured, const TErec& label) {
        foreign_record r(is_type(measured, TYPE_ANGLE) ? &classe_angleMes : &classe_length,
                         {measured});
        r.place_text(label.pos.h, label.pos.v);
        r.attached = r.stuck = true;
        object* measure = build_record(r);
        if (!measure) return false;
        TErec words = tenew(label.pos.h, label.pos.v, 50, 20, mark_object_str(1));
        words.style = measure->text()->style;
        foreign_record text = text_of_measures({measure}, words);
        return build_record(text);
    }

    double s;
    std::vector<object*> Tobjet_old;
};

bool create_figure_tirvaZev(const oldfigure& figure) {
    const TMRECT& page = build.FullDrawingPage;
    reading.saved_origin = {std::clamp(to_pixel(figure.origin.x), page.left, page.right),
                            std::clamp(to_pixel(figure.origin.y), page.top, page.bottom)};
    reading.saved_size = figure.size;
    reading.move_origin = true;
    converter objects(figure.CONV_FACT_MM);
    return construct_axe_invisible() &&
           std::ranges::all_of(figure.objects,
                               [&](const old_object& old) { return objects.convert(old); });
}

int word(byte_cursor& in) {
    return in.big<std::int16_t>();
}

void read_parents(byte_cursor& in, old_object& old) {
    for (unsigned& parent : old.parents) parent = in.big<std::uint16_t>();
}

// ---- DOS

constexpr std::size_t DOS_RECORD = 84, DOS_STEP = 18, DOS_MOST_INITIAL = 10, DOS_MOST_STEPS = 50;

byte_cursor behind_header_line(std::string_view bytes) {
    return {bytes.substr(std::min(bytes.find_first_not_of('\n', bytes.find('\n')), bytes.size()))};
}

double read_float(byte_cursor& in) {
    const auto value = std::bit_cast<float>(in.big<std::uint32_t>());
    return std::isfinite(value) ? value : 0;
}

old_object read_dos_object(byte_cursor& in) {
    old_object old;
    old.thick = word(in);
    const int color = word(in);
    old.color = color == 1 ? ROUGE : color == 2 ? VERT : color == 3 ? BLEU : NOIR;
    in.take(4);
    old.code = in.big<std::uint16_t>();
    old.label = in.string(6);
    for (TMPOINT& offset : old.label_offsets) offset = {word(in), word(in)};
    const int hidden = word(in), also_hidden = word(in);
    old.visible = hidden == 0 && also_hidden != 1;
    for (RPoint& point : old.points) {
        point = {in.big<std::int32_t>() / 256.0, in.big<std::int32_t>() / 256.0};
        const int radius = in.big<std::int32_t>() / 256;
        if (&point == &old.points[1]) old.radius = radius;
    }
    read_parents(in, old);
    return old;
}

// The place that a step's reference means; 0 for none.
std::uint32_t place_of_reference(int reference, const macro_def& macro) {
    const auto& along = macro.nb_suppl;
    const auto before = [&](int k) { return std::accumulate(along.begin(), along.begin() + k, k); };
    const int count = int(along.size());
    if (reference > 9999)  // an earlier step, counted backwards
        return std::max(before(count) + int(macro.objects.size()) + 10001 - reference, 0);
    const int k = reference < 100 ? reference - 10 : (reference - 100) / 10;
    if (k < 0 || k >= count) return 0;
    return before(k) + 1 + (reference < 100 ? along[k] : reference % 10);
}

bool read_dos_step(byte_cursor in, construct_method& method, const object_settings& look) {
    macro_def& macro = *method.definition;
    const unsigned code = in.big<std::uint16_t>();
    if (code >= std::size(old_classes)) return false;
    const old_class& row = old_classes[code];
    macro_object step{
        .final = word(in) != 2, .method = row.method, .construction = row.construction};
    in.take(6);
    for (int i = 0; i < row.parents; i++)
        step.parents.push_back(place_of_reference(word(in), macro));
    if (!fits_as_next_step(method, step)) return false;
    for (const macro_object& earlier : macro.objects)
        if (step.construction == &classe_ptint && earlier.construction == &classe_ptint &&
            std::ranges::is_permutation(earlier.parents, step.parents))
            step.math_info.word += NEXT_CROSSING;
    if (!settle_value_count(method, step)) return false;
    if (step.final) macro.settings.push_back(look);
    macro.objects.push_back(std::move(step));
    return true;
}

// ---- Mac

// The versions differ in what their records hold.
enum { MAC_UNKNOWN, MAC_1_0, MAC_1_X, MAC_2_01, MAC_2_02, MAC_2_03, MAC_2_1, MAC_2_2 };
constexpr int MAC_DEFINED_BY_NEXT = 3;  // a kind of construction

double Litnumversion(std::string_view header) {
    std::string number(
        header.substr(std::min(header.find_first_of("0123456789.,"), header.size())));
    if (const std::size_t end = number.find_first_not_of("0123456789"); end != number.npos)
        number =
            number.substr(0, number.find_first_not_of("0123456789", end + 1)).replace(end, 1, ".");
    double version = 0;
    read_number(number, version);
    return version;
}

int Bonneversionfigure(double version) {
    constexpr std::pair<double, int> below[] = {
        {1, MAC_UNKNOWN},  {2.005, MAC_1_X}, {2.015, MAC_2_01}, {2.025, MAC_2_02},
        {2.035, MAC_2_03}, {2.045, MAC_2_1}, {2.195, MAC_2_1},  {2.205, MAC_2_2}};
    if (version == 1) return MAC_1_0;
    for (auto [limit, format] : below)
        if (version <= limit) return version < limit ? format : MAC_UNKNOWN;
    return MAC_UNKNOWN;
}

TMPOINT read_mac_point(byte_cursor& in) {
    const int y = word(in);
    return {word(in), y};
}

// kind: of its construction.
old_object read_mac_object(byte_cursor& in, int format, int& kind) {
    const bool first = format == MAC_1_0;
    old_object old;
    in.take(first ? 0 : 4);
    kind = in.byte();
    old.code = in.byte();
    if (first && old.code == OLD_ANGLE + 1) old.code = OLD_ANGLE;
    const std::size_t length = in.byte();
    old.label = in.string(first ? 4 : 6).substr(0, length);
    auto& [offset, more] = old.label_offsets;
    offset = read_mac_point(in);
    more = read_mac_point(in);
    if (!first && format < MAC_2_02) more = {more.x + offset.x, more.y + offset.y};
    const int hide_style = in.byte(), hidden = in.byte();
    old.visible = hide_style == 0 && hidden != 1;
    old.thick = in.byte();
    if (format == MAC_2_2) old.color = INDCOLOR16TOTMCOLOR(in.byte());
    for (RPoint& point : old.points) point = at(read_mac_point(in));
    old.radius = old.points[1].y;
    read_parents(in, old);
    if (first) in.take(2 * std::size_t(in.big<std::uint16_t>()));
    word(in);  // its number
    return old;
}

// In the first version an object may stand before the three that define it. False when they are
// missing.
bool Miseenforme1(std::vector<old_object>& objects, const std::vector<int>& kinds) {
    for (unsigned i = 0; i < objects.size(); i++) {
        if (kinds[i] != MAC_DEFINED_BY_NEXT) continue;
        if (i + 3 >= objects.size()) {
            objects.resize(i);
            return false;
        }
        objects[i].thick = false;
        std::iota(objects[i].parents, objects[i].parents + 3, i);
        std::rotate(&objects[i], &objects[i] + 1, &objects[i] + 4);
        i += 3;
    }
    return true;
}

bool complain(const char* words) {
    reading.complaint = words;
    return false;
}

}  // namespace

bool read_old_dos_figure(std::string_view bytes) {
    byte_cursor in = behind_header_line(bytes);
    oldfigure figure;
    figure.CONV_FACT_MM = 3;
    figure.origin = 10 * figure.CONV_FACT_MM * RPoint{read_float(in), read_float(in)};
    figure.size = {640, 480};
    if (in.failed) return false;
    while (in.left() >= DOS_RECORD && figure.objects.size() < MOST_OLD_OBJECTS)
        figure.take_scale(figure.objects.emplace_back(read_dos_object(in)));
    return create_figure_tirvaZev(figure) && in.left() < DOS_RECORD;
}

bool read_old_dos_macro(std::string_view bytes) {
    // TYPE_, and the points that come along.
    constexpr std::pair<int, int> initial_kinds[] = {
        {TYPE_POINT, 0},  {TYPE_SEGMENT, 2}, {TYPE_LINE, 1},      {TYPE_TRIANGLE, 3},
        {TYPE_CIRCLE, 1}, {TYPE_ANGLE, 0},   {PARENT_STRAIGHT, 0}};
    byte_cursor in = behind_header_line(bytes);
    const auto macro = new_named_macro(text_fromX2Local_system(in.string(30)), "");
    const std::size_t initial = in.big<std::uint16_t>();
    byte_cursor kinds{in.take(2 * DOS_MOST_INITIAL)};
    const std::size_t count = in.big<std::uint16_t>();
    byte_cursor steps{in.take(DOS_STEP * DOS_MOST_STEPS)};
    const std::string help = text_fromX2Local_system(in.string(256));
    if (in.failed || !macro || initial < 1 || initial > DOS_MOST_INITIAL || count > DOS_MOST_STEPS)
        return false;

    const auto method = new_macro_method();
    object_settings usual{.visible = 1};
    do_default_settings(usual);
    for (std::size_t i = 0; i < initial; i++) {
        const std::size_t kind = kinds.big<std::uint16_t>();
        if (kind >= std::size(initial_kinds)) return false;
        add_initial_object(*method, initial_kinds[kind].first, initial_kinds[kind].second, usual);
    }
    for (std::size_t i = 0; i < count; i++)
        if (!read_dos_step({steps.take(DOS_STEP)}, *method, usual)) return false;
    macro_def& definition = *method->definition;
    const auto result = std::ranges::find_if(definition.objects, &macro_object::final);
    if (result == definition.objects.end()) return false;
    definition.first_final = static_cast<short>(result - definition.objects.begin());
    if (!help.empty()) macro->help_text = help;
    ajoute_methode(macro.get(), method);
    add_read_macro(macro, true);
    return true;
}

bool read_old_mac_figure(std::string_view bytes) {
    byte_cursor in{bytes};
    const int format = Bonneversionfigure(Litnumversion(in.string()));
    if (format == MAC_UNKNOWN) return complain("Vieux Fichier");
    oldfigure figure;
    figure.origin = at(read_mac_point(in));
    figure.size = {512, 342};
    const std::size_t count = in.big<std::uint16_t>();
    if (in.failed) return false;
    std::vector<int> kinds;
    while (figure.objects.size() < std::min(count, MOST_OLD_OBJECTS) && reading.complaint.empty()) {
        const old_object old = read_mac_object(in, format, kinds.emplace_back());
        if (in.failed) break;
        if (format == MAC_1_0 && old.code == OLD_BISECTOR) return complain("Vieux Fichier");
        if (format != MAC_1_0 && old.code > OLD_ANGLE)
            complain("Classe externe");
        else if (format == MAC_1_X && old.code == OLD_BISECTOR)
            complain("Probleme bissectrice");
        else
            figure.objects.push_back(old);
    }
    const bool whole = figure.objects.size() == count;
    if (format == MAC_1_0) {
        const bool defined = Miseenforme1(figure.objects, kinds);
        return create_figure_tirvaZev(figure) && defined && whole;
    }
    for (const old_object& old : figure.objects) figure.take_scale(old);
    return create_figure_tirvaZev(figure) && whole;
}

}  // namespace tirva
