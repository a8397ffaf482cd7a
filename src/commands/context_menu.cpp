#include "commands/context_menu.h"

#include "base/interface_text.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/changes.h"
#include "editing/constructor.h"
#include "editing/description.h"
#include "editing/drag_state.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "editing/selection.h"
#include "editing/text_entry.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/default_settings.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/tool_state.h"
#include "files/management.h"
#include "measures/equations.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/commands.h"
#include "platform/system.h"
#include "rendering/image_block.h"
#include "rendering/images.h"
#include "rendering/layers.h"
#include "texts/active_text.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "tools/ambiguity.h"
#include "tools/filters.h"
#include "tools/hints.h"

#include <algorithm>
#include <functional>
#include <map>
#include <unordered_set>

namespace tirva {
namespace {

// clang-format off
enum {  // of the entries; 50000 is added
    ID_NAME = 0, ID_IMAGE_FILE, ID_SCREEN, ID_NO_IMAGE = 5, ID_OPAQUE = 8, ID_TRANSPARENT, ID_GENERAL_FORM = 12, ID_SPECIAL_FORM,
    ID_SYSTEM, ID_AREA = 19, ID_COLOR = DRIVES_COLOR, ID_FILL_COLOR = DRIVES_FILL,
    ID_PARENT = DRIVES_FILL + 3, ID_ALIGNMENT = 1000
};
// clang-format on
constexpr int FIRST_ID = 50000;
constexpr std::size_t MOST_PARENTS = 200;  // that are listed

// The entries, and what each of them does.
class object_menu {
public:
    // Choosing what is checked already changes nothing.
    popup_item choice(int id, const std::string& text, bool checked, std::function<void()> act) {
        if (!checked) actions[FIRST_ID + id] = std::move(act);
        return {.id = FIRST_ID + id, .text = text, .checked = checked};
    }
    popup_item entry(int id, const std::string& text, std::function<void()> act) {
        return choice(id, text, false, std::move(act));
    }
    void add(popup_item item) {
        item.separator = std::exchange(new_group, false) && !items.empty();
        items.push_back(std::move(item));
    }
    void separate() { new_group = true; }
    void run(int chosen) const {
        if (auto found = actions.find(chosen); found != actions.end()) found->second();
    }

