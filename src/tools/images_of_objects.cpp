#include "tools/images_of_objects.h"

#include "base/lists.h"
#include "base/screen.h"
#include "base/vectors.h"
#include "editing/constructor.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "tools/matching.h"

#include <utility>

namespace tirva {
namespace {

// The steps of a macro are never seen, whatever their settings say.
bool is_hidden(const object* obj) {
    return !obj->settings.visible || !obj->final_number;
}

class Image {
public:
    explicit Image(const transformation& transformation) : by(transformation) {
        for (object* o = build.info->first; o; o = o->next)
            if (is_hidden(o)) hidden_before.push_back(o);
    }

    object* of(object* source) {
        const other_construction building(by.construction);
        dyn_array_object points;
        for (object* point : defining_points(source)) {
            object* image = image_of(point);
            if (!image) return nullptr;
            points.push_back({image});
        }
        const int type = source->type->number;
        const bool line = type == TYPE_LINE;
        const bool from_two =
            source->method == FROM_ONE_POINT && (line || type == TYPE_RAY || type == TYPE_CIRCLE);
        build.default_const = line ? &classe_droite : source->construction;
        const short way = line || from_two ? 1 : source->method;
        build.nb_needed_val = static_cast<unsigned short>(source->values.size());
        object* image = make(way, std::move(points));
        if (!image) return nullptr;
        if (created) {
            image->settings = source->settings;
            image->settings.smartline_pending = line || type == TYPE_RAY;
        }
        return image;
    }

private:
    object* make(short way, dyn_array_object parents) {
        build.info->constituents = std::move(parents);
        return construct_object({.method = way, .created = &created});
    }

    object* image_of(object* point) {
        build.default_const = by.construction;
        dyn_array_object parents{{point}};
        parents.insert(parents.end(), by.others.begin(), by.others.end());
        object* image = make(by.method, std::move(parents));
        if (image && is_hidden(point) && (created || contains(hidden_before, image)))
            image->settings.visible = 0;
        return image;
    }

    // A hidden point on a line, ray or circle.
    object* point_on(object* carrier, RPoint place) {
        build.default_const = &classe_ptsur;
        put(build.val_default[0], place);
        const temporary_marks marks(&classe_ptsur);
        const short way = search_method(&classe_ptsur, carrier, PART_WHOLE, true, false);
        object* point = make(way, {{carrier}});
        if (point) point->settings.visible = 0;
        return point;
    }

    std::vector<object*> defining_points(object* source) {
        const int type = source->type->number;
        const RPoint first = at(value_of(source)), second = at(value_of(source, 1));
        if (type == TYPE_LINE && source->construction != &classe_droite)
            return {point_on(source, first - second), point_on(source, first + second)};
        std::vector<object*> points = source->parents;
        if (points.size() > 1) return points;
        if (type == TYPE_CIRCLE)
            points.push_back(point_on(source, second));
        else if (type == TYPE_LINE || type == TYPE_RAY)
            points.push_back(point_on(source, first + screen.PixelPerCm / norm(second) * second));
        return points;
    }

    const transformation& by;
    std::vector<object*> hidden_before;
    bool created = false;
};

}  // namespace

object* image_of_object(object* source, const transformation& by) {
    return Image(by).of(source);
}

}  // namespace tirva
