#include "plugin/object_places.h"

#include "app/view.h"
#include "figure/codes.h"
#include "figure/figure.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "tools/filters.h"

#include <algorithm>
#include <vector>

namespace tirva {

namespace {

bool can_be_clicked(const object* obj) {
    return obj->construction != &classe_intersection && obj->settings.visible &&
           obj->final_number && !(obj->flags & (FLAG_UNDEFINED | FLAG_INFINITY)) &&
           !(obj->display_flags & DISPLAY_IN_TEXT);
}

struct object_place {
    TMPOINT where;               // in the window
    int points = 0, others = 0;  // that are hit there, too
    int later = 0;               // of the same sort
    double from_the_middle = 0;  // of all places where the object is hit
};

std::vector<object_place> places_of(const FigureView& view, const auto& is_hit) {
    constexpr int STEP = 4;  // objects are hit from this far
    std::vector<object_place> places;
    for (int y = 1; y < view.height(); y += STEP)
        for (int x = 1; x < view.width(); x += STEP)
            if (is_hit({x, y})) places.push_back({{x, y}});
    RPoint middle;
    for (const object_place& place : places)
        middle = middle + at(place.where) / double(places.size());
    for (object_place& place : places) place.from_the_middle = norm(at(place.where) - middle);
    return places;
}

}  // namespace

std::string place_of_object(FigureView& view, int n) {
    object* meant = view.info()->first;
    for (; meant; meant = meant->next)
        if (can_be_clicked(meant) && !--n) break;
    if (!meant) return {};
    const auto is_hit = [&](object* obj, TMPOINT where) {
        view.globalToLocalDDM(where);
        return select_object_classe(obj, where) != 0;
    };
    auto places = places_of(view, [&](TMPOINT where) { return is_hit(meant, where); });
    if (places.empty()) return "unseen";
    const auto is_point = [](const object* obj) { return is_type(obj, TYPE_POINT); };
    bool is_later = false;
    for (object* obj = view.info()->first; obj; obj = obj->next) {
        is_later |= obj == meant;
        if (obj == meant || !can_be_clicked(obj)) continue;
        for (object_place& place : places) {
            if (!is_hit(obj, place.where)) continue;
            ++(is_point(obj) ? place.points : place.others);
            place.later += is_later && is_point(obj) == is_point(meant);
        }
    }
    // Points go before all else. In its middle a text shows what it is about.
    const object_place& best = *std::ranges::min_element(places, {}, [](const object_place& place) {
        return std::tuple(place.points, place.others, place.from_the_middle);
    });
    // The last object comes first in the list.
    const int rivals = is_point(meant) ? best.points : best.others;
    return std::to_string(best.where.x) + ' ' + std::to_string(best.where.y) + ' ' +
           std::to_string(rivals ? best.later + 1 : 0);
}

}  // namespace tirva
