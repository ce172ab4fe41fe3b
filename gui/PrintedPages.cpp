#include "gui/PrintedPages.h"

#include <QAbstractTextDocumentLayout>
#include <QGuiApplication>
#include <QPagedPaintDevice>
#include <QPainter>
#include <QScreen>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>

namespace dtm {

namespace {

constexpr double kMarginInInches = 0.8;

int FindPage(const QTextDocument& text, const QTextBlock& block) {
  return static_cast<int>(text.documentLayout()->blockBoundingRect(block).bottom() / text.pageSize().height());
}

bool IsHeading(const QTextBlock& block) { return block.isValid() && block.blockFormat().headingLevel() > 0; }

// Keeps headings that follow one another on the same page as the text below them.
void KeepHeadings(QTextDocument& text) {
  QTextBlockFormat on_next_page;
  on_next_page.setPageBreakPolicy(QTextFormat::PageBreak_AlwaysBefore);
  for (auto block = text.begin(); block.isValid(); block = block.next()) {
    const auto first = block;
    while (IsHeading(block)) block = block.next();
    if (!block.isValid()) break;
    if (FindPage(text, first) != FindPage(text, block)) QTextCursor(first).mergeBlockFormat(on_next_page);
  }
}

}  // namespace

void PrintPages(QTextDocument& text, QPagedPaintDevice& pages) {
  // The text is laid out as for the screen, and enlarged.
  const auto dots_per_inch = QGuiApplication::primaryScreen()->logicalDotsPerInch();
  const auto scale = pages.logicalDpiY() / dots_per_inch;
  const QSizeF size(pages.width() / scale, pages.height() / scale);
  const auto margin = kMarginInInches * dots_per_inch;
  text.setDocumentMargin(margin);
  text.setPageSize(size);
  KeepHeadings(text);

  QPainter painter(&pages);
  painter.scale(scale, scale);
  QFont small = text.defaultFont();
  small.setPixelSize(static_cast<int>(dots_per_inch / 8));  // points would be enlarged twice
  painter.setFont(small);
  QAbstractTextDocumentLayout::PaintContext content;
  content.palette.setColor(QPalette::Text, Qt::black);  // the text colour of a dark desktop is almost white
  for (int page = 0; page < text.pageCount(); ++page) {
    if (page > 0) pages.newPage();
    const QRectF shown(QPointF(0, page * size.height()), size);
    painter.save();
    painter.translate(-shown.topLeft());
    painter.setClipRect(shown);
    content.clip = shown;
    text.documentLayout()->draw(&painter, content);
    painter.restore();
    painter.drawText(QRectF(0, size.height() - margin, size.width() - margin, margin / 2),
                     Qt::AlignRight | Qt::AlignBottom, QString::number(page + 1));
  }
}

}  // namespace dtm
