#include "tools/hints.h"

#include "base/numbers.h"
#include "base/palette.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/pointer_state.h"
#include "editing/redraw.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/types.h"
#include "measures/formulas.h"
#include "platform/state.h"
#include "platform/system.h"
#include "rendering/fonts.h"
#include "rendering/layers.h"
#include "rendering/layers_state.h"
#include "texts/naming.h"
#include "tools/designation.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr std::size_t LONGEST = 99;  // bytes of a composed hint

// Where the words for the object begin: at the first word that starts as the article does.
std::size_t words_for_object(const std::string& message) {
    if (article_str.size() < 2) return std::string::npos;
    for (std::size_t i = 0; i + 1 < message.size(); ++i)
        if ((i == 0 || message[i - 1] == ' ') &&
            small_letter(message[i]) == small_letter(article_str[0]) &&
            message[i + 1] == article_str[1])
            return i;
    return std::string::npos;
}

// A text is being edited, and the object would be shown in it rather than edited itself.
bool goes_into_text(const object* obj) {
    const object* text = build.info ? build.info->active_text : nullptr;
    if (build.default_const != &classe_text || !text || text->type->number != TYPE_TEXT)
        return false;
    const int type = obj->type->number;
    return (type != TYPE_TEXT && type != TYPE_BUTTON && type != TYPE_PROPERTY) ||
           (!pointer.lequel.empty() && pointer.lequel.front().part > PART_TEXT);
}

// What an entry that takes any side, or anything straight, says of one kind.
std::string message_for_kind(const std::string* message, int type) {
    static const std::string none;
    const bool side = has_sides(type);
    const std::string& side_text = side ? sidestr[type - TYPE_SEGMENT] : none;
    if (build.default_const == &classe_ptint) return message ? *message : none;
    if (!message) return side_text;
    const std::size_t start = words_for_object(*message);
    if (start == std::string::npos) return *message;
    const std::string kind = side                ? side_text
                             : type == TYPE_AXES ? axe_type_str
                                                 : Ttype[type - 1]->type_text;
    return message->substr(0, start) + (start ? within_sentence(kind) : kind);
}

// Above the name or number that the pointer is on, where it would cover it. A line of text at most
// lies between it and the pointer: long texts are covered.
int clear_of_text(int y, int x, int width, const DisplayDevice& device) {
    object* obj = designated().obj;
    if (!obj || !obj->text() || obj->text()->text.empty() || obj->type->number == TYPE_TABLE)
        return y;
    const TMRECT letters = define_text_contentrectV2(obj);
    const int height = device.fi.ascent + device.fi.descent,
              above = letters.top - device.fi.descent - 1;
    const bool covers = x < letters.right && x + width > letters.left &&
                        y - device.fi.ascent < letters.bottom && y > above;
    return covers && y - above <= 2 * height && above - device.fi.ascent >= device.portRect.top
               ? above
               : y;
}

}  // namespace

std::string within_sentence(std::string text) {
    if (!text.empty()) text[0] = small_letter(text[0]);
    return text;
}

char next_variable() {
    return nom_variable(
        short(1 + std::ranges::count_if(build.info->constituents, [](const picked& p) {
                  return p.obj->type->number == TYPE_NUMBER;
              })));
}

std::string prepare_string(const filtre& accepted, const object* obj) {
    const int type = obj->type->number;
    for (const filtre_type& entry : accepted) {
        std::string text;
        if (entry.type == type) {
            if (goes_into_text(obj)) return text_m_str[3];
            if (entry.message) text = *entry.message;
            if (build.default_const == &classe_calculate_2 && type == TYPE_NUMBER)
                if (const char letter = next_variable()) text += {' ', letter};
        } else if (takes_as_line(entry.type, type)) {
            text = message_for_kind(entry.message, type);
        }
        if (!text.empty()) return text;
    }
    return {};
}

