#pragma once

class QPagedPaintDevice;
class QString;

namespace dtm {

// Prints a page of HTML, in letters of the same size on any desktop. The foot of each sheet tells the page's title, and
// which sheet of how many this is. No heading stands alone at the foot of a sheet.
void PrintPages(const QString& html, QPagedPaintDevice& pages);

}  // namespace dtm
