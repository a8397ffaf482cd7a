#include "toolbox/selection_profile.h"

#include "figure/codes.h"
#include "figure/default_settings.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "rendering/fonts.h"
#include "rendering/layers.h"
#include "texts/records.h"
#include "toolbox/profile_defaults.h"
#include "toolbox/state.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace tirva {

std::optional<std::size_t> slot_of(const object& obj) {
    auto& slots = defaults.def_sett;
    auto* slot = &search_default_object_settings(obj.type->number, obj.construction);
    auto found = std::find_if(slots.begin(), slots.end(), [=](auto& s) { return &s == slot; });
    return found == slots.end() ? std::nullopt : std::optional(std::size_t(found - slots.begin()));
}

namespace {

// What the selected objects have in common: the first one sets a field, a later one that differs
// puts the default back.
struct Common {
    tirva2_profile& profile;
    const tirva2_profile before = profile;
    std::set<const void*> seen;

    template <class Value>
    void settle(Value& field, const Value& fallback, const Value& value) {
        if (seen.insert(&field).second)
            field = value;
        else if (!same(field, value))
            field = fallback;
    }
    template <class Value>
    void take(Value tirva2_profile::*field, int value) {
        settle(profile.*field, before.*field, Value(value));
    }
    template <class Value>
    void take(std::size_t family, Value family_profile::*field, Value value) {
        settle(profile.families[family].*field, before.families[family].*field, value);
    }
    void take_style(std::size_t slot, const car_info& style) {
        settle(profile.texts[slot - SETT_TEXT], before.texts[slot - SETT_TEXT], style);
    }

    static bool same(const car_info& a, const car_info& b) {
        return EqualCarInfo(a, b) && a.color == b.color;
    }
    static bool same(double a, double b) { return std::abs(a - b) <= 0.05; }
    static bool same(auto a, auto b) { return a == b; }
};

void take_look(Common& common, const object& obj, std::size_t family) {
    auto& look = obj.settings;
    common.take(family, &family_profile::color, get_color_of(&obj));
    common.take(family, &family_profile::thickness, look.thickness);
    common.take(family, &family_profile::dotted, which_predef_dotted_style(look));
    common.take(family, &family_profile::smartline_type, look.smartline_type);
    const int ends = family != SETT_LINE ? 0 : obj.type->number == TYPE_LINE ? 2 : 1;
    for (int end = 0; end < ends; ++end)
        common.take(family, &family_profile::smartline_length,
                    look.smartline_type ? look.smartline_length[end] : -1);
    if (family == SETT_POINT) common.take(family, &family_profile::graph_type, look.graph_type);
    if (family == SETT_ANGLE)
        common.take(family, &family_profile::graph_type,
                    static_cast<unsigned char>(look.graph_type & 15));
    if (family == SETT_AXES)
        common.take(family, &family_profile::graph_type,
                    static_cast<unsigned char>(obj.math_info.typeunite()));
    if (family == SETT_LOCUS) {
        common.take(&tirva2_profile::nb_pts, obj.math_info.nb_pts());
        common.take(&tirva2_profile::lkpt, obj.math_info.lkpt());
        common.take(&tirva2_profile::envelop, obj.math_info.envelop());
    }
}

void take_number(Common& common, const object& obj, std::size_t slot) {
    int decimals = obj.settings.nbre_decimales & 127, unit = place_in_family(obj.settings.unite);
    if (slot == SETT_LENGTH || slot == SETT_AREA) {
        common.take(&tirva2_profile::length_decimals, decimals);
        common.take(&tirva2_profile::length_unit, unit);
    } else if (slot == SETT_ANGLE_MEASURE) {
        common.take(&tirva2_profile::angle_decimals, decimals);
        common.take(&tirva2_profile::angle_unit, unit);
    } else {
        common.take(&tirva2_profile::other_decimals, decimals);
    }
}

// Each object adds what can be changed of it.
void allow_changes(selection_profile& selected, const object& obj, std::size_t slot) {
    const int type = obj.type->number;
    selected.apply_style_to_sel = true;
    selected.apply_locus_to_sel |= type == TYPE_LOCUS;
    selected.apply_equation_syst_to_sel |=
        type == TYPE_AXES || type == TYPE_GRID || slot == SETT_EQUATION;
    selected.apply_precision_unit_to_sel |=
        type == TYPE_EQUATION || (type == TYPE_NUMBER && obj.construction != &classe_nombre);
}

}  // namespace

selection_profile default_pref() {
    selection_profile selected;
    auto& profile = bars.nv_profiledesc = profile_of_defaults();
    if (!build.info) return selected;
    Common common{profile, profile, {}};
    std::array<int, 3> forms;  // of the equations of lines, circles and conics
    for (int i = 0; i < 3; ++i) forms[std::size_t(i)] = profile.equation_type & 1 << i;
    const auto usual = forms;
    for (auto [chosen, part] : *build.info->selection) {
        if (!chosen) continue;
        auto& obj = *included_object_selected(chosen, part);
        if (&obj != chosen && chosen->text()) common.take_style(SETT_TEXT, chosen->text()->style);
        const auto slot = slot_of(obj);
        if (!slot) continue;
        allow_changes(selected, obj, *slot);
        const int type = obj.type->number;
        if (*slot <= SETT_ANGLE) take_look(common, obj, *slot);
        if (type == TYPE_NUMBER) take_number(common, obj, *slot);
        for (const insert_object& shown : obj.included) {  // a measure is a number in a text
            if (!shown.object || shown.object->type->number != TYPE_NUMBER) continue;
            allow_changes(selected, *shown.object, *slot_of(*shown.object));
            take_number(common, *shown.object, *slot_of(*shown.object));
        }
        if (type == TYPE_EQUATION && !obj.parents.empty() && obj.parents[0]) {
            const int curve = obj.parents[0]->type->number;
            const std::size_t i = curve == TYPE_CIRCLE ? 1 : curve == TYPE_CONIC ? 2 : 0;
            common.settle(forms[i], usual[i], obj.math_info.format());
            common.take(&tirva2_profile::other_decimals, obj.settings.nbre_decimales & 127);
        }
        if (obj.text())
            common.take_style(*slot <= SETT_ANGLE ? std::size_t(SETT_LABEL) : *slot,
                              obj.text()->style);
    }
    profile.equation_type = short(forms[0] + forms[1] + forms[2]);
    profile.axes_kind = profile.families[SETT_AXES].graph_type;
    return selected;
}

}  // namespace tirva
