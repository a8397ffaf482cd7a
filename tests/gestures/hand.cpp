// The hand doesn't see what the program does. It aims at what is drawn ("near"), pushes whatever a
// dialog offers ("poke"), and what can't be done is skipped ("careless").
#include "hand.h"

#include "recipes.h"

#include "platform/commands.h"
#include "platform/host_interface.h"

#include <QPoint>
#include <QSize>

#include <random>

using namespace tirva;

const QStringList& samples() {
    static const QStringList all = [] {
        // Named one by one: a seed means the same script whatever else lies there.
        const std::pair<QString, QString> names[] = {
            {"examples/",
             "box.fig cardioid.fig conic.fig crank.fig ellipse.fig euler.fig graph.fig "
             "lesson/half_circle.fig lesson/index.html lesson/midpoints.fig linkage.fig look.plist "
             "perspective.fig quadrilateral.fig simson.fig stars.fig tiles.fig triangle.fig"},
            {"tests/files/exchange/samples/",
             "all_kinds.fig dos/circle.fig dos/triangle.mac mac/circle.fig previous/all_kinds.fig "
             "previous/height.mac previous/name_far_away.fig previous/result_without_text.fig "
             "previous/table.fig ti83_1/circle.8xv ti83_1/kinds.8xv ti83_2/circle.8xv "
             "ti83_2/kinds.8xv ti92/height.92a ti92/kinds.92a"},
            {"tests/fuzz/corpus/",
             "crossings.fig curves.fig lines.fig macro.fig measures.fig named.fig other.fig "
             "pictures.fig plot.fig properties.fig regular.fig windows.fig"},
            {"tests/gestures/", "crowd.fig"},
            {"tests/scripts/",
             "segment.fig springs.fig web/odd.html web/prying.html web/red.css web/red.png"},
        };
        QStringList found;
        for (const auto& [folder, files] : names)
            for (const QString& file : files.split(' ')) found << folder + file;
        return found;
    }();
    return all;
}

namespace {

// clang-format off
enum : int {  // places in the bars
    POINTER = 0x800001, LINE = 0x820001, SEGMENT, TRIANGLE = 0x820005, CIRCLE = 0x830001, MIDPOINT = 0x840003, BISECTOR,
    INITIAL_OBJECTS = 0x860001, FINAL_OBJECTS, DEFINE_MACRO, FIRST_MACRO, CALCULATOR = 0x880006, TABLE = 0x880008,
    LABEL = 0x890001, TEXT, NUMBER, EXPRESSION, TRACE = 0x890007, ANIMATION, SPRINGS, FIRST_PALETTE = 0x8A0003,
    FIRST_MENU = 128, TRASH = 999, FIRST_SETTING = 1001,
};
const QList<int> tools_in_menu = {4, 3, 7, 3, 10, 6, 5, 5, 8, 9, 11};
const QList<int> choices_of_setting = {12, 12, 12, 2, 3, 3, 5, 6, 4, 3, 4};
const QList<int> all_commands = {
    CMD_NEW, CMD_OPEN, CMD_SAVE, CMD_SAVE_AS, CMD_EXPORT, CMD_REVERT, CMD_WHOLE_PAGE, CMD_PAGE_LAYOUT, CMD_PRINT, CMD_CLOSE,
    CMD_CLOSE_ALL, CMD_QUIT, CMD_UNDO, CMD_CUT, CMD_COPY, CMD_PASTE, CMD_CLEAR, CMD_SELECT_ALL, CMD_REPLAY, CMD_REDRAW,
    CMD_PREFERENCES, CMD_UNIT, CMD_EDIT_CALCULATION, CMD_PRESENTATION, CMD_DESCRIPTION, CMD_ATTRIBUTES, CMD_ZOOM_IN, CMD_ZOOM_OUT,
    CMD_ENLARGE_FIGURE, CMD_REDUCE_FIGURE, CMD_RECORD_SESSION, CMD_STOP_RECORDING, CMD_READ_SESSION, CMD_NEXT_STEP,
    CMD_PREVIOUS_STEP, CMD_PRINT_SESSION, CMD_TOOL_BAR, CMD_POINTER, CMD_REFRESH_PANELS, TIRVA_LANGUAGES, TIRVA_ABOUT, TIRVA_SPLASH,
};
// clang-format on

class Hand {
public:
    explicit Hand(unsigned seed) : random(seed) {}
    QStringList play(int gestures);

private:
    // Chance. No expression draws twice: compilers differ in the order.

