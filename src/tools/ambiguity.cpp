#include "tools/ambiguity.h"

#include "base/interface_text.h"
#include "base/palette.h"
#include "base/utf8.h"
#include "editing/description.h"
#include "editing/pointer_state.h"
#include "editing/selection.h"
#include "figure/codes.h"
#include "figure/construction.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "platform/application.h"
#include "platform/state.h"
#include "rendering/layers.h"
#include "texts/records.h"
#include "tools/hints.h"
#include "tools/matching.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace tirva {
namespace {

constexpr std::size_t LONGEST = 249;                         // bytes of a line
constexpr int SHOWN_CHARACTERS = 20, SHOWN_OF_INCLUDED = 5;  // of a text

// Without the name of the tool that a role begins with: "between this point".
std::string without_tool_name(const std::string& text, const std::string& name) {
    const bool named = text.size() >= name.size() &&
                       std::equal(name.begin(), name.end(), text.begin(), [](char a, char b) {
                           return small_letter(a) == small_letter(b);
                       });
    const std::size_t start = text.find_first_not_of(' ', named ? name.size() : 0);
    return start == std::string::npos ? std::string() : text.substr(start);
}

// What an object is in the construction of the object whose parents are listed, which come in the
// order of the method's types.
std::string role_of(const object* obj) {
    const object* made = pointer.parents_of;
    if (!made) return {};
    const auto& application = made->macro_application;
    const construct_class* construction =
        application ? application->macro.get() : made->construction;
    const std::size_t place = std::size_t(application ? application->method : made->method);
    if (!construction || place >= construction->methods.size()) return {};
    construct_method& method = *construction->methods[place];
    const int type = obj->type->number;
    for (short& at = pointer.cpt_method_with_parents; std::size_t(at) < method.types.size();) {
        const unsigned short code = method.types[std::size_t(at++)];
        if (code != type && !takes_as_line(code, type)) continue;
        const std::string* help = method.help_text(std::size_t(at) - 1);
        marque_deja_montre(method, static_cast<unsigned short>(type));
        return help ? without_tool_name(*help, construction->name) : std::string();
    }
    return {};
}

// The first characters of a text, up to the end of its line.
std::string beginning(const object* obj, int characters) {
    std::string_view rest = obj->text()->text;
    std::string shown;
    while (!rest.empty() && rest[0] != '\r' && characters > 0) {
        int length = 0;
        const insert_object* mark = is_insert_object(rest, obj->included, length);
        if (mark && mark->object && mark->object->text()) {
            std::string_view value = mark->object->text()->text;
            std::size_t end = 0;
            int count = 0;
            for (; count < SHOWN_OF_INCLUDED && end < value.size(); ++count)
                end += _mbclen(value, end);
            shown += value.substr(0, end);
            shown += "...";
            characters -= count + 3;
        } else {
            length = std::max(my_mbclen(rest), 1);
            shown += rest.substr(0, std::size_t(length));
            --characters;
        }
        rest.remove_prefix(std::size_t(length));
    }
    if (!rest.empty() && !shown.ends_with('.')) shown += "...";
    return shown;
}

}  // namespace

TMCOLOR readable_colour(const object* obj) {
    const TErec* te = obj->text();
    const TMCOLOR colour = te && of_text_type(obj) ? te->style.color : get_color_of(obj);
    return close_color(colour, BLANC) ? NOIR : colour;
}

std::string chaine_ambig(object* obj) {
    std::string text = role_of(obj);
    if (text.empty()) text = type_construction_str(obj);
    if (const TErec* te = obj->text(); te && !te->text.empty())
        text += " " + beginning(obj, SHOWN_CHARACTERS);
    text = replaceExponents(text, true);
    if (text.size() > LONGEST) text.resize(_mbsdec(text, LONGEST + 1));
    return text;
}

void lev_ambig() {
    if (!mouse.track_popup_done) return;
    hide_cursor_string();
    // The last one found lies on top and comes first.
    const dyn_array_object candidates(pointer.lequel.rbegin(), pointer.lequel.rend());
    std::vector<coloured_line> lines;
    for (const picked& p : candidates) {
        object* meant = included_object_selected(p.obj, p.part & ~PART_AS_LINE);
        lines.push_back({chaine_ambig(meant), readable_colour(p.obj)});
    }

    dyn_array_object highlighted;
    dyn_array_object* selection = std::exchange(build.info->selection, &highlighted);
    mouse.kill_activate_mouse_down = true;
    const int chosen = app->chooseLine(lines, mouse.fig_mouse_pos, [&](int line) {
        highlighted.clear();
        if (line >= 0 && std::size_t(line) < candidates.size())
            highlighted.push_back(candidates[std::size_t(line)]);
        hiliteObjectsT(highlighted, hiliteAdvanceCounter(), true);
        inverse_pointeur();
    });
    mouse.kill_activate_mouse_down = mouse.mouse_is_down = false;
    build.info->selection = selection;

    pointer.ambiguite = chosen < 0 || std::size_t(chosen) >= candidates.size();
    pointer.lequel.clear();
    if (!pointer.ambiguite) pointer.lequel.push_back(candidates[std::size_t(chosen)]);
}

}  // namespace tirva
