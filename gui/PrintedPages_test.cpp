#include "gui/PrintedPages.h"

#include <QAbstractTextDocumentLayout>
#include <QBuffer>
#include <QPdfWriter>
#include <QTextBlock>
#include <QTextDocument>

#include "gui/Window_test.h"

namespace dtm {

using PrintedPages = WindowTest;

TEST_F(PrintedPages, BeginNoTableWithoutItsHeadings) {
  const QString row = "<tr><td>row</td></tr>";
  for (int rows = 30; rows < 70; ++rows) {
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    QPdfWriter pages(&file);
    QTextDocument text;
    text.setHtml("<h1>A</h1><table>" + row.repeated(rows) + "</table><h2>B</h2><h3>C</h3><table>" + row.repeated(3) +
                 "</table>");
    PrintPages(text, pages);
    const auto page_of = [&](const QTextBlock& block) {
      return static_cast<int>(text.documentLayout()->blockBoundingRect(block).bottom() / text.pageSize().height());
    };
    const auto heading = text.find("B").block();
    EXPECT_EQ(page_of(heading), page_of(heading.next().next())) << rows;
    EXPECT_EQ(text.pageCount(), 1 + page_of(text.lastBlock()));
  }
}

}  // namespace dtm