    int below(int n) { return int(random() % unsigned(n)); }
    bool one_in(int n) { return !below(n); }
    int one_of(const QList<int>& numbers) { return numbers[below(int(numbers.size()))]; }
    QString word_of(const QStringList& words) { return words[below(int(words.size()))]; }
    QString word_of(const char* words) { return word_of(QString(words).split('|')); }
    void up_to(int times, void (Hand::*act)()) {
        for (int i = below(times + 1); i > 0; --i) (this->*act)();
    }

    // Often a place used before, or the nearest where something is drawn.
    QString place() {
        const int wide = one_in(8) ? 40 : 0;
        QPoint p{below(size.width() + 2 * wide) - wide, below(size.height() + 2 * wide) - wide};
        if (!spots.isEmpty() && one_in(2)) p = spots[below(int(spots.size()))];
        if (one_in(3)) p += QPoint{below(5) - 2, below(5) - 2};
        (spots.size() < 12 ? spots.emplace_back() : spots[below(12)]) = p;
        return QString(one_in(2) ? "near %1 %2" : "%1 %2").arg(p.x()).arg(p.y());
    }
    QString held() { return one_in(8) ? word_of(" shift| ctrl| alt") : ""; }

    // Single lines.

    void at_a_place(const QString& line) {
        lines << line + ' ' + place();
        lines.last() += held();
    }
    void click() { at_a_place("click"); }
    void double_click() { at_a_place("doubleclick"); }
    void move() { at_a_place("move"); }
    void wheel() {
        lines << QString("wheel %1 ").arg(place());
        lines.last() += QString::number(below(7) - 3);
    }
    void key() {
        lines << "key " + word_of(
                              "Escape|Tab|Return|Backspace|Delete|Left|Right|Up|Down|Space|Space|"
                              "+|-|0|1|7|.|,|a|B|x|=|(|)|*|/|é|α|F1|F3|F4|F6");
        lines.last() += held();
    }
    void wait() { lines << QString("wait %1").arg(1 + below(one_in(4) ? 1500 : 300)); }
    void tool(int place) { lines << "tool 0x" + QString::number(place, 16); }
    void choose(int first_menu, const QList<int>& counts) {
        const int menu = below(int(counts.size()));
        tool((first_menu + menu) << 16 | (1 + below(counts[menu])));
    }
    // Every tool as often as any other.
    int some_tool() {
        for (;;) {
            const int menu = below(int(tools_in_menu.size())), item = 1 + below(11);
            if (item <= tools_in_menu[menu]) return (FIRST_MENU + menu) << 16 | item;
        }
    }
    void attribute() { choose(FIRST_SETTING, choices_of_setting); }
    void command(int number) { lines << QString("command %1").arg(number); }
    void undo() { command(CMD_UNDO); }
    void answer(const QString& text) { lines << "answer " + text; }
    void some_answer() { answer(word_of("1|1|2|2|3|4|5|7|9|12|OK|OK|No|No|Cancel")); }
    void poke() {
        const int item = below(60), how = below(1000);
        lines << QString("poke %1 %2 ").arg(item).arg(how) +
                     word_of("7|7|300|-3|99999999999|#12ab34|é&<b>|Segment");
    }
    void dismiss() { lines << QStringList(3, "dismiss"); }
    void resize(int width, int height) {
        size = {width, height};
        lines << QString("size %1 %2").arg(width).arg(height);
    }

    // In the figure.