    std::vector<popup_item> items;

private:
    std::map<int, std::function<void()>> actions;
    bool new_group = false;
};

// Changes.

// A change that is one step for Undo.
std::function<void()> step(std::function<void()> change) {
    return [change = std::move(change)] {
        MaJ_UNDO();
        change();
    };
}

bool is_coordinate(const object* obj) {
    return obj->construction == &classe_equation && obj->type->number == TYPE_NUMBER;
}

// The first entry.

dyn_array_object listed_parents(const object* obj) {
    const auto& application = obj->macro_application;
    const object* made = obj->construction == &classe_ptint ? obj->parents[0] : obj;
    std::uint32_t parts = application ? 0 : mathinfo_to_which(made, {}, nullptr, nullptr, 0);
    dyn_array_object parents;
    for (object* parent : application ? application->initial_objects : named_parents(obj)) {
        if (parent && parents.size() < MOST_PARENTS)
            parents.push_back({parent, static_cast<unsigned short>(parts)});
        parts >>= 16;
    }
    return parents;
}

// Each parent is named by its part in the construction.
popup_item name_entry(const object* shown, object* about, const dyn_array_object& parents) {
    popup_item name{FIRST_ID + ID_NAME, type_construction_str(about)};
    name.color = readable_colour(shown);
    const auto& application = about->macro_application;
    const temporary_marks marks(application && application->macro ? application->macro.get()
                                                                  : about->construction);
    pointer.parents_of = about;
    pointer.cpt_method_with_parents = 0;
    for (int id = FIRST_ID + ID_PARENT; const picked& parent : parents)
        name.submenu.push_back(
            {.id = id++, .text = chaine_ambig(parent.obj), .color = readable_colour(parent.obj)});
    pointer.parents_of = nullptr;
    return name;
}

// Highlights objects while a menu is open.
struct blinking : MessageTarget {
    static constexpr int TIMER = 10;
    explicit blinking(const dyn_array_object& shown) : objects(shown) {
        pointer.dashes_rest = false;  // that told of the selection
        sys->setTimer(weak(), TIMER, 20);
    }
    ~blinking() override { sys->killTimer(weak(), TIMER); }
    std::intptr_t sendMessage(unsigned, std::intptr_t, std::intptr_t) override {
        if (!hiliteAdvanceCounter()) return 0;
        hiliteObjectsT(objects, true, true);
        inverse_pointeur();
        return 0;
    }
    const dyn_array_object& objects;
};

// How it looks.

bool canhavebitmap(const object* obj) {
    if (obj->type->number == TYPE_POLYGON)
        return obj->parents.size() == 3 || obj->parents.size() == 4;
    return is_type(obj, TYPE_POINT, TYPE_SEGMENT, TYPE_VECTOR, TYPE_TRIANGLE, TYPE_BUTTON);
}

// Of the object or, where that was hit, of its name. Null when there is nothing to see through.
signed char* opaque_flag(const picked& hit) {
    object* obj = hit.obj;
    if (hit.part >= PART_LABEL && !of_text_type(obj) && obj->text() && obj->label_settings)
        return &obj->label_settings->opaque;
    return canbefilled(obj) || (canhavebitmap(obj) && obj->image) ? &obj->settings.opaque : nullptr;
}

void add_opacity(object_menu& menu, const picked& hit) {
    signed char* opaque = opaque_flag(hit);
    if (!opaque) return;
    menu.separate();
    menu.add(menu.choice(ID_OPAQUE, opaque_str, *opaque, step([=] { *opaque = 1; })));
    menu.add(menu.choice(ID_TRANSPARENT, transparent_str, !*opaque, step([=] { *opaque = 0; })));
}

void add_alignment(object_menu& menu, object* obj) {
    if (obj->type->number != TYPE_TEXT || !obj->text()) return;
    popup_item alignment{.text = alignment_str};
    for (auto [align, text] : {std::pair(ALIGN_LEFT, &left_str),
                               {ALIGN_CENTRE, &centered_str},
                               {ALIGN_RIGHT, &right_str}}) {
        auto change = [obj, align = align] {
            obj->text()->align = align;
            FormatNameRect(obj);
        };
        alignment.submenu.push_back(menu.choice(ID_ALIGNMENT + int(align), *text,
                                                obj->text()->align == align, step(change)));
    }
    menu.add(alignment);
}

// The next click on a number makes it drive one component.
void pick_colour_number(object* obj, int component) {
    tool.current_tool = TOOL_COLOR_NUMBER;
    tool.param_color_object = obj;
    tool.param_color_elmt = component;
    filtre_select(nullptr);
    app->displayHelp(pick_number_help);
}

void add_driven_colour(object_menu& menu, object* obj, int id, const std::string& text,
                       const std::optional<param_color>& driven) {
    popup_item colour{.text = text};
    const auto [red, green, blue] = driven.value_or(param_color{});
    for (auto [name, number] :
         {std::pair(&paramred_str, red), {&paramgreen_str, green}, {&paramblue_str, blue}}) {
        colour.submenu.push_back(menu.entry(id, *name, [=] { pick_colour_number(obj, id); }));
        colour.submenu.back().checked = number;
        ++id;
    }
    menu.add(colour);
}

// What it computes.

template <class Texts>
void add_forms(object_menu& menu, object* equation, const Texts& texts) {
    popup_item forms{.text = equation_type_str};
    for (int special : {0, 1}) {
        auto change = [=] {
            equation->math_info.format(special ? forms_of(equation) : 0);
            values_changed({equation});
        };
        const bool chosen = bool(equation->math_info.format()) == bool(special);
        forms.submenu.push_back(
            menu.choice(ID_GENERAL_FORM + special, texts[1 + special], chosen, step(change)));
    }
    menu.add(forms);
}

void add_systems(object_menu& menu, object* obj, const std::string& text) {
    popup_item systems{.text = text};
    for (int system = 0; system < axe_grid_equa_typestr.size(); ++system) {
        auto change = [=] { values_changed(change_systeme_coord_of(obj, system)); };
        systems.submenu.push_back(menu.choice(ID_SYSTEM + system, axe_grid_equa_typestr[system],
                                              obj->math_info.typeunite() == system, step(change)));
    }
    menu.add(systems);
}

void add_area(object_menu& menu, object* area) {
    auto change = [=] {
        area->math_info.word = !area->math_info.word;
        values_changed({area});
    };
    menu.add(menu.entry(ID_AREA, area->math_info.word ? arithmetic_area_str : algebric_area_str,
                        step(change)));
}

void add_mathematics(object_menu& menu, object* obj) {
    const object* measured = obj->parents.empty() ? nullptr : obj->parents.front();
    menu.separate();
    if (obj->type->number == TYPE_EQUATION) {
        if (is_type(measured, TYPE_LINE)) add_forms(menu, obj, equlinemenstr);
        if (is_type(measured, TYPE_CIRCLE)) add_forms(menu, obj, equcirclemenstr);
        if (is_type(measured, TYPE_CONIC)) add_forms(menu, obj, equconicmenstr);
        add_systems(menu, obj, equation_format_str);
    }
    if (is_coordinate(obj)) add_systems(menu, obj, coord_format_str);
    if (obj->type->number == TYPE_GRID) add_systems(menu, obj, grid_format_str);
    if (obj->type->number == TYPE_AXES) add_systems(menu, obj, axes_format_str);
    if (obj->construction == &classe_aire && is_type(measured, TYPE_TRIANGLE, TYPE_POLYGON))
        add_area(menu, obj);
}

// Images. Without an object they are the background's.

std::shared_ptr<bitmap_info>& image_of(object* obj) {
    return obj ? obj->image : build.info->background_image;
}

void set_image(object* obj, std::shared_ptr<bitmap_info> image) {
    // The first image of a figure goes into its file.
    if (image && !current_figure_has_bitmap()) build.info->images_beside = false;
    MaJ_UNDO();
    image_of(obj) = std::move(image);
    if (is_type(obj, TYPE_BUTTON)) const_obj(obj);  // it grows to hold the image
}

// With this image in place the figure's file could still be read.
bool has_room_for(const TMUniversalBitmap& picture, object* obj) {
    std::unordered_set all{&picture};
    auto count = [&](const std::shared_ptr<bitmap_info>& image) {
        if (image && image->image && &image != &image_of(obj)) all.insert(image->image.get());
    };
    count(build.info->background_image);
    for (const object* o = build.info->first; o; o = o->next) count(o->image);
    std::int64_t pixels = 0;
    for (const TMUniversalBitmap* image : all)
        pixels += std::int64_t(image->width()) * image->height();
    return pixels <= file_allowance().pixels &&
           std::max(picture.width(), picture.height()) <= LARGEST_IMAGE_SIDE;
}

void attach_file(object* obj) {
    const auto file =
        sys->askFile({.title = obj ? attached_image_str : background_image_str,
                      .folder = last_folder(),
                      .kinds = {{image_file_name_str, {"png", "jpg", "jpeg", "gif", "bmp"}},
                                {all_file_name_str, {}}}});
    if (!file) return;
    std::string name(file_name(file->path));
    const auto picture = load_image_file(file->path);
    if (!picture || !has_room_for(*picture, obj))
        return ShowMessage(replaceParam(no_image_str, {name}));
    _remove_gremlins(name);                // it has a line of its own in the figure's file
    if (TI_screens(name)) name += ".bmp";  // or it would open as the built-in one
    set_image(obj, create_bitmap_info(picture, name));
}

void attach_screen(object* obj, int index) {
    std::string name;
    const auto picture = load_TI_bitmap_by_idx(index, name);
    if (!picture) return ShowMessage(replaceParam(no_image_str, {name}));
    set_image(obj, create_bitmap_info(picture, name));
}

void add_images(object_menu& menu, object* obj) {
    popup_item images{.text = obj ? attached_image_str : background_image_str};
    images.submenu.push_back(menu.entry(ID_IMAGE_FILE, from_file_str, [=] { attach_file(obj); }));
    for (int index = 0; const std::string* text : {&TI_92_str, &TI_89_str, &TI_83_str}) {
        images.submenu.push_back(
            menu.entry(ID_SCREEN + index, *text, [=] { attach_screen(obj, index); }));
        ++index;
    }
    menu.add(images);
    if (image_of(obj))
        menu.add(menu.entry(ID_NO_IMAGE,
                            obj ? attached_image_delete_str : background_image_delete_str,
                            [=] { set_image(obj, nullptr); }));
}

// Answers the parents that the menu lists.
dyn_array_object fill_menu(object_menu& menu, const picked& hit) {
    object* obj = hit.obj;
    if (!obj) {
        add_images(menu, nullptr);
        return {};
    }
    object* about = included_object_selected(obj, hit.part);
    if (!about) about = obj;
    if (object* number = has_unic_included_number(about)) about = number;
    const dyn_array_object parents = listed_parents(about);
    menu.add(name_entry(obj, about, parents));
    add_opacity(menu, hit);
    add_mathematics(menu, about);
    menu.separate();
    if (canhavebitmap(obj)) add_images(menu, obj);
    add_alignment(menu, obj);
    add_driven_colour(menu, obj, ID_COLOR, paramcolor_str, obj->param_color);
    if (canbefilled(obj))
        add_driven_colour(menu, obj, ID_FILL_COLOR, paramfillcolor_str, obj->param_fillcolor);
    return parents;
}

// The chosen one is selected, and so it is the one that the next click here means.
void choose_among_several() {
    lev_ambig();
    if (!designated().obj) return;
    view.rect_de_selection = false;
    deselect_object();
    select_object(designated().obj, designated().part, true);
}

}  // namespace

void do_contextual_menu(TMPOINT where) {
    if (!build.info || build.default_const || tool.current_tool != TOOL_POINTER ||
        build.drag_en_cours)
        return;
    change_active_text(nullptr);
    if (pointer.ambiguite) return choose_among_several();
    hide_cursor_string();
    object_menu menu;
    const dyn_array_object parents = fill_menu(menu, designated());
    int chosen = 0;
    {
        const blinking highlighted(parents);
        chosen = my_trackpopupmenu(menu.items, where);
    }
    menu.run(chosen);
    pointer.change_cursor_string = true;
    show_anew();
}

}  // namespace tirva
