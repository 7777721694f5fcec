#pragma once

#include "kernel/main/module/singlemodulefactory.h"

#include <memory>

namespace zeb::diagram {

class AngleColumns;
class AutomatedReports;

/// Angles and diagrams of contact regions, and the reports that show them.
class ModuleDiagram : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleDiagram> ModuleDiagramFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleDiagram(zeb::main::InformationObject* information);
    ~ModuleDiagram() override;

    void initialize(boost::function<void(QString)> progress) override;

private:
    std::unique_ptr<AngleColumns> mp_AngleColumns;
    std::unique_ptr<AutomatedReports> mp_AutomatedReports;
};

} // namespace zeb::diagram
