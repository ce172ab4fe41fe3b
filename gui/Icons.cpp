/*
 * Paints the small icons from vector shapes, and loads pictures from files. GetIcon looks in Qt's
 * pixmap cache first; on a miss it makes a transparent picture for the screen's pixel ratio, and
 * Draw paints it. Draw lays the shapes of the helpers over one another, so their order matters,
 * and the helpers leave their pen and brush behind in the shared painter. GetIconWithStates adds a
 * faint copy for disabled buttons.
 */
#include "gui/Icons.h"

#include <QBitmap>
#include <QGuiApplication>
#include <QIcon>
#include <QPainter>
#include <QPainterPath>
#include <QPixmapCache>

namespace dtm {

namespace {

// The coordinates below count in a grid of 16 by 16 units, with y growing downwards, whatever the
// number of pixels.
constexpr int kSize = 16;

QPen Line(Colour colour, double width = 1.6) {
  return QPen(QColor(colour), width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
}

// The outline has the colour of the filling. It rounds the corners and makes the shape 0.6 units
// larger on each side than its points say.
void DrawShape(QPainter& painter, const QPolygonF& shape, Colour colour) {
  painter.setPen(Line(colour, 1.2));
  painter.setBrush(QColor(colour));
  painter.drawPolygon(shape);
}

// Leaves the painter without a pen: a line drawn afterwards needs a new one.
void DrawDot(QPainter& painter, QPointF centre, double radius, Colour colour) {
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(colour));
  painter.drawEllipse(centre, radius, radius);
}

// Two arrows that follow each other round a circle.
void DrawRefreshing(QPainter& painter, Colour colour) {
  painter.setPen(Line(colour));
  painter.setBrush(Qt::NoBrush);
  const QRectF circle(3, 3, 10, 10);
  // Qt counts angles in sixteenths of a degree, anticlockwise from three o'clock. The arcs run
  // from 20 to 150 and from 200 to 330 degrees, which leaves two gaps of 50 degrees. The heads sit
  // where the arcs begin.
  painter.drawArc(circle, 20 * 16, 130 * 16);
  painter.drawArc(circle, 200 * 16, 130 * 16);
  DrawShape(painter, {{{11.4, 6.6}, {14.6, 6.6}, {13.4, 3.6}}}, colour);
  DrawShape(painter, {{{1.4, 9.4}, {4.6, 9.4}, {2.6, 12.4}}}, colour);
}

void DrawPencil(QPainter& painter) {
  painter.setPen(Line(colours::kMaintenance, 3.2));
  painter.drawLine(QPointF(6, 10), QPointF(12, 4));
  DrawShape(painter, {{{2.6, 13.4}, {3.6, 10.4}, {5.6, 12.4}}}, colours::kText);
}

void DrawMark(QPainter& painter, Colour colour) {
  painter.setPen(Line(colour, 1.8));
  painter.drawLine(QPointF(8, 4.5), QPointF(8, 8.5));
  DrawDot(painter, {8, 11.3}, 1.1, colour);
}

// Two plugs on a line, together or apart.
void DrawPlugs(QPainter& painter, double gap, Colour colour) {
  painter.setPen(Line(colour));
  painter.drawLine(QPointF(1, 8), QPointF(8 - gap - 3, 8));
  painter.drawLine(QPointF(8 + gap + 3, 8), QPointF(15, 8));
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(colour));
  // `gap` is half the distance between the plugs. With 0 they reach from 4 to 8 and from 8 to 12,
  // and touch; with 1.5 they reach from 2.5 to 6.5 and from 9.5 to 13.5, 3 units apart.
  painter.drawRoundedRect(QRectF(8 - gap - 4, 4, 4, 8), 1.2, 1.2);
  painter.drawRoundedRect(QRectF(8 + gap, 4, 4, 8), 1.2, 1.2);
}

// Points right when `direction` is 1, left when it is -1.
void DrawArrow(QPainter& painter, double direction) {
  DrawShape(painter, {{{8 - 2 * direction, 12}, {8 - 2 * direction, 16}, {8 + 2 * direction, 14}}}, colours::kText);
}

// A stack of stored values.
void DrawDataSet(QPainter& painter, Colour colour) {
  painter.setPen(Line(colour, 1.2));
  painter.setBrush(QColor(colour).lighter(165));
  // The lowest disc comes first, so that each one covers part of the disc below: they are 4.5 high
  // but only 3 apart.
  for (const double top : {8.5, 5.5, 2.5}) painter.drawEllipse(QRectF(3, top, 10, 4.5));
}

// The detector: a housing with its two sensors.
void DrawDevice(QPainter& painter, Colour colour) {
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(colour));
  painter.drawRoundedRect(QRectF(2.5, 2, 11, 8), 2, 2);
  painter.drawRoundedRect(QRectF(4, 11, 3, 3.5), 0.8, 0.8);
  painter.drawRoundedRect(QRectF(9, 11, 3, 3.5), 0.8, 0.8);
  painter.setBrush(QColor(colours::kField));
  painter.drawRect(QRectF(4.5, 4, 7, 3));
}

