#include "editing/copies.h"

#include "editing/intersection_sets.h"
#include "figure/codes.h"
#include "figure/dependence.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"

#include <unordered_map>

namespace tirva {
namespace {

// Puts objects into an order in which each follows all it needs. One that has to wait comes right
// after the last thing it waited for; the others keep their order. The objects of one macro
// application stay together, in the order of their steps, or files could not name them.
struct sorter {
    struct node {
        bool placed = false;
        int missing = 0;
        std::vector<object*> waiting;
    };
    std::unordered_map<const object*, node> nodes;
    struct block {
        std::vector<object*> members;
        object* added = nullptr;  // the last one that was
    };
    std::unordered_map<const infomacro*, block> applications;
    std::vector<object*> order;

    void wait_for(object* obj, object* needed) {
        if (needed == obj || nodes[needed].placed) return;
        nodes[needed].waiting.push_back(obj);
        ++nodes[obj].missing;
    }
    // From outside an application one waits for all of it.
    void wait_for_needs(object* obj, const object* needing) {
        const auto* own = needing->macro_application.get();
        for_each_need(needing, NEEDS_TO_BE_BUILT, [&](object* needed) {
            const auto* application = needed->macro_application.get();
            if (!application)
                wait_for(obj, needed);
            else if (application != own)
                wait_for(obj, applications[application].members.back());
        });
    }
    void place(object* first) {
        std::vector<object*> ready{first};
        while (!ready.empty()) {
            object* obj = ready.back();
            ready.pop_back();
            order.push_back(obj);
            node& own = nodes[obj];
            own.placed = true;
            for (auto w = own.waiting.rbegin(); w != own.waiting.rend(); ++w)
                if (--nodes[*w].missing == 0) ready.push_back(*w);
        }
    }
    void add(object* obj) {
        if (const infomacro* application = obj->macro_application.get()) {
            block& own = applications[application];
            if (object* before = std::exchange(own.added, obj))
                wait_for(obj, before);
            else  // the first waits for what any of them needs
                for (const object* member : own.members) wait_for_needs(obj, member);
        } else {
            wait_for_needs(obj, obj);
        }
        if (nodes[obj].missing == 0) place(obj);
    }
};

// What one figure's objects became in its copy.
struct copier {
    tirva_win_info& to;
    std::unordered_map<const infomacro*, std::shared_ptr<infomacro>> applications{};

    object* copy_of(const object* original) const {
        return original && original->index && original->index <= to.numbered.size()
                   ? to.numbered[original->index - 1]
                   : nullptr;
    }
    void point(object*& reference) const { reference = copy_of(reference); }
    void point(std::optional<param_color>& driven) const {
        if (!driven) return;
        point(driven->red);
        point(driven->green);
        point(driven->blue);
    }
    dyn_array_object list(const dyn_array_object& originals) const {
        dyn_array_object copies;
        for (const picked& p : originals)
            if (object* copy = copy_of(p.obj)) copies.push_back({copy, p.part});
        return copies;
    }

