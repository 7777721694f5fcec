#pragma once

#include "kernel/gui/typedfield.h"
#include "module_diagram/gui/diagramchoices.h"

#include <QCoreApplication>

#include <optional>

class QComboBox;
class QDialog;
class QDialogButtonBox;
class QGridLayout;
class QGroupBox;
class QListWidget;
class QSlider;
class QTabWidget;
class QTableWidget;
class QWidget;

namespace zeb::gui::diagram {

/// The widgets of the DiagramSettingsDialog, which owns them.
class DiagramSettingsForm
{
    Q_DECLARE_TR_FUNCTIONS(DiagramSettingsDialog)

public:
    enum Tab { DataTab, DiagramTab, ColorTab, SettingsTab };

    explicit DiagramSettingsForm(QDialog* dialog);

    QTabWidget* tabWidget;
    /// In the order of getMeasureChoices() and getDiagramKinds().
    QComboBox *diagramSelection, *diagramType;
    QListWidget* listWidget;
    std::optional<DecorationBoxes> decorations;
    DecimalField* scalling;
    QGroupBox *multiStep, *singleStep;
    /// Each leads a spin box.
    QSlider *sliderFrom, *sliderTo, *sliderSet;
    QTableWidget* colorTable;
    QWidget* settings;
    QDialogButtonBox* buttonBox;

private:
    QWidget* createDataTab();
    QWidget* createDiagramTab();
    QWidget* createColorTab();
    QGroupBox* createScalingBox();
};

} // namespace zeb::gui::diagram
