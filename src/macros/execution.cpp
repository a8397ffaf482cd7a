#include "macros/execution.h"

#include "base/lists.h"
#include "base/screen.h"
#include "base/strings.h"
#include "conics/loci.h"
#include "editing/constructor.h"
#include "editing/intersection_sets.h"
#include "editing/locus_path.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/file_codes.h"
#include "figure/labels.h"
#include "figure/macro.h"
#include "figure/macro_state.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/unit_factors.h"
#include "kinds/axes.h"
#include "measures/formulas.h"
#include "measures/state.h"
#include "platform/application.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/locale.h"
#include "texts/records.h"
#include "texts/state.h"
#include "tools/included_numbers.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

namespace tirva {

namespace {

// One application of a macro. While it lives a macro runs; afterwards its class is in construction
// again.
struct MacroRun {
    MacroRun(int number, bool by_user);
    ~MacroRun();

    object* former_result() const;
    bool match_initial_objects();
    bool lacks_a_point() const;
    void apply_initial_settings();
    bool stand_in_for_sides();
    bool run(const macro_object& step);
    bool finds_the_same(const infomacro& former);
    void color_results();
    void compute_results();
    object* result() const;

    object* first = nullptr;  // that a step made or found
    dyn_array_object places;  // initial objects after what comes along with them, then the steps
    std::vector<object*> stand_ins;  // for places given as a side or axis: that line alone, or null

private:
    object* at(std::uint32_t place) const { return place ? places[place - 1].obj : nullptr; }
    void add_initial(const picked& chosen, unsigned short code, int along);
    object* stand_in(const picked& given);
    picked parent(const macro_object& step, std::size_t i) const;
    bool take_parents(const macro_object& step);
    void prepare_values(const macro_object& step);
    void finish(object* obj, const macro_object& step);
    void place_on_carrier(object* point);
    void fill_text(object* text, const macro_object& step);