void DrawLock(QPainter& painter) {
  painter.setPen(Line(colours::kText, 1.3));
  painter.setBrush(Qt::NoBrush);
  painter.drawArc(QRectF(9.8, 6.8, 4.4, 5), 0, 180 * 16);
  painter.setPen(Line(colours::kField, 0.8));
  painter.setBrush(QColor(colours::kWarning));
  painter.drawRect(QRectF(8.6, 9.6, 6.8, 5.6));
}

void DrawTree(QPainter& painter) {
  painter.setPen(Line(colours::kQuietText, 1.2));
  painter.drawLine(QPointF(4, 4), QPointF(4, 12.5));
  painter.drawLine(QPointF(4, 8), QPointF(8, 8));
  painter.drawLine(QPointF(4, 12.5), QPointF(8, 12.5));
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(colours::kAccent));
  for (const auto& entry : {QRectF(2, 1.5, 9, 3.6), QRectF(7, 6.2, 8, 3.6), QRectF(7, 10.9, 8, 3.6)}) {
    painter.drawRoundedRect(entry, 0.8, 0.8);
  }
}

void DrawPrinter(QPainter& painter) {
  painter.setPen(Line(colours::kQuietText, 1));
  painter.setBrush(QColor(colours::kField));
  painter.drawRect(QRectF(4, 1.5, 8, 5));
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(colours::kAccent));
  painter.drawRoundedRect(QRectF(1.5, 5.5, 13, 6.5), 1.2, 1.2);
  painter.setPen(Line(colours::kQuietText, 1));
  painter.setBrush(QColor(colours::kField));
  painter.drawRect(QRectF(4, 9.5, 8, 5));
}

void DrawQuestion(QPainter& painter) {
  DrawDot(painter, {8, 8}, 7, colours::kAccent);
  painter.setPen(Line(colours::kField, 1.7));
  painter.setBrush(Qt::NoBrush);
  QPainterPath hook(QPointF(5.9, 6.2));
  // Begins at the left, at 170 degrees, and turns clockwise by 215, since the sweep is negative.
  // So it ends at -45 degrees, at the lower right, from where the next curve leads back to the
  // middle, above the dot.
  hook.arcTo(QRectF(5.9, 3.9, 4.2, 4.2), 170, -215);
  hook.quadTo(QPointF(8, 8.3), QPointF(8, 9.6));
  painter.drawPath(hook);
  DrawDot(painter, {8, 12}, 1, colours::kField);
}

void DrawFailure(QPainter& painter) {
  DrawDot(painter, {8, 8}, 7, colours::kError);
  painter.setPen(Line(colours::kField, 1.8));
  painter.drawLine(QPointF(5.3, 5.3), QPointF(10.7, 10.7));
  painter.drawLine(QPointF(5.3, 10.7), QPointF(10.7, 5.3));
}

