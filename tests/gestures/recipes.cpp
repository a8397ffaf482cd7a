#include "recipes.h"

#include <QRegularExpression>

// Tools, each followed by what is clicked and typed with it:
//   A  a place      #3  the third object      =7  letters      !End  a key      >A  the calculator's result goes there
// "Macro #3 gives #4" defines the tool "Mine"; "New" is an empty figure.
// clang-format off
const std::vector<recipe>& recipes() {
    static const std::vector<recipe> all = {
        {"locus_of_point", "Circle A B; Point on Object R; Midpoint R C; Locus M R"},
        {"envelope", "Circle A B; Point on Object R; Perpendicular Bisector R C; Locus M R"},
        {"locus_of_circles", "Circle A B; Point on Object R; Circle C R; Locus Q R; Intersection Point B Q"},
        {"vectors", "Vector A B R C; Vector Sum N M A; Translation C N"},
        {"compass", "Segment A B; Compass N C; Distance and Length N; Measurement Transfer N B"},
        {"line_measures", "Line A B; Line R C; Intersection Point N M; Parallel? N M Q; Perpendicular? N M Q; Slope M; "
                          "Equation and Coordinates M"},
        {"area_of_a_side", "Triangle A B C; Area N; Perpendicular Line N R; Reflection N M; Redefine Object A Q"},
        {"polygons", "Polygon A B C Q A; Dilation N R A B C; Area N; Collinear? A B C R"},
        {"conic", "Conic A B C R Q; Line N M; Intersection Point A N; Equation and Coordinates Q; Inverse M Q"},
        {"inverse", "Circle A B; Inverse C B; Equation and Coordinates R; Redefine Object C R Q"},
        // A macro makes its results, or finds them there.
        {"midpoint", "Segment A B; Midpoint #3; Macro #3 gives #4; New; "
                     "Segment A B; Midpoint #3; Segment C D; Mine #3 #7"},
        {"found_centre", "Point A B; Midpoint #1 #2; Circle #3 #1; Macro #1 #2 gives #3 #4; New; "
                         "Point A B; Midpoint #1 #2; Mine #1 #2; Segment C D"},
        {"found_chain", "Point A B C; Midpoint #2 #3; Segment #1 #4; Distance and Length #5; Macro #1 #2 #3 gives #4 #5 #6; "
                        "Pointer #6 !Delete; Mine #1 #2 #3 D; Segment E F"},
        {"twin_segments", "Point A B C; Segment #1 #2; Macro #1 #2 gives #4; Mine #1 #3; Segment D E"},
        {"macro_in_macro", "Point A B; Midpoint #1 #2; Macro #1 #2 gives #3; Mine #1 #3; Macro #1 #2 gives #4; New; "
                           "Point A B; Mine #1 #2; Segment C D"},
        // Its measures.
        {"found_measure", "Segment A B; Distance and Length #3; Macro #3 gives #4; Mine #3 D; Point E F; Segment C G"},
        {"needed_measure", "Segment A B; Distance and Length #3; Macro #3 gives #4; New; "
                           "Segment A B; Mine #3 D; Compass #4 C; Segment E F"},
        {"measure_in_text", "Segment A B; Distance and Length #3; Macro #3 gives #4; New; "
                            "Text D =Far !Escape; Segment A B; Mine #4 E; Segment C F; Text #1 !End #5 !Escape !Escape"},
        {"given_calculation", "Number A =3; Calculate #1 =*2 !Return >D; Macro #1 gives S; Mine S E; "
                              "Pointer S !r@ctrl !End =+ #3 !Return !Escape !Escape; Segment B G"},
        // What its steps choose freely.
        {"free_circle", "Circle A B; Macro #1 gives #2; Mine C; Point on Object #4; Segment D E"},
        {"free_line", "Line A B; Point on Object #2; Midpoint #1 #3; Circle #1 E; Macro #1 gives #4 #5; New; Mine C; Segment A B"},
        {"free_axes", "New Axes A B J; Point on Object N; Distance and Length #1 #3; Macro #1 gives #4; New; Mine C D; Segment A B"},
        {"point_of_line", "Point A B C; Line #1 #2; Point on Object #4; Distance and Length #3 #5; Macro #3 #4 gives #6; New; "
                          "Point A B C; Line #1 #2; Mine #3 #4 D; Segment E F"},
        {"hidden_line", "Point A B C; Line #1 #2; Point on Object #4; Distance and Length #3 #5; Macro #1 #2 #3 gives #6; New; "
                        "Point A B C; Mine #1 #2 #3 D; Segment E F"},
        {"along_polygon", "Triangle A B C; Point on Object N K; Distance and Length #5 #6@alt; Macro #4 #5 #6 gives #7; New; "
                          "Triangle A B C; Point on Object N K; Mine #4 #5 #6 D"},
        // Hidden steps that others need.
        {"compass_image", "Segment A B; Compass #3 C; Point H; Point Reflection #5 #6; Segment D E"},
        {"hidden_crossing", "Segment A B; Circle #1 #2; Perpendicular Line #1 #3; Intersection Point #4 #5; Macro #1 #2 gives #6; New; "
                            "Segment A B; Mine #1 #2; Number D =1; Measurement Transfer #5 #2"},
        {"vector_sum", "Point A B C; Compass #1 #2 #3; Vector D E F G; Vector Sum #7 #10 H; Segment #5 H"},
        // Sides in place of segments.
        {"measured_side", "Segment A B; Midpoint #3; Distance and Length #3; Macro #3 gives #4 #5; New; "
                          "Triangle A B C; Mine K D; Segment E F"},
        {"crossed_side", "Segment A C; Segment B G; Intersection Point #3 #6; Macro #3 #6 gives #7; New; "
                         "Triangle A C E; Segment B G; Mine L #7; Segment F H"},
        // Images of what is free.
        {"image_of_circle", "Circle A B; Point C; Point Reflection #2 #3; Point on Object #4"},
        {"image_of_line", "Line A B; Point C; Point Reflection #2 #3; Point on Object #4"},
    };
    return all;
}
// clang-format on

