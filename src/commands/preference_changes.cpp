#include "commands/preference_changes.h"

#include "conics/loci.h"
#include "editing/changes.h"
#include "editing/redraw.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/dependence.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "measures/formulas.h"
#include "platform/application.h"
#include "platform/figure_view.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/records.h"
#include "texts/runs.h"
#include "texts/text_view.h"
#include "toolbox/profile_defaults.h"
#include "toolbox/profile_store.h"
#include "toolbox/selection_profile.h"

#include <algorithm>

namespace tirva {

namespace {

// One page on its way through the selection.
struct change {
    const profile_choice& choice;
    bool& modifs_applied;
    bool made = false;

    void begin() {
        if (!std::exchange(modifs_applied, true)) MaJ_UNDO();
        made = true;
    }
    template <class Value>
    void set(Value& field, Value value) {
        if (field == value) return;
        begin();
        field = value;
    }
    template <class Value, class Field>
    void give(Value& value, const Field& field) {
        Value wanted = value;
        choice.give(wanted, field);
        set(value, wanted);
    }
};

// Precision and units.

void apply_new_unit_precision_to_obj(change& c, object* obj) {
    const int type = obj->type->number;
    if (type != TYPE_NUMBER && type != TYPE_EQUATION) return;
    const tirva2_profile& p = c.choice.profile;
    const construct_class* of = obj->construction;
    const unsigned char former = obj->settings.unite;
    const int calculated = of == &classe_calculate ? family_of(former) : UNIT_NONE;
    const short *decimals = &p.other_decimals, *unit = nullptr;
    int family = family_of(former);
    if (of == &classe_angleMes || calculated == UNIT_ANGLE) {
        decimals = &p.angle_decimals;
        unit = &p.angle_unit;
        family = UNIT_ANGLE;
    } else if (of == &classe_length || calculated == UNIT_LENGTH || calculated == UNIT_AREA) {
        decimals = &p.length_decimals;
        unit = &p.length_unit;
    } else if (of == &classe_aire) {
        unit = &p.length_unit;
    }
    unsigned char& shown = obj->settings.nbre_decimales;
    const int fewest = type == TYPE_EQUATION ? 2 : 0;
    if (c.choice.bits(*decimals))
        c.set(shown, static_cast<unsigned char>((shown & 0x80) | std::max<int>(*decimals, fewest)));
    if (!unit || !c.choice.bits(*unit)) return;
    c.set(obj->settings.unite, make_unit(family, *unit));
    if (calculated) keep_digits(obj, former);
}

// Loci.

void change_locus(change& c, object* obj) {
    if (obj->type->number != TYPE_LOCUS) return;
    const tirva2_profile& p = c.choice.profile;
    const math_info former = obj->math_info;
    if (c.choice.bits(p.lkpt)) obj->math_info.lkpt(p.lkpt && can_be_an_envelop(obj));
    if (c.choice.bits(p.envelop)) obj->math_info.envelop(p.envelop && can_be_an_envelop(obj));
    if (c.choice.bits(p.nb_pts)) change_nb_val_lieu(obj, p.nb_pts);
    c.set(obj->math_info.word, std::exchange(obj->math_info, former).word);  // Undo gets the former
}

// Coordinates and equations.

void change_equation(change& c, object* obj) {
    const int type = obj->type->number;
    const tirva2_profile& p = c.choice.profile;
    if (c.choice.bits(p.axes_kind) && obj->math_info.typeunite() != p.axes_kind &&
        (type == TYPE_AXES || type == TYPE_GRID || obj->construction == &classe_equation)) {
        c.begin();
        change_systeme_coord_of(obj, p.axes_kind);
    }
    math_info wanted = obj->math_info;
    const unsigned form = type == TYPE_EQUATION ? forms_of(obj) : 0;
    if (c.choice.bits(p.equation_type) & form) wanted.format(p.equation_type & form);
    c.set(obj->math_info.word, wanted.word);
}

// Attributes.

void restyle_shape(change& c, object* obj, const family_profile& family) {
    if (!c.choice.chose(family)) return;
    c.begin();
    const int type = obj->type->number;
    object_settings& settings = obj->settings;
    if (c.choice.bits(family.color)) set_color_of(obj, family.color);
    set_stroke(settings, family, c.choice);
    if (c.choice.bits(family.graph_type)) {
        unsigned char& mark = settings.graph_type;
        if (type == TYPE_POINT) mark = (mark & 0xF0) | family.graph_type;
        if (type == TYPE_ANGLE) mark = (mark & 0xF8) | family.graph_type;
        if (type == TYPE_AXES) obj->math_info.typeunite(family.graph_type);
    }
    if (type != TYPE_LINE && type != TYPE_RAY) return;
    set_line_end(settings.smartline_type, family, c.choice);
    if (!c.choice.bits(family.smartline_length) || family.smartline_length < 0) return;
    std::fill_n(settings.smartline_length, type == TYPE_LINE ? 2 : 1, margin_of(family));
    settings.smartline_pending = true;
}

void restyle_text(change& c, object* obj, const car_info& style) {
    for (TErec& te : obj->texts) restyle(te, [&](car_info& s) { c.choice.give(s, style); });
    if (obj->type->number != TYPE_TABLE) FormatNameRect(obj);
}

// An object inside a text is shown in the style of its mark. A text of one style stays so.
void restyle_mark(change& c, object* text, const object* obj, const car_info& style) {
    const auto marks = ListOfRangesAndObjects(text);
    TErec& te = *text->text();
    if (te.source.runs.size() <= 1) return restyle_text(c, text, style);
    for (const auto& [start, length, included] : marks) {
        if (included->object != obj) continue;
        const rich_text former = std::exchange(te.source, {});
        text_run run = run_at(former, start);
        c.choice.give(run.style, style);
        append(te.source, former, 0, start);
        append(te.source, former.text.substr(start, length), run);
        append(te.source, former, start + length, former.text.size());
    }
    te.view = nullptr;
    FormatNameRect(text);
}

void change_attributes(change& c, object* obj, object* selected) {
    const auto slot = slot_of(*obj);
    if (!slot) return;
    const tirva2_profile& p = c.choice.profile;
    const bool shape = *slot < SETT_TEXT;
    if (shape) restyle_shape(c, obj, p.families[*slot]);
    const car_info& style = p.texts[(shape ? std::size_t(SETT_LABEL) : *slot) - SETT_TEXT];
    if (!c.choice.chose(style) || (selected == obj && obj->texts.empty())) return;
    c.begin();
    restyle_text(c, obj, style);
    if (selected != obj) restyle_mark(c, selected, obj, style);
}

bool has_unused_axes(const tirva_win_info& figure) {
    if (!figure.axes || !is_built_in(figure.axes)) return false;
    for (const object* obj = figure.first; obj; obj = obj->next) {
        const bool uses = needs_any(obj, NEEDS_ALL, is_built_in) ||
                          std::ranges::any_of(obj->button_objects, is_built_in);
        if (is_built_in(obj) ? obj->settings.visible : uses) return false;
    }
    return true;
}

}  // namespace

void apply_to_selection(unsigned group, const profile_choice& choice, bool& modifs_applied) {
    if (!build.info) return;
    change c{choice, modifs_applied};
    for (auto [selected, part] : *build.info->selection) {
        object* obj = included_object_selected(selected, part);
        std::vector<object*> numbers{obj};  // and those that a text shows
        for (const insert_object& shown : obj->included)
            if (shown.object) numbers.push_back(shown.object);
        for (object* number : numbers) {
            if (group == PREF_PRECISION) apply_new_unit_precision_to_obj(c, number);
            if (group == PREF_EQUATIONS) change_equation(c, number);
        }
        if (group == PREF_LOCI) change_locus(c, obj);
        if (group == PREF_ATTRIBUTES) change_attributes(c, obj, selected);
    }
    if (!c.made) return;
    for (object* obj = build.info->first; obj; obj = obj->next) const_obj(obj);
    _do_dirty(build.info);
    show_anew();
}

void apply_to_unused_axes(unsigned groups, const profile_choice& choice) {
    auto change_axes = [&](tirva_win_info* figure) {
        if (!figure || !has_unused_axes(*figure)) return;
        const current_figure_guard current(figure);
        bool recorded = true;  // nothing here is for Undo
        change c{choice, recorded};
        for (object* obj : {figure->axes->parents[0], figure->axes}) {
            if (groups & PREF_EQUATIONS) change_equation(c, obj);
            if (groups & PREF_ATTRIBUTES) change_attributes(c, obj, obj);
        }
    };
    app->enumChildWindows([&](TMFigureView* view) {
        if (tirva_win_info* figure = view->info()) {
            change_axes(figure);
            change_axes(figure->undo_copy.get());
        }
        return true;
    });
}

}  // namespace tirva
