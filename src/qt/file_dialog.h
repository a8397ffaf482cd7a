// The dialog that asks for a file: Qt's, with the kernel's kinds and options as numbered items.
#pragma once
#include "platform/file_question.h"
#include "qt/qt_dialog_items.h"

#include <QFileDialog>

class QComboBox;
class QLineEdit;

namespace tirva {

class FileDialog : public QFileDialog {
public:
    FileDialog(QWidget* parent, file_question question);
    ~FileDialog() override;

    chosen_file chosen() const;  // once it is accepted

protected:
    void accept() override;
    void done(int result) override;

private:
    void addOptions();
    void tell(unsigned message, int item = 0);
    void showKind();
    void kindFollowsName();
    bool hasQuotes() const;
    QString path() const;
    void acceptQuotes();

    file_question question;
    QtDialogItems items{this};
    QLineEdit* name;
    QComboBox* kinds;
};

}  // namespace tirva
