#pragma once

#include <QApplication>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QTimer>

#include <gtest/gtest.h>

#include <deque>
#include <variant>
#include <vector>

namespace zeb::project::fixtures {

/// Answers the dialogs that come while it lives, one after the other: questions with a button, file
/// dialogs with a path, or with an empty one to cancel them.
class UserAnswers
{
public:
    using Answer = std::variant<QMessageBox::StandardButton, QString>;
    using Answers = std::vector<Answer>;

    explicit UserAnswers(const Answers& answers)
        : m_Answers(answers.begin(), answers.end())
    {
        QObject::connect(&m_Timer, &QTimer::timeout, [this] { answer(QApplication::activeModalWidget()); });
        m_Timer.start(10);
    }
    ~UserAnswers() { EXPECT_TRUE(m_Answers.empty()) << m_Answers.size() << " dialogs did not come"; }

    bool areGiven() const { return m_Answers.empty(); }

private:
    void answer(QWidget* dialog)
    {
        auto* const box = qobject_cast<QMessageBox*>(dialog);
        auto* const files = qobject_cast<QFileDialog*>(dialog);
        if (!box && !files)
            return;
        const Answer answer = m_Answers.empty() ? Answer(QString()) : m_Answers.front();
        EXPECT_FALSE(m_Answers.empty()) << "Unexpected: " << dialog->windowTitle().toStdString();
        if (!m_Answers.empty())
            m_Answers.pop_front();
        if (box && std::holds_alternative<QMessageBox::StandardButton>(answer))
            return box->button(std::get<QMessageBox::StandardButton>(answer))->click();
        const QString* const file = std::get_if<QString>(&answer);
        if (!files || !file || file->isEmpty())
            return static_cast<QDialog*>(dialog)->reject();
        // selectFile() leaves the name alone once its field has the focus.
        files->findChild<QLineEdit*>("fileNameEdit")->setText(*file);
        // Later, since it may ask whether a file is to be replaced, and the timer does not tick within its own slot.
        QMetaObject::invokeMethod(files, "accept", Qt::QueuedConnection);
    }

    QTimer m_Timer;
    std::deque<Answer> m_Answers;
};

} // namespace zeb::project::fixtures