std::string adapt_to_obj_str(const std::string& text, const object* obj) {
    if (!obj->type_text_fixed || article_str.size() < 2) return text;
    const std::size_t noun = text.rfind(' ');  // may begin like its article: "ce cercle"
    if (noun == std::string::npos || noun == 0) return text;
    const std::size_t space = text.rfind(" " + within_sentence(article_str.substr(0, 2)), noun - 1);
    if (space == std::string::npos || space + 1 + obj->type_text.size() > LONGEST) return text;
    return text.substr(0, space + 1) + within_sentence(obj->type_text);
}

void create_cursor_string(const std::string& text, TMPOINT where, TMCOLOR colour) {
    DisplayDevice* device = layers.movingdisplaydevice;
    if (!device) return;
    if (text.empty()) {
        if (!pointer.hint.empty()) layers.offscreenhaschanged = true;
        pointer.hint.clear();
        return;
    }
    SelectFontDD(device, defaults.cursor_font);
    // Beside the pointer's shape, whatever the zoom, and within the view.
    const TMCursor* shape = mouse.cursor_current;
    const bool brush = shape && shape == mouse.cursor_brush;
    const bool finger =
        shape && (shape == mouse.cursor_finger || shape == mouse.cursor_finger_press);
    auto pixels = [&](int n) { return to_pixel(n / device->ratio); };
    int x = where.x + pixels(brush ? 18 : 10);
    int y = where.y + pixels(brush ? -10 : finger ? 5 : -5);
    const TMRECT& area = device->portRect;
    const int width = StringWidthDD(device, text);
    x -= std::max(0, width + x - area.right + pixels(25));
    y -= std::max(0, device->fi.descent + y - area.bottom + pixels(25));
    y = clear_of_text(std::max(y, area.top + device->fi.ascent), x, width, *device);
    if (!layers.offscreenhaschanged && text == pointer.hint && colour == pointer.hint_colour &&
        x == pointer.hint_place.x && y == pointer.hint_place.y)
        return;
    pointer.hint = text;
    pointer.hint_colour = colour;
    pointer.hint_place = {x, y};
    layers.offscreenhaschanged = true;

    const TMCOLOR ground = build.info ? build.info->background_color : BLANC;
    if (close_color(colour, ground)) {
        const int d = std::max(1, pixels(1));
        for (int dy : {-d, 0, d})
            for (int dx : {-d, 0, d})
                if (dx || dy)
                    DrawStringTMColorDD(device, x + dx, y + dy, text,
                                        ground == BLANC ? NOIR : BLANC);
    }
    DrawStringTMColorDD(device, x, y, text, colour);
}

void hide_cursor_string() {
    if (pointer.hint.empty()) return;
    pointer.hint.clear();
    layers.offscreenhaschanged = true;
    if (build.info && build.info->selection->empty() && build.default_const &&
        build.default_const->preview)
        build.default_const->preview(&pointer.position_mouse);
    show_moving_layer();
}

void show_moving_layer() {
    const object* text = build.info ? build.info->active_text : nullptr;
    const construct_class* c = text ? text->construction : nullptr;
    if (c == &classe_nombre || c == &classe_formule ||
        (c == &classe_equation && text->method == OF_A_POINT))
        redraw_list_only();
    else
        inverse_pointeur();
}

void setTextResizeCursor(unsigned short part) {
    TMCursor* const handles[] = {
        mouse.cursor_grow_text,  mouse.cursor_current,   mouse.cursor_resizeRight,
        mouse.cursor_GrowText2,  mouse.cursor_resizeUp,  mouse.cursor_grow_text,
        mouse.cursor_resizeLeft, mouse.cursor_GrowText2, mouse.cursor_resizeDown};
    if (part >= PART_BOTTOM_RIGHT && part <= PART_BOTTOM)
        sys->my_setcursor(handles[part - PART_BOTTOM_RIGHT]);
}

}  // namespace tirva
