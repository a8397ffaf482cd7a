#include "interaction/animation.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "editing/drag_state.h"
#include "editing/move_set.h"
#include "editing/springs.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/spring_palette.h"
#include "platform/alerts.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"

#include <algorithm>
#include <numbers>
#include <utility>

namespace tirva {
namespace {

constexpr int SHORTEST_PULL = 3;  // pixels; a spring must be longer to move anything
constexpr int FEWEST_STEPS = 50;
constexpr int PULL_OF_ONE_STEP = 10000;  // the longer a spring, the fewer steps in a cycle
constexpr int PACE = 33;                 // ms

RPoint pull(TMPOINT start, TMPOINT end) {
    const RPoint pulled = at(start) - at(end);
    return norm1(pulled) > SHORTEST_PULL ? pulled : RPoint{};
}

// On a polygon each side takes the same number of steps.
int whole_sides(int steps, const object* obj) {
    const object* carrier = obj && !obj->parents.empty() ? obj->parents[0] : nullptr;
    const int type = carrier ? carrier->type->number : 0;
    if (!is_polygon(type)) return steps;
    const int sides = int(carrier->parents.size());
    return std::max(2, steps / sides) * sides + 1;
}

// The step of its path at which a point is now, and the way it is to run.
void find_step_on_path(animation& a) {
    object* obj = a.obj;
    const auto values = obj->values;
    const point_param param = obj->param;
    const auto flags = obj->flags;
    auto place_at = [&](int step) {
        method_of(obj).animate(obj, a.nb_steps, step);
        return at(obj->values[0]) - at(values[0]);
    };
    double nearest = 100000;
    for (int i = 0; i < a.nb_steps; ++i)
        if (const double distance = norm1(place_at(i)); distance < nearest)
            nearest = distance, a.step = i;
    if (scal(place_at(a.step + 1), drag.dir_translate) < 0) a.direction = -1;
    obj->values = values;
    obj->param = param;
    obj->flags = flags;
}

animation record_of(object* spring) {
    const RPoint start = at(spring->values[0]), end = start - at(spring->values[1]);
    animation a;
    a.obj = spring->parents[0];
    a.spring = spring;
    a.start = {to_int(start.x), to_int(start.y)};
    a.end = {to_int(end.x), to_int(end.y)};
    return a;
}

bool drives_something(const object* obj) {
    return obj->construction == &classe_spring && !(obj->flags & FLAG_UNDEFINED) &&
           !obj->parents.empty() && obj->parents[0] && method_of(obj->parents[0]).drag;
}

// The springs of the figure that have no record yet. False when there are none.
bool add_springs() {
    auto& all = drag.objmove;
    const std::size_t before = all.size();
    for (object* o = build.info->first; o; o = o->next)
        if (drives_something(o) && std::ranges::find(all, o, &animation::spring) == all.end())
            all.push_back(record_of(o));
    return all.size() > before;
}

void prepare_multi_animation() {
    drag.restore_spring = false;
    if (build.default_const != &classe_spring || !build.info->selection->empty()) return;
    add_springs();
    tool.current_tool = TOOL_MULTI_ANIMATION;
    tool.current_pointeur = POINTER_TRANSLATE;  // nothing is selected to turn about
    build.default_const = nullptr;
    drag.restore_spring = true;
}

}  // namespace

bool track_ressort(TMPOINT where, bool release) {
    where = figure_point(where);
    if (!drag.track_ressort_en_cours) drag.debut_ressort = where;
    drag.track_ressort_en_cours = !release;
    drag.dir_translate = pull(drag.debut_ressort, where);
    const bool long_enough = !is_null(drag.dir_translate);
    if (release && tool.current_tool == TOOL_ANIMATION) {
        if (long_enough) release_spring(drag.debut_ressort, where);
        return false;
    }
    if (release) {
        drag.animate_charact.start = drag.debut_ressort;
        drag.animate_charact.end = where;
    }
    const auto &a = drag.debut_ressort, &b = where;
    if (release && long_enough)  // it stays to be seen
        dess_sinusoide(layers.staticdisplaydevice, a.x, a.y, b.x, b.y, NOIR);
    if (long_enough) dess_sinusoide(layers.movingdisplaydevice, a.x, a.y, b.x, b.y, NOIR);
    layers.offscreenhaschanged = true;
    inverse_pointeur();
    return !release;
}

void prepare_animation_steps(RPoint from) {
    animation& a = drag.animate_charact;
    const RPoint towards = drag.dir_translate, arm = from - a.centre;
    drag.dir_initiale = arm;
    a.deltat = PACE;
    a.last_tick = sys->getTickCount();
    a.step = 0;
    a.direction = 1;
    const double length = norm1(towards);
    const int steps = is_null(towards) ? 0 : to_int(PULL_OF_ONE_STEP / length);
    a.nb_steps = whole_sides(std::max(FEWEST_STEPS, steps), a.obj);
    a.translation = towards / a.nb_steps;
    const double turn = std::copysign(2 * std::numbers::pi / a.nb_steps, det(arm, towards));
    a.cosine = std::cos(turn);
    a.sine = std::sin(turn);
    a.scale_step = std::copysign(1. / a.nb_steps, scal(arm, towards));
    a.bounce = false;
    if (!a.obj || !method_of(a.obj).animate || a.obj->parents.empty()) return;
    const int carrier = a.obj->parents[0]->type->number;
    a.bounce = carrier == TYPE_SEGMENT || carrier == TYPE_ARC;
    find_step_on_path(a);
}

bool advance_animation() {
    animation& a = drag.animate_charact;
    const std::uint32_t now = sys->getTickCount(), elapsed = now - a.last_tick,
                        pace = std::uint32_t(a.deltat);
    if (elapsed < pace) return false;
    // A tick that comes late doesn't slow the movement down, unless steps were missed.
    a.last_tick = elapsed < 2 * pace ? a.last_tick + pace : now;
    a.step += a.direction;
    if (a.step >= 0 && a.step < a.nb_steps) return true;
    if (a.bounce) {
        a.direction = -a.direction;
        a.step += 2 * a.direction;
    } else {
        a.step = a.direction > 0 ? 0 : a.nb_steps - 1;
    }
    a.scale_step = -a.scale_step;  // growing and shrinking take turns
    return true;
}

// Objects that come first in the figure move first.
bool set_up_springs() {
    std::stable_sort(
        drag.objmove.begin(), drag.objmove.end(),
        [](const animation& a, const animation& b) { return a.obj->index < b.obj->index; });
    drag.grip = {};
    tir_EventRecord press{.what = EV_PRESS};
    for (animation& a : drag.objmove) {
        press.where = a.start;
        if (windows.FrontHwnd) windows.FrontHwnd->localToGlobalDDM(press.where);
        drag.dir_translate = pull(a.start, a.end);
        drag.animate_charact = a;
        object* obj = a.obj;
        method_of(obj).drag(0, obj, press);
        if (a.runs) continue;  // and goes on as it was
        prepare_animation_steps(at(a.start));
        a = drag.animate_charact;
        a.runs = true;
    }
    former_liste_deplace(press, drag.objmove.front().obj, true, false);
    return build.liste_deplace && nothing_pinned();
}

bool nouveaux_ressorts() {
    if (!add_springs()) return false;
    dispose_liste_deplace();
    build.drag_en_cours = set_up_springs();
    return true;
}

bool multi_animation() {
    prepare_multi_animation();
    return tool.current_tool == TOOL_MULTI_ANIMATION;
}

void restore_multi_animation() {
    if (!std::exchange(drag.restore_spring, false)) return;
    build.default_const = &classe_spring;
    build.info->selection->clear();
    tool.current_tool = TOOL_CONSTRUCTION;
    restore_palette_stop();
}

void dispose_animateinfo() {
    springs.start_with_figure = false;
    drag.objmove.clear();
    restore_multi_animation();
}

}  // namespace tirva
