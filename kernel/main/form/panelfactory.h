#pragma once

class QWidget;

namespace zeb::main {

class ParameterSet;

/// Makes one editor for a whole parameter set.
class PanelFactory
{
public:
    virtual ~PanelFactory();
    virtual QWidget* createPanel(ParameterSet* set) = 0;
};

} // namespace zeb::main
