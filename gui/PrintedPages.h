#pragma once

class QPagedPaintDevice;
class QTextDocument;

namespace dtm {

// Prints a text, with numbered pages. No heading stands alone at the foot of a page.
void PrintPages(QTextDocument& text, QPagedPaintDevice& pages);

}  // namespace dtm
