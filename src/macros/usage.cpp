#include "macros/usage.h"

#include "figure/construction.h"
#include "figure/figure.h"
#include "figure/state.h"
#include "platform/application.h"
#include "platform/figure_view.h"

namespace tirva {

namespace {

// Every object that a macro made, until one answers true.
template <class Test>
bool any_result(Test test) {
    auto in_figure = [&](const tirva_win_info* figure) {
        for (object* obj = figure ? figure->first : nullptr; obj; obj = obj->next)
            if (obj->macro_application && test(*obj)) return true;
        return false;
    };
    auto with_copy = [&](const tirva_win_info* figure) {
        return figure && (in_figure(figure) || in_figure(figure->undo_copy.get()));
    };
    bool found = with_copy(build.info);
    app->enumChildWindows([&](TMFigureView* view) {
        if (view->info() != build.info) found = found || with_copy(view->info());
        return !found;
    });
    return found;
}

}  // namespace

bool macro_is_used_in_a_windows(const construct_class* macro) {
    return any_result(
        [&](const object& obj) { return obj.macro_application->macro.get() == macro; });
}

bool check_if_macro_method_can_be_replaced(const construct_method* method) {
    return !any_result([&](const object& obj) {
        const infomacro& application = *obj.macro_application;
        return std::size_t(application.method) < application.macro->methods.size() &&
               application.macro->methods[application.method].get() == method;
    });
}

void change_name_object_all_windows(const construct_class* macro, const std::string& name) {
    any_result([&](object& obj) {
        bool named = obj.macro_application->macro.get() == macro && obj.type_text_fixed &&
                     obj.type_text == macro->short_name;
        if (named) obj.type_text = name;
        return false;
    });
}

void change_methode_number(const construct_class* macro, int removed) {
    const infomacro* done = nullptr;  // objects of one application stand together
    any_result([&](object& obj) {
        infomacro& application = *obj.macro_application;
        if (application.macro.get() == macro && &application != done &&
            application.method > removed)
            application.method--;
        done = &application;
        return false;
    });
}

}  // namespace tirva
