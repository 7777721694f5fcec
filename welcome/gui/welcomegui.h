#pragma once

#include <QWidget>

class QCheckBox;
class QLabel;

namespace zeb::gui::welcome {

/// Offers the first steps. Deletes itself when closed, and stores its check box however it goes.
class WelcomeGUI : public QWidget
{
public:
    explicit WelcomeGUI(QWidget* parent = nullptr);
    ~WelcomeGUI() override;

    /// Null when there is none.
    static WelcomeGUI* findWindow();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QWidget* createTasks();
    QLayout* createFooter();

    QLabel* mp_Picture;
    QCheckBox* mp_DoNotShow;
};

} // namespace zeb::gui::welcome