    // A copy at the end, whose references still lead to the original's figure.
    void add(const object& original) {
        object* copy = newobject();
        object *next = copy->next, *prev = copy->prev;
        *copy = original;
        copy->next = next;
        copy->prev = prev;
        copy->children.clear();
        copy->flags &= FLAG_COPIED;
        set_index(copy, ++to.count);
        to.loci += type_of(copy) == TYPE_LOCUS;
    }
    void point_references(object* copy) {
        for (object*& parent : copy->parents) {
            point(parent);
            if (parent) parent->children.push_back(copy);
        }
        for (insert_object& shown : copy->included) point(shown.object);
        for (object*& shown : copy->button_objects) point(shown);
        for (inter_point& crossing : copy->inter_points) point(crossing.point);
        point(copy->param_color);
        point(copy->param_fillcolor);
        if (copy->macro_application) {
            auto& application = applications[copy->macro_application.get()];
            if (!application) {
                application = std::make_shared<infomacro>(*copy->macro_application);
                for (auto* named : {&application->initial_objects, &application->steps})
                    for (object*& obj : *named) point(obj);
            }
            copy->macro_application = application;
        }
    }
};

}  // namespace

std::vector<object*> objects_in_order(bool* sound) {
    const tirva_win_info& figure = *build.info;
    sorter sorter;
    for (object* o = figure.first; o; o = o->next)
        if (o->macro_application)
            sorter.applications[o->macro_application.get()].members.push_back(o);
    for (object* o = figure.first; o; o = o->next) sorter.add(o);
    auto& order = sorter.order;
    if (sound) *sound = order.size() == figure.count;
    for (object* o = order.size() == figure.count ? nullptr : figure.first; o; o = o->next)
        if (!sorter.nodes[o].placed) order.push_back(o);
    return std::move(order);
}

bool sort_object_of_tobject() {
    tirva_win_info& figure = *build.info;
    bool sound = true;
    const std::vector<object*> order = objects_in_order(&sound);
    figure.first = figure.last = nullptr;
    for (object* o : order) link_after(o, figure.last);
    init_indice();
    for (object* o = figure.first; o; o = o->next)
        if (o->construction == &classe_intersection) point_commun(o);
    return sound;
}

std::unique_ptr<tirva_win_info> duplicate_struct(std::unique_ptr<tirva_win_info> target,
                                                 std::uint32_t limit) {
    const tirva_win_info& from = *build.info;
    if (!target) target = std::make_unique<tirva_win_info>();
    tirva_win_info& to = *target;
    current_figure_guard current(&to);
    to.background_image = from.background_image;
    to.background_color = from.background_color;

    copier copier{to};
    const std::uint32_t had = to.count;
    object* last = to.last;
    std::uint32_t place = 0;
    for (const object* o = from.first; o && (!limit || to.count < limit); o = o->next)
        if (++place > had) copier.add(*o);
    for (object* copy = last ? last->next : to.first; copy; copy = copy->next)
        copier.point_references(copy);

    to.active_text = copier.copy_of(from.active_text);
    to.axes = copier.copy_of(from.axes);
    to.edited_table = copier.copy_of(from.edited_table);
    to.constituents.clear();
    to.own_selection = copier.list(from.own_selection);
    to.initial_objects = copier.list(from.initial_objects);
    to.final_objects = copier.list(from.final_objects);
    to.method_slots = from.method_slots;
    for (auto& [method, slots] : to.method_slots)
        for (picked& kept : slots) copier.point(kept.obj);
    return target;
}

void take_over_objects(tirva_win_info& other) {
    tirva_win_info& figure = *build.info;
    for (object *obj = std::exchange(other.first, nullptr), *next; obj; obj = next) {
        next = obj->next;
        link_after(obj, figure.last);
    }
    for (auto& block : std::exchange(other.blocks, {})) {
        for (object& cell : block->cell)
            if (!cell.in_use) cell.next = std::exchange(figure.free_cells, &cell);
        figure.blocks.push_back(std::move(block));
    }
    figure.count += std::exchange(other.count, 0);
    figure.loci += std::exchange(other.loci, 0);
    if (!figure.axes) figure.axes = other.axes;
    if (!figure.edited_table) figure.edited_table = other.edited_table;
    init_indice();
}

void exchange_with_undo_copy(tirva_win_info& figure) {
    tirva_win_info& copy = *figure.undo_copy;
    std::swap(figure.modified, copy.modified);
    std::swap(figure.modified_before, copy.modified_before);
    std::swap(figure.blocks, copy.blocks);
    std::swap(figure.first, copy.first);
    std::swap(figure.last, copy.last);
    std::swap(figure.free_cells, copy.free_cells);
    std::swap(figure.numbered, copy.numbered);
    std::swap(figure.count, copy.count);
    std::swap(figure.loci, copy.loci);
    std::swap(figure.active_text, copy.active_text);
    std::swap(figure.axes, copy.axes);
    std::swap(figure.edited_table, copy.edited_table);
    std::swap(figure.constituents, copy.constituents);
    std::swap(figure.initial_objects, copy.initial_objects);
    std::swap(figure.final_objects, copy.final_objects);
    std::swap(figure.own_selection, copy.own_selection);
    std::swap(figure.method_slots, copy.method_slots);
    std::swap(figure.background_image, copy.background_image);
    std::swap(figure.background_color, copy.background_color);
}

}  // namespace tirva
