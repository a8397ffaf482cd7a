// What new objects look like.
#pragma once
#include "figure/object.h"

namespace tirva {

struct tirva2_profile;

// Defaults of a kind; the attribute palette's own for a kind without any.
global_object_settings& search_default_object_settings(int type,
                                                       const construct_class* construction);

// The bit for the curve of this equation among the forms: 1 line, 2 circle, 4 conic, else 0.
int forms_of(const object* equation);

// Settings whose colours and styles stand for "the kind's own".
void do_default_settings(object_settings& settings);
bool is_default_settings(const object_settings& settings);
// The settings look like the defaults of the object's kind.
bool egal_default_settings(const object_settings& settings, const object* obj);

bool canbefilled(const object* obj, int type = 0);  // type: without an object

}  // namespace tirva
