#include "module_collision/gui/collisiongui.h"

namespace zeb::gui::collision {

CollisionGui::CollisionGui(zeb::collision::Handler&) {}
CollisionGui::~CollisionGui() = default;
void CollisionGui::show() {}
bool CollisionGui::isInitialized() const
{
    return false;
}
void CollisionGui::showTimestep(unsigned long) {}
bool CollisionGui::showCollisionGroup(const zeb::collision::CollisionGroup*)
{
    return false;
}
bool CollisionGui::showCollisionGroup(const zeb::collision::CollisionGroup*, int)
{
    return false;
}
void CollisionGui::timeCountChanged() {}
void CollisionGui::numberOfElementsChanged() {}
void CollisionGui::reinitialize() {}
void CollisionGui::fillTable() {}
void CollisionGui::registerAdditionalTableColumn(AdditionalTableColumn column)
{
    m_Columns.push_back(column);
}
std::list<CollisionGui::AdditionalTableColumn> CollisionGui::getAdditionalTableColumns() const
{
    return m_Columns;
}

} // namespace zeb::gui::collision
