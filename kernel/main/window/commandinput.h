#pragma once

#include <QLineEdit>
#include <QStringList>

class QStringListModel;

namespace zeb::main {

/// Runs the command strings that the user types, and remembers them.
class CommandInput : public QLineEdit
{
    Q_OBJECT
public:
    explicit CommandInput(QWidget* parent = nullptr);

protected:
    void focusInEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void run();
    void showFormer(int step);

    QStringListModel* mp_Names;
    QStringList m_Former;
    /// What was being written when a former one was called up.
    QString m_New;
    /// The shown one of them; their number while a new text is written.
    int m_Shown = 0;
};

} // namespace zeb::main
