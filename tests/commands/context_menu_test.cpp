// The menu under the right button: what it offers, and what that changes.
#include "commands/context_menu.h"

#include "editing/undo.h"
#include "figure/geometry.h"
#include "platform/messages.h"
#include "rendering/layers.h"
#include "support/temporary_folder.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "tools/user_fixture.h"

#include <fstream>
#include <map>

namespace tirva {
namespace {

struct ContextMenu : UserTest {
    // "Entry, *checked entry, submenu [entry] | next group"
    static std::string words(const std::vector<popup_item>& items) {
        std::string all;
        for (const popup_item& i : items) {
            all += (all.empty() ? "" : i.separator ? " | " : ", ");
            all += (i.checked ? "*" : "") + i.text;
            if (!i.submenu.empty()) all += " [" + words(i.submenu) + "]";
        }
        return all;
    }
    static int find(const std::vector<popup_item>& items, const std::string& text) {
        for (const popup_item& i : items)
            if (int id = i.text == text ? i.id : find(i.submenu, text)) return id;
        return 0;
    }
    // An entry that has the number of another would do what that does.
    static void number(const std::vector<popup_item>& items, std::map<int, std::string>& entries) {
        for (const popup_item& i : items) {
            const auto [entry, is_new] = entries.try_emplace(i.id, i.text);
            EXPECT_TRUE(is_new || !i.id) << i.text << " has the number of " << entry->second;
            number(i.submenu, entries);
        }
    }
    int trackPopUp(const std::vector<popup_item>& items, TMPOINT) override {
        std::map<int, std::string> entries;
        number(items, entries);
        offered = words(items);
        if (auto target = timer.lock(); target && while_open) while_open(**target);
        return find(items, item);
    }
    void setTimer(weak_target target, int, unsigned, std::function<void()>) override {
        timer = target;
    }
    std::uint32_t getTickCount() override { return now; }
    std::optional<chosen_file> askFile(const file_question&) override { return chosen_file{path}; }

    // Answers what the menu offered.
    std::string open(picked on, const std::string& choice = {}) {
        pointer.lequel = {on};
        item = choice;
        offered.clear();
        do_contextual_menu({});
        return offered;
    }
    object* triangle() { return make(classe_triangle, {point(0, 0), point(76, 0), point(0, 76)}); }

    std::string offered, path;
    weak_target timer;
    std::uint32_t now = 0;
    std::function<void(MessageTarget&)> while_open;
};

TEST_F(ContextMenu, OffersWhatTheObjectAllows) {
    object *a = point(0, 0), *b = point(100, 0);
    a->texts = {tenew(0, 0, 20, 20, "A")};
    a->label_settings = label_settings{};
    object *circle = make(classe_cercle, {a, b}, 1), *line = make(classe_droite, {a, b}, 1);
    object* pentagon = make(classe_polygone, {a, b, point(90, 50), point(50, 80), point(0, 50)});
    const std::string image = "Attach an Image [", systems = "[*Cartesian, Polar, degrees";
    const struct {
        const char* name;
        picked on;
        std::vector<std::string> has, lacks;
    } cases[] = {
        {"nothing", {}, {"Background Image [From a File…, TI-92"}, {"Remove", "Color", "|"}},
        {"point", {a}, {"Point | " + image, "Color from Numbers [Red"}, {"Opaque", "Fill"}},
        {"its name", {a, PART_TEXT}, {"Opaque, *Transparent"}, {}},
        {"midpoint", {make(classe_milieu, {a, b})}, {"Point (Midpoint) [", " A, "}, {}},
        {"triangle", {triangle()}, {"*Transparent", image, "Fill Color from"}, {"Alignment"}},
        {"pentagon", {pentagon}, {"*Transparent"}, {image}},
        {"axes", {figure->axes}, {"Kind of Axes " + systems}, {"Opaque", "Form"}},
        {"equation",
         {make(classe_equation, {line, figure->axes}, 1)},
         {"Form of the Equation [", "y = ax + b], Coordinates of the Equation " + systems},
         {}},
        {"polygon's area", {make(classe_aire, {pentagon})}, {"| Signed Area"}, {}},
        {"circle's area", {make(classe_aire, {circle})}, {}, {"Signed"}},
    };
    for (const auto& c : cases) {
        const std::string menu = open(c.on);
        for (const auto& part : c.has)
            EXPECT_NE(menu.find(part), menu.npos) << c.name << ": " << menu;
        for (const auto& part : c.lacks)
            EXPECT_EQ(menu.find(part), menu.npos) << c.name << ": " << menu;
    }
    take(&classe_segment);
    EXPECT_EQ(open({a}), "") << "only the pointer has a menu";
}

TEST_F(ContextMenu, EachRealChangeIsOneStep) {
    const auto index = triangle()->index;
    auto opaque = [&] { return bool(ind2ptr(index)->settings.opaque); };
    _undo_dirty(figure.get());
    open({ind2ptr(index)}, "Transparent");
    EXPECT_FALSE(figure->modified || figure->undo_copy) << "it is so already";
    open({ind2ptr(index)}, "Opaque");
    EXPECT_TRUE(opaque() && figure->modified);
    open({ind2ptr(index)}, "Transparent");
    Undo1();
    EXPECT_TRUE(opaque());
}

TEST_F(ContextMenu, EquationsTakeAnotherForm) {
    object* circle = make(classe_cercle, {point(38, 0), point(114, 0)}, 1);
    object* equation = make(classe_equation, {circle, figure->axes}, 1);
    open({equation}, "(x - a)² + (y - b)² = r²");
    EXPECT_TRUE(equation->text()->text.starts_with("(x - 1.00)")) << equation->text()->text;
    open({equation}, "x² + y² + ax + by + c = 0");
    EXPECT_TRUE(equation->text()->text.starts_with("x")) << equation->text()->text;
}

TEST_F(ContextMenu, WhatIsBuiltOnAnAreaFollowsItsSign) {
    object* area = make(classe_aire, {triangle()});  // clockwise
    object* centre = point(0, 0);
    object* image = make(classe_dilatation, {point(10, 0), centre, area});
    const double before = image->values[0].h;
    ASSERT_GT(before, 0);
    open({area}, "Signed Area");
    EXPECT_EQ(image->values[0].h, -before);
    open({area}, "Plain Area");
    EXPECT_EQ(image->values[0].h, before);
}

TEST_F(ContextMenu, TheParentsBlinkWhileItIsOpen) {
    object *a = point(20, 20), *b = point(200, 20), *other = point(50, 100);
    object* middle = make(classe_milieu, {a, b});
    while_open = [&](MessageTarget& target) {
        now += 200;
        target.sendMessage(WM_TIMER, 10, 0);
    };
    open({middle});
    EXPECT_EQ(a->ants_phase, 1);
    EXPECT_EQ(b->ants_phase, 1);
    EXPECT_EQ(other->ants_phase + middle->ants_phase, 0);
}

TEST_F(ContextMenu, AFileThatIsNoImageChangesNothing) {
    const temporary_folder folder;
    std::ofstream(path = folder / "letter.png") << "Dear all";
    object* a = point(0, 0);
    _undo_dirty(figure.get());
    open({a}, "From a File…");
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_NE(messages[0].find("letter.png"), std::string::npos);
    EXPECT_FALSE(a->image || figure->modified);
}

}  // namespace
}  // namespace tirva
