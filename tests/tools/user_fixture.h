// A user with a figure, a pointer and tools, without a window: places are figure coordinates.
#pragma once
#include "editing/pointer_state.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "figure/tool_state.h"
#include "interaction/loops.h"
#include "platform/application.h"
#include "platform/codes.h"
#include "platform/commands.h"
#include "platform/languages.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"
#include "tools/designation.h"
#include "tools/filters.h"

#include <string>

namespace tirva {

struct UserTest : FigureTest, System, Application {
    SmallDevice layer{400, 300, false}, ground{400, 300, false};

    UserTest() {
        sys = this;
        app = this;
        loadLanguageFile(default_language);
        init_constructions_strings();
        layers.movingdisplaydevice = &layer;
        layers.staticdisplaydevice = &ground;
        defaults.manage_ptsur = true;
        choice.with_construct_choice = true;
        take(nullptr);
    }
    ~UserTest() override {
        build.default_const = nullptr;
        sys = &no_system;
        app = &no_application;
    }

    void take(construct_class* construction) {
        if (construction) deselect_class_constits(construction);
        build.default_const = construction;
        tool.current_tool = construction ? TOOL_CONSTRUCTION : TOOL_POINTER;
        filtre_select(construction);
    }
    void point_at(int x, int y) {
        pointer.change_cursor_string = true;
        curseur_select({x, y});
    }
    // Answers the newest object.
    object* click(int x, int y) {
        point_at(x, y);
        tir_EventRecord event{.what = EV_PRESS, .modifiers = 0, .message = 0, .where = {x, y}};
        object_construction_loop(event);
        filtre_select(build.default_const);
        return build.info->last;
    }
    object* segment(int x1, int y1, int x2, int y2) {
        return make(classe_segment, {point(x1, y1), point(x2, y2)});
    }

    // What the user answers: a line of the ambiguity menu, an item of a pop-up menu.
    int line = -1;
    std::string item;
    unsigned short held = 0;    // MOD_
    TMCursor* shape = nullptr;  // of the pointer
    std::vector<std::string> lines_offered, messages;
    std::string help;  // what the help line says

    bool modifierKeyDown(int mod) override { return held & mod; }
    void my_setcursor(TMCursor* cursor) override { shape = cursor; }
    void displayHelp(const std::string& text) override { help = text; }
    int trackPopUp(const std::vector<popup_item>& items, TMPOINT) override {
        for (const popup_item& i : items)
            if (i.text == item) return i.id;
        return 0;
    }
    int CautionAlert(int, const std::string& text) override {
        messages.push_back(text);
        return 1;
    }
    int chooseLine(const std::vector<coloured_line>& lines, TMPOINT,
                   const std::function<void(int)>& hover) override {
        lines_offered.clear();
        for (const coloured_line& l : lines) lines_offered.push_back(l.text);
        hover(line);
        return line;
    }
};

}  // namespace tirva
