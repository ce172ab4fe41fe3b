#include "gui/PrintedPages.h"

#include <QAbstractTextDocumentLayout>
#include <QPagedPaintDevice>
#include <QPainter>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextTable>

namespace dtm {

namespace {

// The text is laid out in these pixels, and enlarged.
constexpr int kPixelsPerInch = 96;
constexpr int kLetterSize = 12;
constexpr int kSmallLetterSize = 11;
constexpr int kMargin = 77;

int FindPage(const QTextDocument& text, const QTextBlock& block) {
  return static_cast<int>(text.documentLayout()->blockBoundingRect(block).bottom() / text.pageSize().height());
}

bool IsHeading(const QTextBlock& block) { return block.isValid() && block.blockFormat().headingLevel() > 0; }

// Keeps headings that follow one another on the same page as the text below them: a paragraph, or the whole first row
// of a table, which Qt would break.
void KeepHeadings(QTextDocument& text) {
  QTextBlockFormat on_next_page;
  on_next_page.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
  for (auto block = text.begin(); block.isValid(); block = block.next()) {
    if (!IsHeading(block)) continue;
    const auto first = block;
    while (IsHeading(block)) block = block.next();
    if (!block.isValid()) break;
    const auto* table = QTextCursor(block).currentTable();
    const auto last = table ? table->cellAt(0, table->columns() - 1).lastCursorPosition().block() : block;
    const auto is_split = [&] { return FindPage(text, first) != FindPage(text, block); };
    while (!is_split() && block != last) block = block.next();
    if (!is_split()) continue;
    QTextCursor(first).mergeBlockFormat(on_next_page);
    text.markContentsDirty(0, text.characterCount());  // Qt would lay out only a part anew, and not paint the rest
  }
}

}  // namespace

void PrintPages(const QString& html, QPagedPaintDevice& pages) {
  const auto scale = pages.logicalDpiY() / static_cast<double>(kPixelsPerInch);
  const QSizeF size(pages.width() / scale, pages.height() / scale);
  QFont font("sans-serif", -1, QFont::Normal, false);  // whatever the desktop's font is
  font.setPixelSize(kLetterSize);
  QTextDocument text;
  text.setDefaultFont(font);
  text.setHtml(html);
  text.setDocumentMargin(kMargin);
  text.setPageSize(size);
  KeepHeadings(text);

  QPainter painter(&pages);
  painter.scale(scale, scale);
  font.setPixelSize(kSmallLetterSize);
  painter.setFont(font);
  QAbstractTextDocumentLayout::PaintContext content;
  content.palette.setColor(QPalette::Text, Qt::black);  // the text colour of a dark desktop is almost white
  const QRectF foot(kMargin, size.height() - kMargin, size.width() - 2 * kMargin, kMargin / 2);
  for (int page = 0; page < text.pageCount(); ++page) {
    if (page > 0) pages.newPage();
    const QRectF shown(QPointF(0, page * size.height()), size);
    painter.save();
    painter.translate(-shown.topLeft());
    painter.setClipRect(shown);
    content.clip = shown;
    text.documentLayout()->draw(&painter, content);
    painter.restore();
    painter.drawText(foot, Qt::AlignLeft | Qt::AlignBottom, text.metaInformation(QTextDocument::DocumentTitle));
    painter.drawText(foot, Qt::AlignRight | Qt::AlignBottom, QString("%1 of %2").arg(page + 1).arg(text.pageCount()));
  }
}

}  // namespace dtm