Places places_of_recipes(const std::function<int(int)>& jitter) {
    Places p;
    const auto put = [&](char letter, int x, int y, int wide, int high) {
        x += jitter(wide);
        p[letter] = {x, y + jitter(high)};
    };
    put('A', 100, 100, 100, 80);
    put('B', 40, 0, 40, 40);
    p['B'] += p['A'];
    put('C', 250, 200, 40, 80);
    put('D', 320, 30, 40, 20);
    put('E', 420, 80, 40, 40);
    put('F', 440, 190, 40, 40);
    put('G', 40, 290, 40, 40);
    put('H', 160, 310, 40, 40);
    p['S'] = p['D'] - QPoint(17, 3);  // of a calculation that was put there, the number
    p['J'] = p['A'] - QPoint(0, 50);
    p['K'] = (p['B'] + p['C']) / 2;
    p['L'] = (p['A'] + p['C']) / 2;
    p['R'] = 2 * p['A'] - p['B'];
    p['Q'] = 2 * p['C'] - p['R'];
    p['M'] = (p['R'] + p['C']) / 2;
    p['N'] = (p['A'] + p['B']) / 2;
    return p;
}

QStringList lines_of(const recipe& r, const Places& places) {
    QStringList lines;
    const auto take = [&](const QString& tool) {
        lines << "dismiss"
              << "tool " + tool;
    };
    const auto act = [&](const QString& word) {
        const QString rest = word.mid(1);
        if (word[0] == '#')
            lines << "click object " + QString(rest).replace('@', ' ');
        else if (word[0] == '=')
            lines << "type " + rest;
        else if (word[0] == '!')
            lines << "key " + QString(rest).replace('@', ' ');
        else if (const QPoint p = places.at(word.back()); true)
            lines << (word[0] == '>' ? "push 1003" : "answer 1")
                  << QString("click %1 %2").arg(p.x()).arg(p.y());
    };
    for (const QString& step : QString(r.steps).split("; ")) {
        static const QRegularExpression action(" (?=[A-Z]( |$)|[#=!>])");
        QStringList words = step.split(action);
        const QString tool = words.takeFirst();
        if (tool == "New") {
            lines << "dismiss"
                  << "new";
        } else if (tool == "Macro") {
            take("Initial Objects");
            for (const QString& word : words) {
                act(word.section(' ', 0, 0));
                if (word.endsWith(" gives")) take("Final Objects");
            }
            take("Define Macro");
            lines << "answer Replace"
                  << "fill 1040 Mine"
                  << "push 1";
        } else {
            take(tool);
            std::ranges::for_each(words, act);
        }
    }
    return lines;
}
