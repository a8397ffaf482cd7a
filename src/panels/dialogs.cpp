// What each dialog shows. What it does is a procedure of the kernel, beside its subject.
#include "panels/dialog.h"

#include "base/strings.h"
#include "commands/languages_panel.h"
#include "commands/macro_naming.h"
#include "commands/page_layout.h"
#include "commands/replay.h"
#include "commands/session_printing.h"
#include "commands/tool_bar_dialog.h"
#include "interaction/attribute_palette.h"
#include "interaction/font_panel.h"
#include "panels/icon_editor.h"
#include "panels/show_view.h"
#include "platform/passwords.h"
#include "toolbox/color_chooser.h"
#include "toolbox/menus.h"
#include "toolbox/palettes.h"
#include "toolbox/preference_items.h"
#include "toolbox/state.h"

namespace tirva {

namespace {

// The procedure shows the rows that the tool in hand applies.
form_rows attribute_rows() {
    form_rows rows{{label(PALETTE_COLOR_NAME_ITEM)},
                   {gap(), honeycomb(HONEYCOMB_ITEM), gap()},
                   {gap(), button(ANY_COLOR_ITEM, other_color_str), gap()}};
    for (const auto& m : bars.settings_menus) {
        if (has_colors(*m)) continue;
        form_row& row = rows.emplace_back(form_row{label(settings_name(*m))});
        for (int item = 1; item < int(m->items.size()); ++item)
            row.push_back(icon_button(
                m->id << 16 | item,
                m->id == AXES_KIND_MENU ? axe_grid_equa_typestr[item - 1] : settings_name(*m),
                true));
    }
    return rows;
}

}  // namespace

// clang-format off
namespace {

form_rows font_rows(bool scripts) {
    form_row faces{part(0, {{check(FONT_BOLD, boldstr)}, {check(FONT_ITALIC, italicstr)}}),
                   part(0, {{check(FONT_UNDERLINE, underlinestr)}, {check(FONT_STRIKE, strikeoutstr)}})};
    if (scripts) faces.push_back(part(0, {{check(FONT_SUBSCRIPT, indicestr)}, {check(FONT_SUPERSCRIPT, exposantstr)}}));
    return {{label(fontstr), drop_down(FONT_FAMILY)}, {label(sizestr), field_with_list(FONT_SIZE)}, {group(facestr, {faces})}};
}

form_item drawing_page() {
    return own(ITEM_OVERVIEW, [](Form& form) { return new TMShowView(form); }, &show_page_caption);
}

std::vector<tab_page> preference_pages() {
    const form_row factory{gap(), button(ITEM_FACTORY_SETTINGS, factorysettstr)};
    const form_row apply{part(0, {{label(applytostr), check(ITEM_NEW_OBJECTS, newobjstr), check(ITEM_SELECTION, selectstr), gap(),
                                   button(ITEM_FACTORY_SETTINGS, factorysettstr), button(ITEM_APPLY, applystr)}})};
    return {
        {&precision_units_caption,
         {{group(nbdigitsstr, {{label(declengthmenstr[0]), drop_down(ITEM_LENGTH_DECIMALS)},
                               {label(decanglemenstr[0]),  drop_down(ITEM_ANGLE_DECIMALS)},
                               {label(decothermenstr[0]),  drop_down(ITEM_OTHER_DECIMALS)}}),
           group(unitsstr,    {{label(declengthmenstr[0]), drop_down(ITEM_LENGTH_UNIT)},
                               {label(decanglemenstr[0]),  drop_down(ITEM_ANGLE_UNIT)}})},
          {}, apply}},
        {&loci_option_caption,
         {{label(numbptsstr), field(ITEM_LOCUS_OBJECTS, 6), gap()},
          {group(locptstr, {{check(ITEM_LINK_POINTS, linkptsstr)}}), group(loclinestr, {{check(ITEM_ENVELOPE, envelopstr)}})},
          {}, apply}},
        {&syst_equation_caption,
         {{label(coordsysmenstr[0]), drop_down(ITEM_COORDINATES), gap()},
          {group(textliststr[6], {{label(equlinemenstr[0]),   drop_down(ITEM_LINE_FORM)},
                                  {label(equcirclemenstr[0]), drop_down(ITEM_CIRCLE_FORM)},
                                  {label(equconicmenstr[0]),  drop_down(ITEM_CONIC_FORM)}})},
          {}, apply}},
        {&system_option_caption,
         {{part(0, {{label(tolerance_str),   drop_down(ITEM_TOLERANCE)},
                    {label(cursor_font_str), font_button(ITEM_CURSOR_FONT)},
                    {label(menu_font_str),   font_button(ITEM_MENU_FONT)}}), gap()},
          {check(ITEM_BITMAP_COPY, bitmap_copy_str)},
          {}, factory}},
        {&geometry_caption, {{check(ITEM_POINTS_ON_OBJECTS, implicity_str)}, {check(ITEM_INFINITY, infinity_str)}, {}, factory}},
        {&defaults_text_caption,
         {{part(0, {{label(defaults_styles_label1), drop_down(ITEM_FAMILY), color_well(ITEM_COLOR)},
                    {label(thickness_label), drop_down(ITEM_THICKNESS), label(dotted_label), drop_down(ITEM_DOTTED)},
                    {label(point_shape_label, ITEM_GRAPH_TYPE_LABEL), drop_down(ITEM_GRAPH_TYPE)},
                    {label(line_end_label), drop_down(ITEM_LINE_END)},
                    {label(margin_label, ITEM_MARGIN_LABEL), slider(ITEM_MARGIN, MARGIN_STEPS), label(ITEM_MARGIN_TEXT)}}),
           gap(),
           part(0, {{label(defaults_styles_label2), drop_down(ITEM_TEXT_FAMILY), color_well(ITEM_TEXT_COLOR)},
                    {label(defaults_styles_label3), font_button(ITEM_TEXT_FONT)}})},
          {}, apply}},
    };
}

}  // namespace

std::vector<dialog_layout> dialog_table() {
    return {
        // Passwords.
        {PASSWORD_DIALOG, &password_caption, {{label(passworddlg_str)}, {secret_field(PASSWORD_ITEM)}}, {ok(), cancel()}},
        {TOOLS_PASSWORD_DIALOG, &menuconfiguration_caption,
         {{label(menuconfig_str)}, {label(passwordentry_str), secret_field(PASSWORD_ITEM)}},
         {ok(TOOLS_PASSWORD_OK), cancel(TOOLS_PASSWORD_CANCEL)}},

        // Colours and attributes.
        {COLOR_DIALOG, &dialogcolorstr,
         {{part(0, {{honeycomb(HONEYCOMB_ITEM, true)}}), any_color(ANY_COLOR_ITEM, COLOR_CODE_ITEM)}},
         {ok(), cancel()}},
        {ATTRIBUTE_PALETTE, &attributes_caption, attribute_rows(), {}, ASIDE},

        // Languages.
        {LANGUAGES_DIALOG, &language_file_name_str,
         {{list(LANGUAGE_LIST_ITEM)},
          {button(ADD_LANGUAGE_ITEM, add_language_str), button(REMOVE_LANGUAGE_ITEM, remove_language_str), gap()}},
         {ok(), cancel(IDCANCEL, closestr)}},

        // Texts.
        {FONT_DIALOG, &fontstr, font_rows(true), {}, ASIDE},
        {FONT_CHOICE_DIALOG, &fontstr, font_rows(false), {ok(), cancel()}},

        // Preferences and printing.
        {PREFERENCES_DIALOG, &preferencedlg_caption,
         {{tabs(ITEM_PAGES, preference_pages())}, {check(ITEM_KEEP_AS_DEFAULT, keepdefaultstr)}},
         {action(ITEM_SAVE_TO_FILE, savetofilestr), ok(), cancel()}},
        {PAGE_LAYOUT_DIALOG, &printing_page_caption,
         {{drawing_page(), part(0, {{label(ITEM_OVERVIEW_CAPTION)}, {check(ITEM_ORIENTATION, change_orientationstr)},
                                    {check(ITEM_FILE_TITLE, addfiletitlestr)}, {check(ITEM_DATE_TIME, adddatetimestr)}})}},
         {ending(ITEM_PRINT, execute_print), ok(), cancel()}},
        {WHOLE_PAGE_DIALOG, &show_page_caption, {{label(ITEM_OVERVIEW_CAPTION)}, {gap(), drawing_page(), gap()}}, {ok(), cancel()}},

        // Macros, replay and sessions.
        {GIVE_MACRO_NAME, &give_macro_name_caption,
         {{label(name_macro_str, 1118), field_with_list(MACRO_NAME)},
          {label(first_final_str, 1119), field(MACRO_RESULT_NAME)},
          {label(help_macro_str, 1120), text_area(MACRO_HELP)},
          {label(passw_macro_str, 1189), secret_field(MACRO_PASSWORD)},
          {group(tool_icon_edit_str, {{
              icon_editor(ICON_EDITOR_16, 16, small_iconstr), icon_editor(ICON_EDITOR_32, 32, large_iconstr),
              part(0, {{icon_shown(ICON_SHOWN_32), icon_shown(ICON_SHOWN_16)},
                       {icon_button(ICON_PEN, icon_penstr)}, {icon_button(ICON_SAMPLES, selection_box_icon_caption)},
                       {icon_button(ICON_DOUBLE, double_iconstr)}, {icon_button(ICON_ERASE, erase_icon_str)}}),
              honeycomb(ICON_PALETTE), icon_list(ICON_LIST, ICON_LIST_DONE, ICON_LIST_ESCAPED, selection_box_icon_caption)}})},
          {check(MACRO_TO_FILE, savetofilestr)}},
         {ok(), cancel()}},
        {REPLAYCONSTRUCTION, &replayconstruction_caption,
         {{icon_button(REPLAY_FIRST, first_stepstr), icon_button(REPLAY_BACK, step_backstr), icon_button(REPLAY_FORWARD, step_forwardstr),
           icon_button(REPLAY_LAST, last_stepstr), gap(), check(REPLAY_MACRO_STEPS, macro_stepsstr)},
          {note(REPLAY_LINE)}},
         {ending(REPLAY_SAVE_AS, save_as_command), ending(REPLAY_ANIMATE, menu_pointeur[4]), cancel(REPLAY_CLOSE, close_command)},
         ABOVE},
        {SESSION_PRINT, &session_printing,
         {{label(session_gridstr), drop_down(SESSION_GRID)}, {check(SESSION_FRAMES, dessinfenetrestr)}},
         {ok(), cancel()}},

        // The tool bar.
        {TOOLS_DIALOG, &menuconfiguration_caption,
         {{note(arrange_tools_help)},
          {label(passwordentry_str), secret_field(PASSWORD_ITEM)},
          {check(SAVE_TOOLS_ITEM, savetofilestr)}},
         {action(RESET_TOOLS_ITEM, reset_str), ok(), cancel()}, ASIDE},
    };
}
// clang-format on

}  // namespace tirva