void Draw(QPainter& painter, Icon icon) {
  switch (icon) {
    case Icon::kNormal:
      return;  // what is all right stays quiet
    case Icon::kRefreshing:
      return DrawRefreshing(painter, colours::kOk);
    case Icon::kCommunicating:
      return DrawRefreshing(painter, colours::kMaintenance);
    case Icon::kModified:
      return DrawPencil(painter);
    case Icon::kInvalid:
      DrawDot(painter, {8, 8}, 7, colours::kError);
      return DrawMark(painter, colours::kField);
    case Icon::kNotAvailable:
      DrawShape(painter, {{{8, 2}, {14.5, 13.5}, {1.5, 13.5}}}, colours::kWarning);
      painter.setPen(Line(colours::kText, 1.6));
      painter.drawLine(QPointF(8, 6), QPointF(8, 9.5));
      return DrawDot(painter, {8, 11.8}, 0.9, colours::kText);
    case Icon::kConnected:
      return DrawPlugs(painter, 0, colours::kOk);
    case Icon::kConnecting:
      DrawPlugs(painter, 1, colours::kOk);
      return DrawArrow(painter, 1);
    case Icon::kDisconnecting:
      DrawPlugs(painter, 1, colours::kQuietText);
      return DrawArrow(painter, -1);
    case Icon::kDisconnected:
      return DrawPlugs(painter, 1.5, colours::kQuietText);
    case Icon::kStandBy:
      return DrawPlugs(painter, 0, colours::kWarning);
    case Icon::kDisturbed:
      DrawPlugs(painter, 1.5, colours::kError);
      // DrawPlugs has left no pen, and without one the line would not appear.
      painter.setPen(Line(colours::kError, 1.6));
      return painter.drawLine(QPointF(5, 14), QPointF(11, 2));
    case Icon::kDataSetValue:
    case Icon::kDataSet:
      return DrawDataSet(painter, colours::kAccent);
    case Icon::kDataSetLocked:
      DrawDataSet(painter, colours::kAccent);
      return DrawLock(painter);
    case Icon::kDevice:
      return DrawDevice(painter, colours::kAccent);
    case Icon::kDeviceLocked:
      DrawDevice(painter, colours::kAccent);
      return DrawLock(painter);
    case Icon::kDataSetDiffers:
      DrawDataSet(painter, colours::kQuietText);
      painter.setPen(Line(colours::kError, 2));
      return painter.drawLine(QPointF(2.5, 13.5), QPointF(13.5, 2.5));
    case Icon::kDirectMode:
      return DrawShape(painter, {{{9.5, 1.5}, {4, 9}, {7.6, 9}, {6.4, 14.5}, {12, 6.8}, {8.4, 6.8}}},
                       colours::kWarning);
    case Icon::kDeactivated:
      // A new painter has no brush, so this is a ring, unlike the filled dot of the same radius
      // for kOk.
      painter.setPen(Line(colours::kQuietText));
      return painter.drawEllipse(QPointF(8, 8), 5, 5);
    case Icon::kFailure:
      return DrawFailure(painter);
    case Icon::kFunctionalCheck:
      return DrawShape(painter, {{{1.5, 2.5}, {14.5, 2.5}, {8, 14}}}, colours::kFunctionCheck);
    case Icon::kOffSpecification:
      DrawShape(painter, {{{8, 1}, {15, 8}, {8, 15}, {1, 8}}}, colours::kWarning);
      return DrawMark(painter, colours::kText);
    case Icon::kMaintenanceRequired:
      return DrawShape(painter, {{{2.5, 2.5}, {13.5, 2.5}, {13.5, 13.5}, {2.5, 13.5}}}, colours::kMaintenance);
    case Icon::kOk:
      return DrawDot(painter, {8, 8}, 5, colours::kOk);
    case Icon::kTree:
      return DrawTree(painter);
    case Icon::kPrint:
      return DrawPrinter(painter);
    case Icon::kHelp:
      return DrawQuestion(painter);
  }
}

}  // namespace

QPixmap GetIcon(Icon icon) {
  const auto key = QStringLiteral("dtm icon %1").arg(static_cast<int>(icon));
  QPixmap picture;
  // The key is made of the icon's number, such as "dtm icon 1" for kRefreshing. Qt may drop cached
  // pictures when it needs room; then the icon is painted again.
  if (QPixmapCache::find(key, &picture)) return picture;

  const double scale = qGuiApp->devicePixelRatio();
  picture = QPixmap(QSize(kSize, kSize) * scale);
  // Must be set before painting begins: with a ratio of 2 the picture has 32 by 32 pixels, but the
  // painter still counts 16 by 16 units.
  picture.setDevicePixelRatio(scale);
  picture.fill(Qt::transparent);
  {
    // The block ends the painter before the picture is shared with the cache.
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    Draw(painter, icon);
  }
  QPixmapCache::insert(key, picture);
  return picture;
}

QPixmap LoadPicture(const QString& file, std::optional<Colour> ground) {
  QPixmap picture(file);
  if (!picture.isNull() && !picture.hasAlphaChannel()) {
    // Only pixels of exactly this colour turn transparent; a slightly different shade stays
    // opaque. A null picture has no corner to take a colour from, so the condition leaves it out.
    picture.setMask(picture.createMaskFromColor(ground ? QColor(*ground) : picture.toImage().pixelColor(0, 0)));
  }
  return picture;
}

QIcon GetIconWithStates(Icon icon) {
  const auto picture = GetIcon(icon);
  auto faint = picture;
  // Filling gives `faint` pixels of its own, with the size and ratio of the icon. The cached
  // picture does not change.
  faint.fill(Qt::transparent);
  {
    QPainter painter(&faint);
    painter.setOpacity(0.4);
    painter.drawPixmap(0, 0, picture);
  }
  QIcon result(picture);
  result.addPixmap(faint, QIcon::Disabled);
  return result;
}

}  // namespace dtm