    void use_a_tool() {
        tool(some_tool());
        for (int i = below(9); i > 0; --i) {
            if (one_in(2)) answer(word_of("1|2|3"));  // "Which object?"
            if (one_in(6)) move();
            one_in(16) ? double_click() : click();
        }
        if (one_in(4)) panel();
    }
    void drag() {
        if (one_in(2)) tool(POINTER + (one_in(2) ? 0 : below(4)));
        at_a_place("press");
        for (int moves = below(4); moves >= 0; --moves) {
            move();
            if (one_in(4)) wait();
        }
        if (one_in(16)) return another_figure();
        if (one_in(12)) key();
        if (one_in(20)) command(one_of(all_commands));
        at_a_place("release");
    }
    void follow_a_recipe() {
        dismiss();
        if (one_in(2)) lines << "new";
        const Places places = places_of_recipes([this](int n) { return below(n); });
        spots.clear();
        for (const auto& [letter, place] : places) spots << place;
        lines << lines_of(recipes()[below(int(recipes().size()))], places);
    }
    void redefine() {
        dismiss();
        lines << "tool Redefine Object"
              << QString("click object %1 choosing 5000").arg(1 + below(20));
        lines.last() += QString::number(1 + below(8));
        for (int i = 1 + below(4); i > 0; --i)
            one_in(3) ? click() : void(lines << QString("click object %1").arg(1 + below(20)));
        dismiss();
    }
    void keys() { up_to(4, &Hand::key); }
    void mark_all() {
        const QString corner = QString("%1 %2").arg(size.width() - 2).arg(size.height() - 2);
        lines << QStringList{"press 2 2", "move 20 20", "move " + corner, "release " + corner};
    }
    void select() {
        command(CMD_POINTER);
        if (one_in(2)) return click();
        one_in(2) ? mark_all() : command(CMD_SELECT_ALL);
    }
    void cut_and_paste() {
        select();
        command(one_of({CMD_CUT, CMD_COPY, CMD_COPY}));
        if (one_in(2)) another_figure();
        command(CMD_PASTE);
    }
    // Pulls one object or lets several springs go; anything may happen while they move.
    void animate() {
        if (one_in(3)) tool(TRACE), click();
        if (one_in(2)) {
            tool(ANIMATION);
            for (const char* line : {"press ", "move ", "release "}) lines << line + place();
        } else {
            tool(SPRINGS);
            up_to(4, &Hand::click);
            up_to(3, &Hand::poke);
            lines << "key Return";
        }
        for (int i = below(3); i >= 0; --i) wait(), gesture();
    }
    void tabulate() {
        tool(TABLE);
        for (const char* line : {"press ", "move ", "release "}) lines << line + place();
        for (int i = below(8); i > 0; --i) one_in(3) ? void(lines << "key Tab") : click();
        one_in(2) ? animate() : keys();
    }
    // Into a text, name, number or expression, new or old.
    void write() {
        dismiss();
        const int chosen = one_of({LABEL, TEXT, TEXT, NUMBER, EXPRESSION, POINTER});
        tool(chosen);
        chosen == POINTER ? double_click() : click();
        up_to(9, &Hand::edit);
        if (one_in(4)) lines << "key t ctrl", panel();
    }
    void edit() {
        const int kind = below(11);
        if (kind < 4)
            lines << "type " + word_of(
                                   "A|12|-0.5|5x|sin(x)+a|$1$|é α|m\\2|1e9|*|more words than "
                                   "one line holds");
        else if (kind < 7)
            lines << "key " + word_of(
                                  "Return|Backspace|Delete|Left shift|Up|Down|Left ctrl|Home|"
                                  "a ctrl|x ctrl|c ctrl|v ctrl|r ctrl|z ctrl|u ctrl");
        else if (kind < 9)
            click();
        else if (kind < 10)
            choose(FIRST_SETTING, choices_of_setting.first(4));
        else
            change_number();
    }
    void change_number() {
        some_answer();
        command(one_of({CMD_UNIT, CMD_UNIT, CMD_EDIT_CALCULATION}));
    }
    void calculate() {
        dismiss();
        tool(CALCULATOR);
        if (one_in(2)) {
            up_to(5, &Hand::edit);
            up_to(6, &Hand::poke);
        } else {
            click();
            lines << "type " + word_of("+1|2|+1/0|+1cm|^9999");
        }
        lines << "key ="
              << "push 1003";  // the result
        const QString result = "click " + place();
        lines << result;
        if (one_in(2)) return;
        command(CMD_POINTER);
        lines << result;
        command(CMD_EDIT_CALCULATION);
        up_to(4, &Hand::edit);
        lines << "key =";
    }
    // Most entries aren't offered: several are tried. A colour wants a number, an image its file.
    void object_menu() {
        const QString where = place();
        for (int i = below(8); i >= 0; --i) {
            dismiss();
            command(CMD_POINTER);
            const int entry = one_in(8) ? 1000 + below(3) : 1 + below(25);
            answer(QString::number(50000 + entry));
            if (entry == 1) answer(word_of(samples().filter(one_in(4) ? "." : ".png")));
            lines << (one_in(6) ? "key Menu" : "rightclick " + where);
            if (entry >= 20 && entry < 26) click(), click();
        }
    }
    // Shown or hidden; then its keys and its menu, if F6 happens to lead there.
    void description() {
        command(CMD_DESCRIPTION);
        lines << "key F6 shift";
        for (int i = below(6); i > 0; --i) {
            const QString key = word_of("Down|Down|Down shift|Up|End|Menu|Menu|Delete");
            if (key == "Menu") answer(QString::number(50002 + below(24)));
            lines << "key " + key;
        }
        lines << "key Escape";
    }

    // Dialogs.

