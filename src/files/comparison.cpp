#include "files/comparison.h"

#include "figure/codes.h"
#include "figure/dependence.h"
#include "figure/figure.h"
#include "figure/geometry.h"
#include "figure/registry.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

namespace tirva {

namespace {

// A file rounds, and what is far away moves by more than what it is built on.
bool same_length(double a, double b) {
    if (!std::isfinite(a) || !std::isfinite(b)) return a == b || (std::isnan(a) && std::isnan(b));
    const double size = std::max(std::abs(a), std::abs(b));
    return std::abs(a - b) <= 0.01 + 1e-9 * size * size;
}

// The cells that tell where an object is. Those of other kinds follow from their parents.
std::size_t places_of(const object* obj) {
    switch (type_of(obj)) {
        case TYPE_POINT:
            return 1;
        case TYPE_LINE:
        case TYPE_RAY:
        case TYPE_CIRCLE:
            return 2;
        case TYPE_ARC:
        case TYPE_AXES:
            return 3;
        default:
            return has_sides(type_of(obj)) ? obj->values.size() : 0;
    }
}

// A circle round a point at infinity is a line.
bool has_radius(const object* obj) {
    return is_type(obj, TYPE_CIRCLE) && !is_direction(value_of(obj));
}

bool has_same_values(const object* a, const object* b) {
    constexpr std::uint32_t nowhere = FLAG_UNDEFINED | FLAG_INFINITY;
    if ((a->flags ^ b->flags) & nowhere) return false;
    if (a->flags & nowhere) return true;
    if ((a->display_flags ^ b->display_flags) & DISPLAY_UNDEFINED) return false;
    if (is_type(a, TYPE_NUMBER)) return same_length(value_of(a).info.rayon, value_of(b).info.rayon);
    for (std::size_t i = 0; i < places_of(a); ++i) {
        const valeur &p = value_of(a, i), &q = value_of(b, i);
        if (!same_length(p.h, q.h) || !same_length(p.v, q.v) ||
            (i == 1 && has_radius(a) && !same_length(p.info.rayon, q.info.rayon)))
            return false;
    }
    return true;
}

class comparison {
public:
    // Other formats round in their own ways, and keep less of texts.
    explicit comparison(object_set differing, bool other_format = false)
        : may_differ(std::move(differing)), exported(other_format) {}

    std::string first_difference(const std::vector<object*>& was, const std::vector<object*>& is) {
        for (std::size_t i = 0; i < std::min(was.size(), is.size()); ++i)
            counterparts[was[i]] = is[i];
        for (std::size_t i = 0; i < std::max(was.size(), is.size()); ++i) {
            if (i >= is.size()) return name_of(was[i]) + " is missing";
            if (i >= was.size()) return name_of(is[i]) + " is new";
            if (!is_built_alike(was[i], is[i])) return name_of(was[i]) + " is built otherwise";
            if (!exported && !may_differ.contains(was[i]) && !has_same_values(was[i], is[i]))
                return name_of(was[i]) + " is elsewhere";
        }
        return {};
    }

private:
    static std::string name_of(const object* obj) {
        return obj->construction->short_name + " " + std::to_string(obj->index);
    }

    // A locus lists the steps from its point to what it traces: they follow from these two.
    std::vector<const object*> needed_by(const object* obj) const {
        if (exported && is_type(obj, TYPE_TEXT)) return {};
        std::vector<const object*> needed(obj->parents.begin(), obj->parents.end());
        if (is_type(obj, TYPE_LOCUS) && !needed.empty()) needed = {needed.front(), needed.back()};
        for (const insert_object& shown : obj->included) needed.push_back(shown.object);
        return needed;
    }

    // Steps that have no record are compared in their turn.
    bool is_built_alike(const object* a, const object* b) {
        std::vector<std::pair<const object*, const object*>> waiting{{a, b}};
        while (!waiting.empty()) {
            const auto [p, q] = waiting.back();
            waiting.pop_back();
            const auto parents = needed_by(p), others = needed_by(q);
            if (p->construction != q->construction || parents.size() != others.size()) return false;
            for (std::size_t i = 0; i < parents.size(); ++i) {
                if (!parents[i] != !others[i]) return false;
                if (!parents[i]) continue;
                const auto [known, first] = counterparts.try_emplace(parents[i], others[i]);
                if (first)
                    waiting.emplace_back(parents[i], others[i]);
                else if (known->second != others[i])
                    return false;
            }
        }
        return true;
    }

    const object_set may_differ;
    const bool exported;
    std::unordered_map<const object*, const object*> counterparts;
};

// In list order, so that one walk finds them.
object_set built_on_loci(const tirva_win_info& figure) {
    object_set found;
    const auto has = [&](const object* obj) { return found.contains(obj); };
    for (const object* obj = figure.first; obj; obj = obj->next)
        if (is_type(obj, TYPE_LOCUS) || needs_any(obj, NEEDS_TO_COMPUTE, has)) found.insert(obj);
    return found;
}

bool has_record(const object* obj) {
    return obj->final_number && obj->construction != &classe_intersection;
}

}  // namespace

std::vector<object*> recorded_objects(const tirva_win_info& figure) {
    std::vector<object*> found;
    for (object* obj = figure.first; obj; obj = obj->next)
        if (has_record(obj)) found.push_back(obj);
    return found;
}

std::string first_difference(const tirva_win_info& was, const tirva_win_info& is, bool with_loci) {
    return comparison(with_loci ? object_set() : built_on_loci(was))
        .first_difference(recorded_objects(was), recorded_objects(is));
}

std::string first_difference(const std::vector<const object*>& exported, const tirva_win_info& is) {
    std::vector<object*> was, now = recorded_objects(is);
    for (const object* obj : exported)
        if (has_record(obj)) was.push_back(const_cast<object*>(obj));
    // Calculators always have axes and a grid.
    const auto has_axes = [](const std::vector<object*>& objects) {
        return objects.size() > 1 && is_type(objects[1], TYPE_AXES);
    };
    if (has_axes(now) && !has_axes(was)) now.erase(now.begin(), now.begin() + 2);
    for (auto* objects : {&was, &now})
        std::erase_if(*objects, [](const object* obj) { return is_type(obj, TYPE_GRID); });
    return comparison({}, true).first_difference(was, now);
}

}  // namespace tirva
