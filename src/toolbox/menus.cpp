#include "toolbox/menus.h"

#include "base/strings.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "toolbox/state.h"
#include "toolbox/tool_icons.h"

#include <algorithm>

namespace tirva {

namespace {

// clang-format off
struct operation_text {
    unsigned char kind;
    unsigned short sub_code;
    const std::string* name;
    const char* name_us;
    const std::string* help;
    const char *page, *icon;
};
const operation_text operations[] = {
    {TOOL_POINTER, POINTER_TRANSLATE, &menu_pointeur[0], "Pointer", &pointer_help, "pointer.html", "pointer"},
    {TOOL_POINTER, POINTER_ROTATE, &menu_pointeur[1], "Rotate", &pointer_rot_help, "rotate_pointer.html", "rotate"},
    {TOOL_POINTER, POINTER_DILATE, &menu_pointeur[2], "Dilate", &pointer_dil_help, "dilate_pointer.html", "dilate"},
    {TOOL_POINTER, POINTER_ROTATE_DILATE, &menu_pointeur[3], "Rotate and Dilate", &pointer_rotdil_help, "rot_dilate_pointer.html",
        "rotate_and_dilate"},
    {TOOL_ANIMATION, 0, &menu_pointeur[4], "Animation", &anime_help, "animation.html", "animation"},
    {TOOL_MULTI_ANIMATION, 0, &menu_pointeur[5], "Multiple Animation", &mul_anime_help, "mult_animation.html", "multiple_animation"},
    {TOOL_TRACE, 0, &menu_pointeur[6], "Trace On/Off", &trace_help, "trace_on_off.html", "trace_on_off"},
    {TOOL_FIX, 0, &menu_pointeur[7], "Fix / Free", &fixfree_help, "fix_free.html", "fix_free"},
    {TOOL_ATTRIBUTE, ATTR_HIDE_SHOW, &menu_draw[0], "Hide/Show", &hideshow_help, "hide_show.html", "hide_show"},
    {TOOL_ATTRIBUTE, ATTR_THICKNESS, &menu_draw[1], "Thick", &thick_help, "thickness.html", "thick"},
    {TOOL_ATTRIBUTE, ATTR_DOTTED, &menu_draw[2], "Dotted", &dotted_help, "dotted.html", "dotted"},
    {TOOL_ATTRIBUTE, ATTR_APPEARANCE, &menu_draw[3], "Modify Appearance", &mod_app_help, "modify_appearence.html", "modify_appearance"},
    {TOOL_ATTRIBUTE, ATTR_COLOR, &menu_draw[4], "Color", &color_help, "color.html", "color"},
    {TOOL_ATTRIBUTE, ATTR_FILL, &menu_draw[5], "Fill", &fill_help, "fill.html", "fill"},
    {TOOL_ATTRIBUTE, ATTR_TEXT_COLOR, &menu_draw[6], "Text Color", &textcolor_help, "textcolor.html", "textcolor"},
    {TOOL_SHOW_AXES, 0, &item_HS_axe[0], "Show Axes", &show_axe_help, "hide_show_axes.html", "show_axe"},
    {TOOL_MACRO, MACRO_INITIAL, &menu_macro[0], "Initial Object", &init_help, "initial_objects.html", "initial_object"},
    {TOOL_MACRO, MACRO_FINAL, &menu_macro[1], "Final Object", &fin_help, "final_objects.html", "final_object"},
    {TOOL_MACRO, MACRO_DEFINE, &menu_macro[2], "Define Macro", &def_help, "define_macro.html", "define_macro"},
};
// clang-format on
static_assert(std::size(operations) == std::tuple_size_v<decltype(BarsState::Toperation)>);

menu_item entry(construct_class& construction, unsigned char separator = 0) {
    return {.construction = &construction, .separator = separator};
}
// A tool that builds nothing, by the name of its icon.
menu_item entry(std::string_view icon, unsigned char separator = 0) {
    const auto* text = std::ranges::find(operations, icon, &operation_text::icon);
    return {.operation = &bars.Toperation[std::size_t(text - operations)], .separator = separator};
}

bool same_tool(const menu_item& a, const menu_item& b) {
    return a.construction == b.construction && a.operation == b.operation;
}

// In the tool bar; 0 for nowhere.
template <class Sought>
std::uint32_t first_place(Sought is_it) {
    for (const auto& m : bars.tools_menus)
        for (std::size_t i = 1; i < m->items.size(); ++i)
            if (is_it(m->items[i])) return std::uint32_t(m->id) << 16 | std::uint32_t(i);
    return 0;
}

// The settings bar: its buttons from the top, and what each offers.
struct settings_menu {
    int id;
    const char* icon;  // of the colours and of text sizes; the others show what is chosen
    int items;
};
constexpr settings_menu settings[] = {
    {PEN_MENU, "pinsel", 0},           {FILL_MENU, "fillin", 0},
    {TEXT_COLOR_MENU, "textcolor", 0}, {TEXT_SIZE_MENU, "biggertext", 2},
    {THICKNESS_MENU, nullptr, 3},      {DOTTED_MENU, nullptr, 3},
    {POINT_SHAPE_MENU, nullptr, 5},    {ANGLE_MARK_MENU, nullptr, 6},
    {SEGMENT_MARK_MENU, nullptr, 4},   {LINE_END_MENU, nullptr, 3},
    {AXES_KIND_MENU, nullptr, 4},
};

void load_menu_graph_settings() {
    bars.settings_menus.clear();
    int place = 0;
    for (const settings_menu& s : settings) {
        auto added = std::make_unique<menu>(menu{.id = short(s.id), .items = {}});
        for (int i = 0; i < s.items; ++i)
            added->items.push_back({.icon = s.id == TEXT_SIZE_MENU
                                                ? &icon_named(i ? "smallertext" : "biggertext")
                                                : &settings_icon(place++)});
        added->items.insert(added->items.begin(),
                            s.icon ? menu_item{.icon = &icon_named(s.icon)} : added->items[0]);
        bars.settings_menus.push_back(std::move(added));
    }
}

const std::string& tool_help(const menu_item& t) {
    return t.construction ? t.construction->help_text : t.operation->help_text;
}

}  // namespace

void init_operations() {
    for (std::size_t i = 0; i < bars.Toperation.size(); ++i) {
        const operation_text& o = operations[i];
        bars.Toperation[i] = {o.kind,  o.sub_code, *o.name,           o.name_us,
                              *o.help, o.page,     icon_named(o.icon)};
    }
    restore_HS_axe_string();
}

// The first separator of a menu is the gap before its button.
void load_menu() {
    const std::vector<menu_item> standard_tools[] = {
        {entry("pointer"), entry("rotate", 2), entry("dilate"), entry("rotate_and_dilate")},
        {entry(classe_point, 2), entry(classe_ptsur), entry(classe_intersection)},
        {entry(classe_droite), entry(classe_segment), entry(classe_demidroite),
         entry(classe_vecteur), entry(classe_triangle, 2), entry(classe_polygone),
         entry(classe_polyreg)},
        {entry(classe_cercle), entry(classe_arc), entry(classe_conic)},
        {entry(classe_perpendiculaire, 2), entry(classe_parallele), entry(classe_milieu),
         entry(classe_mediatrice), entry(classe_bissectrice), entry(classe_sum2vect),
         entry(classe_compas, 2), entry(classe_compas3), entry(classe_locus, 2),
         entry(classe_redef, 2)},
        {entry(classe_symetriquedr), entry(classe_symetrique), entry(classe_translation, 2),
         entry(classe_rotation), entry(classe_dilatation), entry(classe_inverse, 2)},
        {entry("initial_object"), entry("final_object"), entry("define_macro")},
        {entry(classe_alignement, 2), entry(classe_parallelism), entry(classe_perpendism),
         entry(classe_equidistant), entry(classe_membership)},
        {entry(classe_length), entry(classe_aire), entry(classe_pente), entry(classe_angleMes),
         entry(classe_equation), entry(classe_calculate), entry(classe_calculate_2),
         entry(classe_tabulate)},
        {entry(classe_label, 2), entry(classe_text), entry(classe_nombre), entry(classe_formule),
         entry(classe_angle, 2), entry("fix_free"), entry("trace_on_off"), entry("animation"),
         entry("multiple_animation")},
        {entry("hide_show"), entry(classe_button), entry("color"), entry("fill"),
         entry("textcolor"), entry("thick"), entry("dotted"), entry("modify_appearance"),
         entry("show_axe", 2), entry(classe_axe), entry(classe_grid)},
    };
    bars.tools_menus.clear();
    short id = FIRST_TOOL_MENU;
    for (const auto& tools : standard_tools) {
        for (const menu_item& t : tools) add_to_menu(id, t);
        ++id;
    }
    load_menu_graph_settings();
    bars.trash_menu = new_trash_menu();
}

const std::string& tool_name(const menu_item& t) {
    static const std::string none;
    return t.construction ? t.construction->name : t.operation ? t.operation->name : none;
}

const tool_icon& icon_of(const menu_item& item) {
    return item.construction ? item.construction->icon
           : item.operation  ? item.operation->icon
                             : *item.icon;
}

int shown_item(const menu& m) {
    for (std::size_t i = 1; i < m.items.size() && m.id != TRASH_MENU; ++i)
        if (&icon_of(m.items[i]) == &icon_of(m.items[0])) return int(i);
    return 1;
}

const tool_icon& button_icon(const menu& m) {
    return m.id == TRASH_MENU ? icon_named(m.items.size() > 1 ? "trash_full" : "trash")
                              : icon_of(m.items[0]);
}

void show_tool_help(const menu_item& t) {
    bool lacks_axes = t.construction == &classe_grid && build.info;
    for (const object* o = lacks_axes ? build.info->first : nullptr; o; o = o->next)
        if (o->type->number == TYPE_AXES && o->settings.visible && o->final_number)
            lacks_axes = false;
    app->displayHelp(tool_name(t) + " – " + (lacks_axes ? show_axes_first_str : tool_help(t)));
}

menu* find_menu_index(int id) {
    for (const auto* bar : {&bars.tools_menus, &bars.settings_menus})
        for (const auto& m : *bar)
            if (m->id == id) return m.get();
    return id == TRASH_MENU ? bars.trash_menu.get() : nullptr;
}

const menu_item* find_tool(std::uint32_t place) {
    const menu* m = find_menu_index(int(place >> 16));
    const std::size_t item = place & 0xFFFF;
    bool found = m && item > 0 && item < m->items.size() && !m->items[item].icon;
    return found ? &m->items[item] : nullptr;
}

std::uint32_t search_corresponding_ID(const menu_item& t) {
    return first_place([&](const menu_item& item) { return same_tool(item, t); });
}

std::uint32_t place_of_tool(std::string_view name) {
    return first_place([&](const menu_item& item) { return tool_name(item) == name; });
}

void select_menu(std::uint32_t place) {
    menu* m = find_menu_index(int(place >> 16));
    const std::size_t item = place & 0xFFFF;
    if (!m || item >= m->items.size()) return;
    m->items[0] = m->items[item];
    app->showTool(place);
}

std::unique_ptr<menu> new_trash_menu() {
    return std::make_unique<menu>(menu{.id = TRASH_MENU, .items = {{}}});
}

void dispos_tools_menus() {
    bars.tools_menus.clear();
}

void add_to_menu(short id, const menu_item& added) {
    if (id >= TRASH_MENU) return;  // from there on menus hold something else
    if (menu* m = find_menu_index(id)) return m->items.push_back(added);
    bars.tools_menus.push_back(
        std::make_unique<menu>(menu{.id = id, .gap = added.separator, .items = {added, added}}));
    for (menu_item& item : bars.tools_menus.back()->items) item.separator = 0;
}

bool remove_moved_string_from(menu& from, std::size_t item) {
    if (item == 0 || item >= from.items.size()) return false;
    from.items.erase(from.items.begin() + std::ptrdiff_t(item));
    if (from.id == TRASH_MENU) return false;
    if (from.items.size() > 1) {
        from.items[0] = from.items[1];
        return false;
    }
    auto& menus = bars.tools_menus;
    auto emptied =
        std::find_if(menus.begin(), menus.end(), [&](const auto& m) { return m.get() == &from; });
    if (auto next = emptied + 1; next != menus.end() && !(*next)->gap) (*next)->gap = from.gap;
    menus.erase(emptied);
    return true;
}

void remove_class_from_menus(const construct_class* construction) {
    for (std::size_t m = bars.tools_menus.size(); m-- > 0;) {
        menu& from = *bars.tools_menus[m];
        for (std::size_t i = from.items.size(); i-- > 1;)
            if (from.items[i].construction == construction && remove_moved_string_from(from, i))
                break;  // the menu went with its last tool
    }
    if (!bars.trash_menu) return;
    auto& trash = bars.trash_menu->items;
    if (trash[0].construction == construction) trash[0] = {};
    std::erase_if(trash, [&](const menu_item& item) { return item.construction == construction; });
}

void supprime_construction(const construct_class* construction) {
    remove_class_from_menus(construction);
    for (const auto& method : construction->methods) forget_default_objects(method.get());
    std::erase_if(build.Tclasse, [&](const auto& entry) { return entry.get() == construction; });
}

void select_corresponding_menu(construct_class* construction) {
    const std::uint32_t place = search_corresponding_ID({.construction = construction});
    if (!place) return;
    select_menu(place);
    show_tool_help(*find_tool(place));
}

void restore_HS_axe_string() {
    const object* origin = build.info ? build.info->first : nullptr;
    const bool shown = origin && origin->next && origin->next->settings.visible;
    for (operation& o : bars.Toperation) {
        if (o.kind != TOOL_SHOW_AXES || o.name == item_HS_axe[shown]) continue;
        o.name = item_HS_axe[shown];
        o.icon = icon_named(shown ? "hide_axe" : "show_axe");
        app->showTool(tool.last_choice);
    }
}

}  // namespace tirva