    // Whatever is open by now gets some pushes; its page may go under it.
    void panel() {
        up_to(one_in(2) ? 4 : 14, &Hand::poke);
        if (one_in(6)) key();
        if (one_in(2)) some_answer(), lines << "push 1";
        if (one_in(16)) lines << "close";
        dismiss();
    }
    void any_command() {
        if (one_in(2)) select();
        if (one_in(2)) some_answer();
        command(one_of(all_commands));
        panel();
    }
    void dialog() {
        dismiss();
        if (one_in(2)) select();
        if (one_in(4))
            tool(FIRST_PALETTE + below(6)), up_to(3, &Hand::poke), click();
        else
            command(one_of({CMD_PREFERENCES, CMD_PREFERENCES, CMD_PREFERENCES, CMD_PAGE_LAYOUT,
                            CMD_WHOLE_PAGE, CMD_SAVE_AS, CMD_EXPORT}));
        panel();
    }
    void language() {
        dismiss();
        command(TIRVA_LANGUAGES);
        if (one_in(3)) answer("resources/languages/French.xtl");
        lines << "pick 3 " + word_of("1|2");
        panel();
    }
    void print() {
        dismiss();
        lines << "printer " + word_of("printed.pdf|printed.pdf|nowhere/printed.pdf");
        command(one_of({CMD_PRINT, CMD_PAGE_LAYOUT}));
        panel();
    }
    // Tools are dropped along the bar, in the trash or beside it.
    void arrange() {
        dismiss();
        command(CMD_TOOL_BAR);
        lines << "fill 1103 7";  // the password is asked for, or set
        lines << "push 100";
        for (int i = below(6); i > 0; --i) {
            const int moved = one_in(6) ? TRASH << 16 | 1 : some_tool();
            lines << QString("dragtool %1 %2")
                         .arg(moved)
                         .arg(one_of({-1, 0, TRASH, FIRST_MENU + below(12)}));
            if (one_in(8)) key();
        }
        if (one_in(4)) arranged = true, panel();
        dismiss();
    }
    // Random marks seldom make a macro: mostly something is built for it first.
    void macro() {
        dismiss();
        if (!one_in(4)) lines << "new";
        const QStringList two{"click 40 60", QString("click %1 120").arg(below(280))};
        if (one_in(4)) {
            follow_a_recipe();
            tool(INITIAL_OBJECTS);
            up_to(6, &Hand::click);
        } else {
            tool(one_of({SEGMENT, CIRCLE, MIDPOINT, BISECTOR}));
            lines << two;
            tool(INITIAL_OBJECTS);
            lines << two;
        }
        tool(FINAL_OBJECTS);
        one_in(4) ? up_to(3, &Hand::click) : mark_all();
        tool(DEFINE_MACRO);
        lines << "wait 1"
              << "key m";
        if (one_in(2)) up_to(6, &Hand::poke);
        if (one_in(2)) answer(word_of("Replace|Add|saved.mac"));
        if (!one_in(4)) lines << "push 1";
        panel();
        tool(FIRST_MACRO + below(2));
        up_to(6, &Hand::click);
    }
    void replay() {
        dismiss();
        command(CMD_REPLAY);
        for (int i = below(12); i > 0; --i)
            lines << "key " + word_of("Left|Left|Space|Space|Tab|x");
        wait();
        panel();
    }
    // Begins or ends a recording, or looks at one, or prints it.
    void session() {
        dismiss();
        if (last_session.isEmpty() || one_in(3)) {
            answer(last_session = QString("session%1").arg(lines.size()));
            command(CMD_RECORD_SESSION);
            up_to(4, &Hand::gesture);
            dismiss();
            if (one_in(2)) return;
        }
        command(CMD_STOP_RECORDING);
        answer(QString("%1/%1_%2.fig").arg(last_session).arg(1 + below(2)));
        if (one_in(3)) {
            lines << "printer session.pdf";
            command(CMD_PRINT_SESSION);
            return panel();
        }
        command(CMD_READ_SESSION);
        for (int i = below(20); i > 0; --i) command(one_in(5) ? CMD_PREVIOUS_STEP : CMD_NEXT_STEP);
    }

    // Files and pages.

