#include "commands/preference_changes.h"

#include "conics/loci.h"
#include "editing/description.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "measures/formulas.h"
#include "platform/figure_view.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/records.h"
#include "texts/runs.h"
#include "texts/text_view.h"
#include "toolbox/profile_defaults.h"
#include "toolbox/profile_store.h"
#include "toolbox/selection_profile.h"

namespace tirva {

namespace {

// One page on its way through the selection.
struct change {
    const tirva2_profile& profile;
    bool& modifs_applied;
    bool made = false;

    void begin() {
        if (!std::exchange(modifs_applied, true)) MaJ_UNDO(0);
        made = true;
    }
    template <class Value>
    void set(Value& field, Value value) {
        if (field == value) return;
        begin();
        field = value;
    }
};

// Precision and units.

void apply_new_unit_precision_to_obj(change& c, object* obj) {
    const int type = obj->type->number;
    if (type != TYPE_NUMBER && type != TYPE_EQUATION) return;
    const tirva2_profile& p = c.profile;
    const construct_class* of = obj->construction;
    unsigned char unit = obj->settings.unite;
    const int calculated = of == &classe_calculate ? family_of(unit) : UNIT_NONE;
    int decimals = p.other_decimals;
    if (type == TYPE_EQUATION) {
        decimals = std::max(decimals, 2);
    } else if (of == &classe_angleMes || calculated == UNIT_ANGLE) {
        decimals = p.angle_decimals;
        unit = make_unit(UNIT_ANGLE, p.angle_unit);
    } else if (of == &classe_length || calculated == UNIT_LENGTH || calculated == UNIT_AREA) {
        decimals = p.length_decimals;
        unit = make_unit(family_of(unit), p.length_unit);
    } else if (of == &classe_aire) {
        unit = make_unit(family_of(unit), p.length_unit);
    }
    unsigned char& shown = obj->settings.nbre_decimales;
    c.set(shown, static_cast<unsigned char>((shown & 0x80) | decimals));
    const unsigned char former = obj->settings.unite;
    c.set(obj->settings.unite, unit);
    if (calculated) keep_digits(obj, former);
}

void change_precision(change& c, object* obj) {
    apply_new_unit_precision_to_obj(c, obj);
    for (const insert_object& shown : obj->included)
        if (shown.object) apply_new_unit_precision_to_obj(c, shown.object);
}

// Loci.

void change_locus(change& c, object* obj) {
    if (obj->type->number != TYPE_LOCUS) return;
    const math_info former = obj->math_info;
    obj->math_info.lkpt(c.profile.lkpt && can_be_an_envelop(obj));
    obj->math_info.envelop(c.profile.envelop && can_be_an_envelop(obj));
    change_nb_val_lieu(obj, c.profile.nb_pts);
    c.set(obj->math_info.word, std::exchange(obj->math_info, former).word);  // Undo gets the former
}

// Coordinates and equations.

void change_equation(change& c, object* obj) {
    const int type = obj->type->number;
    math_info wanted = obj->math_info;
    if (type == TYPE_AXES || type == TYPE_GRID || obj->construction == &classe_equation)
        wanted.typeunite(c.profile.axes_kind);
    if (type == TYPE_EQUATION && forms_of(obj))
        wanted.format(c.profile.equation_type & forms_of(obj));
    c.set(obj->math_info.word, wanted.word);
}

// Attributes.

void restyle_shape(object* obj, const family_profile& family) {
    const int type = obj->type->number;
    object_settings& settings = obj->settings;
    set_color_of(obj, family.color);
    set_stroke(settings, family);
    if (type == TYPE_POINT) settings.graph_type = (settings.graph_type & 0xF0) | family.graph_type;
    if (type == TYPE_ANGLE) settings.graph_type = (settings.graph_type & 0xF8) | family.graph_type;
    if (type == TYPE_AXES) obj->math_info.typeunite(family.graph_type);
    if (type != TYPE_LINE && type != TYPE_RAY) return;
    settings.smartline_type = line_end_of(family);
    if (family.smartline_length < 0) return;
    std::fill_n(settings.smartline_length, type == TYPE_LINE ? 2 : 1, margin_of(family));
    settings.smartline_pending = true;
}

void restyle_text(object* obj, const car_info& style) {
    for (TErec& te : obj->texts) update_position(&te, CHANGE_STYLE, &style, 0);
    if (obj->type->number != TYPE_TABLE) FormatNameRect(obj);
}

// An object inside a text is shown in the style of its mark. A text of one style stays so.
void restyle_mark(object* text, const object* obj, const car_info& style) {
    const auto marks = ListOfRangesAndObjects(text);
    TErec& te = *text->text();
    if (te.source.runs.size() <= 1) return restyle_text(text, style);
    for (const auto& [start, length, included] : marks) {
        if (included->object != obj) continue;
        const rich_text former = std::exchange(te.source, {});
        append(te.source, former, 0, start);
        append(te.source, former.text.substr(start, length),
               {.style = style, .level = run_at(former, start).level});
        append(te.source, former, start + length, former.text.size());
    }
    te.view = nullptr;
    FormatNameRect(text);
}

void change_attributes(change& c, object* obj, object* selected) {
    const auto slot = slot_of(*obj);
    if (!slot) return;
    c.begin();
    const bool shape = *slot < SETT_TEXT;
    if (shape) restyle_shape(obj, c.profile.families[*slot]);
    const car_info& style = c.profile.texts[(shape ? std::size_t(SETT_LABEL) : *slot) - SETT_TEXT];
    restyle_text(obj, style);
    if (selected != obj) restyle_mark(selected, obj, style);
}

}  // namespace

void apply_to_selection(unsigned group, const tirva2_profile& profile, bool& modifs_applied) {
    if (!build.info) return;
    change c{profile, modifs_applied};
    for (auto [selected, part] : *build.info->selection) {
        object* obj = included_object_selected(selected, part);
        if (group == PREF_PRECISION) change_precision(c, obj);
        if (group == PREF_LOCI) change_locus(c, obj);
        if (group == PREF_EQUATIONS) change_equation(c, obj);
        if (group == PREF_ATTRIBUTES) change_attributes(c, obj, selected);
    }
    if (!c.made) return;
    for (object* obj = build.info->first; obj; obj = obj->next) const_obj(obj);
    active_menu_undo();
    if (!windows.FrontHwnd) return;
    windows.FrontHwnd->InvalidateRect(nullptr);
    update_figure_description(windows.FrontHwnd);
}

}  // namespace tirva
