#pragma once

#include <QWidget>

#include <map>

class QStandardItem;

namespace zeb::main {
class AbstractParameter;
class Event;
class ParameterSet;
} // namespace zeb::main

namespace zeb::diagram::report {
class Element;
}

namespace zeb::diagram::report::gui {

/// Lists the parameters of an element, follows them and lets the user edit them. It takes the place of the panel of
/// another element, unless one of them floats.
class ElementPanel : public QWidget
{
    Q_OBJECT
public:
    explicit ElementPanel(Element* element);
    ~ElementPanel() override;

    /// A value that is being typed in any of these panels counts from now on.
    static void takeTypedValue();

    /// Null when the element is going.
    Element* getElement() const { return mp_Element; }
    /// The element is going; it keeps its parameters alive for as long as the panel lives.
    void detach() { mp_Element = nullptr; }

protected:
    void showEvent(QShowEvent* event) override;

private slots:
    void itemChanged(QStandardItem* item);

private:
    QList<QStandardItem*> createGroupRow(const zeb::main::ParameterSet& group);
    void refresh(const zeb::main::Event*);

    Element* mp_Element;
    std::map<zeb::main::AbstractParameter*, QStandardItem*> m_ValueItems;
    /// A change is on its way from the element to the items or back, and must not return.
    bool m_IsPassingChange = false;
};

} // namespace zeb::diagram::report::gui
