// Images of whole objects under a transformation.
#pragma once
#include "figure/object.h"

namespace tirva {

struct transformation {
    construct_class* construction = nullptr;
    short method = 0;
    dyn_array_object others{};  // what it depends on beside the object
};

// The image of an object, built from the images of its points. Points and images that nobody asked
// for stay hidden. Null when it has none; an image that was there already is answered.
object* image_of_object(object* source, const transformation& by);

}  // namespace tirva