    void open() {
        QStringList figures = samples().filter(".fig");
        if (one_in(3)) figures = {"tests/gestures/crowd.fig"};  // it has a bit of everything
        lines << (one_in(8) ? "new" : "open " + word_of(figures));
    }
    void another_figure() {
        if (one_in(2)) lines << "close";
        dismiss();  // a figure waits for the answer to a question
        open();
    }
    void open_anything() {
        dismiss();
        answer(one_in(4) ? "saved." + word_of("mac|men|plist") : word_of(samples()));
        command(CMD_OPEN);
        panel();
    }
    // What was written is opened, whatever it is.
    void save_and_open() {
        dismiss();
        const QString kind = word_of("fig|fig|env|html|png|8xv|89a|92a|9xa|v2a");
        command(kind == "fig" || kind == "env" ? CMD_SAVE_AS : CMD_EXPORT);
        const QString file = QString("saved%1.%2").arg(lines.size()).arg(kind);
        if (kind == "fig" && one_in(2)) lines << "push 2042";  // the previous edition
        up_to(2, &Hand::poke);
        answer("OK");  // to what the format leaves out
        lines << "fill 1152 " + file << "push 1";
        dismiss();
        if (one_in(2)) lines << "close";
        answer(file);
        command(CMD_OPEN);
        dismiss();
    }
    void change_page() {
        if (one_in(2)) return void(lines << "next");
        const int width = one_of({300, 520, 700});
        if (one_in(2)) return resize(width, one_of({300, 380, 600}));
        lines << QString("page_size %1 ").arg(below(200));
        lines.last() += QString::number(below(200));
    }

    // Checks. After every line the driver looks at the figure's records by itself.

    void check_picture() { dismiss(), lines << "check_picture"; }
    void check_file() { dismiss(), lines << "check"; }
    void check_undo() {
        dismiss();
        command(CMD_POINTER);
        lines << "mark";
        one_step();
        dismiss();
        lines << "check_undo";
    }
    void build() {
        const int chosen = one_of({LINE, SEGMENT, CIRCLE, TRIANGLE, TEXT, NUMBER, EXPRESSION});
        tool(chosen);
        click();
        if (chosen < TEXT) click();
        if (chosen == TRIANGLE) click();
        if (chosen >= TEXT)
            lines << "type " + word_of("7|2x|-") << "key Backspace"
                  << "type 1";
    }
    // At most one step for Undo.
    void one_step() {
        switch (below(7)) {
            case 0:
                tool(some_tool());
                return click();
            case 1:
                return arranged ? void() : build();
            case 2:
                click();
                lines << "mark";
                return command(CMD_CLEAR);
            case 3:
                command(CMD_SELECT_ALL);
                return attribute();
            case 4:
                click();
                lines << "mark"
                      << "key " + word_of("a|7|+|-|.|Backspace|é");
                return;
            case 5:
                select();
                lines << "mark";
                command(one_of({CMD_CUT, CMD_COPY}));
                lines << "check_undo"
                      << "mark";
                return command(CMD_PASTE);
            default:
                tool(POINTER + below(4));
                lines << "press " + place();
                for (int moves = below(3); moves >= 0; --moves) lines << "move " + place();
                lines << "release " + place();
        }
    }

    void gesture();

    std::mt19937 random;
    QStringList lines;
    QSize size;
    QList<QPoint> spots;
    QString last_session;
    bool arranged = false;  // the tools may stand anywhere
};

void Hand::gesture() {
    // clang-format off
    static constexpr std::pair<int, void (Hand::*)()> how_often[] = {
        {60, &Hand::use_a_tool},  {20, &Hand::click},        {4, &Hand::double_click}, {30, &Hand::drag},         {16, &Hand::keys},
        {3, &Hand::wheel},        {3, &Hand::wait},          {14, &Hand::undo},        {8, &Hand::attribute},     {6, &Hand::select},
        {4, &Hand::cut_and_paste},{8, &Hand::animate},       {2, &Hand::tabulate},     {14, &Hand::write},        {5, &Hand::calculate},
        {10, &Hand::object_menu}, {3, &Hand::description},   {16, &Hand::any_command}, {8, &Hand::dialog},        {1, &Hand::language},
        {1, &Hand::print},        {2, &Hand::arrange},       {6, &Hand::macro},        {3, &Hand::replay},        {3, &Hand::session},
        {3, &Hand::another_figure},{3, &Hand::open_anything},{4, &Hand::save_and_open},{5, &Hand::change_page},
        {8, &Hand::follow_a_recipe}, {8, &Hand::redefine},
        {12, &Hand::check_picture},{16, &Hand::check_undo},  {12, &Hand::check_file},
    };
    // clang-format on
    int all = 0;
    for (const auto& [weight, act] : how_often) all += weight;
    int drawn = below(all);
    for (const auto& [weight, act] : how_often)
        if ((drawn -= weight) < 0) return (this->*act)();
}

QStringList Hand::play(int gestures) {
    lines << "careless";
    resize(520, 380);
    open();
    for (int i = 0; i < gestures; ++i) gesture();
    check_file();
    return lines;
}

}  // namespace

QStringList random_script(unsigned seed, int gestures) {
    return Hand(seed).play(gestures);
}
