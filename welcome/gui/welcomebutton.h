#pragma once

#include <QPushButton>

namespace zeb::gui::welcome {

/// A card that shows an action and triggers it.
class WelcomeButton : public QPushButton
{
public:
    explicit WelcomeButton(QAction* action);

protected:
    void paintEvent(QPaintEvent* event) override;
};

} // namespace zeb::gui::welcome
