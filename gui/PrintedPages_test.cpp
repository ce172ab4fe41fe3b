#include "gui/PrintedPages.h"

#include <QBuffer>
#include <QPaintEngine>
#include <QPainter>
#include <QPdfWriter>

#include "gui/Window_test.h"

namespace dtm {

namespace {

// Notes each text that is painted whole, and not cut by the edge of its sheet.
class PaintedTexts : public QPdfWriter {
 public:
  PaintedTexts() : QPdfWriter(&file_) {}

  const QString& Get() const { return engine_.texts; }

 private:
  struct Engine : QPaintEngine {
    Engine() : QPaintEngine(AllFeatures) {}
    Type type() const override { return User; }
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    void updateState(const QPaintEngineState&) override {}
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawPath(const QPainterPath&) override {}
    void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
    void drawTextItem(const QPointF& place, const QTextItem& item) override {
      const QRectF area(place.x(), place.y() - item.ascent(), item.width(), item.ascent() + item.descent());
      if (!painter()->hasClipping() || painter()->clipBoundingRect().contains(area)) texts += item.text() + "|";
    }

    QString texts;
  };

  bool newPage() override { return true; }
  QPaintEngine* paintEngine() const override { return &engine_; }

  QBuffer file_;
  mutable Engine engine_;
};

using PrintedPages = WindowTest;

}  // namespace

// Qt lays out long texts in parts.
TEST_F(PrintedPages, HaveAllTextsAndBreakNoTableFromItsHeadings) {
  constexpr int kTables = 20;
  const QString table = "<h2>A</h2><h3>B</h3><table><tr><td>row</td><td>line<br>line</td></tr>" +
                        QString("<tr><td>C</td><td>a text of several words</td></tr>").repeated(6) + "</table>";
  for (int rows = 0; rows < 60; rows += 3) {
    PaintedTexts paper;
    PrintPages("<table>" + QString("<tr><td>row</td></tr>").repeated(rows) + "</table>" + table.repeated(kTables),
               paper);
    // The foot of a sheet would stand between them.
    EXPECT_EQ(paper.Get().count("A|B|row|line|line|"), kTables) << rows;
    EXPECT_EQ(paper.Get().count("C|a text of several words|"), 6 * kTables) << rows;
  }
}

TEST_F(PrintedPages, TellOnEachSheetWhatTheyShow) {
  PaintedTexts paper;
  PrintPages("<title>GD-1 &amp; 2</title><table>" + QString("<tr><td>row</td></tr>").repeated(100) + "</table>", paper);
  EXPECT_TRUE(paper.Get().contains("|GD-1 & 2|1 of 2|row|"));
  EXPECT_TRUE(paper.Get().endsWith("|GD-1 & 2|2 of 2|"));
}

// A dark desktop has texts that are almost white, and every desktop has a font of its own.
TEST_F(PrintedPages, LookTheSameOnAnyDesktop) {
  const auto print = [](const QColor& text_colour, const QFont& font) {
    QPalette palette;
    palette.setColor(QPalette::Text, text_colour);
    palette.setColor(QPalette::WindowText, text_colour);
    QApplication::setPalette(palette);
    QApplication::setFont(font);
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    {
      QPdfWriter pages(&file);
      PrintPages("<title>A</title><h1>A</h1><table><tr><td>row</td></tr></table>", pages);
    }
    // The page's content is the first compressed part. Others tell the date and the file's identifier.
    const auto begin = file.data().indexOf("FlateDecode");
    return file.data().mid(begin, file.data().indexOf("endstream", begin) - begin);
  };
  const auto dark = print(Qt::black, QFont("sans-serif", 9));
  EXPECT_GT(dark.size(), 100);
  EXPECT_EQ(print(QColor(0xF0, 0xF0, 0xF0), QFont("monospace", 20, QFont::Bold, true)), dark);
}

}  // namespace dtm
