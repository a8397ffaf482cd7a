#include "platform/languages.h"

#include "base/strings.h"
#include "measures/state.h"
#include "qt/qt_system.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <regex>

using namespace tirva;

namespace {

// What the program fills in or reads: placeholders, and whether a letter is underlined.
std::string marks(const std::string& text) {
    std::string found;
    for (std::size_t i = 0; i + 1 < text.size(); ++i)
        if (text[i] == '%') found += text.substr(i, 2);
    return found + (text.find('&') != std::string::npos ? "&" : "");
}

}  // namespace

TEST(Languages, EveryTextOfTheDefaultLanguageHasItsTranslation) {
    install_qt_system();
    ASSERT_TRUE(loadLanguageFile(default_language));
    auto english = lang.strings_table;
    ASSERT_GE(availableLanguages().size(), 2u);
    for (auto& name : availableLanguages()) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(loadLanguageFile(name));
        for (std::size_t i = 0; i < english.size(); ++i) {
            EXPECT_EQ(lang.strings_table[i].empty(), english[i].empty()) << i;
            EXPECT_EQ(marks(lang.strings_table[i]), marks(english[i])) << i;
        }
    }
}

TEST(Languages, ItemsOfAMenuHaveLettersOfTheirOwn) {
    auto menu = [](std::vector<const std::string*> items, int first, int last) {
        while (first <= last) items.push_back(&main_menu[first++]);
        return items;
    };
    const std::vector<const std::string*> menus[] = {
        menu({&main_menu[0], &main_menu[12], &main_menu[21], &main_menu[26]}, 28, 28),
        menu({}, 1, 11),
        menu({&Undostr}, 13, 20),
        menu({&Redostr}, 13, 20),
        menu({&Show_Settings, &Show_TextualDesc, &main_menu[27]}, 34, 37),
        menu({&Hide_Settings, &Hide_TextualDesc, &main_menu[27]}, 34, 37),
        menu({&main_menu[41]}, 29, 33),
        menu({&main_menu[39]}, 40, 40)};
    install_qt_system();
    for (auto& name : availableLanguages()) {
        ASSERT_TRUE(loadLanguageFile(name));
        for (auto& items : menus) {
            std::string letters;
            for (auto* item : items) {
                char letter = char(std::tolower((*item + "&")[item->find('&') + 1]));
                EXPECT_TRUE(std::isalpha(letter)) << name << ": " << *item;
                EXPECT_EQ(letters.find(letter), std::string::npos) << name << ": " << *item;
                letters += letter;
            }
        }
    }
}

TEST(Languages, HintsHaveThePlaceWhereTheirObjectIsNamed) {
    // What replaces the object's words in a hint is written where the article begins a word.
    install_qt_system();
    for (auto& name : availableLanguages()) {
        ASSERT_TRUE(loadLanguageFile(name));
        std::regex word("(^| )" + article_str.substr(0, 2), std::regex::icase);
        for (int row = 49; row <= 189; ++row) {
            auto& hint = lang.strings_table[std::size_t(row)];
            EXPECT_TRUE(std::regex_search(hint, word)) << name << ": " << hint;
        }
    }
}

TEST(Languages, SetUnitsAndSeparators) {
    install_qt_system();
    ASSERT_TRUE(loadLanguageFile("French"));
    EXPECT_EQ(lang.pt_decimal, ',');
    EXPECT_EQ(lang.sep_coord, ';');
    EXPECT_EQ(calc.unites[6], "Centimètres");
    EXPECT_EQ(calc.unites_abrv[11], "cm²");
    EXPECT_EQ(calc.unites_abrv[21], "°");
    ASSERT_TRUE(loadLanguageFile("Klingon"));
    EXPECT_EQ(lang.pt_decimal, '.');
    EXPECT_EQ(OKstr, "OK");
}

TEST(Languages, AShortFileIsReportedAndChangesNothing) {
    QTemporaryDir home;
    auto& system = install_qt_system();
    system.unattended = true;
    ASSERT_TRUE(loadLanguageFile(default_language));
    QFile file(home.filePath("Short.xtl"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(
        "<!DOCTYPE l [<!ENTITY x SYSTEM 'file:///etc/passwd'>]><language><string ID='342'>Oui "
        "&x;</string></language>");
    file.close();
    ASSERT_TRUE(addLanguage(file.fileName().toStdString()));
    auto users = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    EXPECT_TRUE(addLanguage(users.toStdString() + "/tirva/languages/Short.xtl")) << "once more";
    EXPECT_FALSE(loadLanguageFile("Short"));
    EXPECT_EQ(OKstr, "OK");
    ASSERT_EQ(system.unanswered.size(), 1u);
    EXPECT_NE(system.unanswered[0].find("Expecting 976"), std::string::npos);
    EXPECT_TRUE(removeLanguage("Short"));
    EXPECT_FALSE(removeLanguage(default_language));
}
