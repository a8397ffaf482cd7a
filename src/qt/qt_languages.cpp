// Finds, reads, adds and removes the language files, and switches between them.
#include "base/files.h"
#include "base/screen.h"
#include "base/strings.h"
#include "measures/state.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/languages.h"
#include "platform/system.h"
#include "qt/titles.h"

#include <QCoreApplication>
#include <QDirIterator>
#include <QFileInfo>
#include <QLibraryInfo>
#include <QLocale>
#include <QStandardPaths>
#include <QTranslator>
#include <QXmlStreamReader>

#include <map>

namespace tirva {

namespace {

QString user_folder() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) +
           "/tirva/languages";
}

// The program's own come first, so that one of them always works.
std::map<std::string, QString> language_files() {
    std::map<std::string, QString> files;
    for (auto& folder : {QString::fromStdString(addApplicationPath("languages")), user_folder()})
        for (QDirIterator it(folder, {"*.xtl"}, QDir::Files, QDirIterator::Subdirectories);
             it.hasNext();) {
            it.next();
            files.emplace(it.fileInfo().completeBaseName().toStdString(), it.filePath());
        }
    return files;
}

// A text as it stands in the file, where "%20" keeps a blank at an end and "$1" stands for the
// placeholder "%1". One that doesn't decode is empty.
std::string decoded(const QString& raw) {
    auto bytes = raw.trimmed().toUtf8();
    for (auto at = bytes.indexOf('%'); at >= 0; at = bytes.indexOf('%', at + 1)) {
        bool hex = false;
        bytes.mid(at + 1, 2).toUInt(&hex, 16);
        if (!hex || at + 2 >= bytes.size()) return {};
    }
    bytes = QByteArray::fromPercentEncoding(bytes);
    return bytes.replace('$', '%').toStdString();
}

// The texts of a file by place; answers how many it holds.
int read_texts(const QString& path, std::array<std::string, 976>& texts, QString& code) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return 0;
    QXmlStreamReader xml(&file);
    int count = 0, place = -1;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement) continue;
        if (xml.name() == u"language") code = xml.attributes().value("code").toString();
        if (xml.name() != u"string") continue;
        if (auto id = xml.attributes().value("ID"); !id.isEmpty())
            place = id.endsWith(u'.') ? id.chopped(1).toInt() : id.toInt();
        auto text = decoded(xml.readElementText(QXmlStreamReader::SkipChildElements));
        if (xml.hasError()) break;
        ++count;
        if (place >= 0 && place < int(texts.size())) texts[std::size_t(place)] = std::move(text);
    }
    return count;
}

// Qt's own dialogs speak the same language, where its translations are installed.
void translate_dialogs(const QString& code) {
    static QTranslator dialogs;
    if (dialogs.load("qtbase_" + code, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&dialogs);
}

void install(std::array<std::string, 976> texts) {
    lang.strings_table = std::move(texts);
    // Family by family as in the file, where the one without unit has a single name.
    constexpr std::size_t first = 5, last = 22, names = 12, short_names = 30;
    calc.unites[0] = lang.strings_table[names - 1];
    for (auto i = first; i <= last; ++i) {
        calc.unites[i] = lang.strings_table[names + i - first];
        calc.unites_abrv[i] = lang.strings_table[short_names + i - first];
    }
    if (number_formatstr.size() == 3) {
        lang.pt_decimal = number_formatstr[0];
        lang.sep_milliers = number_formatstr[1];
        lang.sep_coord = number_formatstr[2];
    }
}

}  // namespace

std::vector<std::string> availableLanguages() {
    std::vector<std::string> names;
    for (auto& [name, path] : language_files()) names.push_back(name);
    return names;
}

bool loadLanguageFile(const std::string& name) {
    if (name == lang.name) return true;
    auto files = language_files();
    auto found = files.find(name);
    if (found == files.end()) found = files.find(default_language);
    if (found == files.end()) {
        ShowMessage(
            "No language file was found: the program has no texts. Please install it again.");
        return false;
    }
    auto texts = lang.strings_table;
    QString code;
    int count = read_texts(found->second, texts, code);
    if (count != int(texts.size())) {
        ShowMessage("There are not enough strings in this language file.\nExpecting " +
                    std::to_string(texts.size()) + " strings, found " + std::to_string(count) +
                    ".\n" + found->second.toStdString());
        return lang.name.empty() && found->first != default_language &&
               loadLanguageFile(default_language);
    }
    app->languageWillChange();
    lang.name = name;
    install(std::move(texts));
    translate_dialogs(code);
    update_titles();
    app->languageLoaded();
    return true;
}

// Until one is chosen, the desktop's language.
bool MacOpenLanguageFile() {
    const QString desktop = QLocale::languageToString(QLocale::system().language());
    return loadLanguageFile(
        sys->GetUserDefault("Language File Location").value_or(desktop.toStdString()));
}

bool addLanguage(const std::string& path) {
    QFileInfo file(QString::fromStdString(path));
    auto name = file.fileName().toStdString();
    auto bytes = read_file(path);
    return bytes && file.suffix() == "xtl" && !read_file(addApplicationPath("languages/" + name)) &&
           QDir().mkpath(user_folder()) &&
           write_file(user_folder().toStdString() + "/" + name, *bytes);
}

bool removeLanguage(const std::string& name) {
    auto files = language_files();
    return name != lang.name && name != default_language && files.count(name) &&
           QFile::remove(files[name]);
}

}  // namespace tirva