    construct_class* macro;
    construct_method* method;
    const macro_def* definition;
    bool interactive;
    bool initial_changed = false;
    std::vector<picked> initial;
    std::vector<std::uint32_t> pointless;  // places of points that the given objects don't have
    std::shared_ptr<infomacro> application;
    std::size_t settings_used = 0;
    short finals = 0;
    // Hidden steps stand where they stood when the figure is read again. From this seed the first
    // numbers lie in the middle: a point on a line is not far away.
    std::minstd_rand random{109740};
};

MacroRun::MacroRun(int number, bool by_user)
    : macro(build.default_const),
      method(macro->methods[number].get()),
      definition(method->definition.get()),
      interactive(by_user),
      application(std::make_shared<infomacro>()) {
    macros.execute_macro = true;
    auto own = std::find_if(build.Tclasse.begin(), build.Tclasse.end(),
                            [&](const auto& c) { return c.get() == macro; });
    application->macro = own != build.Tclasse.end() ? *own : not_owned(*macro);
    application->method = static_cast<short>(number);
    for (const picked& chosen : build.info->constituents) {
        application->initial_objects.push_back(chosen.obj);
        application->parts.push_back(static_cast<unsigned char>(chosen.part));
    }
}

MacroRun::~MacroRun() {
    macros.execute_macro = false;
    build.default_const = macro;
    build.info->constituents.clear();
}

// What the macro made of the same objects before, or null. What is never the same twice, such as
// points on objects, may be wanted again; so may texts.
object* MacroRun::former_result() const {
    const auto repeats = [](const macro_object& step) {
        const construct_class& c = *step.construction;
        return (!step.final || c.type->number != TYPE_NUMBER) &&
               (&c == &classe_ptint || (std::size_t(step.method) < c.methods.size() &&
                                        c.methods[std::size_t(step.method)]->identical));
    };
    const auto same = [this](const object* obj) {
        const infomacro* former = obj->macro_application.get();
        return former && obj->final_number && obj->settings.visible &&
               former->macro == application->macro && former->method == application->method &&
               former->initial_objects == application->initial_objects &&
               former->parts == application->parts;
    };
    const auto& steps = definition->objects;
    if (std::size_t(definition->first_final) >= steps.size() ||
        !std::ranges::all_of(steps, repeats))
        return nullptr;
    const auto returned = steps.begin() + definition->first_final + 1;
    const auto number = std::count_if(steps.begin(), returned, std::mem_fn(&macro_object::final));
    auto missing = std::ranges::count_if(steps, &macro_object::final);
    object* result = nullptr;
    for (object* obj = build.info->first; obj && missing; obj = obj->next)
        if (same(obj)) {
            if (obj->final_number == number) result = obj;
            --missing;
        }
    return missing ? nullptr : result;
}

// The side of a polygon brings the two vertices of that side.
void MacroRun::add_initial(const picked& chosen, unsigned short code, int along) {
    bool sided = code == PARENT_SIDE || code == PARENT_STRAIGHT;
    unsigned short part =
        sided && (chosen.part & ~PART_AS_LINE) < PART_LABEL ? chosen.part & 0xFF : 0;
    const std::vector<object*>& parents = chosen.obj->parents;
    for (int i = 0; i < along; i++) {
        places.push_back({parents.empty() ? nullptr : parents[(i + part) % parents.size()]});
        if (std::size_t(i) >= parents.size() || !is_type(places.back().obj, TYPE_POINT))
            pointless.push_back(std::uint32_t(places.size()));
    }
    places.push_back({chosen.obj, part});
    initial.push_back({chosen.obj, code});
}

// Gives each of the method's types the first constituent that fits.
bool MacroRun::match_initial_objects() {
    dyn_array_object chosen = std::move(build.info->constituents);
    const std::vector<unsigned short>& types = method->types;
    for (std::size_t i = 0, count = 0; i < types.size(); i++, count++) {
        unsigned short code = types[i] & PARENT_TYPE;
        std::size_t last =
            code & PARENT_ONE_OF ? std::min(i + (code & 0xFFF), types.size() - 1) : i;
        auto fits = [&](const picked& p) {
            if (!p.obj) return false;
            const int type = type_of(p.obj);
            for (std::size_t k = i + (last > i); k <= last; k++)
                if ((types[k] & PARENT_TYPE) == type || takes_as_line(types[k] & PARENT_TYPE, type))
                    return true;
            return false;
        };
        auto found = std::find_if(chosen.begin(), chosen.end(), fits);
        if (found == chosen.end()) return false;
        i = last;
        add_initial(*found, types[last] & PARENT_TYPE,
                    count < definition->nb_suppl.size() ? definition->nb_suppl[count] : 0);
        found->obj = nullptr;
    }
    return true;
}

// A perpendicular wasn't drawn through two points, as the line was that the macro was defined from.
bool MacroRun::lacks_a_point() const {
    return std::ranges::any_of(definition->objects, [&](const macro_object& step) {
        return std::ranges::any_of(step.parents,
                                   [&](std::uint32_t place) { return contains(pointless, place); });
    });
}

// Objects take the looks that the macro's own initial objects had.
void MacroRun::apply_initial_settings() {
    settings_used = definition->settings.empty() ? 0 : initial.size();
    if (!interactive || settings_used == 0) return;
    for (std::size_t i = 0; i < initial.size() && i < definition->settings.size(); i++) {
        object* obj = initial[i].obj;
        unsigned short code = initial[i].part;
        int type = type_of(obj);
        bool same_kind = type == code || (code == PARENT_SIDE && type == TYPE_SEGMENT) ||
                         (code == PARENT_STRAIGHT && type == TYPE_LINE);
        if (is_default_settings(definition->settings[i]) || code == TYPE_NUMBER || !same_kind)
            continue;
        obj->flags |= FLAG_ERASE;
        DrawTMObjet(layers.staticdisplaydevice, obj);
        obj->flags &= ~FLAG_ERASE;
        obj->settings = definition->settings[i];
        if (obj->construction != &classe_ptint) const_obj(obj);
        initial_changed = true;
    }
}

// The side of a polygon as a segment, an axis as a line. Hidden steps like others.
object* MacroRun::stand_in(const picked& given) {
    const std::vector<object*>& parents = given.obj->parents;
    dyn_array_object& constituents = build.info->constituents;
    const bool axis = type_of(given.obj) == TYPE_AXES;
    if (axis)
        constituents = {{parents[0]}, given};
    else
        constituents = {{parents[given.part % parents.size()]},
                        {parents[(given.part + 1) % parents.size()]}};
    build.default_const = axis ? &classe_parallele : &classe_segment;
    build.nb_needed_val = 2;
    object* line = construct_object({.compute = false, .always_new = true, .final_number = 0});
    if (!line) return nullptr;
    line->macro_application = application;
    if (!first) first = line;
    const_obj(line);
    return line;
}

// Some objects can't keep which side or axis they are built on: crossings, points on it, lengths.
// They are built on the side alone.
bool MacroRun::stand_in_for_sides() {
    stand_ins.resize(places.size());
    std::size_t place = 0;
    for (const picked& given : initial) {
        while (places[place].obj != given.obj) ++place;
        const std::size_t own = place++;
        const int type = type_of(given.obj), code = given.part;
        if ((code != PARENT_SIDE && code != PARENT_STRAIGHT) ||
            !(is_polygon(type) || type == TYPE_AXES))
            continue;
        const auto needs_it = [&](const macro_object& step) {
            for (std::size_t i = 0; i < step.parents.size(); ++i)
                if (step.parents[i] == own + 1 && !keeps_part_of(step.construction, int(i), type))
                    return true;
            return false;
        };
        if (std::ranges::any_of(definition->objects, needs_it) &&
            !(stand_ins[own] = stand_in(places[own])))
            return false;
    }
    return true;
}

picked MacroRun::parent(const macro_object& step, std::size_t i) const {
    const std::size_t place = step.parents[i] - 1;
    object* line = place < stand_ins.size() ? stand_ins[place] : nullptr;
    return line && !keeps_part_of(step.construction, int(i), type_of(places[place].obj))
               ? picked{line}
               : places[place];
}

bool MacroRun::take_parents(const macro_object& step) {
    dyn_array_object& constituents = build.info->constituents;
    constituents.clear();
    construct_class* c = step.construction;
    if (c == &classe_locus) {
        object *driving = step.parents.size() > 1 ? at(step.parents[0]) : nullptr,
               *traced = driving ? at(step.parents[1]) : nullptr;
        return traced && const_liste_obj_lieu(driving, traced) > 0;
    }
    if (c == &classe_ptint) {
        if (step.parents.size() < 2) return false;
        object *a = parent(step, 0).obj, *b = parent(step, 1).obj;
        if (!a) return false;
        if (!b || !a->type->intersection || !b->type->intersection) return false;
        object* set = search_create_intersection(a, b, application);
        if (!set) return false;
        set->final_number = 0;
        set->macro_application = application;
        point_commun(set);
        constituents.push_back({set, static_cast<unsigned short>(step.math_info.word)});
        return true;
    }
    for (std::size_t i = 0; i < step.parents.size(); i++) {
        const picked parent = this->parent(step, i);
        if (!parent.obj) return false;
        std::uint32_t which =
            i < 2 ? mathinfo_to_which(nullptr, step.math_info, c, parent.obj, int(i)) >> 16 * i : 0;
        constituents.push_back(
            {parent.obj, static_cast<unsigned short>(parent.part ? parent.part : which & 0xFF)});
    }
    return true;
}

// What the next object can't take from its parents.
void MacroRun::prepare_values(const macro_object& step) {
    construct_class* c = step.construction;
    int type = c->type->number;
    // Whatever the last tool left: the macro runs again when the figure is read.
    build.val_default = {};
    build.val_default[1] = {double(screen.PixelPerCm), 0};
    build.val_default[2] = {0, -double(screen.PixelPerCm)};
    build.nb_needed_val = step.nb_values;
    if (type == TYPE_SEGMENT || type == TYPE_VECTOR) build.nb_needed_val = 2;
    if (is_polygon(type))
        build.nb_needed_val = static_cast<unsigned short>(step.parents.size() + 1);

    bool free_direction = step.method == FROM_ONE_POINT &&
                          (type == TYPE_LINE || type == TYPE_RAY || type == TYPE_CIRCLE) &&
                          (c == &classe_droite || c == &classe_demidroite || c == &classe_cercle);
    valeur& direction = build.val_default[1];
    if (free_direction && !step.final) {
        direction = {double(random()), double(random())};
        direction.info.rayon = std::hypot(direction.h, direction.v);
    } else if (free_direction) {
        direction = {1, 1};
        direction.info.rayon = screen.PixelPerCm;
    }
    bool measure = (c == &classe_length && step.method == LENGTH_OF_OBJECT) ||
                   c == &classe_angleMes || c == &classe_aire || c == &classe_pente;
    if (!step.final || !interactive) return;
    measure ? adjust_measure_position(c, step.method) : avoid_other_texts();
}

void MacroRun::place_on_carrier(object* point) {
    object* carrier = point->parents.empty() ? nullptr : point->parents[0];
    if (!carrier || !carrier->type->point_on) return;
    constexpr double whole = 2147483647;
    const bool hidden = !point->final_number;
    if (hidden) point->values.resize(3);
    valeur& place = point->values[0];
    point->param = {};
    place.h = whole;
    place.v = random();
    if (type_of(carrier) == TYPE_AXES) {
        mathinfo_to_axe_info(point);
        place.h = 50;
        place.v *= 50 / whole;
    } else if (type_of(carrier) == TYPE_LINE) {
        place.v = place.v / 2 + 1073741823;
    }
    if (hidden) point->values[2] = place;  // whatever becomes of the carrier, as after reading
    carrier->type->point_on(carrier, &place, point->param, PT_FROM_RATIO);
    if (point->values.size() > 1) point->values[1] = place;
}

// Marks count on from 1 in the text; each shows the object at its place.
void MacroRun::fill_text(object* text, const macro_object& step) {
    if (!text->text() || step.text.empty()) return;
    for (std::uint32_t place : step.included)
        if (object* shown = at(place)) {
            new_insert_object(shown, text->included);
            shown->display_flags |= DISPLAY_IN_TEXT | DISPLAY_HAS_TEXT;
        }
    text->text()->text = coordsep_fromUS2Lang(step.text, text->included);
    text->text()->size.width = 80;
    if (!text->parents.empty()) text->text()->flags |= TE_KEEP_FRAME;  // as a measure's own
    FormatNameRect(text);
}

void MacroRun::finish(object* obj, const macro_object& step) {
    construct_class* c = step.construction;
    obj->final_number = step.final ? finals : 0;
    obj->macro_application = application;
    if (c == &classe_ptint) {
        object* set = obj->parents[0];
        accroit_nb_intersection(set, step.math_info.word, obj->values[0], obj);
        obj->math_info = step.math_info;
        const_obj(set);
        if (object* other = step.parents.size() > 2 ? at(step.parents[2]) : nullptr)
            correct_bug_third_object(obj, other);
    }
    if (obj->math_info.word == 0) obj->math_info = step.math_info;
    if (c == &classe_locus) {
        if (build.nb_needed_val) change_nb_val_lieu(obj, build.nb_needed_val);
        if (!can_be_an_envelop(obj)) {
            obj->math_info.lkpt(0);
            obj->math_info.envelop(0);
        }
    }
    if (c == &classe_equation) {
        for (const object* parent : obj->parents)
            if (definition->file_version == VERSION_OLD_TEXT && type_of(parent) == TYPE_AXES) {
                obj->math_info.typeunite(parent->math_info.typeunite());
                break;
            }
        if (type_of(obj->parents[0]) == TYPE_POINT)
            obj->math_info.format(step.math_info.format() != 0);
    }
    if (c == &classe_ptsur) place_on_carrier(obj);
    if (c == &classe_angle && step.value != 0) obj->values[1].info.rayon = step.value;
    if (type_of(obj) != TYPE_TEXT) const_obj(obj);
    if (step.final && of_text_type(obj) && type_of(obj) != TYPE_NUMBER) {
        int height = textedit.text_bottom - textedit.text_top;
        textedit.text_top += height;
        textedit.text_bottom += height;
    }
}

bool MacroRun::run(const macro_object& step) {
    construct_class* c = step.construction;
    if (!take_parents(step)) return false;
    prepare_values(step);
    dyn_array_object& constituents = build.info->constituents;
    short number = step.method;
    int parent_type = constituents.empty() ? 0 : type_of(constituents[0].obj);
    if (c == &classe_ptsur && is_polygon(parent_type)) number = 2;
    if (c == &classe_locus) number = 0;
    build.default_const = c;
    charge_file(std::int64_t(step.text.size() + step.formule_str.size()) * 10 +
                std::int64_t(step.included.size()) * SIZE_OF_OBJECT);
    bool created = false;
    build.made_with = step.made_with;
    object* obj = construct_object({.method = number,
                                    .compute = false,
                                    .always_new = c->type->number == TYPE_NUMBER,
                                    .final_number = step.final,
                                    .created = &created});
    build.made_with.reset();
    places.push_back({obj});
    application->steps.push_back(obj);
    if (!obj) return false;
    if (!first) first = obj;
    const object_settings* settings = nullptr;
    if (step.final) {
        finals++;
        if (settings_used && settings_used < definition->settings.size())
            settings = &definition->settings[settings_used++];
    }
    if (!created) return true;

    if (c == &classe_calculate) {
        std::string formula = step.formule_str;
        formula_fromUS2Lang(formula);
        compile_formula(obj, formula);
        obj->settings.unite = calc.unite_formule;
    }
    if (type_of(obj) == TYPE_TEXT) fill_text(obj, step);
    if (settings && !is_default_settings(*settings)) obj->settings = *settings;
    bool named = &step == &definition->objects[definition->first_final] &&
                 !macro->short_name.empty() && macro != &classe_calculate_2;
    if (named) {
        obj->type_text = macro->short_name;
        obj->type_text_fixed = true;
    }
    finish(obj, step);
    return true;
}

bool was_found(const object* step, const infomacro& application) {
    return step && step->macro_application.get() != &application;
}

// Objects that were there stood for some of the steps: whether they would again.
bool MacroRun::finds_the_same(const infomacro& former) {
    for (std::size_t i = 0; i < former.steps.size(); ++i) {
        object* known = former.steps[i];
        if (was_found(known, former)) {
            const macro_object& step = definition->objects[i];
            if (!take_parents(step)) return false;
            build.default_const = step.construction;
            if (same_construction(step.method) != known) return false;
        }
        places.push_back({known});
    }
    return true;
}

void MacroRun::color_results() {
    std::size_t before = places.size() - definition->objects.size();
    for (std::size_t i = 0; i < definition->objects.size(); i++) {
        const macro_object& step = definition->objects[i];
        object* obj = places[before + i].obj;
        set_paramcolor_of(obj, at(step.param_color[0]), at(step.param_color[1]),
                          at(step.param_color[2]));
        set_paramfillcolor_of(obj, at(step.param_fillcolor[0]), at(step.param_fillcolor[1]),
                              at(step.param_fillcolor[2]));
    }
}

void MacroRun::compute_results() {
    if (reading.en_lecture) return;  // the whole figure is computed when it has been read
    for (object* obj = first; obj; obj = obj->next) {
        const_obj(obj);
        if (type_of(obj) == TYPE_TEXT) {  // its place depends on what it showed
            obj->display_flags &= ~DISPLAY_IN_TEXT;
            const_obj(obj);
        }
        if (interactive && !initial_changed) DrawTMObjet(layers.staticdisplaydevice, obj);
    }
}

// A number is answered by the text that shows it.
object* MacroRun::result() const {
    object* obj = places[places.size() - definition->objects.size() + definition->first_final].obj;
    if (type_of(obj) != TYPE_NUMBER) return obj;
    for (object* text = first; text; text = text->next)
        if (search_insert_obj(0, obj, text->included)) return text;
    return obj;
}

bool same_plot(const object* locus, const object* axes, const object* formula,
               const std::vector<object*>& numbers) {
    const object* calculation = calculation_of_plot(locus);
    return calculation &&
           locus->macro_application->initial_objects ==
               std::vector{const_cast<object*>(axes), const_cast<object*>(formula)} &&
           calculation->made_with.same_units(usual_choices()) &&
           calculation->parents.size() == numbers.size() + 2 &&
           std::equal(numbers.begin(), numbers.end(), calculation->parents.begin());
}

// Begins once more with what an application was given, and makes nothing.
void run_again(const infomacro& application, const std::function<void(MacroRun&)>& use) {
    dyn_array_object chosen;
    for (std::size_t i = 0; i < application.initial_objects.size(); i++)
        chosen.push_back({application.initial_objects[i], application.parts[i]});
    const other_construction building(application.macro.get(), std::move(chosen));
    MacroRun again(application.method, false);
    if (again.match_initial_objects()) use(again);
}

}  // namespace

object* calculation_of_plot(const object* locus) {
    const infomacro* application = locus->macro_application.get();
    if (locus->construction != &classe_locus || !application ||
        application->macro.get() != &classe_calculate_2 || locus->parents.size() < 3)
        return nullptr;
    object *point = locus->parents[0], *coordinate = locus->parents[1],
           *calculation = locus->parents[2];
    return point->construction == &classe_ptsur && coordinate->construction == &classe_equation &&
                   calculation->construction == &classe_calculate_2
               ? calculation
               : nullptr;
}

object* executer_macro(int method, bool interactive) {
    construct_class* macro = build.default_const;
    if (!macro || method < 0 || std::size_t(method) >= macro->methods.size() ||
        !macro->methods[method]->definition)
        return nullptr;
    MacroRun application(method, interactive);
    if (!application.match_initial_objects()) return nullptr;
    // In a file all that comes later counts on the steps.
    if (interactive && application.lacks_a_point()) {
        app->displayHelp(macro->name + " – " + macro_lacks_a_point_str);
        return nullptr;
    }
    if (object* result = interactive ? application.former_result() : nullptr) return result;
    application.apply_initial_settings();
    if (!application.stand_in_for_sides()) return nullptr;
    for (const macro_object& step : macro->methods[method]->definition->objects)
        if (!application.run(step)) return nullptr;
    application.color_results();
    application.compute_results();
    return application.result();
}

bool lacks_a_point(const infomacro& application) {
    bool lacks = true;  // nor could it take the objects at all
    run_again(application, [&](const MacroRun& run) { lacks = run.lacks_a_point(); });
    return lacks;
}

dyn_array_object places_given(const infomacro& application) {
    dyn_array_object places;
    run_again(application, [&](MacroRun& run) { places = run.places; });
    return places;
}

bool finds_the_same(const infomacro& application) {
    bool same = std::ranges::none_of(
        application.steps, [&](const object* step) { return was_found(step, application); });
    if (!same)
        run_again(application, [&](MacroRun& run) { same = run.finds_the_same(application); });
    return same;
}

object* executer_macro_expression() {
    object *axes = nullptr, *formula = nullptr;
    std::vector<object*> numbers;
    for (const picked& chosen : build.info->constituents) {
        if (type_of(chosen.obj) == TYPE_AXES) axes = chosen.obj;
        if (type_of(chosen.obj) == TYPE_FORMULA) formula = chosen.obj;
        if (type_of(chosen.obj) == TYPE_NUMBER) numbers.push_back(chosen.obj);
    }
    if (!axes || !formula) return nullptr;
    for (const object* obj = build.info->first; obj; obj = obj->next)
        if (same_plot(obj, axes, formula, numbers)) return nullptr;

    object* last = build.info->last;
    build.info->constituents = {{axes}, {formula}};
    executer_macro(1, false);
    for (object* obj = last->next; obj; obj = obj->next) {
        if (obj->construction != &classe_calculate_2) continue;
        numbers.insert(numbers.end(), obj->parents.begin(), obj->parents.end());
        set_parents(obj, std::move(numbers));
        obj->made_with.letters.clear();
        take_choices(obj, obj->made_with);
        for (object* later = obj; later; later = later->next) const_obj(later);
        break;
    }
    return build.info->last;
}

}  // namespace tirva
