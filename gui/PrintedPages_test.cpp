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

// On a dark desktop, texts are almost white.
TEST_F(PrintedPages, LookTheSameOnAnyDesktop) {
  const auto print = [](const QColor& text_colour) {
    QPalette palette;
    palette.setColor(QPalette::Text, text_colour);
    palette.setColor(QPalette::WindowText, text_colour);
    QApplication::setPalette(palette);
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    {
      QPdfWriter pages(&file);
      QTextDocument text;
      text.setHtml("<h1>A</h1><table><tr><td>row</td></tr></table>");
      PrintPages(text, pages);
    }
    // The page's content is the first compressed part. Others tell the date and the file's identifier.
    const auto begin = file.data().indexOf("FlateDecode");
    return file.data().mid(begin, file.data().indexOf("endstream", begin) - begin);
  };
  const auto dark = print(Qt::black);
  EXPECT_GT(dark.size(), 100);
  EXPECT_EQ(print(QColor(0xF0, 0xF0, 0xF0)), dark);
}

}  // namespace dtm
